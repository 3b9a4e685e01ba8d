// Those who wait for one kind of thing to happen to an entity, the highest key first.
#pragma once

#include <cstdint>
#include <memory>
#include <string_view>
#include <vector>

class CCallback;

// A waiter's call may add and remove waiters, itself too, and may fire the list again. What it adds waits for the next
// firing, what it removes is not called any more, and nobody is called from within his own call.
class CWaiterList {
public:
    bool IsEmpty() const { return entries.empty(); }
    void Add(std::unique_ptr<CCallback> waiter);
    // The first with that id; false when there is none.
    bool Remove(int32_t id);

    // Those that do not ask to be kept go after their call.
    void FireAll(int32_t sourceId, const char* sourceName);
    // Only those that wait for the end of that state.
    void FireState(std::string_view state, int32_t sourceId, const char* sourceName);

private:
    struct Entry;

    template <class IsDue>
    void Fire(IsDue isDue, int32_t sourceId, const char* sourceName);

    std::vector<std::shared_ptr<Entry>> entries;  // shared with the firings that are under way
};
