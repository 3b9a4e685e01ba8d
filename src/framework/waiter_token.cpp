#include "framework/waiter_token.h"

#include <limits>
#include <utility>

namespace {

// Nobody who takes his own waiter back by id hits one of these.
constexpr int32_t kNoId = std::numeric_limits<int32_t>::min();

}  // namespace

std::unique_ptr<CNotifyNode> CWaiterToken::MakeWaiter(const char* state, std::function<void()> then) {
    return std::make_unique<CNotifyNode>(state, kNoId, Guard(std::move(then)));
}

std::unique_ptr<CFXWaiter> CWaiterToken::MakeFXWaiter(int32_t effect, double delay, std::function<void()> then) {
    return std::make_unique<CFXWaiter>(kNoId, effect, delay, Guard(std::move(then)));
}

void CWaiterToken::Cancel() {
    if (wait) {
        wait->isCancelled = true;
        wait.reset();
    }
}

CallbackSlot<> CWaiterToken::Guard(std::function<void()> then) {
    if (!wait) {
        wait = std::make_shared<Wait>();
    }
    return [wait = wait, then = std::move(then)] {
        if (!wait->isCancelled) {
            then();
        }
    };
}
