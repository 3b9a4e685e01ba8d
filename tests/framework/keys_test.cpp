#include "framework/keys.h"

#include <gtest/gtest.h>

TEST(Keys, TranslateBetweenIndexesAndCodes) {
    const struct {
        int mode;
        uint32_t code, index;
    } cases[] = {
        {0, 0x1B, Key::escape},       {0, 0x41, Key::a},       {0, 0x6E, Key::numpadComma},
        {0, 0xFF, Key::sysrq},        {0, 0x07, Key::none},    {0, 0x10, Key::shift},
        {1, 0x01, Key::escape},       {1, 0x1E, Key::a},       {1, 0x1D, Key::control},
        {1, 0x9D, Key::rightControl}, {1, 0x38, Key::alt},     {1, 0x2A, Key::shift},
        {1, 0x36, Key::rightShift},   {1, 0xC8, Key::up},      {1, 0xD3, Key::erase},
        {1, 0x57, Key::f11},          {1, 0xDD, Key::appMenu}, {1, 0xFF, Key::none},
    };
    for (const auto& c : cases) {
        SetKeyCodeMode(c.mode);
        SetKeyCodeMode(2);  // no such mode
        EXPECT_EQ(g_KeyCodeMode, c.mode);
        EXPECT_EQ(g_KeyIndexTable[c.code], c.index) << std::hex << c.mode << ' ' << c.code;
        if (c.index != Key::none) {
            EXPECT_EQ(g_KeyCodeTable[c.index], c.code);
        }
    }
}
