// The game in the test's own process, on the sample's places, cast and screens, with a tiny story of its own. The test
// makes the frames, and begins each game itself: the home screen does not come unasked.
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "game/quest/quest.h"
#include "support/installed_game.h"

class CWidgetInterface;

namespace story {

constexpr int32_t kHero = 425;
constexpr int32_t kHorse = 434;
constexpr int32_t kVillage = 1;
constexpr int32_t kHall = 3;  // where it begins, with the hero before Osk
constexpr InventoryItem kPebble = {144, 0};

constexpr int32_t kTalk = 10;  // with Osk: lines 1 and 2, then 3 and 4. The rest are ids of the chapter, too
constexpr int32_t kFightList = 11;
constexpr int32_t kCombat = 12;
constexpr int32_t kController = 13;  // speaks line 5

// What the chapter's LOOP does when it is told to.
enum class Cue : int32_t {
    kFinale = 1,  // variant 4
    kUnknownFinale,
    kEndQuest,  // the second one lies on disc 2, and ends in the duel
    kGoOutside,
    kSpeak,  // line 5
    kAutoSave,
    kGainPebble,
    kGoToShore,
};

}  // namespace story

class QuestTest : public InstalledGame {
public:
    static constexpr double kFrameSeconds = 0.1;
    static constexpr int kSpace = 57;
    static constexpr int kUp = 200;
    static constexpr int kDelete = 211;

    static constexpr int32_t kDiaryButton = 10001;
    static constexpr int32_t kMenuButton = 10002;
    enum MenuWidget : int32_t { kMenuBack = 100101, kMenuDocumentsButton, kMenuSaveButton, kMenuLeaveButton };
    static constexpr int32_t kConfirmSave = 100102;

    using Answer = std::function<void()>;  // to a modal screen: see AnswerScreens

    // ---- Games

    // These start the program when it does not run yet. False when the quest's Init fails.
    bool BeginOpening();
    bool BeginStory(bool paladin = false);  // and lets the iris open
    bool Load(int32_t slot);
    // The home screen, until the answers have started a game. The first visit begins with the choice of the player.
    void VisitHome(std::vector<Answer> answers);
    void EndGame() { delete IQuest::Find(); }
    static IQuest& Quest() { return *IQuest::Find(); }
    static bool IsIn(QuestPhase phase) { return IQuest::Find() && Quest().Phase() == phase; }

    // ---- Time

    static void Frame(int count = 1);
    // False when it has not come true within that much of the game's time.
    static bool RunUntil(const std::function<bool()>& done, double seconds = 30);
    // The same, but every line is over after one frame. Gives the lines that were shown.
    static std::vector<int32_t> HearUntil(const std::function<bool()>& done, double seconds = 60);

    // ---- The player

    static void Type(int key);  // for the next frame to read
    static void Press(int key);
    static void Click(int button = 0);
    // Presses Space, and Return for each line until the partner has no more to say.
    static std::vector<int32_t> Talk();
    static void ClickIn(const CWidgetInterface& screen, int32_t widget);
    // A button of the game bar, which is opened for it. A modal screen that follows needs AnswerScreens first.
    static void ClickInBar(int32_t widget);
    // From the next picture on, each modal screen gets the next of these: it is called with the screen in charge.
    void AnswerScreens(std::vector<Answer> answers);
    static Answer ClickOn(int32_t widget);

    // ---- The story

    static void Give(story::Cue cue);
    static int32_t Variable(const char* name);
    static void SetVariable(const char* name, int32_t value);
    static CVector3 HeroPlace();

    // ---- The installation

    void Put(const std::string& file, const std::string& content);
    void Remove(const std::string& file) { std::filesystem::remove_all(folder / file); }
    std::string ReadSave(const std::string& name) const { return box.Read("Brennock/Archive/USER01/" + name); }
    // From now on it is on discs, of which this one is in.
    void InsertDisc(int number);
    void RemoveDisc(int number);
    // The texts of the message boxes since the last call. One that nobody takes fails the test.
    static std::vector<std::string> TakeBoxes();

protected:
    void SetUp() override;
    void TearDown() override;

private:
    void StartProgram();
    bool Begin(const std::function<std::unique_ptr<IQuest>()>& make);

    bool isRunning = false;
    int modalFrames = 0;
};

// Keeps the picture that is shown, when the environment's LOOK names a folder.
void Look(const char* name);
// The mean of a rectangle of the picture that is shown, 0 to 255.
int Brightness(const CRect& rect = {0, 0, 639, 479});
