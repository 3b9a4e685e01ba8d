// A real adventure engine on the world of support/test_world.h. Each Frame is an update of the engine.
//
//     TEST_F(AdventureTest, ACommentIsShown) {
//         Begin();
//         Engine().QueueComment(story::kSilentLine);
//         Frame();
//         EXPECT_EQ(Engine().CurrentLine(), story::kSilentLine);
//     }
#pragma once

#include "adventure/aengine.h"
#include "adventure/events/event_server.h"
#include "support/test_world.h"

// What the adventure adds to the world's files.
namespace story {

constexpr int32_t kQuest = 0;

// Position boxes: three in the village, one in the hall.
constexpr int32_t kHeroBox = 1;
constexpr int32_t kPartnerBox = 2;
constexpr int32_t kFreeBox = 3;
constexpr int32_t kHallBox = 3;

constexpr int32_t kStaff = 20;  // one more thing to hold

// Effects that stand free or hang on a frame.
constexpr int32_t kSpark = 70;
constexpr int32_t kOtherSpark = 71;
constexpr double kSparkSeconds = 2.0;

// In every chapter's texts. The voice takes a second; its line has the flag.
constexpr int32_t kSilentLine = 10;  // "Still warm."
constexpr int32_t kVoicedLine = 11;  // "Good morning."

constexpr const char* kBellSound = "bell";  // a sample of two seconds

}  // namespace story

class AdventureTest : public WorldTest {
protected:
    AdventureTest();
    ~AdventureTest() override;

    // --- Making it

    // Before the game is made. What is heard: Listen of support/sound_fixture.h.
    void TurnSoundOn();
    // Into "Catalogs/" and "Scenario/". Those of quest 0, chapter 1 are there.
    void WriteChapterTexts(int32_t quest, int32_t chapter, char side = 'c') const;
    // A new world and a new engine in place of the last, with no quest open.
    void NewGame();
    // A new game in quest 0 with its fight zone, and chapter 1, as scripts would open it in `area`. The hero belongs to
    // the quest, has the inventories 0 to 2, and is the player on box 1 of the village. No frame has run.
    void Begin(int32_t area = place::kVillage);

    CAEngine& Engine() const { return *engine; }
    CSrvEvt& Server() const { return engine->Events(); }
    Notifications& Told() const { return engine->notifications; }  // nobody empties them

    // --- Playing. Each of these takes one frame.

    void StepGame() override { lastStep = engine->Update(); }
    void PressAction();
    void PressReturn();
    void Select(InventoryItem item);
    void Request(const CEngineRequest& request);
    void GoTo(int32_t area);  // as through an exit, to its first entry

    // Puts the player at arm's length before the entity, facing it.
    void StandBefore(int32_t id) const;

    // --- Looking

    bool IsLocked() const { return Objects().IsEntityLocked(kPlayerEntity); }
    testing::AssertionResult StandsOn(int32_t id, int32_t box) const;
    int RunningEffects() const;  // that can be seen

    // --- Saves

    // The text of the world's and the engine's sections.
    std::string Save() const;
    // `rebuild` makes the new game that the scripts would make of the save; then engine and world restore themselves.
    bool Restore(const std::string& save, const std::function<void()>& rebuild);

    std::unique_ptr<CAEngine> engine;

private:
    void WriteStoryFiles() const;
};
