// Each quest lies on one of the game's discs.
#pragma once

#include <cstdint>

enum class DiscBackdrop { kGame, kCover };

// Asks the player for that disc until it is in. False when he refuses. Only an installation on discs ever asks.
bool RequireDisc(int32_t volume, DiscBackdrop backdrop);
