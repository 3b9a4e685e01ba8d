// Keys as the game knows them: an index for each key, whatever the codes in which the keyboard is read.
#pragma once

#include <cstdint>

// The key indexes. `control`, `alt` and `shift` stand for either side and share the left key's DirectInput code.
// clang-format off
namespace Key {
enum : uint32_t {
    none, escape, one, two, three, four, five, six, seven, eight, nine, zero, minus, equals, backspace, tab,
    q, w, e, r, t, y, u, i, o, p, leftBracket, rightBracket, enter, leftControl,
    a, s, d, f, g, h, j, k, l, semicolon, apostrophe, grave, leftShift, backslash,
    z, x, c, v, b, n, m, comma, period, slash, rightShift, numpadMultiply, leftAlt, space, capital,
    f1, f2, f3, f4, f5, f6, f7, f8, f9, f10, numLock, scrollLock,
    numpadSeven, numpadEight, numpadNine, numpadSubtract, numpadFour, numpadFive, numpadSix, numpadAdd,
    numpadOne, numpadTwo, numpadThree, numpadZero, numpadDecimal,
    f11, f12, f13, f14, f15, kana, convert, noConvert, yen, numpadEquals, circumflex, at, colon, underline, kanji,
    stop, ax, unlabeled, numpadEnter, rightControl, numpadComma, numpadDivide, sysrq, rightAlt,
    home, up, pageUp, left, right, end, down, pageDown, insert, erase, leftWindows, rightWindows, appMenu,
    control, alt, shift,
    count
};
}
// clang-format on

// 0: key codes are virtual keys (until the keyboard is open); 1: they are DirectInput codes.
extern int g_KeyCodeMode;
extern const uint32_t* g_KeyCodeTable;   // key index -> key code of the current mode, Key::count entries
extern const uint32_t* g_KeyIndexTable;  // key code -> key index, 256 entries; 0 for a code no key has
void SetKeyCodeMode(int mode);           // any other value changes nothing

// Always by DirectInput code.
extern uint8_t g_KeyState[256];  // 1 while the key is down
extern uint32_t g_LastKey;       // of the last press or release, below 256

// The character typed by the last key, or 0. Characters above 127 are negative.
char GetKeyChar();
