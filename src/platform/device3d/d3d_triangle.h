// A triangle made ready for its rows: edges, and each value as a plane over the screen.
#pragma once

#include "platform/device3d/d3d_raster.h"

namespace plat::raster {

// Always runs from its upper to its lower end, so that two triangles get the same pixels from their common edge.
struct Edge {
    double x, y, slope;
    double At(double row) const { return x + (row - y) * slope; }
};

// A value that changes evenly over the screen: at the triangle's reference point, and per pixel.
struct Plane {
    float value, dx, dy;
};

struct Triangle {
    const State* state;
    int firstRow, endRow;  // inside the clip rectangle
    Edge whole, upper, lower;
    double middle;  // the row where the lower edge takes over
    bool wholeIsLeft;
    bool linear;       // texture filter
    bool sameDiffuse;  // one colour at all corners, or nobody looks
    bool sameSpecular;
    bool insideTexture;  // the address mode does not matter
    float x, y;          // the reference point
    D3DCOLOR diffuse, specular;
    // All but z are divided by w; the texture pair counts texels.
    Plane z, rhw, u, v;
    Plane diffuses[4], speculars[4];  // blue, green, red, alpha

    // The columns of a row: the first one inside and the first one after.
    void Columns(int row, int& first, int& end) const;
};

// False when there is nothing to draw.
bool SetUp(const State& state, const Vertex* corners, Triangle& triangle);

}  // namespace plat::raster
