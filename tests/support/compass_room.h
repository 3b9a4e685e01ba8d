// A room whose colours tell the direction one looks in, and whose walls stand at known distances: from any pixel of a
// view one can say what it must show.
#pragma once

#include <algorithm>
#include <cmath>

#include "sample/writers/panorama_writer.h"
#include "scene/camera.h"

constexpr CVector3 kCompassWalls{3, 2, 5};  // half the room's size

// 1 / the distance of the wall, times the length of the direction.
inline float CompassDepth(const CVector3& direction) {
    return std::max({std::fabs(direction.x) / kCompassWalls.x, std::fabs(direction.y) / kCompassWalls.y,
                     std::fabs(direction.z) / kCompassWalls.z});
}

// Red grows to the right, green downward, blue ahead: 0 to 31.
inline CVector3 CompassColour(const CVector3& direction) {
    return (direction.Normalized() + CVector3(1, 1, 1)) * 15.5f;
}

struct Sight {
    uint16_t colour;  // r5g5b5
    float depth;      // 1 / the distance, in lengths of the direction
};

// look(direction) says what is seen there.
template <class Look>
PaintedPanorama PaintByDirection(const CVector3& origin, Look look) {
    constexpr CVector3 kFaces[6][3] = {{{0, 0, 1}, {1, 0, 0}, {0, 1, 0}},  {{0, 0, -1}, {-1, 0, 0}, {0, 1, 0}},
                                       {{0, -1, 0}, {1, 0, 0}, {0, 0, 1}}, {{0, 1, 0}, {1, 0, 0}, {0, 0, -1}},
                                       {{-1, 0, 0}, {0, 0, 1}, {0, 1, 0}}, {{1, 0, 0}, {0, 0, -1}, {0, 1, 0}}};
    PaintedPanorama panorama;
    panorama.origin = origin;
    for (size_t face = 0; face < 6; ++face) {
        const auto& [ahead, right, down] = kFaces[face];
        for (int y = 0; y < kPanoramaSide; ++y) {
            for (int x = 0; x < kPanoramaSide; ++x) {
                const auto slope = [](int texel) { return (static_cast<float>(texel) + 0.5f - 256) / 255; };
                const Sight sight = look(ahead + right * slope(x) + down * slope(y));
                panorama.faces[face].colours.push_back(sight.colour);
                panorama.faces[face].depths.push_back(sight.depth);
            }
        }
    }
    return panorama;
}

inline PaintedPanorama PaintCompassRoom(const CVector3& origin = {}) {
    return PaintByDirection(origin, [](const CVector3& direction) {
        const CVector3 colour = CompassColour(direction) + CVector3(0.5f, 0.5f, 0.5f);
        const auto channel = [](float value) { return std::min(static_cast<int>(value), 31); };
        return Sight{static_cast<uint16_t>(channel(colour.x) << 10 | channel(colour.y) << 5 | channel(colour.z)),
                     CompassDepth(direction)};
    });
}

// The direction of a pixel's middle, 1 long ahead of the camera.
inline CVector3 DirectionAt(const CCamera& camera, int x, int y) {
    const CameraProjection& p = camera.Projection();
    const CVector3 inView((static_cast<float>(x) + 0.5f - p.cx) * p.inverseFx,
                          (static_cast<float>(y) + 0.5f - p.cy) * p.inverseFy, 1);
    return camera.Frame.GetOrientation(g_RootFrame).Rotate(inView);
}

// How far the pixels of a view are from what they must show, in steps of five bits: the worst one.
inline float WorstCompassError(const CCamera& camera, const CImageBase& view) {
    float worst = 0;
    for (int y = 0; y < view.height; ++y) {
        for (int x = 0; x < view.width; ++x) {
            const uint32_t pixel =
                ConvertPixel(CPixelFormat().SetFromCode(kFormatX8R8G8B8), view.format, view.RowAs<uint16_t>(y)[x]);
            const auto shown = [pixel](int shift) { return static_cast<float>(pixel >> shift & 0xFF) / 8; };
            const CVector3 wanted = CompassColour(DirectionAt(camera, x, y));
            worst = std::max({worst, std::fabs(shown(16) - wanted.x), std::fabs(shown(8) - wanted.y),
                              std::fabs(shown(0) - wanted.z)});
        }
    }
    return worst;
}

// A camera of 76 degrees for a picture of that size.
inline void AimCamera(CCamera& camera, int width, int height, const CVector3& direction) {
    camera.SetFieldOfView(1.3264503f, width, height, 4, 3);
    camera.SetCenter(static_cast<float>(width) / 2, static_cast<float>(height) / 2);
    camera.SetWindow(0, height - 1, width - 1, 0);
    camera.Frame.SetOrientation(g_RootFrame, CQuaternion::LookAt(direction, {0.01f, -1, 0.02f}));
}
