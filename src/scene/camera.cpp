#include "scene/camera.h"

#include <cmath>

namespace {

constexpr float kDefaultFieldOfView = 1.3264503f;  // 76 degrees

// The bits of a thing that reaches `extentAlong(n)` from its centre `c` in the direction of n, against the side planes.
template <class Extent>
uint8_t ClassifySides(const CameraProjection& view, const CVector3& c, uint8_t code, Extent extentAlong) {
    const struct {
        const CVector3& normal;
        uint8_t bit;
    } sides[] = {{view.planeLeft, kClipLeft},
                 {view.planeRight, kClipRight},
                 {view.planeTop, kClipTop},
                 {view.planeBottom, kClipBottom}};
    for (const auto& side : sides) {
        const float distance = Dot(side.normal, c);
        const float extent = extentAlong(side.normal);
        if (distance > extent) {
            return kClipOutside;
        }
        if (distance > 0.0f || extent > -distance) {
            code |= side.bit;
        }
    }
    return code;
}

// The near and far bits of a thing whose centre lies beyond the near distance.
uint8_t ClassifyDepthBeyondNear(const CameraProjection& view, float z, float extent) {
    const uint8_t nearBit = z - extent <= view.nearZ ? kClipNear : 0;
    if (z < view.farZ) {
        return z + extent > view.farZ ? nearBit | kClipFar : nearBit;
    }
    return z - extent > view.farZ ? kClipOutside : nearBit | kClipFar;
}

uint8_t ClassifyHalfAxes(const CameraProjection& view, const CVector3& c, const CVector3 (&axes)[3]) {
    const float depth = std::fabs(axes[0].z) + std::fabs(axes[1].z) + std::fabs(axes[2].z);
    const uint8_t code = c.z > view.nearZ           ? ClassifyDepthBeyondNear(view, c.z, depth)
                         : view.nearZ < c.z + depth ? kClipNear
                                                    : kClipOutside;
    if (code == kClipOutside) {
        return code;
    }
    return ClassifySides(view, c, code, [&axes](const CVector3& n) {
        return std::fabs(Dot(n, axes[0])) + std::fabs(Dot(n, axes[1])) + std::fabs(Dot(n, axes[2]));
    });
}

}  // namespace

RelativePlacement RelativeTransform(const CFrame& target, const CFrame& source, RelativeKind kind) {
    const Placement& to = target.World();
    const Placement& from = source.World();
    RelativePlacement result;
    result.matrix = CMatrix3::FromQuaternion(to.orientation.Conjugate().Multiply(from.orientation));
    if (kind == RelativeKind::kPlacement) {
        result.offset = to.ToInner(from.position);
        const float ratio = from.scale / to.scale;
        for (auto& row : result.matrix.m) {
            for (float& value : row) {
                value *= ratio;
            }
        }
        result.scale = NonZeroScale(NonZeroScale(from.scale) / to.scale);
    }
    return result;
}

CCamera::CCamera() {
    SetFieldOfView(kDefaultFieldOfView, 640, 480, 4, 3);
}

void CCamera::SetNear(float distance) {
    projection.nearZ = distance < 1.0f ? 1.0f : distance;
    UpdateFrustum();
}

void CCamera::SetFar(float distance) {
    projection.farZ = distance;
    UpdateFrustum();
}

void CCamera::SetCenter(float x, float y) {
    projection.cx = x;
    projection.cy = y;
    UpdateFrustum();
}

void CCamera::SetWidth(int newWidth) {
    width = newWidth;
    UpdateFocal();
}

void CCamera::SetHeight(int newHeight) {
    height = newHeight;
    UpdateFocal();
}

void CCamera::SetFocal(float fx, float fy) {
    projection.fx = fx;
    projection.fy = fy;
    UpdateFrustum();
}

void CCamera::SetFieldOfView(float fov, int newWidth, int newHeight, int newAspectX, int newAspectY) {
    fieldOfView = fov;
    if (newWidth != -1) {
        width = newWidth;
        height = newHeight;
        aspectX = newAspectX;
        aspectY = newAspectY;
    }
    UpdateFocal();
}

