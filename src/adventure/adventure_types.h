// The few values that the whole adventure engine and the scripts share.
#pragma once

#include <cstdint>
#include <span>

// Stands for an id, an area, a line or a quest that is not set. Scripts and saves know it as 143165576.
constexpr int32_t kNone = 0x8888888;

// As the object manager counts hands, and its box for an object that has no place but a hand.
constexpr int32_t kLeftHand = 0;
constexpr int32_t kRightHand = 1;
constexpr int32_t kNoBox = -1;

// How long a thing lives: as long as the script that made it is open.
enum class Scope : int32_t { kGame = 0, kQuest = 1, kChapter = 2 };

constexpr int kScopeCount = 3;
constexpr Scope kScopes[kScopeCount] = {Scope::kGame, Scope::kQuest, Scope::kChapter};

// The scope itself and those that end with it.
constexpr std::span<const Scope> ScopesWithin(Scope scope) {
    return std::span(kScopes).subspan(static_cast<size_t>(scope));
}

// For numbers that come from a file.
constexpr bool IsScope(int32_t number) {
    return number >= 0 && number < kScopeCount;
}

// One value for each scope.
template <typename T>
struct PerScope {
    T values[kScopeCount] = {};

    T& operator[](Scope scope) { return values[static_cast<int>(scope)]; }
    const T& operator[](Scope scope) const { return values[static_cast<int>(scope)]; }
};

struct StoryPosition {
    int32_t quest = kNone;
    int32_t chapter = kNone;

    bool operator==(const StoryPosition&) const = default;
};

// An object and the inventory that it lies in.
struct InventoryItem {
    int32_t object = -1;
    int32_t inventory = -1;

    bool operator==(const InventoryItem&) const = default;
};

// What the player picked in the interface during this frame.
using Selection = InventoryItem;
constexpr Selection kNoSelection;

// The ids of the player's three inventories.
struct EventContext {
    int32_t objects = 0;
    int32_t subjects = 1;
    int32_t destinations = 2;
};
