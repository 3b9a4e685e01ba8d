#include "decor/chance.h"

#include "platform/crt.h"

bool HappensByChance(int32_t percent) {
    constexpr int kLargestDraw = 32767;
    return plat::Rand() * 100 / kLargestDraw <= percent;
}
