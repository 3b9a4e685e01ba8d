// Waiting for an entity or an effect without outliving the wait.
#pragma once

#include <functional>
#include <memory>

#include "framework/callback_node.h"

// Whoever is waited for keeps a waiter until its moment comes, which may be long after whoever waits has gone, or
// deletes it unheard when he goes himself. The waiters made here call their function only while their token lives and
// was not cancelled.
class CWaiterToken {
public:
    CWaiterToken() = default;
    CWaiterToken(const CWaiterToken&) = delete;
    CWaiterToken& operator=(const CWaiterToken&) = delete;
    ~CWaiterToken() { Cancel(); }

    // For the end of a state. Other kinds of waiting need no name.
    std::unique_ptr<CNotifyNode> MakeWaiter(
        const char* state = nullptr, std::function<void()> then = [] {});
    std::unique_ptr<CFXWaiter> MakeFXWaiter(
        int32_t effect, double delay, std::function<void()> then = [] {});

    // Somebody still keeps one of the waiters made since the last Cancel.
    bool HasWaiters() const { return wait.use_count() > 1; }
    // Silences all waiters made so far.
    void Cancel();

private:
    struct Wait {
        bool isCancelled = false;
    };

    CallbackSlot<> Guard(std::function<void()> then);

    std::shared_ptr<Wait> wait;  // shared with the waiters
};
