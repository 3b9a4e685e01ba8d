// Saving and restoring, and what the player is told when a file fails him.
#include "base/system.h"
#include "framework/display.h"
#include "imaging/blit.h"
#include "imaging/picture_file.h"
#include "platform/kernel.h"
#include "quest_fixture.h"
#include "shell/settings.h"
#include "support/near.h"

using namespace story;

namespace {

testing::AssertionResult IsOneMessageAbout(const std::vector<std::string>& boxes, const std::string& name) {
    if (boxes.size() == 1 && boxes[0].find(name) != std::string::npos) {
        return testing::AssertionSuccess();
    }
    return testing::AssertionFailure() << "wanted " << name << " in " << testing::PrintToString(boxes);
}

}  // namespace

class Saves : public QuestTest {};

TEST_F(Saves, TheMenuSavesAGameThatComesBack) {
    ASSERT_TRUE(BeginStory());
    SetVariable("score", 7);
    SetVariable("PUB3", 9);
    Give(Cue::kGainPebble);
    Give(Cue::kGoOutside);
    plat::test::Key(kUp, true);
    Frame(10);
    plat::test::Key(kUp, false);
    Frame(15);
    const CVector3 place = HeroPlace();
    const int view = Brightness();

    AnswerScreens({ClickOn(kMenuSaveButton), ClickOn(kConfirmSave)});
    ClickInBar(kMenuButton);
    CImage thumbnail;
    ASSERT_TRUE(LoadPicture((folder / "Archive/USER01/G01C.tga").c_str(), thumbnail));
    EXPECT_EQ(thumbnail.Bounds(), CRect(0, 0, 191, 143));
    CopyImage(g_BackBuffer, thumbnail);
    g_Screen.Flip();
    EXPECT_NEAR(Brightness(thumbnail.Bounds()), view, 6) << "It shows the whole view, and not the menu.";
    EXPECT_FALSE(Quest().World().IsPaused());

    ASSERT_TRUE(Load(1));
    Frame(2);
    EXPECT_FALSE(Quest().IsInTransition());
    EXPECT_EQ(Quest().Engine().GetCurrentArea(), kVillage);
    EXPECT_TRUE(IsNear(HeroPlace(), place, 0.05f));
    EXPECT_NEAR(Brightness(), view, 4);
    EXPECT_EQ(Variable("score"), 7);
    EXPECT_TRUE(Quest().Engine().InventoryHasObject(kHero, kPebble));
}

TEST_F(Saves, AnEventAndLeavingWriteTheAutomaticSave) {
    ASSERT_TRUE(BeginStory());
    SetVariable("score", 1);
    Give(Cue::kAutoSave);
    Frame(2);
    SetVariable("score", 2);
    Press(kDelete);  // the request is served once, also when no update follows
    Frame(2);
    ASSERT_TRUE(Load(SaveSlot::kAutomatic));
    EXPECT_EQ(Variable("score"), 1);

    Frame(2);
    SetVariable("score", 3);
    AnswerScreens({ClickOn(kMenuLeaveButton)});
    ClickInBar(kMenuButton);
    ASSERT_TRUE(RunUntil([] { return !IQuest::Find(); }, 2));
    ASSERT_TRUE(Load(SaveSlot::kAutomatic));
    EXPECT_EQ(Variable("score"), 3);
}

TEST_F(Saves, ALineThatIsAskedForOrSpokenAsTheGameIsSavedIsHeardAfterTheLoad) {
    ASSERT_TRUE(BeginStory());
    SetVariable("cue", static_cast<int32_t>(Cue::kAutoSave));
    Frame();
    Give(Cue::kSpeak);
    ASSERT_TRUE(Load(SaveSlot::kAutomatic));
    Frame();
    EXPECT_EQ(Quest().Engine().CurrentLine(), 5);

    Give(Cue::kAutoSave);
    Frame();
    ASSERT_TRUE(Load(SaveSlot::kAutomatic));
    Frame();
    EXPECT_EQ(Quest().Engine().CurrentLine(), 5);
}

