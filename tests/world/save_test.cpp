// A world is saved, and a fresh one takes its state.
#include <cmath>
#include <regex>
#include <sstream>

#include "support/near.h"
#include "support/test_world.h"
#include "world/tracker.h"

namespace {

using namespace figure;
using namespace place;

class WorldSave : public WorldTest {
protected:
    WorldSave() {
        extras.yardLines = "DOOR 2 \"door\" 6 1 0 0 0\n";
        StartChapter();
    }

    // What the scripts do before a restore as well.
    void StartChapter() {
        StartInVillage();
        Objects().PlaceCharacter(kPartner, 3, kVillage);
        Objects().PlaceCharacter(kStranger, 4, kVillage);
    }

    std::string Save() const {
        return WriteSave([&] { return world->Save(); });
    }
    bool Restore() const {
        return ReadSave([&] { return world->Restore(); });
    }
    void Reload() {
        ASSERT_NE(Save(), "");
        StartChapter();
        ASSERT_TRUE(Restore());
    }
};

TEST_F(WorldSave, TheRestoredWorldSavesTheSameText) {
    Objects().PlaceObject(kCup, -1);
    Objects().PutInHand(kPartner, kCup, 0);
    Objects().PlaceObject(kCrate, 22);
    Objects().SetEntityVisible(kCrate, false);
    Objects().TestEntityType(2, false);
    Objects().PlayEntityAnim(kStranger, "combat 29");
    Objects().KillEntity(kStranger);
    Objects().OpenCloseDoor(1, true, true);
    Objects().SetDoorFlag(1, true);
    Objects().LockEntity(kHero, true, true);
    world->SetPlayer(kPartner);
    Objects().GotoBox(kHero, 21, 0, true);
    world->SetTrackerTarget(kHero);
    world->DisableCamera(2, kYard);
    world->DisableCameraTrigger(1, kYard);
    Run(25.0);
    ASSERT_EQ(CurrentModule(), kLane);
    world->LockCamera();
    world->FixCamera();
    Objects().OpenCloseDoor(2, true, false);
    Frame();

    const std::string saved = Save();
    ASSERT_NE(saved, "");
    StartChapter();
    world->SetPlayer(kStranger);
    ASSERT_TRUE(Restore());
    EXPECT_EQ(Save(), saved);

    Frame();
    EXPECT_EQ(lastStep, WorldStep::kStayed);
    EXPECT_TRUE(world->IsCameraLocked() && world->IsCameraFixed());
    EXPECT_EQ(world->Tracker()->CurrentCamera()->module, kLane);
}

TEST_F(WorldSave, WhatWasHeldInMidStepSitsInTheHand) {
    const auto takeCup = [&] { return Objects().PlaceObject(kCup, -1) && Objects().PutInHand(kHero, kCup, 1); };
    ASSERT_TRUE(takeCup());
    const CVector3 grip = PlaceOf(kCup) - PlaceOf(kHero);
    Hold(Key::up);
    Run(1.3);
    Hold(Key::up, false);
    ASSERT_NE(Save(), "");

    for (const bool isHeldAlready : {false, true}) {
        StartChapter();
        ASSERT_TRUE((!isHeldAlready || takeCup()) && Restore());
        Run(1.0);
        EXPECT_TRUE(IsNear(PlaceOf(kHero), {0, 0, 5 - 1.5f * kWalkSpeed}, 0.01f));
        EXPECT_TRUE(Objects().HasInHand(kHero, 1) && Objects().IsEntityActive(kCup));
        EXPECT_TRUE(IsNear(PlaceOf(kCup) - PlaceOf(kHero), grip, 0.01f));
    }
}

TEST_F(WorldSave, DoorsAreAsTheyWereAboutToBeWhateverTheChapterDidToThem) {
    Objects().OpenCloseDoor(1, true, false);
    Frame();
    ASSERT_NE(Save(), "");
    StartChapter();
    Objects().SetDoorFlag(1, true);
    Objects().OpenCloseDoor(2, true, false);
    ASSERT_TRUE(Restore());
    Run(1.0);
    EXPECT_TRUE(Objects().GetDoorFlag(1));
    EXPECT_EQ(StateOf(DecorEntityId(EntityList::kDoorLeaves, 1)), "opened");
    EXPECT_TRUE(Objects().OpenCloseDoor(1, false, false));
    EXPECT_FALSE(Objects().GetDoorFlag(2));
    EXPECT_EQ(StateOf(DecorEntityId(EntityList::kDoorLeaves, 2)), "pause");
}

TEST_F(WorldSave, AFixedCameraLooksWhereItLooked) {
    for (const bool isToAim : {false, true}) {
        Objects().PutEntityOnBox(kHero, 3, true);
        Run(2.0);
        ASSERT_TRUE(world->FixCamera());
        Objects().PutEntityOnBox(kHero, 4, true);
        const auto look = [this] { return world->Tracker()->CurrentCamera()->view.Frame.World().orientation; };
        const CQuaternion before = look();
        if (isToAim) {
            world->RetargetCamera(/*deferred=*/true);
        }
        Reload();
        Run(1.0);
        EXPECT_NE(IsNear(look(), before, 0.001f), isToAim);
        world->UnfixCamera();
    }
}

TEST_F(WorldSave, OfLocksOnlyTheScriptsLast) {
    Objects().LockEntity(kHero, true, true);
    Objects().LockEntity(kHero, true);
    ASSERT_NE(Save(), "");
    StartChapter();
    Objects().LockEntity(kPartner, true, true);  // the script had lifted this one since
    ASSERT_TRUE(Restore());
    EXPECT_FALSE(Objects().IsEntityLocked(kPartner));
    EXPECT_TRUE(Objects().IsEntityLocked(kHero));
    Objects().LockEntity(kHero, false, true);
    EXPECT_FALSE(Objects().IsEntityLocked(kHero));
}

TEST_F(WorldSave, ACharacterThatNobodyPlacesAgainStaysAway) {
    Objects().PlaceCharacter(kMasked, 8, kVillage);
    world->SetTrackerTarget(kMasked);
    Reload();
    EXPECT_FALSE(Objects().FindEntity(kMasked));
    int32_t target = 0;
    EXPECT_TRUE(world->GetTrackerTargetId(target) && target == kHero);
}

TEST_F(WorldSave, OneThatIsCutOffIsRefused) {
    Objects().PlaceObject(kCup, -1);
    Objects().PutInHand(kHero, kCup, 1);
    ASSERT_NE(Save(), "");
    const std::string whole = sandbox.Read(kSaveFile);
    const size_t last = whole.rfind('}', whole.find("\"Timers\""));  // older saves have none
    for (size_t end = whole.find("[Eng]"); end < last; end = whole.find('\n', end) + 1) {
        sandbox.Write(kSaveFile, whole.substr(0, end));
        EXPECT_FALSE(Restore()) << "cut off after " << end << " bytes";
    }
}

TEST_F(WorldSave, WildNumbersInItLeaveAWorldThatCanBePlayed) {
    Objects().PlaceObject(kCup, -1);
    Objects().PutInHand(kHero, kCup, 1);
    ASSERT_NE(Save(), "");
    const std::string whole = sandbox.Read(kSaveFile);
    const std::regex number("-?[0-9]+");
    const size_t start = whole.find("[Eng]");
    for (const std::string key :
         {"Player", "Target", "ID", "Area", "Mod", "Parent", "Trans", "Orient", "Camera", "Look"}) {
        for (const char* wild : {"0", "-1", "77", "2147483647", "-2147483648"}) {
            SCOPED_TRACE(key + " " + wild);
            std::string text = whole.substr(0, start);
            std::istringstream lines(whole.substr(start));
            for (std::string line; std::getline(lines, line);) {
                text += (TrimmedLeft(std::string_view(line)).starts_with(key) ? std::regex_replace(line, number, wild)
                                                                              : line) +
                        '\n';
            }
            sandbox.Write(kSaveFile, text);
            StartChapter();
            EXPECT_TRUE(Restore());
            TakeWarnings();  // of objects that the database lacks
            Hold(Key::up);
            Run(0.2);
            Hold(Key::up, false);
            EXPECT_TRUE(std::isfinite(PlaceOf(kHero).LengthSquared()) && world->HasView());
        }
    }
}

}  // namespace
