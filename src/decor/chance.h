// The one way in which the world leaves things to chance.
#pragma once

#include <cstdint>

// Draws a number from 0 to 100; true unless it is above `percent`. So 100 always happens, and 0 now and then.
bool HappensByChance(int32_t percent);
// A number from 0 to `highest`, which itself hardly ever comes.
int32_t DrawUpTo(int32_t highest);
