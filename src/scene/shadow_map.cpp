#include "scene/shadow_map.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "base/matrix3.h"
#include "raster/span_modes.h"
#include "raster/span_registers.h"
#include "scene/camera.h"
#include "scene/collide.h"
#include "scene/screen_rect.h"

namespace {

constexpr float kFieldOfView = std::numbers::pi_v<float> / 9;  // 20 degrees
constexpr CVector3 kUp(0.0f, -1.0f, 0.0f);

// The convex outline of the points, from the topmost on, without points in the middle of its edges. Empty when they
// all lie on one line.
std::vector<ScreenPoint> ConvexOutline(std::vector<ScreenPoint> points) {
    std::sort(points.begin(), points.end(),
              [](const ScreenPoint& a, const ScreenPoint& b) { return a.y != b.y ? a.y < b.y : a.x < b.x; });
    std::vector<ScreenPoint> outline;
    // Down one side, then up the other. Points that do not lie outside the last edge fall away.
    const auto follow = [&outline](auto begin, auto end) {
        const size_t start = outline.size();
        for (auto p = begin; p != end; ++p) {
            while (outline.size() >= start + 2) {
                const ScreenPoint a = outline[outline.size() - 2], b = outline.back();
                if ((int64_t{b.x} - a.x) * (int64_t{p->y} - a.y) > (int64_t{b.y} - a.y) * (int64_t{p->x} - a.x)) {
                    break;
                }
                outline.pop_back();
            }
            outline.push_back(*p);
        }
        outline.pop_back();  // the other side begins with it
    };
    follow(points.begin(), points.end());
    follow(points.rbegin(), points.rend());
    if (outline.size() < 3) {
        outline.clear();
    }
    return outline;
}

// A plane of the frame's space in world space.
Plane ToWorld(const CFrame& frame, const Plane& plane) {
    const Placement& place = frame.World();
    const CVector3 normal = place.orientation.Rotate(plane.normal);
    return {normal, plane.distance * place.scale + Dot(normal, place.position)};
}

}  // namespace

CShadowMap::CShadowMap(int width, int height) : Viewport{0, height - 1, width - 1, 0} {
    Image.Create(width, height, CPixelFormat().SetFromCode(kFormatZ16));
}

void CShadowMap::Update() {
    const auto width = static_cast<float>(Image.width);
    const auto height = static_cast<float>(Image.height);
    Projector->SetFieldOfView(kFieldOfView, Image.width, Image.height, Image.width, Image.height);
    Projector->SetCenter(width / 2, height / 2);
    Projector->SetWindow(Viewport.top, Viewport.bottom, Viewport.right, Viewport.left);

    const Placement& boxPlace = BoxFrame.World();
    const CVector3 centre = boxPlace.ToOuter(CasterBox.centre);
    const float radius = (CasterBox.radius == 0.0f ? 1.0f : CasterBox.radius) * boxPlace.scale;
    const float distance = width / height * radius / std::sin(kFieldOfView / 2);
    const CVector3 toCaster = centre - Projector->Frame.GetPosition(g_RootFrame);
    if (toCaster.LengthSquared() > 0.0f) {
        Projector->Frame.SetOrientation(g_RootFrame, CQuaternion::LookAt(toCaster.Normalized(), kUp));
    }
    const CVector3 ahead = Projector->Frame.GetOrientation(g_RootFrame).Rotate({0.0f, 0.0f, 1.0f});
    Projector->Frame.SetPosition(g_RootFrame, centre - ahead * distance);

    // Zooms in until the box fills the picture.
    const ClipRect caster = ProjectBoxToScreen(*Projector, BoxFrame, CasterBox);
    if (!caster.visible) {
        return;
    }
    const auto zoom = [](float focal, int size, int low, int high) {
        const int half = size / 2;
        const int margin = std::min(low, size - high);
        return margin > 0 ? focal * static_cast<float>(half) / static_cast<float>(half - margin) : focal;
    };
    const CameraProjection& projection = Projector->Projection();
    Projector->SetFocal(zoom(projection.fx, Image.width, caster.rect.left, caster.rect.right),
                        zoom(projection.fy, Image.height, caster.rect.top, caster.rect.bottom));
}

// Where the light that passes one pixel of the projector's picture meets the ground, on the viewer's screen.
ScreenPoint CShadowMap::GroundPoint(int column, int row) const {
    const Plane ground = ToWorld(PlaneFrame, ReceiverPlane);
    const Placement& eye = Projector->Frame.World();
    const CVector3 screen(static_cast<float>(column), static_cast<float>(row), 1.0f / Projector->Projection().farZ);
    const CVector3 farPoint = eye.ToOuter(Projector->Unproject(screen));
    const PlaneHit hit = SegmentPlaneCross(eye.position, farPoint, ground);
    CVector3 seen = Viewer->Frame.World().ToInner(hit.hit ? hit.point : farPoint);
    seen.z = std::max(seen.z, Viewer->Projection().nearZ);
    const CVector3 pixel = Viewer->Project(seen);
    return {TruncatePixel(pixel.x), TruncatePixel(pixel.y)};
}

