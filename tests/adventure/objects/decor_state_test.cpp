// Doors, and the switches of the decor.
#include "decor/dec_man.h"
#include "support/test_adventure.h"

namespace {

using namespace place;

constexpr int32_t kTheDoor = 1;

class Doors : public AdventureTest {
protected:
    Doors() {
        extras.yardLines = "DOOR 2 \"door\" 6 1 0 1 0\n";  // locked
        Begin();
    }

    bool IsOpen() const { return Objects().GetDoorFlag(kTheDoor); }
    bool OpensToThePlayer() {
        Engine().MoveToBox(figure::kHero, 8);
        PressAction();
        return RunUntil([this] { return IsOpen(); }, 3);
    }
};

TEST_F(Doors, OpenAndCloseSlowlyOrAtOnce) {
    EXPECT_TRUE(Engine().OpenDoor(Scope::kChapter, kTheDoor, kVillage, false));
    EXPECT_FALSE(IsOpen());
    EXPECT_TRUE(RunUntil([this] { return IsOpen(); }, 2));
    EXPECT_TRUE(Engine().CloseDoor(Scope::kChapter, kTheDoor, kVillage, true));
    EXPECT_FALSE(IsOpen());
    EXPECT_FALSE(Engine().OpenDoor(Scope::kChapter, 77, kVillage, true));
}

TEST_F(Doors, AreFoundAsTheScriptsLeftThem) {
    GoTo(kHall);
    EXPECT_TRUE(Engine().OpenDoor(Scope::kChapter, kTheDoor, kVillage, false));
    GoTo(kVillage);
    EXPECT_TRUE(IsOpen());

    Engine().CloseDoor(Scope::kChapter, kTheDoor, kVillage, true);
    Engine().LockDoor(Scope::kChapter, kTheDoor, kVillage);
    GoTo(kVillage);
    EXPECT_FALSE(OpensToThePlayer()) << "the same area, built anew";

    Engine().UnlockDoor(Scope::kChapter, kTheDoor, kVillage);
    EXPECT_TRUE(OpensToThePlayer());
}

TEST_F(Doors, ThatAChapterHasOpenedStayOpenUntilTheAreaIsEnteredAnew) {
    constexpr int32_t kLockedDoor = 2;
    GoTo(kHall);
    Engine().OpenDoor(Scope::kChapter, kLockedDoor, kVillage, true);
    GoTo(kVillage);
    EXPECT_TRUE(Objects().GetDoorFlag(kLockedDoor));
    Engine().CloseChapter();
    EXPECT_TRUE(Objects().GetDoorFlag(kLockedDoor));
    GoTo(kHall);
    GoTo(kVillage);
    EXPECT_FALSE(Objects().OpenCloseDoor(kLockedDoor, true, true)) << "the decor locks it";
}

TEST_F(Doors, ThatAChapterHasLockedOrShutAreGivenBackWhenItEnds) {
    Engine().LockDoor(Scope::kChapter, kTheDoor, kVillage);
    Engine().CloseChapter();
    EXPECT_TRUE(OpensToThePlayer());

    Engine().LockDoor(Scope::kChapter, kTheDoor, kVillage);
    Engine().CloseChapter();
    EXPECT_TRUE(IsOpen()) << "which the player has opened, and no script has shut";

    Engine().OpenDoor(Scope::kQuest, kTheDoor, kVillage, true);
    Engine().CloseDoor(Scope::kChapter, kTheDoor, kVillage, false);
    Frame();
    Engine().CloseChapter();
    EXPECT_FALSE(RunUntil([this] { return !IsOpen(); }, 3)) << "the quest has opened it";
}

TEST_F(Doors, TheWidestScopeSaysWhetherOneIsLocked) {
    Engine().LockDoor(Scope::kChapter, kTheDoor, kVillage);
    EXPECT_TRUE(Engine().IsDoorLocked(kTheDoor, kVillage));
    EXPECT_FALSE(Engine().IsDoorLocked(kTheDoor, kHall));
    Engine().UnlockDoor(Scope::kQuest, kTheDoor, kVillage);
    EXPECT_FALSE(Engine().IsDoorLocked(kTheDoor, kVillage));
}

struct Link {
    const char* name;
    LinkKind kind;
    int32_t area;
    bool (*isOn)(const CEng& world);
    // When a chapter that has switched it off has ended.
    bool isOnAtOnce = true;
    bool isOnLater = true;
};

const Link kLinks[] = {
    {"Obstacle", LinkKind::kColliObj, kVillage, [](const CEng& w) { return w.DecMan().IsCollisionObjectEnabled(1); },
     false},
    {"ZoneExit", LinkKind::kExitZI, kVillage, [](const CEng& w) { return w.DecMan().IsTriggerAEnabled(1); }},
    {"ModuleExit", LinkKind::kExitMod, kVillage, [](const CEng& w) { return w.DecMan().IsTriggerBEnabled(1); }},
    {"LandscapeExit", LinkKind::kExitLand, kHall, [](const CEng& w) { return w.DecMan().IsTriggerCEnabled(1); }},
    {"Teleport", LinkKind::kExitTel, kVillage, [](const CEng& w) { return w.DecMan().IsTriggerDEnabled(1); }},
    {"Object", LinkKind::kObjDec, kVillage, [](const CEng& w) { return w.ObjMan().GetEntityTypeFlag(1); }, false,
     false},
    {"Sound", LinkKind::kDecSnd, kVillage, [](const CEng& w) { return w.DecMan().IsDecorSoundEnabled(1); }, false,
     false},
};

class Links : public AdventureTest, public testing::WithParamInterface<Link> {
protected:
    Links() {
        extras.yardLines = "ASND 1 100 100 60 1 \"wind\"\n";
        sandbox.Write("Decor/Modules/Sound/wind.wav", sandbox.Read("Sound/bell.wav"));
        TurnSoundOn();
        Begin();
    }

    void Switch(bool on, Scope scope = Scope::kChapter) {
        Engine().SetLinkActive(GetParam().kind, scope, 1, GetParam().area, on);
    }
    bool IsOn() const { return GetParam().isOn(*world); }
};

TEST_P(Links, ReachTheirThingNowOrWhenItsAreaIsEntered) {
    GoTo(kMoor);
    Switch(false);
    GoTo(GetParam().area);
    EXPECT_FALSE(IsOn());
    Switch(true);
    EXPECT_TRUE(IsOn());
    Switch(false);
    EXPECT_FALSE(IsOn());

    ASSERT_TRUE(Restore(Save(), [this] { Begin(GetParam().area); }));
    GoTo(kMoor);
    GoTo(GetParam().area);
    EXPECT_FALSE(IsOn()) << "after a restore";

    Engine().CloseChapter();
    EXPECT_EQ(IsOn(), GetParam().isOnAtOnce);
    GoTo(kMoor);
    GoTo(GetParam().area);
    EXPECT_EQ(IsOn(), GetParam().isOnLater);
}

TEST_P(Links, WhatTheQuestHasSwitchedStaysAsAChapterHasLeftIt) {
    GoTo(GetParam().area);
    Switch(false, Scope::kQuest);
    Switch(true);
    Engine().CloseChapter();
    EXPECT_TRUE(IsOn());
    GoTo(kMoor);
    GoTo(GetParam().area);
    EXPECT_TRUE(IsOn());
}

INSTANTIATE_TEST_SUITE_P(Decor, Links, testing::ValuesIn(kLinks), [](const auto& row) { return row.param.name; });

}  // namespace
