#include "platform/input/keyboard.h"

#include <SDL_scancode.h>

#include <algorithm>
#include <iterator>

#include "platform/user.h"

namespace {

// clang-format off
constexpr plat::KeyRow kKeys[] = {
    {SDL_SCANCODE_ESCAPE, 0x01, 0x1B, 27, 27},
    {SDL_SCANCODE_1, 0x02, 0x31, '1', '!'},
    {SDL_SCANCODE_2, 0x03, 0x32, '2', '@'},
    {SDL_SCANCODE_3, 0x04, 0x33, '3', '#'},
    {SDL_SCANCODE_4, 0x05, 0x34, '4', '$'},
    {SDL_SCANCODE_5, 0x06, 0x35, '5', '%'},
    {SDL_SCANCODE_6, 0x07, 0x36, '6', '^'},
    {SDL_SCANCODE_7, 0x08, 0x37, '7', '&'},
    {SDL_SCANCODE_8, 0x09, 0x38, '8', '*'},
    {SDL_SCANCODE_9, 0x0A, 0x39, '9', '('},
    {SDL_SCANCODE_0, 0x0B, 0x30, '0', ')'},
    {SDL_SCANCODE_MINUS, 0x0C, 0xBD, '-', '_'},
    {SDL_SCANCODE_EQUALS, 0x0D, 0xBB, '=', '+'},
    {SDL_SCANCODE_BACKSPACE, 0x0E, 0x08, 8, 8},
    {SDL_SCANCODE_TAB, 0x0F, 0x09, 9, 9},
    {SDL_SCANCODE_Q, 0x10, 0x51, 'q', 'Q'},
    {SDL_SCANCODE_W, 0x11, 0x57, 'w', 'W'},
    {SDL_SCANCODE_E, 0x12, 0x45, 'e', 'E'},
    {SDL_SCANCODE_R, 0x13, 0x52, 'r', 'R'},
    {SDL_SCANCODE_T, 0x14, 0x54, 't', 'T'},
    {SDL_SCANCODE_Y, 0x15, 0x59, 'y', 'Y'},
    {SDL_SCANCODE_U, 0x16, 0x55, 'u', 'U'},
    {SDL_SCANCODE_I, 0x17, 0x49, 'i', 'I'},
    {SDL_SCANCODE_O, 0x18, 0x4F, 'o', 'O'},
    {SDL_SCANCODE_P, 0x19, 0x50, 'p', 'P'},
    {SDL_SCANCODE_LEFTBRACKET, 0x1A, 0xDB, '[', '{'},
    {SDL_SCANCODE_RIGHTBRACKET, 0x1B, 0xDD, ']', '}'},
    {SDL_SCANCODE_RETURN, 0x1C, 0x0D, 13, 13},
    {SDL_SCANCODE_LCTRL, 0x1D, 0xA2, 0, 0},
    {SDL_SCANCODE_A, 0x1E, 0x41, 'a', 'A'},
    {SDL_SCANCODE_S, 0x1F, 0x53, 's', 'S'},
    {SDL_SCANCODE_D, 0x20, 0x44, 'd', 'D'},
    {SDL_SCANCODE_F, 0x21, 0x46, 'f', 'F'},
    {SDL_SCANCODE_G, 0x22, 0x47, 'g', 'G'},
    {SDL_SCANCODE_H, 0x23, 0x48, 'h', 'H'},
    {SDL_SCANCODE_J, 0x24, 0x4A, 'j', 'J'},
    {SDL_SCANCODE_K, 0x25, 0x4B, 'k', 'K'},
    {SDL_SCANCODE_L, 0x26, 0x4C, 'l', 'L'},
    {SDL_SCANCODE_SEMICOLON, 0x27, 0xBA, ';', ':'},
    {SDL_SCANCODE_APOSTROPHE, 0x28, 0xDE, '\'', '"'},
    {SDL_SCANCODE_GRAVE, 0x29, 0xC0, '`', '~'},
    {SDL_SCANCODE_LSHIFT, 0x2A, 0xA0, 0, 0},
    {SDL_SCANCODE_BACKSLASH, 0x2B, 0xDC, '\\', '|'},
    {SDL_SCANCODE_Z, 0x2C, 0x5A, 'z', 'Z'},
    {SDL_SCANCODE_X, 0x2D, 0x58, 'x', 'X'},
    {SDL_SCANCODE_C, 0x2E, 0x43, 'c', 'C'},
    {SDL_SCANCODE_V, 0x2F, 0x56, 'v', 'V'},
    {SDL_SCANCODE_B, 0x30, 0x42, 'b', 'B'},
    {SDL_SCANCODE_N, 0x31, 0x4E, 'n', 'N'},
    {SDL_SCANCODE_M, 0x32, 0x4D, 'm', 'M'},
    {SDL_SCANCODE_COMMA, 0x33, 0xBC, ',', '<'},
    {SDL_SCANCODE_PERIOD, 0x34, 0xBE, '.', '>'},
    {SDL_SCANCODE_SLASH, 0x35, 0xBF, '/', '?'},
    {SDL_SCANCODE_RSHIFT, 0x36, 0xA1, 0, 0},
    {SDL_SCANCODE_KP_MULTIPLY, 0x37, 0x6A, '*', '*'},
    {SDL_SCANCODE_LALT, 0x38, 0xA4, 0, 0},
    {SDL_SCANCODE_SPACE, 0x39, 0x20, ' ', ' '},
    {SDL_SCANCODE_CAPSLOCK, 0x3A, 0x14, 0, 0},
    {SDL_SCANCODE_F1, 0x3B, 0x70, 0, 0},
    {SDL_SCANCODE_F2, 0x3C, 0x71, 0, 0},
    {SDL_SCANCODE_F3, 0x3D, 0x72, 0, 0},
    {SDL_SCANCODE_F4, 0x3E, 0x73, 0, 0},
    {SDL_SCANCODE_F5, 0x3F, 0x74, 0, 0},
    {SDL_SCANCODE_F6, 0x40, 0x75, 0, 0},
    {SDL_SCANCODE_F7, 0x41, 0x76, 0, 0},
    {SDL_SCANCODE_F8, 0x42, 0x77, 0, 0},
    {SDL_SCANCODE_F9, 0x43, 0x78, 0, 0},
    {SDL_SCANCODE_F10, 0x44, 0x79, 0, 0},
    {SDL_SCANCODE_NUMLOCKCLEAR, 0x45, 0x90, 0, 0},
    {SDL_SCANCODE_SCROLLLOCK, 0x46, 0x91, 0, 0},
    {SDL_SCANCODE_KP_7, 0x47, 0x67, '7', '7'},
    {SDL_SCANCODE_KP_8, 0x48, 0x68, '8', '8'},
    {SDL_SCANCODE_KP_9, 0x49, 0x69, '9', '9'},
    {SDL_SCANCODE_KP_MINUS, 0x4A, 0x6D, '-', '-'},
    {SDL_SCANCODE_KP_4, 0x4B, 0x64, '4', '4'},
    {SDL_SCANCODE_KP_5, 0x4C, 0x65, '5', '5'},
    {SDL_SCANCODE_KP_6, 0x4D, 0x66, '6', '6'},
    {SDL_SCANCODE_KP_PLUS, 0x4E, 0x6B, '+', '+'},
    {SDL_SCANCODE_KP_1, 0x4F, 0x61, '1', '1'},
    {SDL_SCANCODE_KP_2, 0x50, 0x62, '2', '2'},
    {SDL_SCANCODE_KP_3, 0x51, 0x63, '3', '3'},
    {SDL_SCANCODE_KP_0, 0x52, 0x60, '0', '0'},
    {SDL_SCANCODE_KP_PERIOD, 0x53, 0x6E, '.', '.'},
    {SDL_SCANCODE_NONUSBACKSLASH, 0x56, 0xE2, '<', '>'},
    {SDL_SCANCODE_F11, 0x57, 0x7A, 0, 0},
    {SDL_SCANCODE_F12, 0x58, 0x7B, 0, 0},
    {SDL_SCANCODE_F13, 0x64, 0x7C, 0, 0},
    {SDL_SCANCODE_F14, 0x65, 0x7D, 0, 0},
    {SDL_SCANCODE_F15, 0x66, 0x7E, 0, 0},
    {SDL_SCANCODE_INTERNATIONAL2, 0x70, 0x15, 0, 0},
    {SDL_SCANCODE_INTERNATIONAL4, 0x79, 0x1C, 0, 0},
    {SDL_SCANCODE_INTERNATIONAL5, 0x7B, 0x1D, 0, 0},
    {SDL_SCANCODE_INTERNATIONAL3, 0x7D, 0xDC, '\\', '|'},
    {SDL_SCANCODE_KP_EQUALS, 0x8D, 0x92, '=', '='},
    {SDL_SCANCODE_KP_ENTER, 0x9C, 0x0D, 13, 13},
    {SDL_SCANCODE_RCTRL, 0x9D, 0xA3, 0, 0},
    {SDL_SCANCODE_KP_COMMA, 0xB3, 0xC2, ',', ','},
    {SDL_SCANCODE_KP_DIVIDE, 0xB5, 0x6F, '/', '/'},
    {SDL_SCANCODE_PRINTSCREEN, 0xB7, 0x2C, 0, 0},
    {SDL_SCANCODE_RALT, 0xB8, 0xA5, 0, 0},
    {SDL_SCANCODE_PAUSE, 0xC5, 0x13, 0, 0},
    {SDL_SCANCODE_HOME, 0xC7, 0x24, 0, 0},
    {SDL_SCANCODE_UP, 0xC8, 0x26, 0, 0},
    {SDL_SCANCODE_PAGEUP, 0xC9, 0x21, 0, 0},
    {SDL_SCANCODE_LEFT, 0xCB, 0x25, 0, 0},
    {SDL_SCANCODE_RIGHT, 0xCD, 0x27, 0, 0},
    {SDL_SCANCODE_END, 0xCF, 0x23, 0, 0},
    {SDL_SCANCODE_DOWN, 0xD0, 0x28, 0, 0},
    {SDL_SCANCODE_PAGEDOWN, 0xD1, 0x22, 0, 0},
    {SDL_SCANCODE_INSERT, 0xD2, 0x2D, 0, 0},
    {SDL_SCANCODE_DELETE, 0xD3, 0x2E, 0, 0},
    {SDL_SCANCODE_LGUI, 0xDB, 0x5B, 0, 0},
    {SDL_SCANCODE_RGUI, 0xDC, 0x5C, 0, 0},
    {SDL_SCANCODE_APPLICATION, 0xDD, 0x5D, 0, 0},
};
// clang-format on

constexpr uint8_t kLeftShift = 0x2A;
constexpr uint8_t kRightShift = 0x36;
constexpr BYTE kDown = 0x80;
constexpr BYTE kToggled = 1;

struct Keyboard {
    bool down[256] = {};
    bool capsLock = false;
    int lastKey = 0;
    // What each key typed last, without and with Shift: a byte, or kFromLayout.
    int typed[256][2];

