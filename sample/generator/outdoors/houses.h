// Buildings as they are seen from outside. The builder stands on the threshold of the door, and looks out of it.
#pragma once

#include "sample/generator/building/builder.h"

namespace scenery {

// The leaves that the game hangs into doorways are this large.
constexpr Opening kDoorway{0, 1.1f, 0, 2.1f};

struct HouseShape {
    float halfWidth = 2.4f;
    float depth = 6.5f;
    float eaves = 2.4f;
    bool isOpen = false;  // a lit passage lies behind the doorway, and no door
    int lamp = 0;         // the number of its lantern
};

void House(const CBuilder& at, const HouseShape& shape = {});

// The porch of the village hall, its gable and its roof, which the hall shares with its view from the green. The
// builder stands on the sill of its door. `doorLamp` and `endLamp` are those of the two lanterns.
void HallFront(const CBuilder& at, int doorLamp = 0, int endLamp = 0);
constexpr float kHallEaves = 3.9f;
constexpr float kHallPorch = 8.2f;  // to the end of its boards

// The village hall from outside. The builder stands on the open end of its porch.
void Hall(const CBuilder& at, int lamp);

// Its ridge runs from z = -depth to 0.
void ThatchedRoof(const CBuilder& at, float halfWidth, float depth, float eaves, float ridge);

// The doorway in its tower is open, and lies at the inner end of a portal.
void Chapel(const CBuilder& at, int lamp);
constexpr float kPortal = 0.9f;

// Open at the front and dark inside.
void Woodshed(const CBuilder& at, float halfWidth, float depth);

// A window with a round top, on a wall at z = 0; the origin is the middle of its sill.
void ArchedWindow(const CBuilder& at, float width, float height, const Material& glass);

}  // namespace scenery
