// Characters, their hands, their inventories and their effects.
#include <functional>

#include "entities/entite.h"
#include "support/test_adventure.h"

namespace {

using namespace figure;
using namespace place;
using namespace story;

class Cast : public AdventureTest {
protected:
    Cast() { Begin(); }

    void LoadPartner(int32_t area) { ASSERT_TRUE(Engine().LoadPerso({Scope::kChapter, kPartner, area, BoxIn(area)})); }
    static int32_t BoxIn(int32_t area) { return area == kVillage ? kPartnerBox : kHallBox; }
};

TEST_F(Cast, WhatWasAskedOfSomebodyFarAwayShowsWhenHeIsMet) {
    LoadPartner(kHall);
    EXPECT_TRUE(Engine().HidePerso(kPartner));
    EXPECT_TRUE(Engine().DisablePersoColliDec(kPartner));
    EXPECT_TRUE(Engine().DisablePersoColliObj(kPartner));
    EXPECT_TRUE(Engine().EnablePersoColliBox(kPartner));
    EXPECT_TRUE(Engine().SetPersoLeftHand(kPartner, kCup));
    EXPECT_FALSE(Objects().FindEntity(kPartner) || Objects().FindEntity(kCup));

    for (int visit = 0; visit < 2; ++visit) {
        GoTo(kHall);
        const CEntite* partner = Objects().FindEntity(kPartner);
        ASSERT_TRUE(partner);
        EXPECT_TRUE(StandsOn(kPartner, kHallBox));
        EXPECT_FALSE(Objects().IsEntityVisible(kPartner));
        EXPECT_FALSE(partner->collisions.withDecor || partner->collisions.withEntities);
        EXPECT_TRUE(partner->collisions.isBox);
        EXPECT_TRUE(Objects().HasInHand(kPartner, kLeftHand));
        Frame();
        EXPECT_EQ(StateOf(kPartner), "aauto 1");

        GoTo(kVillage);
        EXPECT_FALSE(Objects().FindEntity(kPartner));
        EXPECT_FALSE(Objects().IsEntityActive(kCup) && Objects().IsInCurrentArea(*Objects().FindEntity(kCup)));
    }
}

TEST_F(Cast, ThePlayerTakesAllThatIsHisIntoTheNextArea) {
    Engine().SetPersoRightHand(kHero, kCup);
    Engine().LoadFXOnPerso(kSpark, kHero, "mainG", true);
    const CEntite* before = Objects().FindEntity(kHero);

    GoTo(kHall);

    EXPECT_EQ(Objects().FindEntity(kHero), before);
    EXPECT_TRUE(Engine().FindPersoInArea(kHero, kHall));
    EXPECT_FALSE(Engine().FindPersoInArea(kHero, kVillage));
    EXPECT_TRUE(Objects().HasInHand(kHero, kRightHand));
    EXPECT_TRUE(Objects().HasFXInstance(kSpark));
}

TEST_F(Cast, LoadingSomebodyTwiceLeavesHimAsHeIs) {
    LoadPartner(kVillage);
    EXPECT_FALSE(Engine().LoadPerso({Scope::kChapter, kPartner, kVillage, kFreeBox}));
    EXPECT_TRUE(StandsOn(kPartner, kPartnerBox));

    EXPECT_TRUE(Engine().UnloadPerso(kPartner));
    EXPECT_FALSE(Objects().FindEntity(kPartner));
    EXPECT_FALSE(Engine().UnloadPerso(kPartner) || Engine().ShowPerso(kPartner) || Engine().KillPerso(kPartner));
}

TEST_F(Cast, WhoeverBelongsToTheQuestStaysWhenAChapterThatLoadedHimTooEnds) {
    Engine().LoadPerso({Scope::kQuest, kPartner, kVillage, kPartnerBox});
    for (const int32_t area : {kVillage, kHall}) {
        SCOPED_TRACE(area);
        for (const int32_t id : {kHero, kPartner}) {
            EXPECT_TRUE(Engine().LoadPerso({Scope::kChapter, id, area, BoxIn(area), kNone, kNone, /*active=*/false}));
        }
        Engine().CloseChapter();
        EXPECT_TRUE(Objects().IsEntityActive(kHero) && Objects().IsEntityActive(kPartner));
        EXPECT_EQ(Engine().GetPlayerId(), kHero);
    }
}

TEST_F(Cast, SomebodyInTwoAreasIsMetInEachAndUnloadedWhereHeIsMet) {
    LoadPartner(kVillage);
    Engine().LoadPerso({Scope::kQuest, kPartner, kHall, kHallBox});
    GoTo(kHall);
    Engine().HidePerso(kPartner);
    EXPECT_FALSE(Objects().IsEntityVisible(kPartner));
    EXPECT_TRUE(Engine().UnloadPerso(kPartner));
    EXPECT_FALSE(Objects().FindEntity(kPartner) || Engine().FindPersoInArea(kPartner, kHall));

    GoTo(kVillage);
    EXPECT_TRUE(StandsOn(kPartner, kPartnerBox) && Objects().IsEntityVisible(kPartner));
}

TEST_F(Cast, APlayerWhoComesToWhereHeStandsAlreadyIsOnePerson) {
    Engine().LoadPerso({Scope::kQuest, kHero, kHall, kHallBox});
    Engine().PutInInventory(kHero, {7, 0});
    for (const int32_t area : {kHall, kVillage, kHall}) {
        GoTo(area);
        const CPerso* hero = Engine().FindPersoInArea(kHero, area);
        EXPECT_TRUE(hero && hero->Holds({7, 0}) && Engine().InventoryHasObject(kHero, {7, 0}));
    }
}

TEST_F(Cast, WhatAChapterSaysOfThePlayerEndsWithItBehindAnExitToo) {
    Engine().LoadPerso({Scope::kGame, kHero, kHall, kHallBox});
    Engine().LoadPerso({Scope::kChapter, kHero, kVillage, kHeroBox, kNone, kCup, /*active=*/true, /*visible=*/false});
    GoTo(kHall);
    EXPECT_TRUE(Objects().HasInHand(kHero, kRightHand) && !Objects().IsEntityVisible(kHero));
    for (const auto close : {&CAEngine::CloseChapter, &CAEngine::CloseQuest}) {
        (Engine().*close)();
        EXPECT_TRUE(Objects().IsEntityVisible(kHero) && !Objects().HasInHand(kHero, kRightHand));
    }
}

// He is played there as a chapter's own, and comes home.
TEST_F(Cast, WhatAChapterSaysOfSomebodyFromElsewhereEndsWithItToo) {
    Engine().LoadPerso({Scope::kQuest, kPartner, kHall, kHallBox, kNone, kNone, /*active=*/false});
    Engine().LoadPerso(
        {Scope::kChapter, kPartner, kVillage, kPartnerBox, kNone, kCup, /*active=*/true, /*visible=*/false});
    Engine().SetControlledPerso(kPartner);
    GoTo(kHall);
    EXPECT_TRUE(Objects().HasInHand(kPartner, kRightHand) && !Objects().IsEntityVisible(kPartner));
    Engine().CloseChapter();
    EXPECT_TRUE(Objects().IsEntityVisible(kPartner) && !Objects().HasInHand(kPartner, kRightHand));
    EXPECT_TRUE(Objects().IsEntityActive(kPartner));
}

TEST_F(Cast, AHandTakesOneThingAfterAnother) {
    EXPECT_FALSE(Engine().ClearPersoRightHand(kHero));
    for (const int32_t thing : {kCup, kStaff, kCup}) {
        EXPECT_TRUE(Engine().SetPersoRightHand(kHero, thing));
        EXPECT_TRUE(Objects().IsObjectHeld(thing)) << thing;
        EXPECT_TRUE(Engine().ClearPersoRightHand(kHero));
        EXPECT_FALSE(Objects().HasInHand(kHero, kRightHand));
    }
    EXPECT_FALSE(Engine().ClearPersoRightHand(kHero));
}

TEST_F(Cast, AHandThatIsAskedAgainTakesItsThingBackOnceItIsEmpty) {
    Engine().SetPersoRightHand(kHero, kCup);
    Engine().LoadAccessory(Scope::kChapter, kStaff, false);
    Objects().PutInHand(kHero, kStaff, kRightHand);  // as a fight does
    EXPECT_TRUE(Engine().SetPersoRightHand(kHero, kCup));
    EXPECT_TRUE(Objects().IsObjectHeld(kStaff));

    Objects().RemoveFromHand(kHero, kRightHand);
    EXPECT_TRUE(Engine().SetPersoRightHand(kHero, kCup));
    EXPECT_TRUE(Objects().IsObjectHeld(kCup));
}

TEST_F(Cast, AHandObeysWhicheverScriptHasFilledIt) {
    Engine().LoadPerso({Scope::kQuest, kPartner, kVillage, kPartnerBox});
    Engine().LoadPerso({Scope::kChapter, kPartner, kVillage, kPartnerBox, kNone, kCup});
    const auto isEmptyHere = [this] { return !Objects().HasInHand(kPartner, kRightHand); };
    ASSERT_FALSE(isEmptyHere());
    EXPECT_TRUE(Engine().ClearPersoRightHand(kPartner));
    EXPECT_TRUE(isEmptyHere());

    Engine().SetPersoRightHand(kPartner, kStaff);
    GoTo(kHall);
    GoTo(kVillage);
    EXPECT_TRUE(Objects().IsObjectHeld(kStaff) && !Objects().IsObjectHeld(kCup));
}

TEST_F(Cast, AScriptThatLoadsHimWithWhatHeHoldsPutsItIntoOneHand) {
    Engine().SetPersoRightHand(kHero, kCup);
    Engine().LoadPerso({Scope::kChapter, kHero, kVillage, kHeroBox, kCup});
    EXPECT_TRUE(Objects().HasInHand(kHero, kLeftHand) && !Objects().HasInHand(kHero, kRightHand));
}

TEST_F(Cast, AThingStaysInTheHandWhenAChapterThatNamedItTooEnds) {
    const struct {
        const char* name;
        std::function<void()> nameIt;
    } cases[] = {
        {"an accessory", [this] { Engine().LoadAccessory(Scope::kChapter, kCup, false); }},
        {"an accessory that goes", [this] { Engine().UnloadAccessory(Scope::kChapter, kCup); }},
        {"a hand far away",
         [this] {
             Engine().LoadPerso({Scope::kChapter, kPartner, kHall, kHallBox, kCup});
         }},
        {"a weapon",
         [this] {
             Engine().AddCombat({Scope::kChapter, 12, kHall, {{.id = 0, .box = 1, .leftWeapon = kCup}}});
         }},
        {"a choice",
         [this] {
             Engine().AddFightList(Scope::kChapter, 11, kHall, {{30, 12, kCup}});
         }},
    };
    Engine().LoadAccessory(Scope::kQuest, kCup, false);
    Engine().SetPersoRightHand(kHero, kCup);
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        c.nameIt();
        EXPECT_TRUE(Objects().IsEntityActive(kCup));
        Engine().CloseChapter();
        EXPECT_TRUE(Objects().HasInHand(kHero, kRightHand) && Objects().IsEntityActive(kCup));
    }
    Engine().CloseQuest();
    EXPECT_FALSE(Objects().FindEntity(kCup));
}