void CShadowMap::ProjectHull(CScreenRegion& region) {
    Hull.clear();
    // What the projector sees of the ground, and the caster itself, for what stands near it.
    const CRect& window = Projector->Window();
    std::vector<ScreenPoint> points = {GroundPoint(window.left, window.top), GroundPoint(window.right, window.top),
                                       GroundPoint(window.left, window.bottom),
                                       GroundPoint(window.right, window.bottom)};
    const ClipRect caster = ProjectBoxToScreen(*Viewer, BoxFrame, CasterBox);
    if (caster.visible) {
        const auto& [left, top, right, bottom] = caster.rect;
        points.insert(points.end(), {{left, bottom}, {left, top}, {right, top}, {right, bottom}});
    }

    const auto [left, right] = std::minmax_element(
        points.begin(), points.end(), [](const ScreenPoint& a, const ScreenPoint& b) { return a.x < b.x; });
    const auto [top, bottom] = std::minmax_element(
        points.begin(), points.end(), [](const ScreenPoint& a, const ScreenPoint& b) { return a.y < b.y; });
    if (right->x < 0 || left->x >= Destination->width || bottom->y < 0 || top->y >= Destination->height) {
        return;
    }
    Hull = ConvexOutline(std::move(points));
    if (!Hull.empty()) {
        region.AddPolygon(Hull.data(), static_cast<uint32_t>(Hull.size()));
    }
}

void CShadowMap::Draw() {
    if (Hull.empty()) {
        return;
    }
    const CImageLock destination(*Destination, kImageRead | kImageWrite);
    const CImageLock depths(*DepthTarget, kImageRead);
    const CImageLock picture(Image, kImageRead);
    Rasterizer.SetDestination(Destination);
    Rasterizer.SetZBuffer(DepthTarget);
    Rasterizer.SetViewport({0, Destination->height - 1, Destination->width - 1, 0});
    Rasterizer.SetColor(Colour);
    Rasterizer.SetTexture(&Image);
    Rasterizer.SelectMode(kShadowFlat);
    Rasterizer.Begin();
    g_Raster.ShadowThreshold = Grey;
    Rasterizer.SetProjection(0, *Viewer, *Projector);
    for (const ScreenPoint& p : Hull) {
        g_Raster.VertexEnd->X = static_cast<float>(p.x);
        g_Raster.VertexEnd->Y = static_cast<float>(p.y);
        g_Raster.VertexEnd->Z = 0.0f;
        ++g_Raster.VertexEnd;
    }
    Rasterizer.DrawTriangle();
    Rasterizer.End();
}

// A point on the viewer's screen lies in the direction q = ((x - cx) / fx, (y - cy) / fy, 1), and at z * q when z is
// its depth. The projector sees that at z * (turn * q) + offset. Its column, its row and its depth there are linear in
// x and y, each as z * (along x, along y, constant) + a term of its own.
void CSoftRasterizer::SetProjection(uint32_t mode, CCamera& viewer, CCamera& projector) {
    FaceFlags = mode & 0x3F;
    const RelativePlacement toProjector = RelativeTransform(projector.Frame, viewer.Frame, RelativeKind::kPlacement);
    const CameraProjection& from = viewer.Projection();
    const CameraProjection& to = projector.Projection();
    const auto& turn = toProjector.matrix.m;
    const auto set = [&from](const float(&row)[3], float focal, float offset, float& dx, float& dy, float& constant,
                             float& add) {
        dx = focal * row[0] * from.inverseFx;
        dy = focal * row[1] * from.inverseFy;
        constant = focal * row[2] - dx * from.cx - dy * from.cy;
        add = focal * offset;
    };
    SpanRegisters& r = g_Raster;
    set(turn[0], to.fx, toProjector.offset.x, r.ShadowSdx, r.ShadowSdy, r.ShadowS0, r.ShadowSAdd);
    set(turn[1], to.fy, toProjector.offset.y, r.ShadowTdx, r.ShadowTdy, r.ShadowT0, r.ShadowTAdd);
    set(turn[2], 1.0f, toProjector.offset.z, r.ShadowRdx, r.ShadowRdy, r.ShadowR0, r.ShadowRAdd);

    r.ShadowOffsetS = to.cx;
    r.ShadowOffsetT = to.cy;
    r.ShadowLowS = -to.cx;
    r.ShadowLowT = -to.cy;
    r.ShadowHighS = static_cast<float>(projector.Width()) - to.cx;
    r.ShadowHighT = static_cast<float>(projector.Height()) - to.cy;
    r.VertexEnd = r.VertexArray;
}
