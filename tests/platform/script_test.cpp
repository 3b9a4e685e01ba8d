#include <gtest/gtest.h>

#include <cstdlib>
#include <string>

#include "platform/ddraw.h"
#include "platform/dinput.h"
#include "platform/testing.h"

// A script that presses a key, moves the mouse and takes a picture, each at its frame.
TEST(Script, PlaysItsLinesAtTheirFrames) {
    const plat::test::Sandbox sandbox;
    const std::string script = sandbox.Folder() + "/tour.script";
    const std::string picture = sandbox.Folder() + "/shot.png";
    sandbox.Write("tour.script",
                  "# a short tour\n"
                  "frame 2 key 28 tap\n"
                  "frame 3 mouse 30 -5\n"
                  "frame 4 shot " +
                      picture + "\n");
    setenv("PLAT_SCRIPT", script.c_str(), 1);

    IDirectInputA* input = nullptr;
    IDirectInputDeviceA *keyboard = nullptr, *mouse = nullptr;
    DirectInputCreateA(nullptr, 0x700, &input, nullptr);
    input->CreateDevice(GUID_SysKeyboard, &keyboard, nullptr);
    input->CreateDevice(GUID_SysMouse, &mouse, nullptr);
    IDirectDraw* directDraw = nullptr;
    DirectDrawCreate(nullptr, &directDraw, nullptr);
    DDSURFACEDESC2 description = {};
    description.dwFlags = DDSD_CAPS;
    description.ddsCaps.dwCaps = DDSCAPS_PRIMARYSURFACE;
    IDirectDrawSurface* screen = nullptr;
    directDraw->CreateSurface(&description, &screen, nullptr);

    std::string heard;
    for (int frame = 1; frame <= 4; ++frame) {
        screen->Blt(nullptr, screen, nullptr, 0, nullptr);
        DIDEVICEOBJECTDATA event;
        DWORD count = 1;
        keyboard->GetDeviceData(sizeof(event), &event, &count, 0);
        DIMOUSESTATE motion;
        mouse->GetDeviceState(sizeof(motion), &motion);
        heard += std::to_string(frame) + (count ? event.dwData ? " down" : " up" : "") +
                 (motion.lX == 30 ? " moved" : "") + "\n";
    }
    EXPECT_EQ(heard, "1\n2 down\n3 up moved\n4\n");

    const std::string png = sandbox.Read("shot.png");
    EXPECT_EQ(png.substr(1, 3), "PNG");
    EXPECT_GT(png.size(), 1024u * 768 * 3);
    screen->Release();
    directDraw->Release();
    mouse->Release();
    keyboard->Release();
    input->Release();
}
