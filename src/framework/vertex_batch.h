// Triangles on their way to the 3D device: polygons of points that are already on the screen, drawn many at once.
#pragma once

#include <cstdint>
#include <memory>

#include "base/vector.h"

// As the device reads it, see D3DFVF_SCREENVERTEX.
struct D3DBatchVertex {
    float x, y, z, rhw;  // pixels, depth and 1/w
    uint32_t diffuse, specular;
    float u0, v0;
    float u1, v1;
};
static_assert(sizeof(D3DBatchVertex) == 40);

// An ARGB word from channels of 0 to 1. What is above counts as 1.
uint32_t PackColor(float red, float green, float blue, float alpha);
inline uint32_t PackColor(const CVector4& colour) {
    return PackColor(colour.x, colour.y, colour.z, colour.w);
}
// Red, green, blue and alpha; packing them gives the same word again.
CVector4 UnpackColor(uint32_t argb);

// A polygon begins with BeginPolygon. The attributes of each corner come first, then AddVertex with its place; what is
// not set keeps what the slot held before. Fans become triangle lists on the way.
class CD3DVertexBatch {
public:
    static constexpr uint32_t kCapacity = 65535;
    static constexpr uint32_t kMostCorners = 64;  // of one polygon

    CD3DVertexBatch();

    // Draws what waits when another polygon might not fit.
    void BeginPolygon();

    // Red, green, blue and alpha.
    void SetDiffuse(const CVector4& colour) { next->diffuse = PackColor(colour); }
    void SetSpecular(const CVector4& colour) { next->specular = PackColor(colour); }
    void SetTexCoord0(float u, float v);
    void SetTexCoord1(float u, float v);
    void AddVertex(float x, float y, float z, float rhw);

    // What the two flags below put in place of the vertices' own colours.
    void SetColorOverride(uint32_t argb);

    // Draws what waits.
    void Flush();
    // Forgets it.
    void Clear() { next = first = slots.get(); }

    uint32_t Count() const { return static_cast<uint32_t>(next - slots.get()); }
    const D3DBatchVertex* Slots() const { return slots.get(); }
    // The slot that the next AddVertex completes.
    D3DBatchVertex& Next() { return *next; }

    bool OverridesColor = false;  // the whole diffuse colour
    bool OverridesAlpha = false;  // its alpha alone

private:
    std::unique_ptr<D3DBatchVertex[]> slots;
    D3DBatchVertex* next;
    D3DBatchVertex* first;  // of the current polygon
    uint32_t overrideColor = 0;
    uint32_t overrideAlpha = 0;
};
