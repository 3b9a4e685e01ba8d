// A circular wipe from a plain colour to a picture.
#pragma once

#include "base/color.h"
#include "imaging/image.h"

class CIris {
public:
    void Start(int durationMs, const CColor& newColour);

    // Draws the wipe of this moment; false once the whole picture shows. Both images are locked 16-bit images of one
    // size.
    bool Step(CImageBase& target, CImageBase& picture);

private:
    double startTime = 0;    // seconds
    float progress = -1.0f;  // below 0 until the first step
    int duration = 0;        // milliseconds
    CColor colour;
};

// One picture of the wipe; a progress of 1 shows the whole picture.
void DrawIris(CImageBase& target, CImageBase& picture, const CColor& colour, float progress);