    Keyboard() { std::fill_n(&typed[0][0], std::size(typed) * 2, plat::kFromLayout); }
    bool HasShift() const { return down[kLeftShift] || down[kRightShift]; }
};

Keyboard& Keys() {
    static Keyboard& keyboard = *new Keyboard;
    return keyboard;
}

const plat::KeyRow* FindKeyByVirtualKey(UINT virtualKey) {
    const auto row = std::ranges::find(kKeys, virtualKey, &plat::KeyRow::virtualKey);
    return row == std::end(kKeys) ? nullptr : row;
}

}  // namespace

namespace plat {

const KeyRow* FindKeyByHostCode(int hostCode) {
    const auto row = std::ranges::find(kKeys, hostCode, &KeyRow::hostCode);
    return row == std::end(kKeys) ? nullptr : row;
}

const KeyRow* FindKeyByDik(int dikCode) {
    const auto row = std::ranges::find(kKeys, dikCode, &KeyRow::dikCode);
    return row == std::end(kKeys) ? nullptr : row;
}

void RecordKey(int dikCode, bool down, int character) {
    Keyboard& keys = Keys();
    keys.down[dikCode & 0xFF] = down;
    if (!down) {
        return;
    }
    keys.lastKey = dikCode & 0xFF;
    keys.typed[keys.lastKey][keys.HasShift()] = character;
    const KeyRow* row = FindKeyByDik(dikCode);
    if (row && row->virtualKey == VK_CAPITAL) {
        keys.capsLock = !keys.capsLock;
    }
}

void RecordText(uint8_t character) {
    Keyboard& keys = Keys();
    keys.typed[keys.lastKey][keys.HasShift()] = character;
}

}  // namespace plat

