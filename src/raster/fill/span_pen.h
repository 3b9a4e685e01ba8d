// Draws the pixels of a span from left to right, along texture coordinates that change evenly.
#pragma once

#include <algorithm>

#include "raster/fill/pixel_stage.h"

// A run of pixels with the fixed-point texture coordinates of its first one.
struct SpanPiece {
    int32_t length;
    uint32_t u, v, uStep, vStep;
};

template <uint32_t kMode, Build kBuild>
class SpanPen {
public:
    static constexpr bool kTestsZ = kMode & kModeZTest;
    static constexpr bool kWritesZ = kTestsZ && !(kMode & kModeBlends);
    static constexpr bool kShaded = kMode & kModeShade;
    static constexpr bool kKeyed = kMode & kModeKey;
    static constexpr bool kIndexed = kMode & kModeTexture8;

    // Begins at column `first` with its z and shade.
    RASTER_INLINE SpanPen(int32_t first, uint32_t z, int32_t shade)
        : dest(reinterpret_cast<uint16_t*>(g_Raster.DestRow) + first),
          destZ(reinterpret_cast<uint32_t*>(g_Raster.ZRow) + (kTestsZ ? first : 0)),
          room(g_Raster.ClipRight - first),
          texels(g_Raster.TexPixels),
          colours(kBuild == Build::kPortable ? g_Raster.ShadeTable
                                             : reinterpret_cast<const uint16_t*>(texels - kShadeTableBytes)),
          uMask(g_Raster.TexUMask),
          vMask(g_Raster.TexVMask),
          texShift(g_Raster.TexShift),
          zStep(g_Raster.ZStep),
          shadeStep(g_Raster.ShadeStep),
          key(static_cast<int16_t>(g_Raster.KeyColor)),
          anyTexel(g_Raster.KeyColor > UINT16_MAX ? -1 : 0) {
        if constexpr (kTestsZ) {
            zs = z + kLane32 * zStep;
        }
        if constexpr (kShaded) {
            shades = reinterpret_cast<I32x8>(static_cast<uint32_t>(shade) + kLane32 * shadeStep);
        }
    }

    // Draws the next pixels. Only the last piece of a span may have a length that is no multiple of eight.
    RASTER_INLINE void Draw(const SpanPiece& piece) {
        U32x8 us = piece.u + kLane32 * piece.uStep;
        U32x8 vs = piece.v + kLane32 * piece.vStep;
        int32_t count = piece.length;
        for (; count >= kLanes; count -= kLanes) {
            DrawLanes<true>(dest, destZ, us, vs, kLanes);
            us += piece.uStep * kLanes;
            vs += piece.vStep * kLanes;
            Advance();
        }
        if (count > 0) {
            DrawRest(count, us, vs);
        }
    }

    // A whole span of a few pixels, with at least seven more columns of the viewport behind it.
    RASTER_INLINE void DrawShort(const SpanPiece& piece) {
        U32x8 us = piece.u + kLane32 * piece.uStep;
        U32x8 vs = piece.v + kLane32 * piece.vStep;
        for (int32_t count = piece.length; count > 0; count -= kLanes) {
            DrawLanes<false>(dest, destZ, us, vs, count);
            us += piece.uStep * kLanes;
            vs += piece.vStep * kLanes;
            Advance();
        }
    }

private:
    RASTER_INLINE void Advance() {
        dest += kLanes;
        room -= kLanes;
        if constexpr (kTestsZ) {
            destZ += kLanes;
            zs += zStep * kLanes;
        }
        if constexpr (kShaded) {
            shades = reinterpret_cast<I32x8>(reinterpret_cast<U32x8>(shades) + shadeStep * kLanes);
        }
    }