void CCamera::SetWindow(int top, int bottom, int right, int left) {
    window = CRect(left, top, right, bottom);
    UpdateFrustum();
}

void CCamera::UpdateFocal() {
    const float aspect = static_cast<float>(aspectX) / static_cast<float>(aspectY);
    projection.fx = static_cast<float>(width) / (2.0f * std::tan(fieldOfView * 0.5f));
    projection.fy = projection.fx * (static_cast<float>(width) / static_cast<float>(height)) / aspect;
    UpdateFrustum();
}

void CCamera::UpdateFrustum() {
    CameraProjection& p = projection;
    p.inverseFx = 1.0f / p.fx;
    p.inverseFy = 1.0f / p.fy;

    // One pixel more on each side, so that points on the border columns and rows are inside.
    p.slopeLeft = (static_cast<float>(window.left) - p.cx - 1.0f) / p.fx;
    p.slopeRight = (static_cast<float>(window.right) - p.cx + 1.0f) / p.fx;
    p.slopeTop = (static_cast<float>(window.top) - p.cy - 1.0f) / p.fy;
    p.slopeBottom = (static_cast<float>(window.bottom) - p.cy + 1.0f) / p.fy;

    p.planeLeft = CVector3(-1.0f, 0.0f, p.slopeLeft).Normalized();
    p.planeRight = CVector3(1.0f, 0.0f, -p.slopeRight).Normalized();
    p.planeTop = CVector3(0.0f, -1.0f, p.slopeTop).Normalized();
    p.planeBottom = CVector3(0.0f, 1.0f, -p.slopeBottom).Normalized();

    p.depthA = p.farZ / (p.farZ - p.nearZ);
    p.depthB = p.nearZ * p.depthA;
}

CVector3 CCamera::Project(const CVector3& p) const {
    const ScreenVertex vertex = ProjectVertex(p);
    return {vertex.x, vertex.y, vertex.w};
}

CVector3 CCamera::Unproject(const CVector3& screen) const {
    const float z = 1.0f / screen.z;
    return {z * (screen.x - projection.cx) * projection.inverseFx,
            z * (screen.y - projection.cy) * projection.inverseFy, z};
}

uint8_t CCamera::ClassifyPoint(const CVector3& p) const {
    return ClassifyViewPoint(projection, p);
}

uint8_t CCamera::ClassifySphere(const CVector3& centre, float radius) const {
    const float z = centre.z;
    uint8_t code = 0;
    if (z > projection.nearZ) {
        code = ClassifyDepthBeyondNear(projection, z, radius);
    } else if (z + radius <= projection.nearZ) {
        code = kClipOutside;
    } else {
        code = z + radius > projection.farZ ? kClipNear | kClipFar : kClipNear;
    }
    if (code == kClipOutside) {
        return code;
    }
    return ClassifySides(projection, centre, code, [radius](const CVector3&) { return radius; });
}

uint8_t CCamera::ClassifyBoxInFrame(const CFrame& frame, const OrientedBox& box) const {
    const Placement& eye = Frame.World();
    const Placement& from = frame.World();
    const float scale = NonZeroScale(NonZeroScale(from.scale) / eye.scale);
    CVector3 axes[3];
    for (int i = 0; i < 3; ++i) {
        axes[i] = eye.orientation.RotateInverse(from.orientation.Rotate(box.HalfAxis(i) * scale));
    }
    return ClassifyHalfAxes(projection, eye.ToInner(from.ToOuter(box.centre)), axes);
}

uint8_t CCamera::ClassifyBox(const RelativePlacement& toCamera, const OrientedBox& box) const {
    const CVector3 axes[3] = {toCamera.matrix * box.HalfAxis(0), toCamera.matrix * box.HalfAxis(1),
                              toCamera.matrix * box.HalfAxis(2)};
    return ClassifyHalfAxes(projection, toCamera.Apply(box.centre), axes);
}
