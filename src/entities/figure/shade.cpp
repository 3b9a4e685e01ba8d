#include "entities/figure/shade.h"

#include <algorithm>

#include "scene/hull.h"
#include "scene/shadow_map.h"

namespace {

constexpr int kShadowMapSize = 128;
constexpr double kFadePerSecond = 0.5;
constexpr float kFootprintPerWidth = 1.4f;

}  // namespace

CEntityShade::CEntityShade() = default;

CEntityShade::~CEntityShade() = default;

void CEntityShade::Reset(bool inShade) {
    dark = lit = inShade;
    lightColour = inShade ? kBlack : kWhite;
    lightLevel = inShade ? 1.0f : 0.0f;
}

void CEntityShade::Fade(double seconds) {
    const auto change = static_cast<float>(seconds * kFadePerSecond);
    lightLevel = std::clamp(dark ? lightLevel - change : lightLevel + change, 0.0f, 1.0f);
}

void CEntityShade::SetFootprint(float width) {
    const float half = 0.5f * width * kFootprintPerWidth;
    footprint = {{{-half, 0.0f, half}, {half, 0.0f, half}, {half, 0.0f, -half}, {-half, 0.0f, -half}}};
}

OrientedBox CEntityShade::GetShadeBox(const CFrame& frame) const {
    std::array<CVector3, 4> corners;
    std::ranges::transform(footprint, corners.begin(), [&](const CVector3& p) { return frame.World().ToOuter(p); });
    return FitOrientedBox(corners);
}

CShadowMap& CEntityShade::ShadowMap() {
    if (!shadowMap) {
        shadowMap = std::make_unique<CShadowMap>(kShadowMapSize, kShadowMapSize);
    }
    return *shadowMap;
}
