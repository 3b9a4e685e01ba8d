// The load and the save screen: what they list, where they begin, and what they answer.
#include <gtest/gtest.h>

#include <memory>

#include "screens/home/int_load.h"
#include "screens/play/int_save.h"
#include "support/screen_fixture.h"
#include "widgets/widget_bitmap.h"
#include "widgets/widget_listbox.h"

namespace {

constexpr int32_t kPaladinList = 100112;
constexpr int32_t kCelteList = 100116;

// The texts of a line's cells, with '|' between them.
std::u16string LineText(const CWidgetInterface& screen, int32_t list, int32_t line) {
    std::u16string text;
    CWidgetObjet* owner = screen.FindWidget(list)->FindByName(("Ligne " + std::to_string(line)).c_str());
    for (const CWidgetObjet& cell : owner->Children()) {
        text += (text.empty() ? u"" : u"|") + std::u16string(cell.GetText().text);
    }
    return text;
}

}  // namespace

class SaveScreens : public ScreenTest {
protected:
    // Ten minutes later each time, so that the last one laid is the newest.
    void LayAll(const std::vector<SavedGame>& saves) {
        for (const SavedGame& save : saves) {
            plat::test::SetUtc(2001, 5, 17, 12, minute += 10, 0);
            ASSERT_TRUE(Lay(save));
        }
    }

private:
    int minute = 0;
};

TEST_F(SaveScreens, ListThePlayersSavesOfEachSide) {
    LayAll({{.player = 1, .slot = 2, .side = 'C', .quest = 3, .chapter = 2},
            {.player = 2, .slot = 3, .side = 'C'},
            {.player = 1, .slot = 4, .side = 'C', .quest = 2147483647},
            {.player = 1, .slot = 4, .side = 'P', .quest = 0, .chapter = 5}});
    // Saves that somebody cut off, emptied or copied under another name.
    const std::string whole = sandbox.Read("Archive/USER01/G04P.SAV");
    sandbox.Write("Archive/USER01/G05P.SAV", whole.substr(0, whole.find("Chapt")));
    sandbox.Write("Archive/USER01/G06P.SAV", "");
    sandbox.Write("Archive/USER01/g01c.sav", sandbox.Read("Archive/USER01/G02C.SAV"));

    const auto screen = std::make_unique<CIntLoad>("Load8", 1);
    Play({100103});
    EXPECT_EQ(screen->DoModal(), 1);
    EXPECT_EQ(LineText(*screen, kCelteList, 0), u"1.|Quest 4 - Chapter 2|05/17/01|12:10:00");
    EXPECT_EQ(LineText(*screen, kCelteList, 1), u"2.|Quest 4 - Chapter 2|05/17/01|12:10:00");
    EXPECT_EQ(LineText(*screen, kCelteList, 2), u"3.|Empty");
    EXPECT_EQ(LineText(*screen, kCelteList, 3), u"4.|Quest 2147483648 - Chapter 1|05/17/01|12:30:00");
    EXPECT_EQ(LineText(*screen, kPaladinList, 3), u"4.|Quest 1 - Chapter 5|05/17/01|12:40:00");
    EXPECT_EQ(LineText(*screen, kPaladinList, 4), u"5.|Empty");
    EXPECT_EQ(LineText(*screen, kPaladinList, 5), u"6.|Empty");
}

TEST_F(SaveScreens, BeginWithTheNewestSave) {
    LayAll({{.player = 1, .slot = 7, .side = 'C'},
            {.player = 1, .slot = 2, .side = 'P'},
            {.player = 1, .slot = 9, .side = 'P'},
            {.player = 1, .slot = 3, .side = 'C'}});
    sandbox.Write("Archive/USER01/G10P.SAV", "no save");
    const struct {
        const char* what;
        std::vector<int32_t> steps;
        int32_t result, side, slot;
    } cases[] = {{"at once", {100102}, 0, 0, 3},
                 {"with Return", {kPressReturn}, 0, 0, 3},
                 {"the other side's", {100106, 100102}, 0, 1, 9},
                 {"there and back", {100106, 100105, 100102}, 0, 0, 3},
                 {"an empty slot cannot be loaded", {kPressDown, 100102, 100103}, 1, 0, 4},
                 {"nor can a damaged save", {100106, kPressDown, 100102, kPressEscape}, 1, 1, 10}};
    for (const auto& c : cases) {
        const auto screen = std::make_unique<CIntLoad>("Load8", 1);
        Play(c.steps);
        EXPECT_EQ(screen->DoModal(), c.result) << c.what;
        EXPECT_EQ(screen->side, c.side) << c.what;
        EXPECT_EQ(screen->GetSlot(c.side), c.slot) << c.what;
    }
}

TEST_F(SaveScreens, ShowThePictureOfTheSelectedSave) {
    LayAll({{.player = 1, .slot = 1, .side = 'C'}});
    const auto screen = std::make_unique<CIntLoad>("Load8", 1);
    plat::test::OnFrame([&](int number) {
        if (number % 10 == 0) {
            const auto* picture = screen->Find<CWidgetBitmap>(100117);
            EXPECT_TRUE(picture->HasImage());
            EXPECT_EQ(ShownAt(picture->GetCenter().x, picture->GetCenter().y), 0xFF0000u);
            Play({kPressDown, kPressEscape});
        }
    });
    screen->DoModal();
    EXPECT_FALSE(screen->Find<CWidgetBitmap>(100117)->HasImage());
}

TEST_F(SaveScreens, CompareTimes) {
    const DateTime late = {.dayOfWeek = 1, .day = 17, .month = 5, .year = 2001, .hour = 23, .minute = 59, .second = 0};
    DateTime early = late;
    early.dayOfWeek = 6;
    early.hour = early.minute = 0;
    EXPECT_TRUE(CIntLoad::IsSaveNewer(late, early));
    EXPECT_FALSE(CIntLoad::IsSaveNewer(early, late));
    EXPECT_TRUE(CIntLoad::IsSaveNewer(late, late));
    EXPECT_FALSE(CIntLoad::IsSaveNewer({}, early));
}

TEST_F(SaveScreens, SaveIntoASlotAndAskBeforeOverwriting) {
    LayAll({{.player = 1, .slot = 1, .side = 'P'}, {.player = 1, .slot = 2, .side = 'P'}});
    const struct {
        const char* what;
        std::vector<int32_t> steps;
        int32_t result, slot;
    } cases[] = {{"the first empty one", {100102}, 1, 3},
                 {"a used one, confirmed", {kPressUp, 100102, 3}, 1, 2},
                 {"a used one, declined", {kPressUp, 100102, 4, 100103}, 0, 2},
                 {"declined, then by keys", {kPressUp, kPressReturn, kPressEscape, kPressReturn, kPressReturn}, 1, 2}};
    for (const auto& c : cases) {
        const auto screen = std::make_unique<CIntSave>("Save8", 1, kPaladin);
        Play(c.steps);
        EXPECT_EQ(screen->DoModal(), c.result) << c.what;
        EXPECT_EQ(screen->slot, c.slot) << c.what;
    }
}
