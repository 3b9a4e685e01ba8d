// The ground out to the hills, with its paths, its grass and the loch.
#pragma once

#include "sample/generator/building/builder.h"

namespace scenery {

struct Path {
    std::vector<Point2> line;
    float width;
};

struct Land {
    float (*height)(Point2 p);
    std::vector<Path> paths;
    float waterLevel;

    CVector3 On(Point2 p) const { return {p.x, height(p), p.y}; }
    // 1 on bare earth and shingle, 0 in the grass.
    float Bareness(Point2 p) const;
};

// It can be walked on up to 50 metres from the origin.
void LayLand(const CBuilder& at, const Land& land);
// With some flowers.
void SowGrass(const CBuilder& at, const Land& land, const Patch& patch, float bladesPerSquareMetre);

}  // namespace scenery
