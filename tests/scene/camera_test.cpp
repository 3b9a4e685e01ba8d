#include "scene/camera.h"

#include <numbers>

#include "support/near.h"

namespace {

constexpr float kDegree = std::numbers::pi_v<float> / 180;

// 640 by 480 with the slopes of a 90-degree view: x and y up to about z and 3/4 z are inside.
class CameraTest : public testing::Test {
protected:
    CameraTest() {
        camera.SetFieldOfView(90 * kDegree, 640, 480, 4, 3);
        camera.SetCenter(320, 240);
        camera.SetWindow(0, 479, 639, 0);
        camera.SetNear(2);
        camera.SetFar(100);
    }
    CCamera camera;
};

TEST(Camera, StartsWithItsDefaults) {
    CCamera camera;
    EXPECT_NEAR(camera.Projection().fx, 409.58, 0.01);
    EXPECT_FLOAT_EQ(camera.Projection().fy, camera.Projection().fx);
    camera.SetNear(0.5f);
    EXPECT_EQ(camera.Projection().nearZ, 1);
    camera.SetWidth(320);
    camera.SetFieldOfView(90 * kDegree);
    EXPECT_NEAR(camera.Projection().fx, 160, 0.001) << "the width stays";
}

TEST_F(CameraTest, ProjectsAndBack) {
    EXPECT_TRUE(IsNear(camera.Project({10, -5, 20}), {320 + 160, 240 - 80, 0.05f}, 1e-3f));
    EXPECT_TRUE(IsNear(camera.Unproject(camera.Project({10, -5, 20})), {10, -5, 20}, 1e-4f));
    EXPECT_NEAR(camera.ProjectVertex({10, -5, 2}).depth, 0, 1e-6) << "at the near distance";
    EXPECT_NEAR(camera.ProjectVertex({10, -5, 100}).depth, 1, 1e-6) << "at the far distance";
}

TEST_F(CameraTest, BorderColumnsAreInside) {
    EXPECT_FLOAT_EQ(camera.Projection().slopeLeft, -321 / camera.Projection().fx);
    EXPECT_FLOAT_EQ(camera.Projection().slopeRight, 320 / camera.Projection().fx);
}

TEST_F(CameraTest, ClassifiesPoints) {
    const struct {
        CVector3 point;
        int code;
    } cases[] = {{{0, 0, 50}, 0},
                 {{0, 0, 2}, 0},
                 {{0, 0, 100}, 0},
                 {{0, 0, 1.9f}, kClipNear},
                 {{0, 0, 101}, kClipFar},
                 {{-60, -60, 50}, kClipLeft | kClipTop},
                 {{60, 60, 50}, kClipRight | kClipBottom},
                 {{60, 0, 1}, kClipRight | kClipNear}};
    for (const auto& c : cases) {
        EXPECT_EQ(camera.ClassifyPoint(c.point), c.code) << c.point.x << " " << c.point.y << " " << c.point.z;
    }
}

// A cube of half size e and a sphere of radius e: both cross the same planes, or lie outside together.
TEST_F(CameraTest, ClassifiesSpheresAndBoxes) {
    camera.SetNear(20);
    const struct {
        CVector3 centre;
        float extent;
        int code;
    } cases[] = {{{0, 0, 50}, 5, 0},
                 {{0, 0, 22}, 5, kClipNear},
                 {{0, 0, 15}, 5, kClipOutside},
                 {{0, 0, 16}, 5, kClipNear},
                 {{0, 0, 98}, 3, kClipFar},
                 {{0, 0, 102}, 3, kClipFar},
                 {{0, 0, 104}, 3, kClipOutside},
                 {{-49, 0, 50}, 4, kClipLeft},
                 {{-51, 0, 50}, 4, kClipLeft},
                 {{-60, 0, 50}, 4, kClipOutside},
                 {{0, 38, 50}, 4, kClipBottom}};
    for (const auto& c : cases) {
        SCOPED_TRACE(testing::Message() << c.centre.x << " " << c.centre.y << " " << c.centre.z << " / " << c.extent);
        EXPECT_EQ(camera.ClassifySphere(c.centre, c.extent), c.code);
        OrientedBox box;
        box.centre = c.centre;
        std::fill_n(box.halfExtents, 3, c.extent);
        EXPECT_EQ(camera.ClassifyBox({}, box), c.code);
    }
}

TEST_F(CameraTest, ClassifiesBoxesInTheSpaceOfAFrame) {
    camera.Frame.SetPosition(g_RootFrame, {0, 0, -10});
    CFrame frame(g_RootFrame, {-30, 0, 20}, CQuaternion({0, 1, 0}, 0.3f), 2);
    OrientedBox box;
    box.halfExtents[0] = 1;
    box.halfExtents[1] = 1;
    const auto toCamera = RelativeTransform(camera.Frame, frame, RelativeKind::kPlacement);
    for (float length = 0; length < 40; length += 0.5f) {
        box.halfExtents[2] = length;
        EXPECT_EQ(camera.ClassifyBoxInFrame(frame, box), camera.ClassifyBox(toCamera, box)) << length;
    }
}

TEST(RelativeTransform, CarriesPointsAndDirections) {
    const CFrame target(g_RootFrame, {1, 2, 3}, CQuaternion({0, 1, 0}, 0.5f), 2);
    const CFrame source(g_RootFrame, {-4, 0, 9}, CQuaternion({1, 1, 0}, 1.1f), 5);
    const CVector3 p(1, -2, 0.5f);
    const RelativePlacement points = RelativeTransform(target, source, RelativeKind::kPlacement);
    EXPECT_TRUE(IsNear(points.Apply(p), target.World().ToInner(source.World().ToOuter(p)), 1e-4f));
    EXPECT_FLOAT_EQ(points.scale, 2.5f);

    const RelativePlacement directions = RelativeTransform(target, source, RelativeKind::kRotation);
    EXPECT_TRUE(IsNear(directions.Apply(p), source.GetOrientation(&target).Rotate(p)));

    const RelativePlacement self = RelativeTransform(source, source, RelativeKind::kPlacement);
    EXPECT_TRUE(IsNear(self.matrix, CMatrix3()));
    EXPECT_EQ(self.offset, CVector3());
}

}  // namespace
