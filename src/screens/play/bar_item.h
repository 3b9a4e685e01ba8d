// What the game bar shows: items on three pages.
#pragma once

#include <cstdint>

// A page has the number of the inventory that it shows. The scripts choose it, so any other number may come.
enum BarPage : int32_t { kAllPages = -1, kObjectsPage, kIndicationsPage, kDestinationsPage };
constexpr int32_t kBarPageCount = 3;

constexpr bool IsBarPage(int32_t page) {
    return page >= 0 && page < kBarPageCount;
}

struct ItemClick {
    int32_t page;
    int32_t id;

    bool operator==(const ItemClick&) const = default;
};
