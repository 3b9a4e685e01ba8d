// What the decor hides: a coarse map of a panorama face's depths, and coarser and coarser ones above it.
#pragma once

#include <array>
#include <cstdint>

#include "imaging/image.h"

// Depths are reciprocal: larger is nearer. The maps hold them in units of 1/32768.
//
// Everything has a plain and a vector form with the same results, but for decor at the distance 1 exactly, which the
// vector form takes for a hair farther.
class COcclusionMap {
public:
    // `size` is a power of two.
    void Init(uint32_t size);
    // Of the face whose pixels IsVisible is asked about.
    void SetScale(float faceWidth, float faceHeight);

    // Takes the farthest depth of each block of the face. Faces in a format other than "d32" and "z32" change nothing.
    void Build(CImageBase& faceDepths) { Build(map, faceDepths); }
    void Build(CImageBase& mapImage, CImageBase& faceDepths);
    // Always after Build.
    void BuildLevel();

    // False when everything in that rectangle of the face lies in front of the depth. True may be wrong.
    bool IsVisible(float left, float top, float right, float bottom, float depth) const;

    CImage& Map() { return map; }
    uint32_t Size() const { return size; }

private:
    // Texels of the levels above the map: the largest map value of their block below, and above it, counted down from
    // 0xFFFF, the smallest.
    struct Level {
        uint32_t* texels;
        uint32_t width;
    };

    CImage map;
    CImage pyramid;
    std::array<Level, 16> levels{};  // 0 is the map itself and has no texels
    uint32_t size = 0;
    float scaleX = 0, scaleY = 0;  // map cells for each pixel of the face
};