TEST_F(Saves, AVolatileInstallationWritesNoneAndSaysSo) {
    ASSERT_TRUE(BeginStory());
    g_InstallType = kInstallVolatile;
    Give(Cue::kAutoSave);
    Frame(2);
    constexpr int32_t kOk = 3, kCancelSave = 100103;
    AnswerScreens({ClickOn(kMenuSaveButton), ClickOn(kConfirmSave),
                   [=] {
                       Look("volatile");
                       ClickOn(kOk)();
                   },
                   ClickOn(kCancelSave), ClickOn(kMenuLeaveButton)});
    ClickInBar(kMenuButton);
    EXPECT_TRUE(RunUntil([] { return !IQuest::Find(); }, 2));
    EXPECT_FALSE(std::filesystem::exists(folder / "Archive/USER01"));
}

TEST_F(Saves, WhicheverWriteFailsThePlayerIsToldAndTheOldSaveStays) {
    ASSERT_TRUE(BeginStory());
    Quest().SaveGame(1);
    const std::string old = ReadSave("G01C.SAV");
    SetVariable("score", 5);
    Quest().World().SetViewport(0, 0, 16, 16);  // each try draws the view

    const std::string path = (folder / "Archive/USER01/G01C.SAV").string();
    const auto failsAt = [&](const char* call, int after, int32_t error = ERROR_DISK_FULL,
                             const char* reason = "The disk is full.") {
        plat::test::FailNext(call, error, 1, after);
        Quest().SaveGame(1);
        if (plat::test::Boxes().empty()) {
            return false;
        }
        EXPECT_TRUE(IsOneMessageAbout(TakeBoxes(), FormatText("%s\n\n%s", reason, path.c_str())))
            << call << " " << after;
        EXPECT_EQ(ReadSave("G01C.SAV"), old) << call << " " << after;
        return true;
    };
    EXPECT_TRUE(failsAt("CreateFileA", 0, ERROR_ACCESS_DENIED, "The folder is read-only or cannot be reached."));
    EXPECT_TRUE(failsAt("fsync", 0));
    EXPECT_TRUE(failsAt("MoveFileExA", 0));
    int writes = 0;  // a line each: some of every section
    while (failsAt("WriteFile", writes)) {
        writes += 11;
    }
    EXPECT_GT(writes, 50);
    EXPECT_FALSE(Quest().World().IsPaused());
    ASSERT_TRUE(Load(1));
    EXPECT_EQ(Variable("score"), 5);
}

TEST_F(Saves, OneThatIsDamagedGivesOneMessageThatNamesIt) {
    ASSERT_TRUE(BeginStory());
    Quest().SaveGame(1);
    const std::string whole = ReadSave("G01C.SAV");
    std::vector<std::string> damaged = {"", whole.substr(0, 40)};
    for (const std::string section : {"[Eng]", "[Adv]", "[Int]", "[BDoc]", "[BJeu]"}) {
        const size_t at = whole.find(section);
        const size_t block = whole.find('{', at);
        ASSERT_NE(at, std::string::npos) << section;
        damaged.push_back(std::string(whole).replace(at + 1, 1, "?"));
        if (block != std::string::npos) {
            damaged.push_back(whole.substr(0, block + 3));
        }
    }
    for (size_t i = 0; i < damaged.size(); ++i) {
        Put("Archive/USER01/G01C.SAV", damaged[i]);
        EXPECT_FALSE(Load(1)) << i;
        EXPECT_TRUE(IsOneMessageAbout(TakeBoxes(), "G01C.SAV")) << i;
    }
    Put("Archive/USER01/G01C.SAV", whole);
    EXPECT_TRUE(Load(1));
}

TEST_F(Saves, OneWithoutItsOptionalBlocksComesBack) {
    ASSERT_TRUE(BeginStory());
    Give(Cue::kGainPebble);
    Quest().World().ObjMan().PutEntityOnBox(kHero, 23, true);
    Frame();
    const CVector3 place = HeroPlace();
    Quest().SaveGame(1);
    std::string save = ReadSave("G01C.SAV");

    // A block ends at the next brace that is indented as its first. What a "List" holds stays.
    for (const std::string name : {"Fights", "Timers", "Porte", "GCamera", "Trigger", "List"}) {
        int found = 0;
        for (size_t at; (at = save.find('"' + name + '"')) != save.npos; ++found) {
            const size_t brace = save.rfind('{', at);
            const size_t begin = save.rfind('\n', brace);
            const std::string closing = save.substr(begin, brace - begin) + '}';
            const size_t end = save.find(closing, at);
            save.erase(end, closing.size());
            save.erase(begin, (name == "List" ? save.find('{', at) : end) - begin);
        }
        EXPECT_GT(found, 0) << name;
    }
    Put("Archive/USER01/G01C.SAV", save);
    ASSERT_TRUE(Load(1));
    Frame(2);
    EXPECT_TRUE(IsNear(HeroPlace(), place, 0.05f));
    EXPECT_TRUE(Quest().Engine().InventoryHasObject(kHero, kPebble));
}

