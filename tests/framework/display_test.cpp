#include "framework/display.h"

#include <gtest/gtest.h>

#include <string>

#include "base/errors.h"
#include "base/orvex.h"
#include "framework/app.h"
#include "framework/dx_version.h"
#include "framework/input.h"
#include "framework/scheduler.h"
#include "platform/testing.h"

namespace {

constexpr CColor kRed(0xFF0000);

void Open(int width, int height, bool fullscreen) {
    ASSERT_TRUE(ListDisplayDrivers());
    ASSERT_TRUE(OpenDisplay("display", width, height, fullscreen, "Test", kDisplaySoftware));
}

// The one colour that the player sees everywhere, or -1.
int64_t ShownColour(int width, int height) {
    const plat::test::Picture shown = plat::test::Shown();
    if (shown.w != width || shown.h != height) {
        ADD_FAILURE() << "the player sees " << shown.w << "x" << shown.h;
        return -1;
    }
    const uint32_t first = shown.rgb.front();
    return std::count(shown.rgb.begin(), shown.rgb.end(), first) == int64_t{width} * height ? first : -1;
}

}  // namespace

TEST(Display, OpensAndReopensInEveryShape) {
    const struct {
        int width, height;
        bool fullscreen;
    } shapes[] = {{640, 480, false}, {800, 600, true}, {640, 480, true}, {800, 600, false}, {640, 480, false}};
    for (const auto& shape : shapes) {
        SCOPED_TRACE(std::to_string(shape.width) + (shape.fullscreen ? " full screen" : " in a window"));
        Open(shape.width, shape.height, shape.fullscreen);
        EXPECT_TRUE(g_DisplayOpen && g_Software3D && g_SoftwareWarp);
        EXPECT_EQ(g_ScreenWidth, shape.width);
        EXPECT_EQ(g_Fullscreen, shape.fullscreen);
        EXPECT_EQ(g_ScreenPixelFormat.GetCode(), kFormatR5G6B5);
        EXPECT_TRUE(g_Screen.IsReady());
        EXPECT_EQ(ShownColour(shape.width, shape.height), 0) << "black at first";

        g_Screen.Clear(kRed, false);
        EXPECT_EQ(ShownColour(shape.width, shape.height), 0) << "nothing shows before the flip";
        g_Screen.Flip();
        EXPECT_EQ(ShownColour(shape.width, shape.height), 0xFF0000);
    }
}

TEST(Display, TheModeSaysWhoDrawsThe3DPicture) {
    const struct {
        uint32_t mode;
        bool scene, panorama;  // by software
    } cases[] = {{kDisplaySoftware, true, true},
                 {kDisplayDirect3D, false, false},
                 {kDisplaySoftwareWarp, false, true},
                 {kDisplaySoftwareScene, true, false}};
    ASSERT_TRUE(ListDisplayDrivers());
    for (const bool fullscreen : {false, true}) {
        for (const auto& c : cases) {
            SCOPED_TRACE(c.mode);
            ASSERT_TRUE(OpenDisplay("display", 640, 480, fullscreen, "Test", c.mode));
            EXPECT_EQ(g_Software3D, c.scene);
            EXPECT_EQ(g_SoftwareWarp, c.panorama);
            EXPECT_EQ(g_D3DDevice != nullptr, c.mode != kDisplaySoftware);
            g_Screen.Clear(kRed, false);
            g_Screen.Flip();
            EXPECT_EQ(ShownColour(640, 480), 0xFF0000);
        }
    }
}

TEST(Display, The3DDeviceGivesTextureFormatsAndDepth) {
    ASSERT_TRUE(ListDisplayDrivers());
    ASSERT_TRUE(OpenDisplay("display", 640, 480, false, "Test", kDisplayDirect3D));
    EXPECT_EQ(g_ScreenPixelFormat.GetCode(), kFormatR5G6B5);
    EXPECT_EQ(g_TexFormatAlpha1.GetCode(), kFormatA1R5G5B5);
    EXPECT_EQ(g_TexFormatAlpha.GetCode(), kFormatA8R8G8B8);

    const auto depth = [] {
        g_ZBuffer.LockAccess(kImageRead, 0);
        const uint16_t corner = g_ZBuffer.RowAs<uint16_t>(479)[639];
        g_ZBuffer.UnlockAccess();
        return corner;
    };
    EXPECT_EQ(depth(), 0xFFFF) << "far away after the opening";
    g_ZBuffer.LockAccess(kImageWrite, 0);
    g_ZBuffer.RowAs<uint16_t>(479)[639] = 5;
    g_ZBuffer.UnlockAccess();
    CDirect3DViewport::Viewport(CRect(0, 0, 319, 479));
    g_Screen.Clear(CColor(), true);
    EXPECT_EQ(depth(), 5) << "only the viewport is cleared";
    CDirect3DViewport::Viewport(CRect(0, 0, 639, 479));
    g_Screen.Clear(CColor(), true);
    EXPECT_EQ(depth(), 0xFFFF);
}

TEST(Display, WithoutA3DDeviceEveryModeIsSoftware) {
    plat::test::FailNext("IDirect3D::EnumDevices", DDERR_GENERIC, 9);
    ASSERT_TRUE(ListDisplayDrivers());
    ASSERT_TRUE(OpenDisplay("display", 640, 480, false, "Test", kDisplayDirect3D));
    EXPECT_TRUE(g_Software3D && g_SoftwareWarp);
    EXPECT_EQ(g_D3DDevice, nullptr);
}