BOOL GetKeyboardState(BYTE* state) {
    const Keyboard& keys = Keys();
    std::fill_n(state, 256, BYTE{0});
    for (const plat::KeyRow& row : kKeys) {
        if (keys.down[row.dikCode]) {
            state[row.virtualKey] |= kDown;
        }
    }
    // Either key of a pair sets the pair's own code as well.
    for (const int pair : {VK_SHIFT, VK_CONTROL, VK_MENU}) {
        const int left = 0xA0 + 2 * (pair - VK_SHIFT);
        state[pair] = state[left] | state[left + 1];
    }
    state[VK_CAPITAL] |= keys.capsLock ? kToggled : 0;
    return TRUE;
}

UINT MapVirtualKeyA(UINT code, UINT kind) {
    if (kind == 0) {
        const plat::KeyRow* row = FindKeyByVirtualKey(code);
        return row ? row->dikCode : 0;
    }
    const plat::KeyRow* row = plat::FindKeyByDik(static_cast<int>(code));
    return row ? row->virtualKey : 0;
}

int ToAscii(UINT key, UINT scanCode, const BYTE* state, WORD* character, UINT) {
    *character = 0;
    const plat::KeyRow* row = plat::FindKeyByDik(static_cast<int>(scanCode));
    if (!row) {
        row = FindKeyByVirtualKey(key);
    }
    if (!row) {
        return 0;
    }
    const bool shift = state[VK_SHIFT] & kDown;
    const bool isControlKey = row->plain > 0 && row->plain < ' ';
    int typed = Keys().typed[row->dikCode][shift];
    if (isControlKey || typed == plat::kFromLayout) {
        const bool isLetter = row->plain >= 'a' && row->plain <= 'z';
        const bool capital = isLetter && (state[VK_CAPITAL] & kToggled);
        typed = shift != capital ? row->shifted : row->plain;
    }
    *character = static_cast<WORD>(typed);
    return typed ? 1 : 0;
}
