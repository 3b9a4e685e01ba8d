#include "scene/screen_rect.h"

#include <gtest/gtest.h>

#include <cmath>
#include <numbers>
#include <random>

#include "scene/camera.h"

namespace {

// 100 pixels for each unit of x/z, the middle at (50, 50).
CCamera MakeCamera() {
    CCamera camera;
    camera.SetFocal(100, 100);
    camera.SetCenter(50, 50);
    camera.SetWindow(0, 99, 99, 0);
    return camera;
}

OrientedBox BoxAt(const CVector3& centre, const CVector3& half) {
    return OrientedBox::Of({centre - half, centre + half});
}

}  // namespace

TEST(ScreenRect, OfBoxes) {
    const CCamera camera = MakeCamera();
    const CFrame frame(g_RootFrame, {0, 0, 10}, {}, 1);
    const struct {
        const char* what;
        OrientedBox box;
        CRect rect;  // all 0: not visible
        float depth;
    } cases[] = {
        {"inside the view", BoxAt({0, 0, 1}, {2, 1, 1}), {29, 39, 71, 61}, 0.1f},
        {"behind the eye", BoxAt({0, 0, -20}, {1, 1, 1}), {}, 0},
        {"around the eye, up to the near plane", BoxAt({0, 0, -10}, {1, 1, 0.9f}), {}, 0},
        {"from behind the eye to 10 before it", BoxAt({0, 0, -10}, {1, 0.1f, 10}), {-51, 39, 151, 61}, 1},
        {"the left edge at -0.5", BoxAt({-4.55f, 0, 0}, {0.5f, 1, 0}), {-1, 39, 10, 61}, 0.1f},
    };
    for (const auto& c : cases) {
        const DepthRect result = ProjectBoxToScreenDepth(camera, frame, c.box);
        EXPECT_EQ(result.visible, c.rect != CRect()) << c.what;
        EXPECT_EQ(result.rect, c.rect) << c.what << ": " << result.rect.left << " " << result.rect.top << " "
                                       << result.rect.right << " " << result.rect.bottom;
        if (result.visible) {
            EXPECT_FLOAT_EQ(result.depth, c.depth) << c.what;
        }
        EXPECT_EQ(ProjectBoxToScreen(camera, frame, c.box).rect, c.rect);
    }
}

// Every visible point of a box lies in its rectangle, which is not larger than that.
TEST(ScreenRect, HoldsWhatCanBeSeenOfTurnedBoxes) {
    const CCamera camera = MakeCamera();
    std::mt19937 random(8);
    std::uniform_real_distribution<float> unit(-1, 1);
    int cut = 0;
    for (int round = 0; round < 300; ++round) {
        const CFrame frame(g_RootFrame, {3 * unit(random), 3 * unit(random), 5 + 5 * unit(random)},
                           {{unit(random), unit(random), unit(random)}, 3 * unit(random)}, 1.5f);
        const OrientedBox box = BoxAt({unit(random), 0, 0}, {2, 1 + unit(random), 0.5f});
        const DepthRect result = ProjectBoxToScreenDepth(camera, frame, box);
        CRect seen(INT32_MAX, INT32_MAX, INT32_MIN, INT32_MIN);
        float depth = 0;
        constexpr int kPoints = 17;  // on each axis, the corners among them
        for (int i = 0; i < kPoints * kPoints * kPoints; ++i) {
            const auto along = [i](int divisor) {
                return 2.0f * static_cast<float>(i / divisor % kPoints) / (kPoints - 1) - 1;
            };
            const CVector3 p =
                frame.World().ToOuter(box.centre + box.HalfAxis(0) * along(1) + box.HalfAxis(1) * along(kPoints) +
                                      box.HalfAxis(2) * along(kPoints * kPoints));
            if (p.z >= 1) {
                const CVector3 pixel = camera.Project(p);
                seen = {std::min(seen.left, TruncatePixel(pixel.x)), std::min(seen.top, TruncatePixel(pixel.y)),
                        std::max(seen.right, TruncatePixel(pixel.x)), std::max(seen.bottom, TruncatePixel(pixel.y))};
                depth = std::max(depth, pixel.z);
            }
        }
        if (!result.visible) {
            EXPECT_TRUE(seen.left > seen.right || seen.right < 0 || seen.left > 99 || seen.bottom < 0 || seen.top > 99);
            continue;
        }
        EXPECT_LE(result.rect.left, seen.left) << round;
        EXPECT_LE(result.rect.top, seen.top) << round;
        EXPECT_GE(result.rect.right, seen.right) << round;
        EXPECT_GE(result.rect.bottom, seen.bottom) << round;
        EXPECT_GE(result.depth, depth * 0.9999f) << round;
        if (result.depth < 1) {
            EXPECT_LE(result.rect.right - result.rect.left, seen.right - seen.left + 4) << round;
            EXPECT_NEAR(result.depth, depth, 1e-2) << round;
        } else {
            ++cut;
        }
    }
    EXPECT_GT(cut, 20);
}

TEST(ScreenRect, OfAnotherCamerasWindow) {
    const CCamera p = MakeCamera();
    CCamera q = MakeCamera();
    const auto turn = [&q](float degrees) {
        q.Frame.SetOrientation(g_RootFrame, {{0, 1, 0}, degrees * std::numbers::pi_v<float> / 180});
    };
    EXPECT_EQ(MapCameraWindow(p, q, {10, 20, 30, 40}), CRect(9, 19, 31, 41)) << "the same view";

    // 30 degrees to the right: from its left edge on, 26.6 degrees to the left of its middle.
    turn(30);
    const ClipRect overlap = CameraWindowOverlap(p, q);
    EXPECT_TRUE(overlap.visible);
    EXPECT_NEAR(overlap.rect.left, 50 + 100 * std::tan(3.435 * std::numbers::pi / 180), 2);
    EXPECT_EQ(overlap.rect.right, 99);
    EXPECT_EQ(overlap.rect.top, 0);
    EXPECT_EQ(overlap.rect.bottom, 99);

    turn(70);
    EXPECT_FALSE(CameraWindowOverlap(p, q).visible);

    turn(180);
    EXPECT_EQ(MapCameraWindow(p, q, q.Window()), CRect());
    EXPECT_EQ(CameraWindowOverlap(p, q).rect, CRect()) << "the one pixel (0, 0)";
}