TEST(Display, AnUnknownDriverDoesNotOpen) {
    ASSERT_TRUE(ListDisplayDrivers());
    EXPECT_FALSE(OpenDisplay("no such driver", 640, 480, false, "Test", kDisplayDirect3D));
    EXPECT_FALSE(g_DisplayOpen);
}

TEST(Display, ADriverThatKnowsNoWindowsTakesTheWholeScreen) {
    ASSERT_TRUE(ListDisplayDrivers());
    g_DDrawDrivers.front().driverCaps.dwCaps2 &= ~DDCAPS2_CANRENDERWINDOWED;
    ASSERT_TRUE(OpenDisplay("display", 640, 480, false, "Test", kDisplaySoftware));
    EXPECT_TRUE(g_Screen.IsFullscreen());
}

TEST(Display, AScreenWithoutFlippingShowsACopy) {
    plat::test::FailNext("IDirectDraw::CreateSurface", DDERR_NOFLIPHW, 2);
    Open(640, 480, true);
    g_Screen.Clear(kRed, false);
    g_Screen.Flip();
    EXPECT_EQ(ShownColour(640, 480), 0xFF0000);
}

TEST(Display, LostSurfacesAreRestoredAndNeverHangTheProgram) {
    Open(640, 480, true);
    g_Screen.Clear(kRed, false);
    plat::test::FailNext("IDirectDrawSurface::Flip", DDERR_SURFACELOST);
    g_Screen.Flip();
    EXPECT_EQ(ShownColour(640, 480), 0xFF0000);

    plat::test::FailNext("IDirectDrawSurface::Flip", DDERR_SURFACELOST, 2);
    g_Screen.Flip();  // skips this frame

    plat::test::FailNext("IDirectDrawSurface::Flip", DDERR_SURFACEBUSY);
    try {
        g_Screen.Flip();
        FAIL();
    } catch (const std::exception& error) {
        EXPECT_STREQ(error.what(), "Direct Draw (DDERR_SURFACEBUSY) : CDirectDrawWindow::Flip\n");
    }
}

TEST(Display, WithoutTheFocusNothingIsReadyAndNoKeyCounts) {
    Open(640, 480, true);
    g_Screen.Clear(kRed, false);
    int keys = 0;
    g_OnKeyDown = [&] { ++keys; };

    plat::test::Activate(false);
    DXDispatch();
    EXPECT_FALSE(g_Screen.IsReady());
    plat::test::Key(0x1E, true, 'a');
    plat::test::Key(0x1E, false);
    DXDispatch();
    EXPECT_EQ(keys, 0);

    plat::test::FailNext("IDirectDraw::TestCooperativeLevel", DDERR_NOEXCLUSIVEMODE, 2);
    plat::test::Activate(true);
    DXDispatch();
    EXPECT_TRUE(g_Screen.IsReady());
    g_Screen.Flip();
    EXPECT_EQ(ShownColour(640, 480), 0) << "full screen begins anew";
}

TEST(Display, AReopeningThatFailsStillShowsItsMessage) {
    Open(640, 480, false);
    plat::test::FailNext("DirectDrawCreate", DDERR_NODIRECTDRAWHW);
    EXPECT_THROW(OpenDisplay("display", 800, 600, true, "Test", kDisplaySoftware), Orvex::CDirectDrawException);
    EXPECT_FALSE(g_Screen.IsReady());
    EXPECT_FALSE(FlipToGDI());
    ErrorBox("%s", "no display");
    EXPECT_EQ(plat::test::Boxes().back().text, u"no display");
}

// A small program of its own, as the game uses the framework. Its boxes go to stderr.
class DisplayDeathTest : public testing::Test {
protected:
    void SetUp() override {
        SetAppStartCallback([](CApplication& app) {
            if (!ListDisplayDrivers() || !OpenDisplay("display", 640, 480, false, "Test", kDisplaySoftware)) {
                app.AppExit(1);
            }
        });
        SetAppExitCallback([](CApplication&) { fputs("exit", stderr); });
        SetAppErrorCallback([](const std::exception& error) { ErrorBox("%s", error.what()); });
    }
};

TEST_F(DisplayDeathTest, ADriverThatCannotBeOpenedShowsItsMessage) {
    // The second creation is the selection of the driver that the first one listed.
    plat::test::FailNext("DirectDrawCreate", DDERR_OUTOFVIDEOMEMORY, 1, 1);
    EXPECT_EXIT(CApplication().AppRun(0, nullptr), testing::ExitedWithCode(1),
                "Direct Draw \\(DDERR_OUTOFVIDEOMEMORY\\) : CDirectDraw::Driver");
}

TEST_F(DisplayDeathTest, AnOldDirectXIsRefused) {
    g_DirectXVersion = 0x500;
    EXPECT_EXIT(CApplication().AppRun(0, nullptr), testing::ExitedWithCode(1), "Requires Direct X 6.0...");
}

TEST_F(DisplayDeathTest, ClosingTheWindowEndsTheProgram) {
    static CTask closer;
    closer.onTick = [](CTask& task) {
        plat::test::CloseWindow();
        task.Stop();
    };
    closer.Start();
    EXPECT_EXIT(CApplication().AppRun(0, nullptr), testing::ExitedWithCode(0), "^exit$");
}
