#include "framework/keys.h"

#include <array>

#include "platform/user.h"

namespace {

using CodeTable = std::array<uint32_t, Key::count>;
using IndexTable = std::array<uint32_t, 256>;

// The keys up to numpadDecimal are numbered as their DirectInput codes are.
constexpr CodeTable MakeDirectInputCodes() {
    constexpr uint32_t others[] = {
        0x57, 0x58, 0x64, 0x65, 0x66, 0x70, 0x79, 0x7B, 0x7D, 0x8D,  // f11 to numpadEquals
        0x90, 0x91, 0x92, 0x93, 0x94, 0x95, 0x96, 0x97,              // circumflex to unlabeled
        0x9C, 0x9D, 0xB3, 0xB5, 0xB7, 0xB8,                          // numpadEnter to rightAlt
        0xC7, 0xC8, 0xC9, 0xCB, 0xCD, 0xCF, 0xD0, 0xD1, 0xD2, 0xD3,  // home to erase
        0xDB, 0xDC, 0xDD, 0x1D, 0x38, 0x2A,                          // leftWindows to shift
    };
    CodeTable codes{};
    for (uint32_t index = 0; index < Key::count; ++index) {
        codes[index] = index <= Key::numpadDecimal ? index : others[index - Key::f11];
    }
    return codes;
}
constexpr CodeTable kDirectInputCodes = MakeDirectInputCodes();

constexpr uint32_t kNoKey = 0xFF;
constexpr CodeTable kVirtualKeys = {
    0,      0x1B,   0x31,   0x32,   0x33,   0x34,   0x35,   0x36,    // none to seven
    0x37,   0x38,   0x39,   0x30,   kNoKey, kNoKey, 0x08,   0x09,    // eight to tab
    0x51,   0x57,   0x45,   0x52,   0x54,   0x59,   0x55,   0x49,    // q to i
    0x4F,   0x50,   kNoKey, kNoKey, 0x0D,   0xA2,   0x41,   0x53,    // o to s
    0x44,   0x46,   0x47,   0x48,   0x4A,   0x4B,   0x4C,   kNoKey,  // d to semicolon
    kNoKey, kNoKey, 0xA0,   kNoKey, 0x5A,   0x58,   0x43,   0x56,    // apostrophe to v
    0x42,   0x4E,   0x4D,   kNoKey, kNoKey, kNoKey, 0xA1,   0x6A,    // b to numpadMultiply
    0xA4,   0x20,   0x14,   0x70,   0x71,   0x72,   0x73,   0x74,    // leftAlt to f5
    0x75,   0x76,   0x77,   0x78,   0x79,   0x90,   0x91,   0x67,    // f6 to numpadSeven
    0x68,   0x69,   0x6D,   0x64,   0x65,   0x66,   0x6B,   0x61,    // numpadEight to numpadOne
    0x62,   0x63,   0x60,   0x6E,   0x7A,   0x7B,   0x7C,   0x7D,    // numpadTwo to f14
    0x7E,   kNoKey, kNoKey, kNoKey, kNoKey, kNoKey, kNoKey, kNoKey,  // f15 to at
    kNoKey, kNoKey, kNoKey, kNoKey, kNoKey, kNoKey, 0x6C,   0xA3,    // colon to rightControl
    0x6E,   0x6F,   kNoKey, 0xA5,   0x24,   0x26,   0x21,   0x25,    // numpadComma to left
    0x27,   0x23,   0x28,   0x22,   0x2D,   0x2E,   0x5B,   0x5C,    // right to rightWindows
    0x5D,   0x11,   0x12,   0x10,                                    // appMenu to shift
};

// Of several keys with one code, the last.
constexpr IndexTable Reverse(const CodeTable& codes) {
    IndexTable indexes{};
    for (uint32_t index = 0; index < Key::count; ++index) {
        indexes[codes[index]] = index;
    }
    return indexes;
}
constexpr IndexTable kDirectInputIndexes = Reverse(kDirectInputCodes);
constexpr IndexTable kVirtualKeyIndexes = Reverse(kVirtualKeys);

}  // namespace

int g_KeyCodeMode = 0;
const uint32_t* g_KeyCodeTable = kVirtualKeys.data();
const uint32_t* g_KeyIndexTable = kVirtualKeyIndexes.data();
uint8_t g_KeyState[256];
uint32_t g_LastKey;

void SetKeyCodeMode(int mode) {
    if (mode != 0 && mode != 1) {
        return;
    }
    g_KeyCodeMode = mode;
    g_KeyCodeTable = (mode == 0 ? kVirtualKeys : kDirectInputCodes).data();
    g_KeyIndexTable = (mode == 0 ? kVirtualKeyIndexes : kDirectInputIndexes).data();
}

char GetKeyChar() {
    const UINT virtualKey = g_KeyCodeMode == 0 ? g_LastKey : MapVirtualKeyA(g_LastKey, 1);
    const UINT scanCode = g_KeyCodeMode == 0 ? MapVirtualKeyA(g_LastKey, 0) : g_LastKey;
    BYTE state[256];
    GetKeyboardState(state);
    WORD character = 0;
    ToAscii(virtualKey, scanCode, state, &character, 0);
    return character < 32 || character > 255 ? 0 : static_cast<char>(character);
}
