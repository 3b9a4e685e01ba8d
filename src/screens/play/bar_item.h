// What the game bar shows: items on three pages.
#pragma once

#include <cstdint>

// A page has the number of the inventory that it shows. The scripts choose it, so any other number may come.
enum BarPage : int32_t { kAllPages = -1, kObjectsPage, kIndicationsPage, kDestinationsPage };
constexpr int32_t kBarPageCount = 3;

constexpr bool IsBarPage(int32_t page) {
    return page >= 0 && page < kBarPageCount;
}

// With the numbers of the scripts. Any other one is shown and takes clicks.
enum class BarItemState : int32_t {
    kGrey = 1,
    kCarried = 3,  // an object that is of no use in a fight
    kUsable = 5,   // of an object: in a fight, too
    kHidden = 6,
};

struct ItemClick {
    int32_t page;
    int32_t id;

    bool operator==(const ItemClick&) const = default;
};
