// Carved and cast things, lit from the upper left as everything in the interface is.
#pragma once

#include "sample/generator/paint/canvas.h"

struct Material {
    CVector3 dark;     // in the shade
    CVector3 bright;   // in full light
    CVector3 glint;    // where it mirrors the light
    float polish = 8;  // how sharply
};

constexpr Material kSlate{{0.045f, 0.055f, 0.075f}, {0.34f, 0.38f, 0.45f}, {0.10f, 0.12f, 0.15f}, 6};
constexpr Material kGold{{0.20f, 0.09f, 0.03f}, {0.95f, 0.66f, 0.28f}, {0.75f, 0.68f, 0.48f}, 14};
constexpr Material kSilver{{0.10f, 0.12f, 0.17f}, {0.72f, 0.78f, 0.86f}, {0.55f, 0.55f, 0.55f}, 16};
constexpr Material kIron{{0.04f, 0.04f, 0.05f}, {0.36f, 0.37f, 0.40f}, {0.35f, 0.36f, 0.38f}, 10};
constexpr Material kWood{{0.07f, 0.04f, 0.025f}, {0.50f, 0.32f, 0.18f}, {0.08f, 0.07f, 0.05f}, 5};

// The colour at each pixel of a surface whose heights are in pixels.
class CRelief {
public:
    explicit CRelief(CField heights);

    CVector3 Lit(int x, int y, const Material& material) const;

private:
    CField heights;
    CField surroundings;  // blurred: hollows lie below them and get less light
};
