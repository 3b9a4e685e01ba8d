#include "platform/system/fault.h"

#include <atomic>
#include <map>
#include <mutex>
#include <string>
#include <vector>

#include "platform/kernel.h"
#include "platform/testing.h"

namespace {

struct Order {
    int32_t result;
    int times;
    int after;
};

struct Orders {
    std::mutex mutex;
    std::map<std::string, std::vector<Order>, std::less<>> calls;
};

Orders& AllOrders() {
    static Orders& orders = *new Orders;
    return orders;
}

// Calls ask all the time and tests order faults rarely: without an order the question costs one load.
std::atomic<bool> anyOrder{false};

thread_local DWORD lastError = ERROR_SUCCESS;

}  // namespace

DWORD GetLastError() {
    return lastError;
}

void SetLastError(DWORD code) {
    lastError = code;
}

bool plat::Fault(const char* call, int32_t& result) {
    if (!anyOrder) {
        return false;
    }
    Orders& orders = AllOrders();
    const std::lock_guard lock(orders.mutex);
    const auto found = orders.calls.find(call);
    if (found == orders.calls.end()) {
        return false;
    }
    Order& order = found->second.front();
    if (order.after > 0) {
        --order.after;
        return false;
    }
    result = order.result;
    if (--order.times == 0) {
        found->second.erase(found->second.begin());
    }
    if (found->second.empty()) {
        orders.calls.erase(found);
    }
    return true;
}

bool plat::Fault(const char* call) {
    int32_t code = 0;
    if (!Fault(call, code)) {
        return false;
    }
    SetLastError(static_cast<DWORD>(code));
    return true;
}

void plat::test::FailNext(const char* call, int32_t result, int times, int after) {
    if (times < 1) {
        return;
    }
    Orders& orders = AllOrders();
    const std::lock_guard lock(orders.mutex);
    orders.calls[call].push_back({result, times, after});
    anyOrder = true;
}
