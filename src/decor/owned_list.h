// Lists of things that must stay at their address, since frames and pointers lead to them.
#pragma once

#include <algorithm>
#include <cstdint>
#include <memory>
#include <vector>

template <class T>
using OwnedList = std::vector<std::unique_ptr<T>>;

// The first with that id, or null.
template <class T>
T* FindById(const OwnedList<T>& list, int32_t id) {
    const auto found = std::find_if(list.begin(), list.end(), [id](const auto& item) { return item->id == id; });
    return found == list.end() ? nullptr : found->get();
}

// The same, taken out of the list.
template <class T>
std::unique_ptr<T> TakeById(OwnedList<T>& list, int32_t id) {
    const auto found = std::find_if(list.begin(), list.end(), [id](const auto& item) { return item->id == id; });
    if (found == list.end()) {
        return nullptr;
    }
    std::unique_ptr<T> taken = std::move(*found);
    list.erase(found);
    return taken;
}