TEST_F(Cast, AGiftBelongsToWhoeverHasIt) {
    Engine().LoadPerso({Scope::kChapter, kPartner, kVillage, kPartnerBox, kCup});
    Engine().SetPersoRightHand(kHero, kCup);
    GoTo(kHall);
    GoTo(kVillage);
    EXPECT_TRUE(Objects().HasInHand(kHero, kRightHand) && !Objects().HasInHand(kPartner, kLeftHand));

    Engine().UnloadPerso(kPartner);
    EXPECT_TRUE(Objects().HasInHand(kHero, kRightHand));

    // Somebody takes it, and goes with it.
    Engine().LoadPerso({Scope::kChapter, kPartner, kVillage, kPartnerBox, kCup});
    EXPECT_TRUE(Objects().HasInHand(kPartner, kLeftHand) && !Objects().HasInHand(kHero, kRightHand));
    Engine().UnloadPerso(kPartner);
    EXPECT_TRUE(Engine().SetPersoRightHand(kHero, kCup));
    EXPECT_TRUE(Objects().HasInHand(kHero, kRightHand));
}

TEST_F(Cast, WhatWasTakenAndPutAwayDoesNotReturnToItsFirstHand) {
    Engine().LoadPerso({Scope::kChapter, kPartner, kVillage, kPartnerBox, kCup});
    Engine().SetPersoRightHand(kHero, kCup);
    Engine().ClearPersoRightHand(kHero);
    GoTo(kHall);
    GoTo(kVillage);
    EXPECT_FALSE(Objects().IsObjectHeld(kCup));
}

