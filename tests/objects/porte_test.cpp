#include "framework/waiter_token.h"
#include "support/test_world.h"

namespace {

using namespace figure;

constexpr int32_t kYardDoor = 1;
constexpr int32_t kLeaf = DecorEntityId(EntityList::kDoorLeaves, kYardDoor);
constexpr int32_t kBeforeDoor = 8;

class Door : public WorldTest {
protected:
    bool IsOpen() const { return Objects().GetDoorFlag(kYardDoor); }

    void PressAction() {
        world->doorCheckPending = true;
        Run(3 * kStateSeconds);
    }

    // Whether two seconds' walk takes the hero through the doorway.
    bool LetsHimPass() {
        Objects().PutEntityOnBox(kHero, kBeforeDoor, true);
        Hold(Key::up);
        Run(1.9);
        Hold(Key::up, false);
        Run(kStateSeconds);
        const bool hasPassed = PlaceOf(kHero).z < -6;
        Objects().PutEntityOnBox(kHero, kBeforeDoor, true);
        return hasPassed;
    }
};

TEST_F(Door, BlocksTheWayUntilTheActionKeyOpensIt) {
    StartInVillage();
    EXPECT_FALSE(LetsHimPass());
    EXPECT_FALSE(IsOpen());

    world->doorCheckPending = true;
    Frame();
    EXPECT_EQ(StateOf(kHero), "pause - give 2");
    EXPECT_EQ(StateOf(kLeaf), "pause");
    Run(3 * kStateSeconds);
    EXPECT_TRUE(IsOpen());
    EXPECT_TRUE(LetsHimPass());
}

TEST_F(Door, StaysShutUnlessHeIsFreeBeforeItAndFacesIt) {
    const std::pair<const char*, std::function<void()>> cases[] = {
        {"too far", [&] { Objects().PutEntityOnBox(kHero, 9, true); }},
        {"looking away", [&] { Objects().FaceBoxNow(kHero, 1, true, 0); }},
        {"locked hero", [&] { Objects().LockEntity(kHero, true); }},
        {"locked door", [&] { Objects().SetDoorFlag(kYardDoor, true); }},
        {"gone before his hand is there",
         [&] {
             world->doorCheckPending = true;
             Frame();
             Objects().PutEntityOnBox(kHero, 9, true);
         }},
    };
    for (const auto& [name, hinder] : cases) {
        StartInVillage();
        Objects().PutEntityOnBox(kHero, kBeforeDoor, true);
        hinder();
        PressAction();
        EXPECT_FALSE(IsOpen()) << name;
    }
}

TEST_F(Door, OthersStillWaitForWhoOpensIt) {
    StartInVillage();
    Objects().PutEntityOnBox(kHero, kBeforeDoor, true);
    CWaiterToken others;
    ASSERT_TRUE(Objects().AddStateWaiter(others.MakeWaiter("combat 29"), kHero));
    PressAction();
    EXPECT_TRUE(IsOpen());
    EXPECT_TRUE(others.HasWaiters());
}

TEST_F(Door, TakesNoOrderWhileItMovesOrIsLocked) {
    StartInVillage();
    EXPECT_FALSE(Objects().OpenCloseDoor(kYardDoor, false, false));
    EXPECT_TRUE(Objects().OpenCloseDoor(kYardDoor, true, false));
    Run(kStateSeconds / 2);
    EXPECT_FALSE(IsOpen());
    EXPECT_FALSE(Objects().OpenCloseDoor(kYardDoor, true, true));
    Run(kStateSeconds);
    EXPECT_TRUE(IsOpen());

    Objects().SetDoorFlag(kYardDoor, true);
    EXPECT_FALSE(Objects().OpenCloseDoor(kYardDoor, false, true));
    EXPECT_FALSE(Objects().OpenCloseDoor(77, true, true));
}

TEST_F(Door, SetAtOnceItCanSwingBackInTheSameFrame) {
    StartInVillage();
    for (const bool first : {true, false}) {
        Objects().OpenCloseDoor(kYardDoor, !first, true);
        EXPECT_TRUE(Objects().OpenCloseDoor(kYardDoor, first, true));
        EXPECT_TRUE(Objects().OpenCloseDoor(kYardDoor, !first, false));
        Run(2 * kStateSeconds);
        EXPECT_EQ(IsOpen(), !first);
        EXPECT_EQ(LetsHimPass(), !first);
    }
}

TEST_F(Door, BeginsAsItsLineSaysAndNeedsNoAutomaton) {
    extras.yardLines = "DOOR 2 \"door\" 3 1 1 0 0\nDOOR 3 \"crate\" 4 1 0 0 0\n";
    StartInVillage();
    EXPECT_TRUE(Objects().GetDoorFlag(2));
    EXPECT_EQ(StateOf(DecorEntityId(EntityList::kDoorLeaves, 2)), "opened");
    EXPECT_TRUE(Objects().OpenCloseDoor(3, true, false));
    EXPECT_TRUE(Objects().GetDoorFlag(3));
}

}  // namespace