TEST_F(Saves, OneThatNamesWhatTheGameLacksGetsTheBlame) {
    constexpr int32_t kChapel = 4;
    ASSERT_TRUE(BeginStory());
    Give(Cue::kGoOutside);
    Quest().World().ObjMan().RequestExitToZI(kChapel, 1, false);
    Frame(2);
    Quest().SaveGame(1);
    const std::string whole = ReadSave("G01C.SAV");
    const struct {
        const char *section, *key, *value;
    } cases[] = {
        {"[Int]", "Quest", "2147483647"}, {"[Int]", "Chapt", "0"},  {"[Int]", "Area", "77"},
        {"[Eng]", "Parent", "77"},        {"[Eng]", "Parent", "2"},  // the shore, where the chapel's door does not lead
        {"[Eng]", "Player", "77"},
    };
    for (const auto& c : cases) {
        const size_t value = whole.find("\t\t", whole.find(c.key, whole.find(c.section))) + 2;
        Put("Archive/USER01/G01C.SAV", std::string(whole).replace(value, whole.find('\r', value) - value, c.value));
        EXPECT_FALSE(Load(1)) << c.key << " " << c.value;
        EXPECT_TRUE(IsOneMessageAbout(TakeBoxes(), "G01C.SAV")) << c.key << " " << c.value;
    }

    // The diary's entries are looked at only when they are played.
    Put("Archive/USER01/G01C.SAV", whole);
    ASSERT_TRUE(Load(1));
    Quest().OpenGameDatabase();
    EXPECT_TRUE(Quest().StartReplay({.position = {0, 77}, .area = kHall}));
    EXPECT_TRUE(IsOneMessageAbout(TakeBoxes(), "G01C.SAV"));
    EXPECT_TRUE(IsIn(QuestPhase::kDiary));
}

TEST_F(Saves, AHealthyOneIsNotBlamedForAnotherFile) {
    ASSERT_TRUE(BeginStory());
    Quest().SaveGame(1);
    const struct {
        std::string file;
        const char* content;  // null: it is missing
        const char* named;
    } cases[] = {{"Scenario/Q00C01_C.snr", "SCRIPT_CHAPTER\nSECTION LOOP\nNONSENSE\nSECTION END\n", "Q00C01_C"},
                 {"Scenario/Q00C01_C.snr", nullptr, "Q00C01_C"},
                 {"Scenario/Q00H_C.snr", nullptr, "Q00H_C"},
                 {"Decor/Q000.sdc", nullptr, "Q000.sdc"},
                 {"Interface/IconsC.cfg", "SCRIPT_ICONS\nnonsense\n", "Icons Database"}};
    for (const auto& c : cases) {
        const std::string healthy = box.Read("Brennock/" + c.file);
        c.content ? Put(c.file, c.content) : Remove(c.file);
        EXPECT_FALSE(Load(1)) << c.file;
        const std::string told = testing::PrintToString(TakeBoxes());
        EXPECT_TRUE(told.find(c.named) != told.npos && told.find("G01C.SAV") == told.npos) << told;
        Put(c.file, healthy);
    }
}

// ---- Files that are missing ----

TEST_F(QuestTest, AMissingFileGivesOneMessageThatNamesIt) {
    for (const std::filesystem::path file :
         {"Scenario/GH_C.snr", "Scenario/Q00H_C.snr", "Scenario/Q00C01_C.snr", "Decor/Q000.sdc", "Decor/Q020.sdc",
          "Objets/Entite.cfg", "Interface/IconsC.cfg", "Locale/english/Catalogs/IconsInd.cat"}) {
        const std::string content = box.Read("Brennock/" + file.string());
        Remove(file);
        EXPECT_FALSE(file == "Decor/Q020.sdc" ? BeginOpening() : BeginStory()) << file;
        EXPECT_TRUE(IsOneMessageAbout(TakeBoxes(), file.filename()));
        Put(file, content);
    }
    EXPECT_TRUE(BeginStory());
}

