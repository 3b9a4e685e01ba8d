#include <gtest/gtest.h>

#include <string>
#include <vector>

#include "platform/dinput.h"
#include "platform/testing.h"
#include "platform/user.h"

namespace {

constexpr int kA = 0x1E;
constexpr int kE = 0x12;
constexpr int kEnter = 0x1C;
constexpr int kLeftShift = 0x2A;
constexpr int kCapsLock = 0x3A;
constexpr int kUp = 0xC8;

class Input : public testing::Test {
protected:
    Input() {
        DirectInputCreateA(nullptr, 0x700, &input, nullptr);
        input->CreateDevice(GUID_SysKeyboard, &keyboard, nullptr);
        input->CreateDevice(GUID_SysMouse, &mouse, nullptr);
    }
    ~Input() override {
        keyboard->Release();
        mouse->Release();
        input->Release();
    }

    // The events that wait, as "+1e -1e".
    std::string ReadKeys(DWORD most = 256) {
        std::vector<DIDEVICEOBJECTDATA> events(most);
        keyboardResult = keyboard->GetDeviceData(sizeof(DIDEVICEOBJECTDATA), events.data(), &most, 0);
        std::string text;
        for (DWORD i = 0; i < most; ++i) {
            char one[8];
            snprintf(one, sizeof(one), "%s%c%02x", i ? " " : "", events[i].dwData & 0x80 ? '+' : '-', events[i].dwOfs);
            text += one;
        }
        return text;
    }

    DIMOUSESTATE ReadMouse() {
        DIMOUSESTATE state = {};
        mouse->GetDeviceState(sizeof(state), &state);
        return state;
    }

    static char Typed(int dikCode) {
        BYTE state[256];
        GetKeyboardState(state);
        WORD character = 0;
        ToAscii(MapVirtualKeyA(dikCode, 1), dikCode, state, &character, 0);
        return static_cast<char>(character);
    }

    IDirectInputA* input = nullptr;
    IDirectInputDeviceA* keyboard = nullptr;
    IDirectInputDeviceA* mouse = nullptr;
    HRESULT keyboardResult = DI_OK;
};

}  // namespace

TEST_F(Input, KeysWaitInOrderUntilTheyAreRead) {
    using plat::test::Key;
    Key(kA, true);
    Key(kUp, true);
    Key(kA, false);
    EXPECT_EQ(ReadKeys(2), "+1e +c8");
    EXPECT_EQ(ReadKeys(), "-1e");
    EXPECT_EQ(ReadKeys(), "");

    for (int i = 0; i < 300; ++i) {
        Key(kA, i % 2 == 0);
    }
    ReadKeys();
    EXPECT_EQ(keyboardResult, DI_BUFFEROVERFLOW);
    ReadKeys();
    EXPECT_EQ(keyboardResult, DI_OK);
}

TEST_F(Input, AKeyHeldWhileThePlayerSwitchesAwayIsLetGo) {
    plat::test::Key(kA, true);
    plat::test::Activate(false);
    plat::test::Key(kA, false);
    plat::test::Key(kUp, true);
    plat::test::Mouse(5, 5);
    plat::test::Activate(true);
    EXPECT_EQ(ReadKeys(), "+1e -1e");
    EXPECT_EQ(ReadMouse().lX, 0);
}

TEST_F(Input, TheMouseTellsItsMotionOnceAndNoClickIsLost) {
    plat::test::Mouse(3, -4, 120);
    plat::test::Mouse(2, 0);
    plat::test::Button(1, true);
    plat::test::Button(1, false);
    DIMOUSESTATE state = ReadMouse();
    EXPECT_EQ(state.lX, 5);
    EXPECT_EQ(state.lY, -4);
    EXPECT_EQ(state.lZ, 120);
    EXPECT_EQ(state.rgbButtons[0], 0);
    EXPECT_EQ(state.rgbButtons[1], 0x80);
    state = ReadMouse();
    EXPECT_EQ(state.lX, 0);
    EXPECT_EQ(state.rgbButtons[1], 0);
}

TEST_F(Input, KeysTypeWhatTheHostSaysElseTheirUsCharacter) {
    using plat::test::Key;
    Key(kE, true, '\xE9');
    EXPECT_EQ(Typed(kE), '\xE9');
    Key(kE, false);
    EXPECT_EQ(Typed(kE), '\xE9');  // also on its release
    Key(kA, true);
    EXPECT_EQ(Typed(kA), 'a');
    Key(kLeftShift, true);
    EXPECT_EQ(Typed(kA), 'A');
    Key(kCapsLock, true);
    EXPECT_EQ(Typed(kA), 'a');
    Key(kEnter, true);
    EXPECT_EQ(Typed(kEnter), '\r');
    EXPECT_EQ(Typed(kUp), '\0');
}
