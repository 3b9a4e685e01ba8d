#include "shell/icon_table.h"

#include <gtest/gtest.h>

#include <stdexcept>

#include "platform/testing.h"

TEST(IconTable, FindsTheIconOfEachPage) {
    const plat::test::Sandbox sandbox;
    sandbox.Write(
        "Icons.cfg",
        "SCRIPT_ICONS\n5 3 2\n[Indices]\n7 12 99\n7 13\n[Destinations] // places\n2000000000 1\n[Objets]\n1 1 0\n");
    CIconTable icons;
    ASSERT_TRUE(icons.Load("Icons.cfg"));
    const struct {
        int page;
        int32_t id, value;
    } cases[] = {{0, 5, 0x00020003},          {0, 1, 1},
                 {0, 4, CIconTable::kNoIcon}, {1, 7, 13},
                 {2, 2000000000, 1},          {1, -1, CIconTable::kNoIcon},
                 {3, 5, CIconTable::kNoIcon}};
    for (const auto& c : cases) {
        EXPECT_EQ(icons.Find(c.page, c.id), c.value) << "page " << c.page << " id " << c.id;
    }
}

TEST(IconTable, RefusesWhatItCannotRead) {
    const plat::test::Sandbox sandbox;
    CIconTable icons;
    EXPECT_FALSE(icons.Load("missing.cfg"));
    sandbox.Write("other.cfg", "SCRIPT_DECOR\n");
    EXPECT_FALSE(icons.Load("other.cfg"));
    for (const char* line : {"[indices]", "[Objets", "5 3", "word"}) {
        sandbox.Write("bad.cfg", std::string("SCRIPT_ICONS\n") + line + "\n");
        EXPECT_THROW(icons.Load("bad.cfg"), std::domain_error) << line;
    }
}
