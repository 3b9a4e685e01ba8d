// Things of stone, wood, metal and paper, built up layer by layer. Lengths are pixels of the 800x600 screen.
#pragma once

#include "sample/generator/carving/both_sizes.h"
#include "sample/generator/pictures/cast.h"

struct Stuff {
    Material material;
    float (*grain)(Point2) = nullptr;                          // heights of its surface
    CVector3 (*stain)(Point2, const CVector3& lit) = nullptr;  // its colour, where that is not the same all over
};

extern const Stuff kMossyStone, kPaleStone, kOakBoards, kBrass, kTarnished, kParchment;
Stuff Leather(const CVector3& colour);

struct Cut {
    float bevel = 2;   // width of the round edge
    float shadow = 2;  // how far it falls, to the lower right
    float light = 1;
};

Shape Disc(Point2 centre, float radius);
Shape Slab(Point2 corner, Point2 size, float round = 0);
// A band of that width about the edge of a shape.
Shape Rim(const Shape& shape, float width);

class CCarving {
public:
    CCarving(int width, int height) : picture(width * kMasterDots, height * kMasterDots) {}

    void Raise(const Shape& shape, const Stuff& stuff, const Cut& cut = {});
    // A hollow with a floor of one colour, shaded by its upper left edge.
    void Sink(const Shape& shape, const CVector3& floor, float depth = 4);
    // Bands that lie where `heights` is above 0: see paint/ornaments.h.
    void Emboss(const std::function<float(Point2)>& heights, const Stuff& stuff, float light = 1);
    // Flat paint, or light that comes from behind.
    void Fill(const Shape& shape, const std::function<CVector3(Point2)>& colour, float opacity = 1);
    // Adds light in and about a shape, on what is there already.
    void Glow(const Shape& shape, const CVector3& light, float reach);

    CCanvas picture;  // a master

private:
    CField Sample(const std::function<float(Point2)>& function) const;
    // visit(place, column, row, texel)
    template <class Visit>
    void ForEachDot(const Visit& visit);
};
