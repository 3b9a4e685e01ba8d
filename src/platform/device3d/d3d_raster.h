// Draws textured triangles, in screen space, on all cores.
#pragma once

#include <cstddef>
#include <cstdint>
#include <vector>

#include "platform/d3d.h"
#include "platform/device3d/texels.h"

namespace plat::raster {

struct Vertex {
    float x, y, z, rhw;
    D3DCOLOR diffuse, specular;
    float u, v;
    float u2, v2;  // nobody reads the second texture pair
};
static_assert(sizeof(Vertex) == 40);

struct Target {
    int width;  // of both surfaces
    uint8_t* pixels;
    ptrdiff_t pitch;
    bool is555;
    uint8_t* depth;  // 16 bits each, nearer is smaller; null = none
    ptrdiff_t depthPitch;
};

// One side of a texture stage: two arguments and what becomes of them.
struct Combine {
    DWORD operation;  // D3DTOP_
    bool firstIsTexture, secondIsTexture;
    bool ReadsTexture() const {
        return (operation != D3DTOP_SELECTARG2 && firstIsTexture) ||
               (operation != D3DTOP_SELECTARG1 && secondIsTexture);
    }
    bool ReadsDiffuse() const {
        return (operation != D3DTOP_SELECTARG2 && !firstIsTexture) ||
               (operation != D3DTOP_SELECTARG1 && !secondIsTexture);
    }
    bool operator==(const Combine&) const = default;
};

// Everything that is the same for all triangles of a draw call.
struct State {
    RECT clip;
    const Texels* texels;  // null = nothing reads the texture
    Combine color, alpha;
    DWORD address;                     // D3DTADDRESS_
    bool magnifyLinear, minifyLinear;  // else the nearest texel
    bool zTest, zWrite;                // nothing is written without the test
    DWORD zFunction;                   // D3DCMP_
    bool alphaTest;
    DWORD alphaFunction;
    int alphaReference;
    DWORD sourceBlend, targetBlend;  // D3DBLEND_; ONE and ZERO replace what was there
    bool addSpecular;
    DWORD cull;  // D3DCULL_
};

// Three vertices a triangle, drawn in their order. A pixel belongs to a triangle when its middle lies inside; on a
// left or upper edge it is left out and on a right or lower edge drawn, so that neighbours meet without gap or overlap.
struct Draw {
    State state;
    size_t firstVertex, vertexCount;
};
void DrawTriangles(const Target& target, const std::vector<Vertex>& vertices, const std::vector<Draw>& draws);

// For tests: the code for any x86-64 processor in place of the best one. Both give the same pixels.
void UsePortableCode(bool on);

}  // namespace plat::raster
