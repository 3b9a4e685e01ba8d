// The interpreter's own section of a save.
#include <stdexcept>

#include "base/errors.h"
#include "script/scripted_game.h"

namespace {

class InterpSave : public ScriptedGame {
protected:
    // Event 1 completes whenever the player presses the action key.
    const std::string events = Section("EVENTS", Item("ACTION", "ID 1\nAREA _AREA\nACTION 1\nPERSIST 1"));

    void CompleteEvent() {
        PressAction();
        Steps(3);
    }

    static std::string Replaced(std::string text, const std::string& old, const std::string& replacement) {
        return text.replace(text.find(old, text.find("[Int]")), old.size(), replacement);
    }
};

TEST_F(InterpSave, SavedValuesTakeOverFromInit) {
    WriteQuestHeader(0, 1, Section("DECLARE", "$q 1"));
    const std::string declare = Section("DECLARE", "$minus\n$Class\n$twice 1\n$twice 2\n$} 3");
    ASSERT_TRUE(Start(declare + Section("INIT", "SET $q, 2") +
                      Section("LOOP",
                              "SUB $minus, 1\nSET $q, 3\nSET $a, 4\nSET $class, 5\nSET $twice, 6\n"
                              "#INT.GOZI(_OTHER_AREA, _ENTRY)")));
    Steps(2);
    const std::string save = Save();
    EXPECT_NE(save.find("minus\t\t4294967295"), save.npos);

    WriteChapter(0, 1, declare + Section("DECLARE", "$added") + Section("INIT", "SET $q, 2\nSET $added, 7"));
    ASSERT_TRUE(Restore(Replaced(save, "minus", "gone\t\t9\nminus")));
    EXPECT_EQ((std::vector{Var("minus"), Var("q"), Var("a"), Var("class"), Var("twice"), Var("added")}),
              (std::vector{-1, 3, 4, 5, 6, 7}));
    EXPECT_EQ(Value("@DEC.AREA()"), Value("_OTHER_AREA"));
}

TEST_F(InterpSave, EachHandlerKeepsItsOwnState) {
    const std::string loop = Block("ONEVENT 1", Note(1)) + Block("IF $a = 1", Block("ONEVENT 1", Note(2))) +
                             Block("ONEVENT 1", Note(3)) + Block("ONEVENT $b PERM", Note(4));
    ASSERT_TRUE(Start(events + Section("LOOP", loop)));
    Do("SET $b, 1");
    CompleteEvent();
    EXPECT_EQ(TakeNotes(), 134);

    ASSERT_TRUE(Restore(Save()));
    Do("SET $a, 1");
    Steps(3);
    EXPECT_EQ(TakeNotes(), 2);
    CompleteEvent();
    EXPECT_EQ(TakeNotes(), 4);
}

TEST_F(InterpSave, ASaveWithoutItsPositionEndsTheProgram) {
    ASSERT_TRUE(Start(""));
    const std::string save = Save();
    const std::pair<const char*, const char*> cases[] = {
        {"[Int]", "\n(section 'Int' introuvable)"},
        {"Side", "\n(clé 'Side' introuvable ou valeur invalide)"},
        {"Quest", " (clé 'Quest' introuvable ou valeur invalide)"},
        {"Chapt", " (clé 'Chapt' introuvable ou valeur invalide)"},
        {"Area", "\n(clé 'Area' introuvable ou valeur invalide)"},
    };
    for (const auto& [lost, reason] : cases) {
        EXPECT_THROW(Restore(Replaced(save, lost, "x")), std::domain_error);
        EXPECT_EQ(g_ErrorText.text, std::string("CInterp::CInterp(): archive corrompue") + reason);
    }
}

TEST_F(InterpSave, ASectionThatIsCutOffOrWrongIsDamage) {
    ASSERT_TRUE(Start(events + Section("LOOP", Block("ONEVENT 1", "") + Block("ONDIALOG 1 FIN 2", ""))));
    const std::string save = Save();
    ASSERT_TRUE(Restore(save));

    const size_t firstBlock = save.find('{', save.find("[Int]"));
    for (size_t end = firstBlock; end < save.rfind('}'); end = save.find('\n', end + 1)) {
        EXPECT_THROW(Restore(save.substr(0, end)), CDamagedSave) << save.substr(firstBlock, end - firstBlock);
    }
    const std::pair<const char*, const char*> cases[] = {
        {"notes\t\t0", "notes\t\tx"},
        {"\"Vars\"", "\"Handlers\""},
        {"Done", "Dune"},
        {"Sub", "Sup"},
    };
    for (const auto& [good, bad] : cases) {
        EXPECT_THROW(Restore(Replaced(save, good, bad)), CDamagedSave) << bad;
    }
    const std::pair<const char*, const char*> positions[] = {
        {"Quest\t\t0", "Quest\t\t4294967295"},
        {"Chapt\t\t1", "Chapt\t\t2147483648"},
        {"Area\t\t", "Area\t\t-77"},
    };
    for (const auto& [good, bad] : positions) {
        EXPECT_THROW(Restore(Replaced(save, good, bad)), CDamagedSave) << bad;
    }
}

}  // namespace
