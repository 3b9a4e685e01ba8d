#include "decor/chance.h"

#include "platform/crt.h"

bool HappensByChance(int32_t percent) {
    return DrawUpTo(100) <= percent;
}

int32_t DrawUpTo(int32_t highest) {
    constexpr int64_t kLargestDraw = 32767;
    return static_cast<int32_t>(int64_t{plat::Rand()} * highest / kLargestDraw);
}
