// What the screens show of a player: a blazon and the saved games of both sides.
#pragma once

#include <cstdint>
#include <optional>

#include "base/save_archive.h"

constexpr int32_t kPlayerCount = 5;  // numbered from 1
constexpr int32_t kSlotCount = 10;   // from 1; slot 0 is the automatic save

enum Side : int32_t { kCelte, kPaladin };    // whom the player leads
constexpr char kSideLetters[] = {'c', 'p'};  // of the saves' names

const char* FindBlason(int32_t player);  // the sprite; null for a player whom nobody knows

// Whether there is a file, on either side. It may still be damaged.
bool HasAutomaticSave(int32_t player);
bool HasManualSave(int32_t player);

// Nothing for a save that is missing or damaged.
std::optional<SaveHeader> ReadSave(int32_t player, int32_t slot, int32_t side);
