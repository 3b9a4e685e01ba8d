#include "entities/figure/waiter_list.h"

#include <algorithm>

#include "base/str.h"
#include "framework/callback_node.h"

struct CWaiterList::Entry {
    std::unique_ptr<CCallback> waiter;
    bool isClaimed = false;  // by a firing that is under way
};

namespace {

bool WaitsFor(const CCallback& waiter, std::string_view state) {
    const std::string_view name = waiter.name ? waiter.name : "";
    return waiter.anyName ? EqualIgnoringCase(name.substr(0, state.size()), state) : name == state;
}

}  // namespace

void CWaiterList::Add(std::unique_ptr<CCallback> waiter) {
    const auto before =
        std::ranges::find_if(entries, [&](const auto& entry) { return entry->waiter->key < waiter->key; });
    entries.insert(before, std::make_shared<Entry>(Entry{std::move(waiter)}));
}

bool CWaiterList::Remove(int32_t id) {
    const auto found = std::ranges::find_if(entries, [id](const auto& entry) { return entry->waiter->id == id; });
    if (found == entries.end()) {
        return false;
    }
    entries.erase(found);
    return true;
}

template <class IsDue>
void CWaiterList::Fire(IsDue isDue, int32_t sourceId, const char* sourceName) {
    std::vector<std::shared_ptr<Entry>> due;
    for (const std::shared_ptr<Entry>& entry : entries) {
        if (!entry->isClaimed && isDue(*entry->waiter)) {
            entry->isClaimed = true;
            due.push_back(entry);
        }
    }
    for (const std::shared_ptr<Entry>& entry : due) {
        const auto listed = std::ranges::find(entries, entry);
        if (listed == entries.end()) {
            continue;
        }
        if (!entry->waiter->keep) {
            entries.erase(listed);
        }
        entry->waiter->Call(sourceId, sourceName);
        entry->isClaimed = false;
    }
}

void CWaiterList::FireAll(int32_t sourceId, const char* sourceName) {
    Fire([](const CCallback&) { return true; }, sourceId, sourceName);
}

void CWaiterList::FireState(std::string_view state, int32_t sourceId, const char* sourceName) {
    Fire([state](const CCallback& waiter) { return WaitsFor(waiter, state); }, sourceId, sourceName);
}