TEST_F(Cast, TwoWhoShareAThingEachShowItWhenTheyAreMet) {
    Engine().LoadPerso({Scope::kChapter, kPartner, kVillage, kPartnerBox, kCup});
    Engine().LoadPerso({Scope::kChapter, kStranger, kHall, kHallBox, kCup});
    for (const int32_t area : {kHall, kVillage, kHall}) {
        GoTo(area);
        EXPECT_TRUE(Objects().HasInHand(area == kHall ? kStranger : kPartner, kLeftHand)) << area;
    }
}

TEST_F(Cast, TheDeadAndTheSwitchedOffStaySo) {
    LoadPartner(kVillage);
    Engine().LoadPerso({Scope::kChapter, kStranger, kVillage, kFreeBox});
    Objects().PlayEntityAnim(kPartner, "tenir cheval");
    EXPECT_TRUE(Engine().KillPerso(kPartner));
    EXPECT_TRUE(Engine().DisablePerso(kStranger));

    GoTo(kHall);
    GoTo(kVillage);
    Run(2);

    EXPECT_TRUE(Objects().IsEntityDead(kPartner));
    EXPECT_EQ(StateOf(kPartner), "tenir cheval");
    EXPECT_FALSE(Objects().IsEntityActive(kStranger) || Engine().IsPersoActive(kStranger));
}

