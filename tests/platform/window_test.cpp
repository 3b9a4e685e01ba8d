#include <gtest/gtest.h>

#include <vector>

#include "platform/kernel.h"
#include "platform/testing.h"
#include "platform/user.h"

namespace {

struct Heard {
    UINT message;
    WPARAM wParam;
};
std::vector<Heard> heard;

LRESULT Listen(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    heard.push_back({message, wParam});
    if (message == WM_DESTROY) {
        PostQuitMessage(0);
        return 0;
    }
    return DefWindowProcA(window, message, wParam, lParam);
}

HWND Open() {
    WNDCLASSA windowClass = {};
    windowClass.lpfnWndProc = Listen;
    windowClass.cbWndExtra = 8;
    windowClass.lpszClassName = "listener";
    RegisterClassA(&windowClass);
    return CreateWindowExA(0, "listener", "Listener", WS_OVERLAPPEDWINDOW, CW_USEDEFAULT, CW_USEDEFAULT, 640, 480,
                           nullptr, nullptr, nullptr, nullptr);
}

// Dispatches what waits; false once the program shall end.
bool Pump() {
    MSG message;
    while (PeekMessageA(&message, nullptr, 0, 0, PM_NOREMOVE)) {
        if (!GetMessageA(&message, nullptr, 0, 0)) {
            return false;
        }
        DispatchMessageA(&message);
    }
    return true;
}

std::vector<UINT> Messages() {
    std::vector<UINT> messages;
    for (const Heard& one : heard) {
        messages.push_back(one.message);
    }
    heard.clear();
    return messages;
}

}  // namespace

TEST(Window, LivesFromItsFirstShowToTheQuit) {
    const HWND window = Open();
    EXPECT_EQ(Messages(), std::vector<UINT>{});

    // The engine runs only once it was told that it is active.
    ShowWindow(window, SW_SHOWNORMAL);
    ASSERT_FALSE(heard.empty());
    EXPECT_EQ(heard[0].wParam, 1u);
    EXPECT_EQ(Messages(), (std::vector<UINT>{WM_ACTIVATEAPP, WM_MOVE, WM_SIZE}));

    SetWindowPos(window, nullptr, 10, 20, 0, 0, SWP_NOSIZE);
    EXPECT_EQ(Messages(), std::vector<UINT>{WM_MOVE});
    POINT corner = {1, 2};
    ClientToScreen(window, &corner);
    EXPECT_EQ(corner.x, 11);
    EXPECT_EQ(corner.y, 22);

    plat::test::Activate(false);
    plat::test::Activate(false);
    plat::test::Activate(true);
    EXPECT_TRUE(Pump());
    EXPECT_EQ(Messages(), (std::vector<UINT>{WM_ACTIVATEAPP, WM_ACTIVATEAPP}));

    plat::test::CloseWindow();
    EXPECT_FALSE(Pump());
    EXPECT_EQ(Messages(), (std::vector<UINT>{WM_CLOSE, WM_DESTROY}));
    EXPECT_FALSE(DestroyWindow(window));

    // The quit stays for whoever asks next, until it is removed.
    MSG message;
    EXPECT_FALSE(GetMessageA(&message, nullptr, 0, 0));
    EXPECT_TRUE(PeekMessageA(&message, nullptr, 0, 0, PM_REMOVE));
    EXPECT_EQ(message.message, WM_QUIT);
    EXPECT_FALSE(PeekMessageA(&message, nullptr, 0, 0, PM_REMOVE));
}

TEST(Window, KeepsAPointerInEachOfItsWords) {
    const HWND window = Open();
    const auto pointer = reinterpret_cast<LONG_PTR>(&heard);
    for (const int index : {0, 4, GWL_USERDATA}) {
        SetWindowLongA(window, index, pointer + index);
    }
    for (const int index : {0, 4, GWL_USERDATA}) {
        EXPECT_EQ(GetWindowLongA(window, index), pointer + index);
    }
    // A stored 0 and a failure both return 0: the last error tells them apart.
    EXPECT_EQ(SetWindowLongA(window, 8, 1), 0);
    EXPECT_NE(GetLastError(), 0u);
    SetWindowLongA(window, 0, 0);
    EXPECT_EQ(SetWindowLongA(window, 0, 1), 0);
    EXPECT_EQ(GetLastError(), 0u);
}
