// The rectangles that boxes and other cameras' windows cover on a camera's screen. They are not cut at its window.
#pragma once

#include <cstdint>

#include "base/rect.h"
#include "base/vector.h"
#include "scene/bounds.h"

class CCamera;
class CFrame;

struct ClipRect {
    CRect rect;  // all 0 when nothing is visible
    bool visible = false;
};

struct DepthRect : ClipRect {
    float depth = 0.0f;  // 1/z of the nearest point
};

// The screen rectangle of a box in the space of the frame, with one pixel more on each side.
ClipRect ProjectBoxToScreen(const CCamera& camera, const CFrame& frame, const OrientedBox& box);
DepthRect ProjectBoxToScreenDepth(const CCamera& camera, const CFrame& frame, const OrientedBox& box);

// The rectangle of A's screen through which A sees what B sees through `rect`, for cameras that stand at one place.
// When A sees none of it, the rectangle is the pixel (0, 0).
CRect MapCameraWindow(const CCamera& a, const CCamera& b, const CRect& rect);
// The part of the window of P that Q sees through its own window.
ClipRect CameraWindowOverlap(const CCamera& p, const CCamera& q);

// The whole part of a screen coordinate, toward zero. What lies too far out to calculate with comes nearer.
constexpr int32_t TruncatePixel(float coordinate) {
    constexpr float kFarOut = 0x1p28f;
    return static_cast<int32_t>(coordinate > -kFarOut ? coordinate < kFarOut ? coordinate : kFarOut : -kFarOut);
}
