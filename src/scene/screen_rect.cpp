#include "scene/screen_rect.h"

#include <algorithm>
#include <array>
#include <cfloat>
#include <climits>

#include "scene/camera.h"

namespace {

constexpr float kFarAway = 0.0001f;  // 1/z of the points that stand for a direction

// Corners 0 to 3 lie on the side of the third axis, 4 to 7 opposite to it, in the turn of a rectangle.
constexpr struct {
    float signs[3];
    int neighbours[3];
} kCorners[8] = {
    {{-1, -1, 1}, {1, 3, 4}},  {{1, -1, 1}, {0, 2, 5}},  {{1, 1, 1}, {1, 3, 6}},  {{-1, 1, 1}, {0, 2, 7}},
    {{-1, -1, -1}, {0, 5, 7}}, {{1, -1, -1}, {1, 4, 6}}, {{1, 1, -1}, {2, 5, 7}}, {{-1, 1, -1}, {3, 4, 6}},
};

// Screen coordinates that grow with each point.
struct ScreenBounds {
    float left = FLT_MAX, top = FLT_MAX, right = -FLT_MAX, bottom = -FLT_MAX;

    void Grow(const CVector3& screen) {
        left = std::min(left, screen.x);
        right = std::max(right, screen.x);
        top = std::min(top, screen.y);
        bottom = std::max(bottom, screen.y);
    }
    bool IsEmpty() const { return left > right; }

    // With one pixel more on each side, which covers the rounding.
    CRect Pixels() const {
        return {TruncatePixel(left) - 1, TruncatePixel(top) - 1, TruncatePixel(right) + 1, TruncatePixel(bottom) + 1};
    }
};

bool IsBeforeNear(const CCamera& camera, const CVector3& p) {
    return p.z < camera.Projection().nearZ;
}

// Grows the bounds by the point where an edge passes the near plane.
void ProjectNearClippedPoint(const CCamera& camera, ScreenBounds& bounds, const CVector3& a, const CVector3& b) {
    const float nearZ = camera.Projection().nearZ;
    const CVector3 crossing = a + (b - a) * ((nearZ - a.z) / (b.z - a.z));
    bounds.Grow(camera.Project({crossing.x, crossing.y, nearZ}));
}

// The points that lie beyond the near plane, and the places where the edges of the others pass it. No bounds when all
// of them are too near.
template <size_t Count, class NeighboursOf>
ScreenBounds ProjectClipped(const CCamera& camera, const CVector3 (&points)[Count], NeighboursOf neighboursOf) {
    ScreenBounds bounds;
    for (size_t i = 0; i < Count; ++i) {
        if (!IsBeforeNear(camera, points[i])) {
            bounds.Grow(camera.Project(points[i]));
            continue;
        }
        for (const int neighbour : neighboursOf(i)) {
            if (!IsBeforeNear(camera, points[neighbour])) {
                ProjectNearClippedPoint(camera, bounds, points[neighbour], points[i]);
            }
        }
    }
    return bounds;
}

}  // namespace

DepthRect ProjectBoxToScreenDepth(const CCamera& camera, const CFrame& frame, const OrientedBox& box) {
    const RelativePlacement toCamera = RelativeTransform(camera.Frame, frame, RelativeKind::kPlacement);
    const uint8_t code = camera.ClassifyBox(toCamera, box);
    if ((code & kClipOutside) != 0) {
        return {};
    }
    const CVector3 centre = toCamera.Apply(box.centre);
    const CVector3 axes[3] = {toCamera.matrix * box.HalfAxis(0), toCamera.matrix * box.HalfAxis(1),
                              toCamera.matrix * box.HalfAxis(2)};
    CVector3 corners[8];
    float nearest = FLT_MAX;
    for (int i = 0; i < 8; ++i) {
        const auto& signs = kCorners[i].signs;
        corners[i] = centre + axes[0] * signs[0] + axes[1] * signs[1] + axes[2] * signs[2];
        nearest = std::min(nearest, corners[i].z);
    }
    const ScreenBounds bounds = ProjectClipped(
        camera, corners, [](size_t i) -> const auto& { return kCorners[i].neighbours; });
    if (bounds.IsEmpty()) {
        return {};
    }
    return {{bounds.Pixels(), true}, 1.0f / std::max(nearest, camera.Projection().nearZ)};
}

ClipRect ProjectBoxToScreen(const CCamera& camera, const CFrame& frame, const OrientedBox& box) {
    return ProjectBoxToScreenDepth(camera, frame, box);
}

CRect MapCameraWindow(const CCamera& a, const CCamera& b, const CRect& rect) {
    const RelativePlacement toA = RelativeTransform(a.Frame, b.Frame, RelativeKind::kPlacement);
    const auto left = static_cast<float>(rect.left), right = static_cast<float>(rect.right);
    const auto top = static_cast<float>(rect.top), bottom = static_cast<float>(rect.bottom);
    const auto pointAt = [&](float x, float y) { return toA.Apply(b.Unproject({x, y, kFarAway})); };
    const CVector3 corners[4] = {pointAt(left, top), pointAt(right, top), pointAt(right, bottom),
                                 pointAt(left, bottom)};
    const ScreenBounds bounds = ProjectClipped(a, corners, [](int i) { return std::array{(i + 1) % 4, (i + 3) % 4}; });
    return bounds.IsEmpty() ? CRect() : bounds.Pixels();
}

ClipRect CameraWindowOverlap(const CCamera& p, const CCamera& q) {
    ClipRect result;
    CRect seenByQ;
    if (seenByQ.Intersect(MapCameraWindow(q, p, p.Window()), q.Window())) {
        result.visible = result.rect.Intersect(MapCameraWindow(p, q, seenByQ), p.Window());
    }
    return result;
}
