// Paints a scenery by casting rays at it.
#pragma once

#include <optional>

#include "sample/generator/paint/canvas.h"
#include "sample/generator/rays/lighting.h"
#include "sample/writers/panorama_writer.h"

namespace scenery {

// A flat picture, and the eye behind it.
struct Window {
    CVector3 eye;
    CVector3 ahead, right, down;  // each of length 1
    int width, height;
    float focus;  // how far the picture is from the eye, in pixels

    // As wide a view as the game's cameras have.
    static Window Towards(const CVector3& eye, const CVector3& target, int width, int height);

    Ray Through(float x, float y) const;
};

struct Painting {
    CCanvas picture;
    CField nearness;  // 1 / distance along the window's axis
};

// Works on all cores. The scenery must outlive it.
class CPainter {
public:
    explicit CPainter(const Scenery& scenery);

    Painting Paint(const Window& window) const;
    PaintedPanorama PaintPanorama(const CVector3& eye) const;

private:
    class CLightSheet;

    CVector3 Look(const Ray& ray, const CLightSheet& lights, int x, int y) const;
    std::optional<Touch> FirstTouch(const Ray& ray) const;
    CVector3 ColourAt(const Touch& touch) const;
    CVector3 Mirrored(const Ray& ray, const Touch& water) const;

    const Scenery& scenery;
    CRayTree bodies;
    CRayTree trimmings;
    CLighting lighting;
};

// From the scenery's space into the game's, where y points down.
constexpr CVector3 ToWorld(const CVector3& p) {
    return {p.x, -p.y, p.z};
}

}  // namespace scenery
