#include "scene/shadow_map.h"

#include <algorithm>
#include <cmath>

#include "imaging/shadow_pass.h"
#include "raster/span_registers.h"
#include "scene/camera.h"
#include "scene/collide.h"
#include "scene/screen_rect.h"
#include "support/near.h"
#include "support/raster_target.h"

namespace {

constexpr int kWidth = 320, kHeight = 240, kPicture = 128;

// A viewer before a floor at height 0. On it stands a box, lit from above by the projector.
class ShadowMapTest : public testing::Test {
protected:
    ShadowMapTest() {
        viewer.SetFieldOfView(1, kWidth, kHeight, 4, 3);
        viewer.SetCenter(kWidth / 2, kHeight / 2);
        viewer.SetWindow(0, kHeight - 1, kWidth - 1, 0);
        viewer.Frame.SetPosition(g_RootFrame, {0, -3, -6});
        viewer.Frame.SetOrientation(g_RootFrame, CQuaternion::LookAt({0, 0.5f, 1}, {0, -1, 0}));
        projector.Frame.SetPosition(g_RootFrame, {-4, -9, 2});
        CreateLocked(shadows, kWidth, kHeight, kFormatA4R4G4B4);
        std::fill_n(shadows.RowAs<uint16_t>(0), kWidth * kHeight, kNoShadow);
        CreateLocked(depths, kWidth, kHeight, kFormatZ32);
        region.Resize(kWidth, kHeight);

        map.Projector = &projector;
        map.Viewer = &viewer;
        map.Destination = &shadows;
        map.DepthTarget = &depths;
        map.ReceiverPlane = {{0, 1, 0}, 0};
        map.CasterBox = OrientedBox::Of(caster);
    }

    // Where the ray through a pixel meets the floor; `z` becomes its depth.
    static CVector3 OnFloor(const CCamera& camera, float x, float y, float& z) {
        const CVector3 ahead = camera.Unproject({x, y, 1});
        const Placement& eye = camera.Frame.World();
        z = -eye.position.y / (eye.ToOuter(ahead).y - eye.position.y);
        return eye.ToOuter(ahead * z);
    }

    void DrawFloorDepths() {
        for (int y = 0; y < kHeight; ++y) {
            for (int x = 0; x < kWidth; ++x) {
                float z = 0;
                OnFloor(viewer, static_cast<float>(x), static_cast<float>(y), z);
                depths.RowAs<uint32_t>(y)[x] = z > 0 ? static_cast<uint32_t>(0x1p31f / z) : 0;
            }
        }
    }

    // The box as the projector sees it, ray by ray.
    void DrawCaster() {
        map.Image.LockAccess(kImageWrite, 0);
        for (int y = 0; y < kPicture; ++y) {
            for (int x = 0; x < kPicture; ++x) {
                uint16_t& entry = map.Image.RowAs<uint16_t>(y)[x] = 0;
                for (float z = 20; z >= 1; z -= 0.02f) {
                    const CVector3 p = projector.Frame.World().ToOuter(
                        projector.Unproject({static_cast<float>(x) + 0.5f, static_cast<float>(y) + 0.5f, 1 / z}));
                    if (SegmentOverlapsBox(p, p, caster)) {
                        entry = static_cast<uint16_t>(32768 / z);
                    }
                }
            }
        }
        map.Image.UnlockAccess();
    }

    BoundingBox caster = {{-0.5f, -2, -0.5f}, {0.5f, -0.5f, 0.5f}};
    CCamera viewer, projector;
    CImage shadows, depths;
    CScreenRegion region;
    CShadowMap map{kPicture, kPicture};
};

}  // namespace

TEST_F(ShadowMapTest, ProjectorStandsWhereTheCasterFillsItsPicture) {
    const CVector3 before = projector.Frame.GetPosition(g_RootFrame);
    map.Update();
    const CVector3 toCaster = map.CasterBox.centre - projector.Frame.GetPosition(g_RootFrame);
    EXPECT_NEAR(std::sqrt(toCaster.LengthSquared()), 5.7588f * map.CasterBox.radius, 1e-3);
    EXPECT_TRUE(IsNear(toCaster.Normalized(), (map.CasterBox.centre - before).Normalized())) << "it keeps its bearing";
    const CRect rect = ProjectBoxToScreen(projector, map.BoxFrame, map.CasterBox).rect;
    EXPECT_NEAR(std::min(rect.left, kPicture - rect.right), 0, 2);
    EXPECT_NEAR(std::min(rect.top, kPicture - rect.bottom), 0, 2);

    map.Update();
    EXPECT_TRUE(IsNear(map.CasterBox.centre - projector.Frame.GetPosition(g_RootFrame), toCaster)) << "stays there";

    map.CasterBox.radius = 0;
    map.Update();
    EXPECT_NEAR(std::sqrt((map.CasterBox.centre - projector.Frame.GetPosition(g_RootFrame)).LengthSquared()), 5.7588f,
                1e-3);

    projector.Frame.SetPosition(g_RootFrame, map.CasterBox.centre);  // no bearing
    map.Update();
    EXPECT_TRUE(std::isfinite(projector.Frame.GetPosition(g_RootFrame).x));
}

TEST_F(ShadowMapTest, DarkensWhatTheCasterHidesFromTheLight) {
    DrawFloorDepths();
    map.Update();
    DrawCaster();
    map.ProjectHull(region);
    map.Draw();

    const CVector3 light = projector.Frame.GetPosition(g_RootFrame);
    int hidden = 0, wrong = 0;
    for (int y = 0; y < kHeight; ++y) {
        for (int x = 0; x < kWidth; ++x) {
            float z = 0;
            const CVector3 p = OnFloor(viewer, static_cast<float>(x), static_cast<float>(y), z);
            const bool isHidden = z > 0 && SegmentOverlapsBox(p, light, caster);
            const bool isDark = shadows.RowAs<uint16_t>(y)[x] != kNoShadow;
            hidden += isHidden;
            wrong += isHidden != isDark;
            const uint64_t cell = uint64_t{1} << (63 - x / region.CellWidth);
            ASSERT_TRUE(!isDark || (region.Rows[static_cast<size_t>(y)] & cell) != 0) << x << ", " << y;
        }
    }
    EXPECT_GT(hidden, 1000);
    EXPECT_LT(wrong, hidden / 10) << "only along the outline";
}

TEST_F(ShadowMapTest, HullIsConvexAndOnlyWhereSomethingCanBeSeen) {
    map.Update();
    map.ProjectHull(region);
    ASSERT_GE(map.Hull.size(), 3u);
    EXPECT_TRUE(region.Dirty);
    for (size_t i = 0; i < map.Hull.size(); ++i) {
        const ScreenPoint a = map.Hull[i], b = map.Hull[(i + 1) % map.Hull.size()];
        const ScreenPoint c = map.Hull[(i + 2) % map.Hull.size()];
        EXPECT_GT((b.x - a.x) * (c.y - a.y) - (b.y - a.y) * (c.x - a.x), 0);
    }

    region.Clear();
    viewer.Frame.SetOrientation(g_RootFrame, CQuaternion::LookAt({0, -1, -1}, {0, -1, 0}));
    map.ProjectHull(region);
    EXPECT_TRUE(map.Hull.empty());
    EXPECT_FALSE(region.Dirty);
    map.Draw();
    EXPECT_EQ(std::count(shadows.RowAs<uint16_t>(0), shadows.RowAs<uint16_t>(0) + kWidth * kHeight, kNoShadow),
              kWidth * kHeight);
}