// ---- Discs ----

class Discs : public QuestTest {
protected:
    static void Confirm() { Type(kReturn); }
    static void Refuse() { Type(kEscape); }
};

TEST_F(Discs, AQuestAsksUntilItsDiscIsIn) {
    InsertDisc(1);
    ASSERT_TRUE(BeginStory());
    int questions = 0;
    AnswerScreens({[&] { ++questions, Confirm(); }, [&] { ++questions, InsertDisc(2), Confirm(); }});
    Give(Cue::kEndQuest);
    EXPECT_EQ(questions, 2);
    EXPECT_EQ(Quest().Engine().Position().quest, 1);
    EXPECT_FALSE(Quest().World().IsPaused());
}

// Of what is missing then, the whole game would go without.
TEST_F(Discs, ALoadAsksBeforeItReadsFromOne) {
    WriteSetting("Options", "sound drv", "", true);
    InsertDisc(1);
    ASSERT_TRUE(BeginStory());
    Quest().SaveGame(1);
    EndGame();
    RemoveDisc(1);
    AnswerScreens({[&] { InsertDisc(1), Confirm(); }});
    EXPECT_TRUE(Load(1));
    EXPECT_EQ(TakeBoxes(), std::vector<std::string>());
}

TEST_F(Discs, ARefusalEndsTheGameAndNotTheProgram) {
    InsertDisc(1);
    ASSERT_TRUE(BeginStory());
    Quest().SaveGame(1);
    AnswerScreens({Refuse, Refuse});
    Give(Cue::kEndQuest);
    EXPECT_FALSE(IQuest::Find());

    InsertDisc(2);
    EXPECT_FALSE(Load(1));
}

// ---- The real program ----

class SavesInTheProgram : public QuestTest {
protected:
    static int Count(const std::string& text, const std::string& part) {
        int count = 0;
        for (size_t at = text.find(part); at != std::string::npos; at = text.find(part, at + 1)) {
            ++count;
        }
        return count;
    }
};

TEST_F(SavesInTheProgram, ContinueAtTheOtherSizeInANewProcess) {
    ASSERT_TRUE(BeginStory());
    SetVariable("score", 4711);
    SetVariable("cue", static_cast<int32_t>(Cue::kAutoSave));  // the restored game will save again
    Quest().SaveGame(SaveSlot::kAutomatic);
    std::filesystem::remove(folder / "Archive/USER01/AUTOC.tga");
    ReleaseSingleInstance();

    WriteSetting("Options", "display accel", 0, true);
    EXPECT_EQ(Play(Script().Click("Logi8", "100101").Click("Acce8", "100102").Wait(260).CloseWindow()), 0) << Output();
    EXPECT_EQ(Count(Output(), "Start: save 0"), 1) << Output();
    EXPECT_TRUE(std::filesystem::exists(folder / "Archive/USER01/AUTOC.tga")) << Output();
    EXPECT_EQ(Count(ReadSave("AUTOC.SAV"), "4711"), 1);
}

TEST_F(SavesInTheProgram, LoadAtTheOtherSizeInANewProcess) {
    ASSERT_TRUE(BeginStory(true));
    SetVariable("score", 4711);
    SetVariable("cue", static_cast<int32_t>(Cue::kAutoSave));
    Quest().SaveGame(3);
    ReleaseSingleInstance();

    WriteSetting("Options", "display accel", 0, true);
    PlayerScript script = Script().Click("Logi8", "100101").Click("Acce8", "100103").Click("Load8", "100102");
    EXPECT_EQ(Play(script.Wait(260).CloseWindow()), 0) << Output();
    EXPECT_EQ(Count(Output(), "Start: save 3, side 1"), 1) << Output();
    EXPECT_EQ(Count(ReadSave("AUTOP.SAV"), "4711"), 1);
}

TEST_F(SavesInTheProgram, AGameThatCannotBeginIsNotTriedForEver) {
    Replace("System/BRENNOCK.INI", "Accueil=1", "Accueil=0");
    for (const std::string file : {"Interface/Intc6jeu.txt", "Decor/Q020.sdc"}) {
        Remove(file);
        EXPECT_EQ(Play(Script()), 1);
        EXPECT_GE(Count(Output(), file.substr(file.find('/') + 1)), 1) << Output();
        EXPECT_EQ(Count(Output(), "Start: "), 1) << Output();
    }
}