TEST_F(Cast, SomebodyWithATargetFacesItWhenHeIsMet) {
    Engine().LoadPerso({Scope::kChapter, kStranger, kVillage, kFreeBox});
    LoadPartner(kVillage);
    Engine().SetPersoTarget(kPartner, kStranger);
    ASSERT_FALSE(Objects().IsNearAndInView(kPartner, kStranger, 0));

    GoTo(kHall);
    GoTo(kVillage);
    EXPECT_TRUE(Objects().IsNearAndInView(kPartner, kStranger, 0));
}

TEST_F(Cast, AnInventoryKeepsItsObjectsInOrder) {
    for (const int32_t object : {7, 8, 7}) {
        EXPECT_TRUE(Engine().PutInInventory(kHero, {object, 1}));
    }
    EXPECT_TRUE(Engine().RemoveFromInventory(kHero, {7, 1}));
    EXPECT_TRUE(Engine().RemoveFromInventory(kHero, {9, 1}));
    EXPECT_EQ(Engine().GetInventoryCount(kHero, 1), 2);
    const struct { int32_t after, object; } positions[] = {{-1, 8}, {0, 7}, {1, -1}, {-2, -1}, {INT32_MAX, -1}};
    for (const auto& p : positions) {
        EXPECT_EQ(Engine().GetInventoryItem(kHero, 1, p.after), p.object) << p.after;
    }
    EXPECT_FALSE(Engine().InventoryHasObject(kHero, {8, 0}));

    EXPECT_TRUE(Engine().DeleteInventoryNode(kHero, 1));
    EXPECT_FALSE(Engine().InventoryHasNode(kHero, 1) || Engine().PutInPlayerInventory({7, 1}));
    EXPECT_EQ(Engine().GetInventoryItem(kHero, 1, -1), 0);
    EXPECT_TRUE(Told().newItems.empty());
}

TEST_F(Cast, TheInterfaceShowsTheInventoriesOfWhoeverIsPlayed) {
    LoadPartner(kVillage);
    Engine().AddToInventory(kPartner, 1);
    Engine().PutInInventory(kPartner, {7, 1});
    Engine().LoadPerso({Scope::kChapter, kStranger, kHall, kHallBox});
    EXPECT_FALSE(Engine().SetControlledPerso(kStranger));

    EXPECT_TRUE(Engine().SetControlledPerso(kPartner));
    EXPECT_EQ(Engine().GetPlayerId(), kPartner);
    EXPECT_EQ(Engine().PlayerItems(), (std::vector<InventoryItem>{{7, 1}}));
}

TEST_F(Cast, AnEventIsSentByItsName) {
    EXPECT_TRUE(Engine().SendNamedEvent("FOUND", kHero));
    Run(0.1);
    EXPECT_EQ(StateOf(kHero), "trouve");
    EXPECT_EQ(Engine().GetAutoEventCode("foun"), -1);
}

TEST_F(Cast, AGestureGoesOnWhenItsMakerIsGivenToThePlayer) {
    LoadPartner(kVillage);
    Run(0.1);
    Objects().PlayEntityAnim(kPartner, "pause");
    EXPECT_TRUE(Engine().SendNamedEvent("FOUND", kPartner));
    EXPECT_TRUE(Engine().SetControlledPerso(kPartner));
    Run(0.1);
    EXPECT_EQ(StateOf(kPartner), "trouve");
}

}  // namespace
