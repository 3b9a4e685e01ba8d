// Small things of metal and stone for the interface: a shape, what it is made of, and how light moves over it.
#pragma once

#include <functional>
#include <span>

#include "sample/generator/paint/relief.h"
#include "sample/generator/paint/shapes.h"

// Distance in pixels from a place to the shape's edge, negative inside.
using Shape = std::function<float(Point2)>;

struct Piece {
    Shape shape;
    Material material;
    float bevel = 2.5f;    // width of the round edge; the inside beyond it is flat
    float outline = 1.2f;  // dark, so that it stands out on every ground
};

// A piece made ready to be lit again and again.
class CCasting {
public:
    CCasting(const Piece& piece, int width, int height);

    // Lays it over a picture of its size. `glint` is the place of a streak of light that crosses it from the upper left
    // (0) to the lower right (1); elsewhere it does not show.
    void LayOn(CCanvas& picture, float glint = -1.0f) const;

private:
    CField distances;
    CRelief relief;
    Material material;
    float outline;
};

inline void LayPiece(CCanvas& picture, const Piece& piece) {
    CCasting(piece, picture.width, picture.height).LayOn(picture);
}

float PolygonDistance(Point2 p, std::span<const Point2> corners);
float ArcDistance(Point2 p, Point2 centre, float radius, float from,
                  float to);  // angles in turns, clockwise from right
