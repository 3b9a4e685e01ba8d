#include "panorama/warp_cube.h"

#include <gtest/gtest.h>

#include <cstring>
#include <memory>

#include "base/cpu_info.h"
#include "panorama/warp_raster.h"
#include "raster/span_registers.h"
#include "support/compass_room.h"
#include "support/near.h"

namespace {

constexpr int kWidth = 203;
constexpr int kHeight = 151;

constexpr uint32_t kP5 = kCpuFpu;
constexpr uint32_t kMmx = kCpuMmx;
constexpr uint32_t kPentium2 = kCpuMmx | kCpuConditionalMove;
constexpr uint32_t kSse2 = kPentium2 | kCpuSse2;
constexpr uint32_t kK63d = kCpu3DNow;
constexpr uint32_t kK7 = kCpu3DNow | kCpuConditionalMove;

// Level, up, down, along every edge of the cube and into its corners. In the last two, a pixel lies exactly between two
// faces whose common edge is cut before the eye.
constexpr CVector3 kDirections[] = {{0, 0, 1},
                                    {0, 0, -1},
                                    {1, 0, 0},
                                    {-1, 0, 0},
                                    {0, 1, 0},
                                    {0, -1, 0},
                                    {1, 0, 1},
                                    {-1, 0, 1.2f},
                                    {0.1f, 1, 1},
                                    {0.1f, -1, 1},
                                    {1, 1, 1},
                                    {-1, -1, -1},
                                    {1, -0.7f, 0},
                                    {-1, 0.6f, 0},
                                    {0.3f, 0.2f, -1},
                                    {0.25f, -0.4f, 0.55f},
                                    {1.75f, -0.95f, 0.65f}};

void FillImage(CImage& image, int width, int height, int format) {
    image.Create(width, height, CPixelFormat().SetFromCode(format));
    std::memset(image.pixels, 0xA5, static_cast<size_t>(image.RowStride()) * static_cast<size_t>(height));
}

class WarpCube : public testing::Test {
protected:
    WarpCube() {
        const PaintedPanorama room = PaintCompassRoom();
        for (size_t face = 0; face < kFaceCount; ++face) {
            colours[face].Create(kFaceSize, kFaceSize, CPixelFormat().SetFromCode(kFormatR5G5B5));
            std::memcpy(colours[face].pixels, room.faces[face].colours.data(), room.faces[face].colours.size() * 2);
            depths[face].Create(kFaceSize, kFaceSize, CPixelFormat().SetFromCode(kFormatZ32));
            std::transform(room.faces[face].depths.begin(), room.faces[face].depths.end(),
                           depths[face].RowAs<uint32_t>(0),
                           [](float depth) { return static_cast<uint32_t>(depth * 2147483648.0f); });
            colourFaces[face] = &colours[face];
            depthFaces[face] = &depths[face];
        }
        raster.SetViewport({0, kHeight - 1, kWidth - 1, 0});
    }

    void DrawColours(CImage& target, bool filtered) {
        raster.SetZBuffer(nullptr);
        raster.SetDestination(&target);
        raster.Begin();
        cube.DrawFaces(raster, camera, colourFaces, filtered);
        raster.End();
    }

    void DrawDepths(CImage& target) {
        raster.SetDestination(nullptr);
        raster.SetZBuffer(&target);
        raster.Begin();
        cube.DrawDepth(raster, camera, depthFaces);
        raster.End();
    }

