// The light that arrives at the points of a scenery.
#pragma once

#include "sample/generator/rays/scenery.h"

namespace scenery {

constexpr float kHorizon = 3000;  // metres

// Where a ray met a triangle.
struct Touch {
    Touch(const Triangles& triangles, const Ray& ray, const Hit& hit);

    CVector3 point;
    CVector3 normal;  // on the ray's side
    CVector3 above;   // the point, lifted off its triangle: rays start here
    Point2 place;
    size_t material;
};

// One call casts only a few rays. The mean over all `turn`s below `turns` is the whole light, so neighbouring pixels
// take turns and share what they find.
class CLighting {
public:
    CLighting(const Scenery& scenery, const CRayTree& bodies)
        : scenery(scenery), bodies(bodies), unseen(scenery.unseen.corners) {}

    // From the sun and the lamps.
    CVector3 Direct(const Touch& touch, int turn, int turns) const;
    // From the sky and from other surfaces.
    CVector3 Scattered(const Touch& touch, int turn, int turns) const;
    // Both, without any ray.
    CVector3 Guessed(const Touch& touch) const;

    // What is left of `light` after that way through haze, mist and smoke, with the halos of the lamps. The ray's
    // direction has length 1.
    CVector3 ThroughAir(const CVector3& light, const Ray& ray, float way) const;

private:
    bool IsBlocked(const Ray& ray, float limit) const;
    CVector3 FromOneLamp(const Touch& touch, float choice) const;
    CVector3 ThroughSmoke(CVector3 light, const Ray& ray, float way) const;

    const Scenery& scenery;
    const CRayTree& bodies;
    CRayTree unseen;
};

}  // namespace scenery
