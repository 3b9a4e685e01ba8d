#include "framework/input.h"

#include <gtest/gtest.h>

#include <string>

#include "base/orvex.h"
#include "framework/display.h"
#include "platform/testing.h"

class Input : public testing::Test {
protected:
    void SetUp() override {
        ASSERT_TRUE(ListDisplayDrivers());
        ASSERT_TRUE(OpenDisplay("display", 640, 480, false, "Test", kDisplaySoftware));
        g_OnKeyDown = [this] {
            log += "+" + std::to_string(g_KeyIndexTable[g_LastKey]) + std::string(1, GetKeyChar());
        };
        g_OnKeyUp = [this] { log += "-" + std::to_string(g_KeyIndexTable[g_LastKey]) + " "; };
        g_OnMouseMove = [this] { log += "move " + std::to_string(g_MouseX) + "," + std::to_string(g_MouseY) + " "; };
        g_OnMouseDown = [this] { log += "down " + std::to_string(g_MouseChangedButton) + " "; };
        g_OnMouseUp = [this] { log += "up " + std::to_string(g_MouseChangedButton) + " "; };
    }

    std::string Dispatch() {
        log.clear();
        DXDispatch();
        return log;
    }

    std::string log;
};

TEST_F(Input, ReportsEveryKeyInOrder) {
    plat::test::Key(0x1E, true, 'a');
    plat::test::Key(0x1E, false);
    EXPECT_EQ(Dispatch(), "+" + std::to_string(Key::a) + "a-" + std::to_string(Key::a) + " ");
    EXPECT_EQ(g_KeyState[0x1E], 0);

    plat::test::Key(0x1C, true, '\r');
    Dispatch();
    EXPECT_EQ(g_KeyState[0x1C], 1);
    EXPECT_EQ(GetKeyChar(), 0) << "Enter is no character";
}

TEST_F(Input, MovesTheMouseInsideTheScreen) {
    const struct {
        float speed;
        int dx, dy, x, y;
    } cases[] = {{1, 100, 50, 100, 50}, {1.5f, 3, 0, 104, 50}, {1.5f, -3, 0, 100, 50},
                 {2, 900, 0, 639, 50},  {2, 0, -900, 639, 0},  {1, -9999, 9999, 0, 479}};
    for (const auto& c : cases) {
        g_MouseSpeed = {c.speed, c.speed};
        plat::test::Mouse(c.dx, c.dy);
        EXPECT_EQ(Dispatch(), "move " + std::to_string(c.x) + "," + std::to_string(c.y) + " ");
    }
    plat::test::Mouse(0, 0, 120);
    plat::test::Mouse(0, 0, -360);
    Dispatch();
    EXPECT_EQ(g_MouseWheel, -240);
}

TEST_F(Input, ReportsEachButtonByItself) {
    plat::test::Button(1, true);
    plat::test::Button(0, true);
    EXPECT_EQ(Dispatch(), "down 1 down 2 ");
    EXPECT_EQ(g_MouseButtons, 3u);
    plat::test::Button(0, false);
    EXPECT_EQ(Dispatch(), "up 1 ");
    EXPECT_EQ(Dispatch(), "");
}

TEST_F(Input, AClickIsReportedOnceThoughItOpensABox) {
    g_OnMouseUp = [this] {
        log += "up ";
        DXDispatch();  // as the box does while it waits
    };
    plat::test::Button(0, true);
    Dispatch();
    plat::test::Button(0, false);
    EXPECT_EQ(Dispatch(), "up ");
}

TEST_F(Input, ForgetsWhatWasMeantForSomethingElse) {
    plat::test::Key(0x01, true);
    plat::test::Button(0, true);
    plat::test::Button(1, true);
    plat::test::Button(1, false);
    plat::test::Mouse(5, 5);
    ForgetInput();
    EXPECT_EQ(Dispatch(), "");
    plat::test::Key(0x01, false);
    plat::test::Button(0, false);
    EXPECT_EQ(Dispatch(), "") << "the releases belong to it, too";

    plat::test::Key(0x1E, true, 'a');
    plat::test::Key(0x1E, false);
    plat::test::Button(0, true);
    EXPECT_EQ(Dispatch(), "+" + std::to_string(Key::a) + "a-" + std::to_string(Key::a) + " down 1 ");
}

TEST_F(Input, NoKeyStaysDownWhenItsReleaseIsLost) {
    for (const auto& read : {DXDispatch, ForgetInput}) {
        plat::test::Key(0x1E, true, 'a');
        Dispatch();
        for (int i = 0; i < 300; ++i) {
            plat::test::Key(0x1C, i % 2 == 0);
        }
        plat::test::Key(0x1E, false);
        read();
        EXPECT_EQ(g_KeyState[0x1E], 0);

        plat::test::Key(0x1C, false);
        EXPECT_EQ(Dispatch(), "");
        plat::test::Key(0x1E, true, 'a');
        EXPECT_EQ(Dispatch(), "+" + std::to_string(Key::a) + "a");
        EXPECT_EQ(g_KeyState[0x1E], 1);
        plat::test::Key(0x1E, false);
        EXPECT_EQ(Dispatch(), "-" + std::to_string(Key::a) + " ");
    }
}

TEST_F(Input, TakesLostDevicesBackAndReportsARefusal) {
    plat::test::Key(0x1E, true, 'a');
    plat::test::FailNext("IDirectInputDevice::GetDeviceData", DIERR_INPUTLOST, 2);
    plat::test::FailNext("IDirectInputDevice::GetDeviceState", DIERR_NOTACQUIRED);
    EXPECT_NE(Dispatch(), "");

    plat::test::FailNext("IDirectInputDevice::GetDeviceData", DIERR_INPUTLOST);
    plat::test::FailNext("IDirectInputDevice::Acquire", DIERR_OTHERAPPHASPRIO);
    try {
        DXDispatch();
        FAIL();
    } catch (const Orvex::CDirectInputException& error) {
        EXPECT_STREQ(error.what(), "Direct Input (DIERR_HANDLEEXISTS) : DXDispatch, cannot acquire keyboard\n");
    }
}

// The window procedure's answers that no event of a test can bring about.
TEST_F(Input, TheWindowKeepsItsSizeAndTheScreenStaysLit) {
    const HWND window = g_Screen.Window();
    MINMAXINFO limits{};
    EXPECT_EQ(DXWindowProc(window, WM_GETMINMAXINFO, 0, reinterpret_cast<LPARAM>(&limits)), 0);
    EXPECT_EQ(limits.ptMinTrackSize.x, 640);
    EXPECT_EQ(limits.ptMaxTrackSize.y, 480);
    EXPECT_EQ(DXWindowProc(window, WM_ERASEBKGND, 0, 0), 1);
    EXPECT_EQ(DXWindowProc(window, WM_SYSCOMMAND, SC_SCREENSAVE + 2, 0), 0);

    DXWindowProc(window, WM_SIZE, SIZE_MINIMIZED, 0);
    EXPECT_TRUE(g_Screen.minimised);
    DXWindowProc(window, WM_SIZE, SIZE_RESTORED, 0);
    EXPECT_FALSE(g_Screen.minimised);
}