    std::array<CImage, kFaceCount> colours, depths;
    FaceImages colourFaces, depthFaces;
    CWarpCube cube{kFaceSize};
    CCubeCamera cubeCamera{kFaceSize};
    CWarpRasterizer raster;
    CCamera camera;
};

TEST_F(WarpCube, EachFaceCameraLooksItsWay) {
    constexpr CVector3 kAhead[] = {{0, 0, 1}, {0, 0, -1}, {0, -1, 0}, {0, 1, 0}, {-1, 0, 0}, {1, 0, 0}};
    for (int face = 0; face < kFaceCount; ++face) {
        const CCamera& taken = cubeCamera.GetFaceCamera(face);
        EXPECT_TRUE(IsNear(taken.Frame.GetOrientation(g_RootFrame).Rotate({0, 0, 1}), kAhead[face])) << face;
    }
    const CCamera& front = cubeCamera.GetFaceCamera(kFaceFront);
    EXPECT_TRUE(IsNear(front.Project({1, 1, 1}), {511, 511, 1}, 0.01f));
    EXPECT_TRUE(IsNear(front.Project({-1, -1, 1}), {1, 1, 1}, 0.01f));
}

// A mirrored or turned face, a seam or a gap would be many steps off.
TEST_F(WarpCube, ShowsTheRightColourInEveryDirection) {
    CImage target;
    for (const uint32_t cpu : {0u, kP5, kMmx, kPentium2, kSse2, kK63d, kK7}) {
        raster.ProcessorClass(cpu);
        for (const bool filtered : {false, true}) {
            for (const CVector3& direction : kDirections) {
                AimCamera(camera, kWidth, kHeight, direction);
                FillImage(target, kWidth, kHeight, kFormatR5G5B5);
                DrawColours(target, filtered);
                EXPECT_LT(WorstCompassError(camera, target), 1.2f)
                    << g_Raster.CurName << ", toward " << testing::PrintToString(direction.x) << ' ' << direction.y
                    << ' ' << direction.z;
            }
        }
    }
}

TEST_F(WarpCube, DepthsAreThoseBeforeTheViewer) {
    CImage depth32, depth16;
    camera.SetNear(1);
    camera.SetFar(50);
    for (const uint32_t cpu : {0u, kMmx, kSse2, kK63d}) {
        raster.ProcessorClass(cpu);
        for (const CVector3& direction : kDirections) {
            AimCamera(camera, kWidth, kHeight, direction);
            FillImage(depth32, kWidth, kHeight, kFormatZ32);
            FillImage(depth16, kWidth, kHeight, kFormatD16);
            DrawDepths(depth32);
            DrawDepths(depth16);
            float worst32 = 0;
            float worst16 = 0;
            for (int y = 0; y < kHeight; ++y) {
                for (int x = 0; x < kWidth; ++x) {
                    const float wanted = CompassDepth(DirectionAt(camera, x, y));
                    const float shown = static_cast<float>(depth32.RowAs<uint32_t>(y)[x]) / 2147483648.0f;
                    const CameraProjection& view = camera.Projection();
                    const float stored = static_cast<float>(depth16.RowAs<uint16_t>(y)[x]) / 65536.0f;
                    worst32 = std::max(worst32, std::fabs(shown - wanted));
                    worst16 = std::max(worst16, std::fabs(stored - (view.depthA - view.depthB * wanted)));
                }
            }
            // Seen so small, a pixel covers several texels, each a little nearer than the next.
            EXPECT_LT(worst32, 0.01f) << g_Raster.CurName;
            EXPECT_LT(worst16, 0.01f) << g_Raster.CurName;
        }
    }
}

TEST_F(WarpCube, WhatLiesOutsideTheDepthRangeStaysAtItsEnds) {
    camera.SetNear(10);
    camera.SetFar(20);
    AimCamera(camera, kWidth, kHeight, {0, 0, 1});
    for (const auto& [faceDepth, stored] : {std::pair{0u, 0xFFFF}, {0x40000000u, 0}}) {
        std::fill_n(depths[kFaceFront].RowAs<uint32_t>(0), kFaceSize * kFaceSize, faceDepth);
        CImage target;
        FillImage(target, kWidth, kHeight, kFormatD16);
        DrawDepths(target);
        EXPECT_EQ(target.RowAs<uint16_t>(kHeight / 2)[kWidth / 2], stored);
    }
}

TEST_F(WarpCube, OnlyMarkedCellsGetDepths) {
    CScreenRegion region;
    region.Resize(kWidth, kHeight);  // cells of four pixels
    region.AddRect({20, 60, 50, 41});
    region.AddRect({40, 70, 150, 140});
    AimCamera(camera, kWidth, kHeight, {1, 0.3f, 1});
    for (const bool portable : {false, true}) {
        raster.ProcessorClass(portable ? 0 : kSse2);
        CImage target;
        FillImage(target, kWidth, kHeight, kFormatZ32);
        raster.SetRegion(CScreenRegion());  // nothing is marked
        DrawDepths(target);
        raster.SetRegion(region);
        DrawDepths(target);
        for (int y = 0; y < kHeight; ++y) {
            for (int x = 0; x < kWidth; ++x) {
                const bool isMarked =
                    (y >= 20 && y <= 60 && x >= 41 && x < 52) || (y >= 40 && y <= 70 && x >= 140 && x <= 150);
                // The plain routines fill the rectangle around all cells.
                const bool isWritten = portable ? y >= 20 && y <= 70 && x >= 41 && x <= 150 : isMarked;
                ASSERT_EQ(target.RowAs<uint32_t>(y)[x] != 0xA5A5A5A5, isWritten) << portable << ' ' << x << ' ' << y;
            }
        }
    }
}

TEST_F(WarpCube, NeverDrawsBeyondItsImages) {
    raster.SetViewport({-5, 5000, 5000, -5});
    AimCamera(camera, kWidth, kHeight, {0, 0, 1});
    CImage target;
    FillImage(target, kWidth, kHeight, kFormatR5G5B5);
    DrawColours(target, false);  // the sanitizer watches
    EXPECT_LT(WorstCompassError(camera, target), 1.2f);
}

TEST_F(WarpCube, RoutinesFollowTheProcessorAndWhatIsBound) {
    CImage colour, depth32, depth16;
    FillImage(colour, 8, 8, kFormatR5G6B5);
    FillImage(depth32, 8, 8, kFormatZ32);
    FillImage(depth16, 8, 8, kFormatZ16);
    const struct {
        uint32_t cpu;
        const char *plain, *filtered, *depth32, *depth16;
    } kCases[] = {{0, "warpC", "warpC", "warpZC", "warpZC"},
                  {kP5, "warpP5", "warpP5", "warpZC", "warpZC"},
                  {kMmx, "warpMMX", "warpMMX", "warpZMMX", "warpZMMX"},
                  {kPentium2, "warpPII", "warpBFPII", "warpZPII", "warpZPII"},
                  {kSse2, "warpPII", "warpBFPII", "warpZPII", "warpZPIV"},
                  {kK63d, "warpK63D", "warpK63D", "warpZK63D", "warpZK63D"},
                  {kK7, "warpK63D", "warpBFPII(OnK7)", "warpZK63D", "warpZK63D"}};
    const auto select = [this](uint32_t mode) {
        raster.SelectVariant(mode);
        return g_Raster.ScanConverterPtr ? g_Raster.CurName : "";
    };
    for (const auto& c : kCases) {
        raster.ProcessorClass(c.cpu);
        raster.SetDestination(&colour);
        raster.SetZBuffer(nullptr);
        raster.SetSourceDepth(nullptr);
        raster.SetTexture(&colours[0]);
        EXPECT_STREQ(select(kWarpMode), c.plain);
        EXPECT_STREQ(select(kWarpMode | kWarpFiltered), c.filtered);
        raster.SetZBuffer(&depth32);
        EXPECT_STREQ(select(kWarpMode), "") << "colours with a z image";

        raster.SetDestination(nullptr);
        raster.SetTexture(nullptr);
        raster.SetSourceDepth(&depths[0]);
        EXPECT_STREQ(select(kWarpMode), c.depth32);
        raster.SetZBuffer(&depth16);
        EXPECT_STREQ(select(kWarpMode), c.depth16);
        raster.SetSourceDepth(&depth16);
        EXPECT_STREQ(select(kWarpMode), "") << "a source of 16 bits";
    }
}

}  // namespace
