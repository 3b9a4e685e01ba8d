// What the shell's own tasks put on the screen.
#include <gtest/gtest.h>

#include <fstream>
#include <memory>

#include "framework/display.h"
#include "framework/input.h"
#include "imaging/image_ops.h"
#include "imaging/tga.h"
#include "platform/testing.h"
#include "sample/writers/spr_writer.h"
#include "shell/bulle_task.h"
#include "shell/input_router.h"
#include "shell/interface_state.h"
#include "shell/iris.h"
#include "shell/mouse_task.h"
#include "shell/picture_task.h"
#include "shell/screen_picture.h"
#include "shell/task_list.h"

namespace {

constexpr uint32_t kBlue = 0x0000FF;
constexpr uint32_t kRed = 0xFF0000;

class ShellDrawing : public testing::Test {
protected:
    void SetUp() override {
        ASSERT_TRUE(ListDisplayDrivers());
        ASSERT_TRUE(OpenDisplay("display", 640, 480, false, "Brennock", kDisplaySoftware));
        DXDispatch();
        ClearImage(g_BackBuffer, kBlue);
    }

    void TearDown() override { DeleteGameTasks(); }

    // The colour that the player sees, in the five bits that every channel has.
    static uint32_t ShownAt(int x, int y) {
        g_Screen.Flip();
        const plat::test::Picture shown = plat::test::Shown();
        return shown.rgb[y * shown.w + x] & 0xF8F8F8;
    }

    plat::test::Sandbox sandbox;
};

}  // namespace

TEST_F(ShellDrawing, TheTooltipDarkensOrFillsItsBox) {
    TextDrawParams params;
    params.text = u"";
    params.face = "arial";
    params.fontHeight = 12;
    g_Tooltip.text = std::make_unique<CTextDraw>(params);
    g_Tooltip.box = CRect(-5, 10, 40, 30);  // partly off the screen
    g_Tooltip.framed = false;
    g_Tooltip.defaultColours = true;
    CBulleTask bulle;
    bulle.Draw();
    EXPECT_EQ(ShownAt(10, 20), 0x0000F8u) << "hidden";

    g_Tooltip.shown = true;
    bulle.Draw();
    EXPECT_EQ(ShownAt(10, 20), 0x000078u);
    EXPECT_EQ(ShownAt(39, 20), 0x0000F8u) << "outside";

    g_Tooltip.defaultColours = false;
    g_Tooltip.backgroundColour = kRed;
    bulle.Draw();
    EXPECT_EQ(ShownAt(10, 20), 0xF80000u);
    g_Tooltip.text.reset();
}

TEST_F(ShellDrawing, TheCursorKeepsItsShapeForWhenItIsNoLongerBusy) {
    const SprFrame frame{2, 1, {0xFFFF0000, 0xFFFF0000}};
    for (const char* name : {"pointoff.spr", "pointon.spr", "sablier.spr"}) {
        sandbox.Write(name, WriteSpr({frame}));
    }
    g_InterfaceWidth = 640;
    g_InterfaceHeight = 480;
    CMouseTask* mouse = AddGameTask(std::make_unique<CMouseTask>(), UnderModal::kKeepsRunning);
    ASSERT_TRUE(mouse);
    const auto shape = [mouse] { return mouse->cursorSprite ? std::string(mouse->cursorSprite->name) : ""; };
    EXPECT_EQ(shape(), "pointoff");
    SetMouseBusy(true);
    SetMouseBusy(true);
    SetMouseCursor(kCursorHand);
    EXPECT_EQ(shape(), "sablier");
    SetMouseBusy(false);
    EXPECT_EQ(shape(), "pointon");

    mouse->MouseMove(100, 50, 0);
    mouse->Draw();
    EXPECT_EQ(ShownAt(101, 50), 0xF80000u);
    SetMouseCursor(kCursorSword);  // its picture is missing
    EXPECT_EQ(shape(), "");
    EXPECT_TRUE(mouse->Draw());
}

TEST_F(ShellDrawing, TheIrisOpensFromTheMiddle) {
    CImage picture;
    picture.Create(640, 480, g_ScreenPixelFormat);
    ClearImage(picture, kRed);
    const struct {
        float progress;
        int x, y;
        uint32_t colour;
    } cases[] = {{0, 320, 240, 0xF80000}, {0, 330, 240, 0},    {0.5f, 500, 240, 0xF80000},
                 {0.5f, 320, 5, 0},       {1, 1, 1, 0xF80000}, {1, 638, 478, 0xF80000}};
    for (const auto& c : cases) {
        {
            CImageLock lock(picture, kImageRead);
            CImageLock screen(g_BackBuffer, kImageWrite);
            DrawIris(g_BackBuffer, picture, CColor(0), c.progress);
        }
        EXPECT_EQ(ShownAt(c.x, c.y), c.colour) << c.progress << " at " << c.x << ", " << c.y;
    }
}

TEST_F(ShellDrawing, ThePictureStaysUntilAClick) {
    {
        CImage red;
        red.Create(640, 480, CPixelFormat().SetFromCode(kFormatR5G5B5));
        ClearImage(red, kRed);
        std::ofstream file(sandbox.Folder() + "/Couv.tga", std::ios::binary);
        ASSERT_TRUE(WriteTga(file, red));
    }
    plat::test::UseManualClock();
    plat::test::AdvancePerFrame(0.1);
    CPictureTask task("", "Couv");
    uint32_t shown = 0;
    plat::test::OnFrame([&](int frame) {
        if (frame == 20) {
            shown = plat::test::Shown().rgb[0] & 0xF8F8F8;
            plat::test::Button(0, true);
        } else if (frame == 21) {
            plat::test::Button(0, false);
        }
    });
    InstallInputCallbacks(1);
    g_TasksActive = true;
    EXPECT_TRUE(RunModal(task));
    plat::test::OnFrame({});
    EXPECT_EQ(shown, 0xF80000u);
    EXPECT_EQ(ShownAt(0, 0) & 0xF0F0F0, 0x0000F0u);  // fades end one step short

    CPictureTask missing("", "Missing");
    EXPECT_FALSE(RunModal(missing));
}

TEST_F(ShellDrawing, WhatIsTypedDuringAFadeIsForgotten) {
    DXDispatch();
    int heard = 0;
    g_OnKeyDown = g_OnKeyUp = g_OnMouseDown = g_OnMouseUp = [&heard] { ++heard; };
    plat::test::UseManualClock();
    plat::test::AdvancePerFrame(0.2);
    plat::test::OnFrame([](int) {
        plat::test::Key(0x39, true);
        plat::test::Button(0, true);
    });
    FadeScreenOut();
    plat::test::OnFrame({});
    plat::test::Key(0x39, false);
    plat::test::Button(0, false);
    DXDispatch();
    DXDispatch();
    EXPECT_EQ(heard, 0);
}
