// The perspective camera: where the eye stands, how camera space meets the screen and what lies in view.
//
// Camera space is the space of the camera's frame: x to the right of the screen, y down, z the depth before the eye.
#pragma once

#include <cstdint>
#include <string>

#include "base/matrix3.h"
#include "base/rect.h"
#include "scene/bounds.h"
#include "scene/frame.h"

// What a point, a sphere or a box has outside the view. The vertex pipeline keeps one such byte for each position.
constexpr uint8_t kClipLeft = 0x01;
constexpr uint8_t kClipTop = 0x02;
constexpr uint8_t kClipRight = 0x04;
constexpr uint8_t kClipBottom = 0x08;
constexpr uint8_t kClipNear = 0x10;
constexpr uint8_t kClipFar = 0x20;
constexpr uint8_t kClipPlanes = 0x3F;
constexpr uint8_t kClipOutside = 0x40;  // wholly outside; stands alone. For a face: not drawn
constexpr uint8_t kClipUsed = 0x80;     // a visible face uses this position

// Carries points of one frame's space into another's: matrix * p + offset. The matrix holds the scale.
struct RelativePlacement {
    CVector3 offset;
    CMatrix3 matrix;
    float scale = 1.0f;

    constexpr CVector3 Apply(const CVector3& p) const { return matrix * p + offset; }
};

enum class RelativeKind {
    kRotation,   // for directions
    kPlacement,  // rotation, translation and scale, for points
};

// From the space of `source` into that of `target`.
RelativePlacement RelativeTransform(const CFrame& target, const CFrame& source, RelativeKind kind);

// What the camera's settings come to. The side planes pass through the eye and their unit normals point out of the
// view; the slopes are x/z and y/z of the window's edges, one pixel further out.
struct CameraProjection {
    float fx = 0.0f, fy = 0.0f;  // pixels for each unit of x/z and y/z
    float cx = 0.0f, cy = 0.0f;  // the pixel straight ahead
    float inverseFx = 0.0f, inverseFy = 0.0f;
    float nearZ = 1.0f, farZ = 32000.0f;
    float slopeLeft = 0.0f, slopeTop = 0.0f, slopeRight = 0.0f, slopeBottom = 0.0f;
    CVector3 planeLeft, planeRight, planeTop, planeBottom;
    float depthA = 0.0f, depthB = 0.0f;  // the stored depth of z is A - B/z: 0 at the near distance, 1 at the far one
};

// The clip code of a point in camera space. `planes` leaves out pairs of planes that it cannot be outside of.
constexpr uint8_t ClassifyViewPoint(const CameraProjection& view, const CVector3& p, uint32_t planes = kClipPlanes) {
    int code = 0;
    if ((planes & (kClipNear | kClipFar)) != 0) {
        code = p.z < view.nearZ ? kClipNear : p.z > view.farZ ? kClipFar : 0;
    }
    if ((planes & (kClipLeft | kClipRight)) != 0) {
        code |= p.x < p.z * view.slopeLeft ? kClipLeft : p.x > p.z * view.slopeRight ? kClipRight : 0;
    }
    if ((planes & (kClipTop | kClipBottom)) != 0) {
        code |= p.y < p.z * view.slopeTop ? kClipTop : p.y > p.z * view.slopeBottom ? kClipBottom : 0;
    }
    return static_cast<uint8_t>(code);
}

// What the face emitters draw of a point.
struct alignas(16) ScreenVertex {
    float x = 0.0f, y = 0.0f;
    float depth = 0.0f;  // A - B/z of the camera
    float w = 0.0f;      // 1/z
};

// The point lies in camera space; its z must not be 0.
constexpr ScreenVertex ProjectViewPoint(const CameraProjection& view, const CVector3& p) {
    const float w = 1.0f / p.z;
    return {view.cx + view.fx * p.x * w, view.cy + view.fy * p.y * w, view.depthA - view.depthB * w, w};
}

class CCamera {
public:
    // 76 degrees on 640 by 480. Centre and window stay 0 until the owner sets them.
    CCamera();

    void SetNear(float distance);  // at least 1
    void SetFar(float distance);
    void SetCenter(float x, float y);
    void SetWidth(int newWidth);
    void SetHeight(int newHeight);
    void SetFocal(float fx, float fy);
    // `fov` is the horizontal field of view in radians. A width of -1 leaves everything else as it was.
    void SetFieldOfView(float fov, int newWidth = -1, int newHeight = 0, int newAspectX = 0, int newAspectY = 0);
    // The first and last rows and columns that are drawn.
    void SetWindow(int top, int bottom, int right, int left);

    // (screen x, screen y, 1/z) of a point in camera space, and back.
    CVector3 Project(const CVector3& p) const;
    CVector3 Unproject(const CVector3& screen) const;
    // The same point with its stored depth, for vertices that clipping makes.
    ScreenVertex ProjectVertex(const CVector3& p) const { return ProjectViewPoint(projection, p); }

    // Clip codes of things in camera space ...
    uint8_t ClassifyPoint(const CVector3& p) const;
    uint8_t ClassifySphere(const CVector3& centre, float radius) const;
    // ... and of a box in the space of a frame, or in a space that `toCamera` carries into camera space.
    uint8_t ClassifyBoxInFrame(const CFrame& frame, const OrientedBox& box) const;
    uint8_t ClassifyBox(const RelativePlacement& toCamera, const OrientedBox& box) const;

    const CameraProjection& Projection() const { return projection; }
    float FieldOfView() const { return fieldOfView; }
    int Width() const { return width; }
    int Height() const { return height; }
    const CRect& Window() const { return window; }

    CFrame Frame;  // places the eye
    std::string Name;

private:
    void UpdateFocal();
    void UpdateFrustum();

    CameraProjection projection;
    float fieldOfView = 0.0f;
    int width = 0, height = 0;
    int aspectX = 0, aspectY = 0;
    CRect window{};
};
