// The village between the old standing stone and the chapel, as a solid that rays can be cast at.
//
// Metres; x to the right, y up, z away from the hill that the pictures are painted from.
#pragma once

#include <vector>

#include "base/vector.h"

constexpr float kLochLevel = -9.3f;

// What a ray meets: colours in even steps of light, not as the screen shows them.
struct Matter {
    CVector3 colour;
    CVector3 glow;
    CVector3 normal;
};

// Never more than the way to the nearest surface.
float VillageDistance(const CVector3& point);
float GroundHeight(float x, float z);
// `width` is that of a pixel at the point: finer grain than that is left out.
Matter VillageMatter(const CVector3& point, float width);

struct Lamp {
    CVector3 position;
    CVector3 colour;
    float reach;
    float flame;  // height of the flame to be seen; 0 = it is behind a window
};
const std::vector<Lamp>& VillageLamps();

// Where smoke rises.
std::vector<CVector3> VillageChimneys();
