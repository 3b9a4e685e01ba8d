// The light on an entity and the shadow under it. The renderer follows it in and out of the shade from frame to frame.
#pragma once

#include <array>
#include <cstdint>
#include <memory>

#include "scene/bounds.h"

class CFrame;
class CShadowMap;

class CEntityShade {
public:
    static constexpr uint32_t kWhite = 0xFFFFFFFF;
    static constexpr uint32_t kBlack = 0xFF000000;

    CEntityShade();
    ~CEntityShade();

    bool castsShadow = false;
    bool tracking = true;           // the renderer may write `dark`
    bool dark = false;              // it stands in the shade, and its own shadow fades away
    bool lit = false;               // `lightColour` tints it
    uint32_t lightColour = kWhite;  // 0xAARRGGBB

    // The strength of its shadow, 0 to 1.
    float LightLevel() const { return lightLevel; }
    // About the origin, on the ground. A point until it is set.
    const std::array<CVector3, 4>& Footprint() const { return footprint; }
    // In world space, of the footprint under that frame.
    OrientedBox GetShadeBox(const CFrame& frame) const;
    // Made when it is first asked for.
    CShadowMap& ShadowMap();

    // It has just appeared, in the shade or outside.
    void Reset(bool inShade);
    void Fade(double seconds);
    void SetFootprint(float width);

private:
    float lightLevel = 0.0f;
    std::array<CVector3, 4> footprint;
    std::unique_ptr<CShadowMap> shadowMap;
};
