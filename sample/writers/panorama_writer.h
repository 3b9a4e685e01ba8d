// Writes the files of a panorama: six pictures with their depths, or one packed film.
#pragma once

#include <array>
#include <cstdint>
#include <span>
#include <string>
#include <vector>

#include "base/vector.h"

constexpr int kPanoramaSide = 512;

// One face of the cube around the eye, row by row from the top. A texel shows what lies behind its middle.
struct PaintedFace {
    std::vector<uint16_t> colours;  // r5g5b5
    std::vector<float> depths;      // 1 / distance along the face's axis, 0 to 1
};

struct PaintedPanorama {
    CVector3 origin;                   // the eye's place in the world
    std::array<PaintedFace, 6> faces;  // front, back, up, down, left, right
};

// What is added to the panorama's name for the files of a face.
constexpr const char* kPanoramaEndings[6] = {"ft", "bk", "up", "dn", "lf", "rt"};

std::string WriteFaceTga(const PaintedFace& face);
std::string WriteFaceZbf(const PaintedFace& face, const CVector3& origin);

enum class DepthPacking {
    Blocks,  // "ZB": 8 x 8 pixels between 16-bit corners, for any distance
    Grid     // "ZB3": 4 x 4 pixels between corners linear in 1/z, with residuals
};
std::string WritePackedPanorama(const PaintedPanorama& panorama, DepthPacking packing);

// The depth pictures alone, as the decoders take them; width and height are multiples of 8. The distances of a grid lie
// between `nearest` and `farthest`.
std::string PackDepthBlocks(std::span<const float> depths, uint32_t width, uint32_t height);
struct PackedGrid {
    std::string header;  // 88 bytes
    std::string data;
};
PackedGrid PackDepthGrid(std::span<const float> depths, uint32_t width, uint32_t height, const CVector3& origin,
                         float nearest, float farthest);
