// The mode words that SelectMode may be asked for: those that the span table has rows for.
#pragma once

#include <array>
#include <cstddef>

#include "raster/raster_routines.h"

// Without texture colours. The depth-only modes write the z image alone.
constexpr uint32_t kFlat = kModeFlat;
constexpr uint32_t kDepthOnly16 = kModeZi16 | kModeZTest | kModeZ;
constexpr uint32_t kDepthOnly32 = kModeZi32 | kModeZTest | kModeZ;
constexpr uint32_t kFlatZ32 = kFlat | kDepthOnly32;
constexpr uint32_t kShadowFlat = kModeShadow | kModeDepthTexture16 | kFlatZ32;

// A textured mode is one of the groups below, linear or perspective, with one of these kinds: what is done with a
// texel.
constexpr uint32_t kKindPlain = 0;
constexpr uint32_t kKindOpacity = kModeKey;
constexpr uint32_t kKindShade = kModeShade;
constexpr uint32_t kKindOpacityShade = kModeKey | kModeShade;
constexpr uint32_t kKindAdd = kModeAdd;
constexpr uint32_t kKindAddShade = kModeAdd | kModeShade;  // not in the portable build
constexpr uint32_t kKindSrcSubDest = kModeSrcSubDest;
constexpr uint32_t kKindDestSubSrc = kModeDestSubSrc;
constexpr uint32_t kKindAddVar = kModeAdd | kModeVar;
constexpr uint32_t kKindSrcSubDestVar = kModeSrcSubDest | kModeVar;
constexpr uint32_t kKindDestSubSrcVar = kModeDestSubSrc | kModeVar;
constexpr uint32_t kKindVarShade = kModeVar | kModeShade;
constexpr uint32_t kKindVarOpacityShade = kModeVar | kModeKey | kModeShade;

// Texel size and z, for affine and for perspective stepping.
struct TextureGroup {
    uint32_t linear, perspective;
};
constexpr uint32_t kGroupZ = kModeZ | kModeZTest | kModeZi32;
constexpr TextureGroup kTexture8 = {kModeTexture | kModeTexture8,
                                    kModeTexture | kModeTexture8 | kModePerspective | kModeZ};
constexpr TextureGroup kZi32Texture8 = {kTexture8.linear | kGroupZ, kTexture8.perspective | kGroupZ};
constexpr TextureGroup kTexture16 = {kModeTexture, kModeTexture | kModePerspective | kModeZ};
constexpr TextureGroup kZi32Texture16 = {kTexture16.linear | kGroupZ, kTexture16.perspective | kGroupZ};

constexpr size_t kPortableTexturedRows = 96;
constexpr size_t kProcessorTexturedRows = 104;

// In the order in which the span table holds them.
constexpr std::array<uint32_t, kPortableTexturedRows> PortableTexturedModes() {
    constexpr uint32_t kinds[] = {kKindPlain,         kKindOpacity,       kKindShade,      kKindOpacityShade,
                                  kKindAdd,           kKindSrcSubDest,    kKindDestSubSrc, kKindAddVar,
                                  kKindSrcSubDestVar, kKindDestSubSrcVar, kKindVarShade,   kKindVarOpacityShade};
    std::array<uint32_t, kPortableTexturedRows> modes{};
    size_t row = 0;
    for (const TextureGroup& group : {kTexture8, kZi32Texture8, kTexture16, kZi32Texture16}) {
        for (const uint32_t base : {group.linear, group.perspective}) {
            for (const uint32_t kind : kinds) {
                modes[row++] = base | kind;
            }
        }
    }
    return modes;
}

// Each perspective row follows its linear twin, which may stand in for it on small polygons.
constexpr std::array<uint32_t, kProcessorTexturedRows> ProcessorTexturedModes() {
    constexpr uint32_t withZ[] = {kKindShade,           kKindOpacityShade, kKindAdd,     kKindVarShade,
                                  kKindVarOpacityShade, kKindPlain,        kKindOpacity, kKindAddShade,
                                  kKindSrcSubDest,      kKindDestSubSrc,   kKindAddVar,  kKindSrcSubDestVar,
                                  kKindDestSubSrcVar};
    constexpr uint32_t withoutZ[] = {kKindAddVar,       kKindSrcSubDestVar, kKindDestSubSrcVar, kKindShade,
                                     kKindOpacityShade, kKindAdd,           kKindVarShade,      kKindVarOpacityShade,
                                     kKindPlain,        kKindOpacity,       kKindAddShade,      kKindSrcSubDest,
                                     kKindDestSubSrc};
    std::array<uint32_t, kProcessorTexturedRows> modes{};
    size_t row = 0;
    for (const TextureGroup& group : {kZi32Texture8, kTexture8, kZi32Texture16, kTexture16}) {
        for (const uint32_t kind : group.linear& kModeZTest ? withZ : withoutZ) {
            modes[row++] = group.linear | kind;
            modes[row++] = group.perspective | kind | kModeLinearTwin;
        }
    }
    return modes;
}
