// The menu of a game in progress: what each way through it answers.
#include <gtest/gtest.h>

#include "screens/play/menu_jeu.h"
#include "support/screen_fixture.h"

namespace {

enum Button : int32_t { kResume = 100101, kDocuments, kSave, kLeave, kConfirm = 100102, kCancel };

class GameMenu : public ScreenTest {
protected:
    void SetUp() override {
        ScreenTest::SetUp();
        InitWidgetToolkit("", ".txt", "", "texts.cat", "arial", 12);
        const std::string buttons =
            "MAIN menu 0 0 800 600 BITMAPS fond\nBOUTON A 100101 0 0 40 20\nBOUTON B 100102 50 0 40 20\n"
            "BOUTON C 100103 100 0 40 20\nBOUTON D 100104 150 0 40 20\n";
        WriteTemplate("MJeu8", buttons + "END\n");
        WriteTemplate("Save8", buttons + "LISTBOX SLOTS 100112 0 100 500 400\nEND\n");
    }
};

}  // namespace

TEST_F(GameMenu, AnswersWhatThePlayerChose) {
    using Exit = CMenuJeu::Exit;
    const struct {
        uint32_t usable;
        std::vector<int32_t> clicks;
        Exit exit;
    } cases[] = {{kMenuAll, {kDocuments}, Exit::kDocuments},
                 {kMenuAll, {kLeave}, Exit::kLeave},
                 {kMenuAll, {kSave, kConfirm}, Exit::kSave},
                 {kMenuAll, {kSave, kCancel, kResume}, Exit::kResume},
                 {kMenuResume, {kLeave, kDocuments, kResume}, Exit::kResume}};
    for (const auto& c : cases) {
        Play(c.clicks);
        EXPECT_EQ(CMenuJeu(1, true).Run(CMenuJeu::Screen::kMenu, c.usable), c.exit) << &c - cases;
    }
}

TEST_F(GameMenu, SavesIntoTheSlotThatTheSaveScreenHasSelected) {
    ASSERT_TRUE(Lay({.player = 2, .slot = 1, .side = 'P'}));
    CMenuJeu menu(2, true);
    Play({kSave, kConfirm});
    EXPECT_EQ(menu.Run(), CMenuJeu::Exit::kSave);
    EXPECT_EQ(menu.GetSaveSlot(), 2) << "the first free one of that player and side";
}
