#include "objects/sight.h"

#include <cmath>

#include "decor/world_object.h"

bool IsInView(const CEntiteBase& viewer, const CEntiteBase& seen, int32_t degrees) {
    constexpr float kRadiansPerDegree = 0.017444444f;  // with pi as 3.14
    const Placement& eye = viewer.GetFrame().World();
    const CVector3 ahead = eye.orientation.Rotate({0, 0, -1});
    const CVector3 way = seen.GetFrame().World().position - eye.position;
    const float angle = std::atan2(ahead.x * way.z - ahead.z * way.x, ahead.x * way.x + ahead.z * way.z);
    return std::fabs(angle) <= static_cast<float>(degrees) * kRadiansPerDegree;
}
