// Paints the village at dusk from a place of one's choice.
#pragma once

#include "sample/generator/paint/canvas.h"
#include "sample/generator/paint/shapes.h"

struct Eye {
    CVector3 position;
    float turn = 0.0f;   // to the right, radians
    float zoom = 1.5f;   // what lies this far away reaches from the middle to the picture's edge when 1 wide
    float lift = 0.06f;  // moves the horizon up, in half widths of the picture: uprights stay upright

    // The direction through a place in a picture of that size; length 1.
    CVector3 Direction(Point2 place, int width, int height) const;
    // Where a point shows. `distance` is below 0 for what lies behind the eye.
    struct Spot {
        Point2 place;
        float distance;
        float metre;  // in pixels
    };
    Spot Project(const CVector3& point, int width, int height) const;
};

struct View {
    CCanvas picture;
    CField distance;  // of what each pixel shows, in metres
};

// Pixels that differ much from their neighbours are looked at more closely.
View PaintVillage(const Eye& eye, int width, int height);
