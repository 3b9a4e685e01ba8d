// What the textured fillers do to a pixel once its texel is known: shading and blending, channel by channel.
//
// The processor builds share one form of it, which differs from the portable one in the last bits.
#pragma once

#include <bit>

#include "raster/arithmetic.h"
#include "raster/fill/lanes.h"
#include "raster/span_registers.h"

// The destination's layout and the blend factors of one span.
struct PixelContext {
    int redShift = std::countr_zero(g_Raster.DestRedMask);
    int16_t greenFull = static_cast<int16_t>(g_Raster.DestGreenMask >> 5);
    // The packed arithmetic loses the lowest red bit of a 5-5-5 source.
    int16_t packedRed = redShift == 10 ? 0x1E : 0x1F;
    int16_t factors[3] = {static_cast<int16_t>(g_Raster.BlendRed), static_cast<int16_t>(g_Raster.BlendGreen),
                          static_cast<int16_t>(g_Raster.BlendBlue)};
};

enum Channel { kRed, kGreen, kBlue };

// The channels of eight pixels, each counted from 0 to its full value.
struct Channels {
    I16x8 value[3];

    RASTER_INLINE Channels(I16x8 pixels, const PixelContext& context)
        : value{(pixels >> context.redShift) & 0x1F, (pixels >> 5) & context.greenFull, pixels & 0x1F} {}

    RASTER_INLINE I16x8 Pixels(const PixelContext& context) const {
        return value[kRed] << context.redShift | value[kGreen] << 5 | value[kBlue];
    }
};

// A texel's channel under a shade of 0 to 32767.
template <uint32_t kMode, Build kBuild>
RASTER_INLINE I16x8 ShadeChannel(int channel, I16x8 source, I16x8 shade, const PixelContext& context) {
    if constexpr (kBuild == Build::kPortable && !(kMode & (kModeKey | kModeVar))) {
        const I16x8 doubled = source << 1;  // the high half of the product is then source * shade >> 15
        return reinterpret_cast<I16x8>(
            _mm_mulhi_epu16(reinterpret_cast<__m128i>(doubled), reinterpret_cast<__m128i>(shade)));
    } else {
        if (kBuild != Build::kPortable && channel == kRed) {
            source &= context.packedRed;
        }
        return (source * (shade >> 10)) >> 5;
    }
}

// The source scaled by its factor: 16 leaves it as it is.
template <Build kBuild>
RASTER_INLINE I16x8 ScaleChannel(int channel, I16x8 source, const PixelContext& context) {
    const int16_t factor = context.factors[channel];
    if (kBuild == Build::kPortable || channel == kGreen) {
        return (source * factor) >> 4;
    }
    if (channel == kRed) {
        source &= context.packedRed;
    }
    return ((source * factor) >> 5) << 1;
}

template <uint32_t kMode, Build kBuild>
RASTER_INLINE I16x8 BlendChannel(int channel, I16x8 source, const Channels& dest, const PixelContext& context) {
    constexpr bool kScaled = kMode & kModeVar;
    const int16_t factor = context.factors[channel];
    const int16_t fullValue = channel == kGreen ? context.greenFull : 0x1F;
    const I16x8 full = I16x8{} + fullValue;
    const I16x8 d = dest.value[channel];
    if constexpr (kMode & kModeAdd) {
        if constexpr (kScaled && kBuild != Build::kPortable) {
            if (channel == kGreen) {  // the blue below it takes part in the rounding
                return Min(d + ((source * factor * 2 + dest.value[kBlue]) >> 5), full);
            }
        }
        return Min(d + (kScaled ? ScaleChannel<kBuild>(channel, source, context) : source), full);
    } else if constexpr (kMode & kModeSrcSubDest) {
        const I16x8 s = kScaled ? Min(ScaleChannel<kBuild>(channel, source, context), full) : source;
        return Max(s - d, I16x8{});
    } else if constexpr (kMode & kModeDestSubSrc) {
        if constexpr (kScaled && kBuild == Build::kPortable) {
            // Red and green have bits below them, which take the fraction and round the difference down.
            const int16_t round = channel == kBlue ? 0 : 15;
            return Max(d - ((source * factor + round) >> 4), I16x8{});
        }
        const I16x8 s = kScaled ? Min(ScaleChannel<kBuild>(channel, source, context), full) : source;
        return Max(d - s, I16x8{});
    } else {
        return d + (((source - d) * factor) >> 5);
    }
}

// The new pixels from texels (or colours of the shade table), the pixels that stand there, and the shades.
template <uint32_t kMode, Build kBuild>
RASTER_INLINE I16x8 PixelStage(I16x8 texels, I16x8 dest, I16x8 shade, const PixelContext& context) {
    constexpr bool kShades = (kMode & kModeShade) && !(kMode & kModeTexture8);
    constexpr bool kBlends = kMode & kModeBlends;
    if constexpr (!kShades && !kBlends) {
        return texels;  // all 16 bits
    }
    Channels source(texels, context);
    if constexpr (kShades) {
        for (int channel = kRed; channel <= kBlue; channel++) {
            source.value[channel] = ShadeChannel<kMode, kBuild>(channel, source.value[channel], shade, context);
        }
    }
    if constexpr (kBlends) {
        const Channels below(dest, context);
        for (int channel = kRed; channel <= kBlue; channel++) {
            source.value[channel] = BlendChannel<kMode, kBuild>(channel, source.value[channel], below, context);
        }
    }
    return source.Pixels(context);
}
