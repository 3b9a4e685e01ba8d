// Entities by id: how they come and go, what they see, and who waits for them.
#include "entities/entite.h"
#include "framework/callback_node.h"
#include "support/near.h"
#include "support/test_world.h"

namespace {

using namespace figure;
using namespace place;

class ObjMan : public WorldTest {
protected:
    // The partner stands 3 m before the hero and faces him.
    void StartWithPartner() {
        StartInVillage();
        ASSERT_TRUE(Objects().PlaceCharacter(kPartner, 2, kVillage));
    }

    static std::unique_ptr<CCallback> Counter(int& calls, int32_t id = 0, bool keep = false) {
        auto waiter = std::make_unique<CNotifyNode>("parle", id, [&calls] { ++calls; });
        waiter->keep = keep;
        return waiter;
    }

    std::string NameAndType(int32_t id) const {
        CStr name, type;
        Objects().GetEntityNameAndType(id, name, type);
        return (name + " " + type).text;
    }
};

TEST_F(ObjMan, PlacesEachOnceAndKeepsThePlayerFirst) {
    StartWithPartner();
    EXPECT_TRUE(Objects().PlaceCharacter(kPartner, 3, kVillage));
    EXPECT_TRUE(IsNear(PlaceOf(kPartner), {0, 0, 2}, 0.01f));
    EXPECT_TRUE(IsNear(FacingOf(kPartner), {0, 0, 1}, 0.01f));
    EXPECT_EQ(world->GetPlayerId(), kHero);
    EXPECT_EQ(NameAndType(kPlayerEntity), "hero heros");
    EXPECT_EQ(NameAndType(kPartner), "partner walker");
    EXPECT_EQ(Objects().FindEntityByName("PARTNER"), Objects().FindEntity(kPartner));
    EXPECT_EQ(Objects().interfaceFolder, "Portraits\\");

    // A box of another area stands for the first one here.
    EXPECT_TRUE(Objects().PlaceCharacter(kStranger, 999, kVillage));
    EXPECT_TRUE(IsNear(PlaceOf(kStranger), {0, 0, 5}, 0.01f));

    Objects().PutEntityOnBox(kStranger, 21, true);
    EXPECT_TRUE(world->SetPlayer(kStranger));
    EXPECT_EQ(world->GetPlayerId(), kStranger);
    EXPECT_EQ(CurrentModule(), kLane);
    EXPECT_FALSE(world->SetPlayer(kCup));
}

TEST_F(ObjMan, AnObjectWithoutAPlaceShowsWhileAHandHoldsIt) {
    StartWithPartner();
    ASSERT_TRUE(Objects().PlaceObject(kCup, -1));
    EXPECT_FALSE(Objects().IsEntityActive(kCup));

    EXPECT_FALSE(Objects().PutInHand(kHero, kCup, 7));
    EXPECT_TRUE(Objects().PutInHand(kPlayerEntity, kCup, 1));
    EXPECT_TRUE(Objects().IsEntityActive(kCup) && Objects().IsObjectHeld(kCup) && Objects().HasInHand(kHero, 1));
    EXPECT_TRUE(Objects().PutInHand(kPartner, kCup, 0));
    EXPECT_FALSE(Objects().HasInHand(kHero, 1));

    EXPECT_FALSE(Objects().RemoveEntity(EntityList::kObjects, kPartner));
    EXPECT_TRUE(Objects().RemoveEntity(EntityList::kCharacters, kPartner));
    EXPECT_FALSE(Objects().IsEntityActive(kCup) || Objects().IsObjectHeld(kCup));
}

TEST_F(ObjMan, AnAlterEgoTakesOverPlaceLocksAndHands) {
    StartWithPartner();
    Objects().PlaceObject(kCup, -1);
    Objects().PutInHand(kPartner, kCup, 1);
    Objects().LockEntity(kPartner, true);
    EXPECT_FALSE(Objects().SwitchToAlterEgo(kHero, true));

    for (const auto& [on, name] :
         {std::pair(true, "masked walker"), {true, "masked walker"}, {false, "partner walker"}}) {
        EXPECT_TRUE(Objects().SwitchToAlterEgo(kPartner, on));
        Frame();
        EXPECT_EQ(NameAndType(kPartner), name);
        EXPECT_TRUE(IsNear(PlaceOf(kPartner), {0, 0, 2}, 0.01f));
        EXPECT_TRUE(Objects().IsEntityActive(kPartner) && Objects().IsEntityLocked(kPartner));
        EXPECT_TRUE(Objects().HasInHand(kPartner, 1) && Objects().IsEntityActive(kCup));
    }
    Objects().RemoveEntity(EntityList::kCharacters, kPartner);
    EXPECT_TRUE(Objects().Entities(EntityList::kAlterEgos).empty());
}

TEST_F(ObjMan, WhoIsNearAndSeesWhom) {
    StartWithPartner();
    const auto sees = [&](float distance) {
        return std::tuple(Objects().IsNearAndInView(kHero, kPartner, distance),
                          Objects().IsNearAndInViewB(kHero, kPartner, distance),
                          Objects().IsNearAndFacing(kHero, kPartner, distance));
    };
    EXPECT_EQ(sees(3.1f), std::tuple(true, true, true));
    EXPECT_EQ(sees(2.9f), std::tuple(false, false, false));

    Objects().PutEntityOnBox(kPartner, 9, true);  // ahead, his back turned
    EXPECT_EQ(sees(0), std::tuple(true, false, true));
    EXPECT_TRUE(Objects().IsEntityInBox(kPartner, 1));
    Objects().PutEntityOnBox(kPartner, 17, true);  // 50 degrees to the side
    EXPECT_EQ(sees(0), std::tuple(false, false, true));
    EXPECT_FALSE(Objects().IsEntityInBox(kPartner, 1));

    // The same place and module number, in another area.
    Objects().PutEntityOnBox(kPartner, 9, true);
    Objects().SetEntityAreaModule(kPartner, kMoor, kYard);
    EXPECT_EQ(sees(0), std::tuple(false, false, false));
    EXPECT_FALSE(Objects().IsEntityInBox(kPartner, 1));
}

TEST_F(ObjMan, TheRendererHearsOfFixedDecorOnly) {
    constexpr int32_t kLoose = 1, kFixed = 2;
    StartInVillage();
    EXPECT_TRUE(std::exchange(Objects().fixedDecorDirty, false));
    EXPECT_TRUE(Objects().TestEntityType(kLoose, false));
    EXPECT_FALSE(Objects().fixedDecorDirty);
    EXPECT_TRUE(Objects().GetEntityTypeFlag(kFixed));
    EXPECT_TRUE(Objects().TestEntityType(kFixed, false));
    EXPECT_TRUE(Objects().fixedDecorDirty);
    EXPECT_FALSE(Objects().GetEntityTypeFlag(kFixed));
}

TEST_F(ObjMan, WaitersAreCalledOnceUnlessKeptOrTakenBack) {
    StartWithPartner();
    int once = 0, kept = 0, takenBack = 0;
    EXPECT_TRUE(Objects().AddStateWaiter(Counter(once), kPartner));
    EXPECT_TRUE(Objects().AddStateWaiter(Counter(kept, 0, true), kPartner));
    EXPECT_TRUE(Objects().AddStateWaiter(Counter(takenBack, 7), kPartner));
    EXPECT_TRUE(Objects().RemoveStateWaiter(7, kPartner));
    EXPECT_FALSE(Objects().AddStateWaiter(Counter(takenBack), kStranger));
    for (int round = 0; round < 2; ++round) {
        Objects().SendEntityEvent(AutoEvent::talk, kPartner);
        Run(2 * kStateSeconds);
    }
    EXPECT_EQ(std::tuple(once, kept, takenBack), std::tuple(1, 2, 0));

    int arrivals = 0, pulses = 0;
    Objects().AddGotoWaiter(Counter(arrivals), kPartner);
    Objects().AddGotoWaiter(Counter(takenBack, 7), kPartner);
    Objects().AddPulseWaiter(Counter(pulses), kPartner);
    Objects().AddPulseWaiter(Counter(takenBack, 7), kPartner);
    EXPECT_TRUE(Objects().RemoveGotoWaiter(7, kPartner) && Objects().RemovePulseWaiter(7, kPartner));
    Run(1.0);
    EXPECT_EQ(arrivals + pulses, 0);
    Objects().FindEntity(kPartner)->pulse = true;
    Objects().GotoBox(kPartner, 3, 0, true);
    Run(6.0);
    EXPECT_EQ(std::tuple(arrivals, pulses, takenBack), std::tuple(1, 1, 0));
}

TEST_F(ObjMan, AWaiterMayRemoveAndPlaceAnybody) {
    StartWithPartner();
    Objects().PlaceCharacter(kStranger, 3, kVillage);
    Objects().PlaceCharacter(kMasked, 4, kVillage);
    // Before him in the list, himself, and behind him.
    const auto clearTheYard = [&] {
        for (const int32_t id : {kPartner, kStranger, kMasked}) {
            Objects().RemoveEntity(EntityList::kCharacters, id);
        }
        Objects().PlaceCharacter(kPartner, 9, kVillage);
    };
    Objects().AddStateWaiter(std::make_unique<CNotifyNode>("pause", 0, clearTheYard), kStranger);
    Run(2.0);
    EXPECT_EQ(Objects().Entities(EntityList::kCharacters).size(), 2u);
    EXPECT_TRUE(IsNear(PlaceOf(kPartner), {0, 0, 0}, 0.01f));
}

TEST_F(ObjMan, EventsWaitForWhoIsSwitchedOffButNotForWhoIsElsewhere) {
    StartWithPartner();
    Objects().PlaceCharacter(kStranger, 3, kMoor);
    Objects().SetEntityActive(kPartner, false);
    Objects().SendEntityEvent(AutoEvent::ownBusiness, kPartner);
    Objects().SendEntityEvent(AutoEvent::ownBusiness, kStranger);
    Frame();
    Objects().SetEntityActive(kPartner, true);
    Objects().SetEntityAreaModule(kStranger, kVillage, kYard);
    Run(0.2);
    EXPECT_EQ(StateOf(kPartner), "aauto 1");
    EXPECT_EQ(StateOf(kStranger), "pause");
}

}  // namespace
