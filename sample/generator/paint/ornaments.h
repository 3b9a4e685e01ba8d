// Knots, spirals and letters of the old carvers, as heights from 0 (the ground) to 1 (the top of the band).
#pragma once

#include <string_view>

#include "sample/generator/paint/canvas.h"
#include "sample/generator/paint/shapes.h"

// A braid of three bands that runs along y, `width` wide, one full turn in `turn`.
float Braid(Point2 p, float width, float turn);
// Two bands twisted into a rope that runs along y.
float Rope(Point2 p, float width, float turn);
// Three joined spirals about the origin.
float Triskele(Point2 p, float radius);

// How deep inside each pixel lies, in pixels, 0 outside: what a chisel needs to cut a shape with sloping sides.
CField DepthInside(const CField& mask);

// Letters of a broad pen, drawn small letters with a great first one. `size` is the height of a small letter without
// its stems. The mask is 1 inside; it has room for stems above and below.
CField Lettering(std::string_view text, float size);