    // Fewer than eight pixels. The others are written back as they were; where that would reach past the viewport, the
    // pixels are drawn in a copy.
    RASTER_INLINE void DrawRest(int32_t count, const U32x8& us, const U32x8& vs) {
        uint16_t pixels[kLanes];
        uint32_t depths[kLanes];
        const bool copies = room < kLanes;
        if (copies) {
            CopyPixels(dest, pixels, count);
            if constexpr (kTestsZ) {
                CopyPixels(destZ, depths, count);
            }
        }
        DrawLanes<false>(copies ? pixels : dest, copies ? depths : destZ, us, vs, count);
        if (copies) {
            CopyPixels(pixels, dest, count);
            if constexpr (kWritesZ) {
                CopyPixels(depths, destZ, count);
            }
        }
    }

    template <bool kWhole>
    RASTER_INLINE void DrawLanes(uint16_t* pixels, uint32_t* depths, const U32x8& us, const U32x8& vs, int32_t count) {
        constexpr bool kSome = !kWhole || kTestsZ || kKeyed;  // some of the eight may stay as they are
        I16x8 drawn = kWhole ? ~I16x8{} : kLane16 < static_cast<int16_t>(count);
        U32x8 stored{};
        if constexpr (kTestsZ) {
            stored = Load<U32x8>(depths);
            drawn &= Narrow(reinterpret_cast<I32x8>(zs >= stored));
            if (!Any(drawn)) {
                return;
            }
        }

        const I16x8 shade = kShaded ? Max(Narrow(shades), I16x8{}) : I16x8{};  // 0 to 32767, whatever the gradient
        I16x8 raw;
        const I16x8 colour = Fetch(us, vs, shade, raw);
        if constexpr (kKeyed) {
            drawn &= (raw != key) | anyTexel;
        }
        I16x8 old{};
        if constexpr (kSome || (kMode & kModeBlends)) {
            old = Load<I16x8>(pixels);
        }
        const I16x8 result = PixelStage<kMode, kBuild>(colour, old, shade, context);
        Store(pixels, kSome ? (drawn ? result : old) : result);
        if constexpr (kWritesZ) {
            // What passed is the greater, so a pixel that is not drawn only has to lose.
            U32x8 written = zs;
            if constexpr (kKeyed) {
                written &= reinterpret_cast<U32x8>(Widen(drawn));
            } else if constexpr (!kWhole) {
                written = kLane32 < static_cast<uint32_t>(count) ? zs : U32x8{};
            }
            Store(depths, written > stored ? written : stored);
        }
    }

    // The colours of eight texels, and the texels themselves where the key is compared with them.
    RASTER_INLINE I16x8 Fetch(const U32x8& us, const U32x8& vs, I16x8 shade, I16x8& raw) const {
        const U32x8 index = ((us & uMask) | (vs & vMask)) >> texShift;
        if constexpr (!kIndexed) {
            raw = Gather<I16x8>(reinterpret_cast<const int16_t*>(texels), index);
            return raw;
        } else {
            alignas(16) uint16_t entry[kLanes];
            Store(entry, Gather<U16x8>(texels, index));
            if constexpr (kKeyed) {
                raw = Load<I16x8>(entry);
            }
            if constexpr (kShaded) {
                const I16x8 row = (shade >> 10) + kFirstShadeRow;
                Store(entry, Load<I16x8>(entry) | row << 8);
            }
            const auto* from = reinterpret_cast<const int16_t*>(colours);
            return I16x8{from[entry[0]], from[entry[1]], from[entry[2]], from[entry[3]],
                         from[entry[4]], from[entry[5]], from[entry[6]], from[entry[7]]};
        }
    }

    uint16_t* dest;
    uint32_t* destZ;
    int32_t room;  // columns up to the viewport's end
    const uint8_t* texels;
    const uint16_t* colours;
    uint32_t uMask;
    uint32_t vMask;
    uint32_t texShift;
    uint32_t zStep;
    uint32_t shadeStep;
    int16_t key;
    int16_t anyTexel;  // all ones when no texel can equal the key
    U32x8 zs{};
    I32x8 shades{};
    PixelContext context;
};
