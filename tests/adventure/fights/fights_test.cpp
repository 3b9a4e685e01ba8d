// Combats, and the choice that leads to them.
#include "entities/entite.h"
#include "support/sound_fixture.h"
#include "support/test_adventure.h"

namespace {

using namespace figure;
using namespace place;
using namespace story;

constexpr int32_t kSpareCamera = 3;

constexpr int32_t kChoice = 11;
constexpr int32_t kDuel = 12;   // with the staff, to the death
constexpr int32_t kBrawl = 13;  // bare-handed
constexpr int32_t kTalk = 14;
constexpr InventoryItem kStaffItem = {30, 0};
constexpr InventoryItem kFistItem = {31, 0};
constexpr InventoryItem kUselessItem = {32, 0};  // a choice without a combat
constexpr const char* kFightState = "combat 29";

class Fights : public AdventureTest {
protected:
    void SetUp() override {
        Begin();
        Stage();
    }

    void Stage() {
        Engine().LoadPerso({Scope::kQuest, kPartner, kVillage, kPartnerBox});
        Engine().AddFightList(
            Scope::kChapter, kChoice, kVillage,
            {{kStaffItem.object, kDuel, kStaff}, {kFistItem.object, kBrawl}, {kUselessItem.object, 99}});
        Engine().AddCombat({Scope::kChapter,
                            kDuel,
                            kVillage,
                            {{.id = 0, .box = kFreeBox, .state = kFightState, .sound = kBellSound},
                             {.id = kPartner, .box = kHeroBox, .leftWeapon = kCup, .state = kFightState, .dies = true}},
                            kSpareCamera,
                            kPartner});
        Engine().AddCombat({Scope::kChapter,
                            kBrawl,
                            kVillage,
                            {{.id = 0, .box = kHeroBox, .state = kFightState},
                             {.id = kPartner, .box = kPartnerBox, .state = kFightState}}});
    }

    void BeginDuel() {
        ASSERT_TRUE(Engine().StartFight(kChoice));
        Run(2 * frameSeconds);
        ASSERT_TRUE(IsLocked());
    }
    void PressFightButton() {
        Engine().input.fightButton = true;
        Frame();
    }
    bool FightToTheEnd(int32_t combat) {
        return RunUntil([&] { return Engine().IsCombatDone(combat); });
    }
    int32_t Tracked() const {
        int32_t id = kNone;
        world->GetTrackerTargetId(id);
        return id;
    }
    // The partner offers the fight, or starts it, when he is talked to.
    void TalkToPartner(OptionDesc option) {
        option.id = 1;
        option.kind = OptionKind::kFin;
        option.exchanges = {{kSilentLine, kSilentLine}};
        ASSERT_TRUE(Server().AddDialEvent({.id = kTalk, .area = kVillage, .entity = kPartner}));
        ASSERT_TRUE(Server().AddDialOption(Scope::kChapter, kTalk, kVillage, option));
        ASSERT_TRUE(RunUntil([this] { return Told().frame.dialogueOpened; }));
        PressAction();
        ASSERT_TRUE(RunUntil([this] {
            Engine().input.returnKey = true;
            return Engine().IsFightOffered() || Engine().IsCombatRunning(kDuel);
        }));
        Engine().input = {};
    }
};

TEST_F(Fights, ACombatIsStagedPlayedAndClearedAway) {
    EXPECT_FALSE(Objects().IsEntityActive(kStaff) || Objects().IsEntityActive(kCup));
    ASSERT_TRUE(Engine().StartFight(kChoice));
    Frame();
    EXPECT_TRUE(Engine().IsCombatRunning(kDuel));
    EXPECT_FALSE(IsLocked());

    Frame();
    EXPECT_TRUE(IsLocked());
    EXPECT_TRUE(StandsOn(kHero, kFreeBox) && StandsOn(kPartner, kHeroBox));
    EXPECT_TRUE(Objects().IsObjectHeld(kStaff) && Objects().HasInHand(kPartner, kLeftHand));
    EXPECT_TRUE(world->IsCameraActive(kSpareCamera) && world->IsCameraFixed());
    EXPECT_EQ(Tracked(), kPartner);
    Run(kStateSeconds - 0.15);
    EXPECT_EQ(StateOf(kHero), kFightState);
    EXPECT_FALSE(Engine().IsFightDone(kChoice));

    Run(0.3);
    EXPECT_TRUE(Engine().IsFightDone(kChoice) && Engine().IsFightDone(kChoice, kDuel));
    EXPECT_FALSE(Engine().IsFightDone(kChoice, kBrawl) || Engine().IsCombatRunning(kDuel) || IsLocked());
    EXPECT_FALSE(Objects().IsObjectHeld(kStaff) || Objects().IsObjectHeld(kCup));
    EXPECT_FALSE(world->IsCameraActive(kSpareCamera));
    EXPECT_EQ(Tracked(), kHero);
    EXPECT_TRUE(Objects().FindEntity(kHero)->collisions.withEntities);

    GoTo(kHall);
    GoTo(kVillage);
    EXPECT_TRUE(Objects().IsEntityDead(kPartner));
    EXPECT_FALSE(Objects().IsEntityDead(kHero));
}

TEST_F(Fights, TheCamerasFollowWhoHasBecomeTheHeroMeanwhile) {
    Engine().LoadPerso({Scope::kQuest, kStranger, kVillage, kFreeBox});
    BeginDuel();
    ASSERT_TRUE(Engine().SetControlledPerso(kStranger) && Engine().TrackCamera(kStranger));
    ASSERT_TRUE(FightToTheEnd(kDuel));
    EXPECT_EQ(Tracked(), kStranger);
}

TEST_F(Fights, AHandHoldsAfterwardsWhatAScriptHasPutThere) {
    Engine().SetPersoRightHand(kHero, kCrate);
    for (const int32_t combat : {kBrawl, kDuel}) {
        ASSERT_TRUE(Engine().StartFight(kChoice, combat) && FightToTheEnd(combat));
        EXPECT_TRUE(Objects().HasInHand(kHero, kRightHand) && Objects().IsObjectHeld(kCrate)) << combat;
    }
}

TEST_F(Fights, WhatIsMissingStartsNothing) {
    EXPECT_FALSE(Engine().StartFight(77) || Engine().StartFight(kChoice, 77) || Engine().StartFight(kChoice, 99));
    EXPECT_FALSE(Engine().IsFightChoiceOpen() || Engine().IsCombatDone(77) || Engine().IsFightDone(77));
}

TEST_F(Fights, ThePlayerChoosesAmongTheObjectsThatHeHolds) {
    Request(request::OfferFight{kChoice});
    PressFightButton();
    EXPECT_FALSE(Engine().IsFightChoiceOpen()) << "he has nothing to fight with";
    ASSERT_TRUE(Engine().IsFightOffered());

    Engine().PutInInventory(kHero, kFistItem);
    Engine().PutInInventory(kHero, kUselessItem);
    PressFightButton();
    EXPECT_FALSE(Engine().IsFightOffered());
    EXPECT_TRUE(Told().frame.exchangeEnded);
    using States = std::vector<request::SetItemState>;
    EXPECT_EQ(std::exchange(Told().itemStates, {}),
              (States{{kFistItem, ItemState::kEnabled}, {kUselessItem, ItemState::kEnabled}}));

    PressAction();
    Select({77, 0});
    Select(kUselessItem);
    EXPECT_EQ(StateOf(kHero), "pause");
    EXPECT_TRUE(Engine().IsFightChoiceOpen() && Told().itemStates.empty());

    Select(kFistItem);
    EXPECT_EQ(Told().itemStates, (States{{kFistItem, ItemState::kDisabled}, {kUselessItem, ItemState::kDisabled}}));
    EXPECT_FALSE(Engine().IsFightChoiceOpen());
    EXPECT_TRUE(FightToTheEnd(kBrawl));
    EXPECT_FALSE(Objects().IsEntityDead(kPartner));
}

TEST_F(Fights, ADialogueStopsForTheFightAndGoesOnIfItsPartnerLives) {
    Engine().PutInInventory(kHero, kFistItem);
    TalkToPartner({.offeredFightList = kChoice});
    PressFightButton();
    Select(kFistItem);
    EXPECT_FALSE(Server().FindEvent(kTalk)->IsActive());

    ASSERT_TRUE(FightToTheEnd(kBrawl));
    EXPECT_TRUE(Server().FindEvent(kTalk)->IsActive());
    EXPECT_FALSE(IsLocked());
}

TEST_F(Fights, AChoiceThatLeadsToNoCombatLetsTheTalkGoOn) {
    Engine().PutInInventory(kHero, kUselessItem);
    TalkToPartner({.offeredFightList = kChoice});
    PressFightButton();
    ASSERT_FALSE(Engine().IsFightChoiceOpen());

    Engine().PutInInventory(kHero, kFistItem);
    PressFightButton();
    ASSERT_TRUE(Engine().IsFightChoiceOpen());
    Engine().RemoveFromInventory(kHero, kFistItem);
    Frame();
    EXPECT_FALSE(Engine().IsFightChoiceOpen() || Engine().IsFightOffered() || IsLocked());
}

TEST_F(Fights, AWeaponThatComesWhileTheChoiceIsOpenCanBePicked) {
    Engine().PutInInventory(kHero, kFistItem);
    TalkToPartner({.offeredFightList = kChoice});
    PressFightButton();
    Engine().RemoveFromInventory(kHero, kFistItem);
    Engine().PutInPlayerInventory(kStaffItem);
    Frame();
    EXPECT_TRUE(Engine().IsFightChoiceOpen());
    EXPECT_EQ(Told().itemStates.back(), (request::SetItemState{kStaffItem, ItemState::kEnabled}));
}

TEST_F(Fights, ADialogueWhosePartnerDiesIsOver) {
    TalkToPartner({.attackFightList = kChoice});
    ASSERT_TRUE(FightToTheEnd(kDuel));
    Frame();
    EXPECT_FALSE(Server().FindEvent(kTalk)->IsActive() || Engine().IsBusy() || IsLocked());
}

TEST_F(Fights, ADialogueThatHasLedToAFightGoesOnAlsoWhenAScriptBeginsAnother) {
    for (const double secondsFought : {0.0, 0.5}) {
        SCOPED_TRACE(secondsFought);
        Begin();
        Stage();
        Engine().PutInInventory(kHero, kFistItem);
        TalkToPartner({.offeredFightList = kChoice});
        PressFightButton();
        Select(kFistItem);
        Run(secondsFought);
        ASSERT_TRUE(Engine().IsCombatRunning(kBrawl) && Engine().StartFight(kChoice, kBrawl));
        ASSERT_TRUE(FightToTheEnd(kBrawl));
        EXPECT_TRUE(Server().FindEvent(kTalk)->IsActive());
    }
}

TEST_F(Fights, NothingThatCutsACombatShortLeavesThePlayerLocked) {
    const struct {
        const char* name;
        std::function<void()> cut;
    } cases[] = {
        {"the area is left", [this] { GoTo(kHall); }},
        {"the chapter ends", [this] { Engine().CloseChapter(); }},
        {"the opponent is unloaded", [this] { Engine().UnloadPerso(kPartner); }},
        {"the opponent is switched off", [this] { Engine().DisablePerso(kPartner); }},
        {"the opponent is killed", [this] { Engine().KillPerso(kPartner); }},
        {"the opponent leaves his state", [this] { Objects().PlayEntityAnim(kPartner, "pause"); }},
        {"another combat begins", [this] { Engine().StartFight(kChoice, kBrawl); }},
        {"it begins again", [this] { Engine().StartFight(kChoice, kDuel); }},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        Begin();
        Stage();
        BeginDuel();
        c.cut();
        Run(kStateSeconds + 0.3);
        EXPECT_FALSE(IsLocked() || Engine().IsCombatRunning(kDuel) || Engine().IsCombatRunning(kBrawl));
        EXPECT_FALSE(world->IsCameraLocked() || Objects().HasInHand(kHero, kRightHand));
        EXPECT_TRUE(Objects().FindEntity(kHero)->collisions.withEntities);
    }
}

TEST_F(Fights, ACombatThatCannotBePlayedIsSoonOver) {
    const std::vector<CFighter> casts[] = {
        {},
        {{.id = 0, .box = kHeroBox, .state = "no such state"}},
        {{.id = 0, .box = kHeroBox, .state = kFightState}, {.id = kStranger, .box = kFreeBox, .state = kFightState}},
    };
    int32_t id = 20;
    for (const auto& fighters : casts) {
        Engine().AddCombat({Scope::kChapter, ++id, kVillage, fighters});
        Engine().AddFightList(Scope::kChapter, id, kVillage, {{0, id}});
        Engine().StartFight(id);
        Run(kStateSeconds + 0.3);
        EXPECT_TRUE(Engine().IsCombatDone(id)) << id;
        EXPECT_FALSE(IsLocked() || Engine().IsCombatRunning(id)) << id;
    }
}

TEST_F(Fights, AnOfferAChoiceAndAChosenCombatEndWithTheirChapter) {
    Engine().PutInInventory(kHero, kFistItem);
    Engine().StartFight(kChoice);
    Engine().CloseChapter();
    Run(3 * frameSeconds);
    EXPECT_FALSE(IsLocked() || Objects().IsEntityDead(kPartner) || Objects().FindEntity(kStaff));

    Stage();
    Request(request::OfferFight{kChoice});
    PressFightButton();
    Request(request::OfferFight{kChoice});
    ASSERT_TRUE(Engine().IsFightChoiceOpen() && Engine().IsFightOffered());
    Engine().CloseChapter();
    Select(kFistItem);
    EXPECT_FALSE(Engine().IsFightChoiceOpen() || Engine().IsFightOffered());
}

TEST_F(Fights, AWeaponStaysWhileAnyFightNamesIt) {
    Engine().AddFightList(Scope::kQuest, 20, kVillage, {{0, 0, kStaff}});
    EXPECT_FALSE(Engine().AddFightList(Scope::kQuest, 20, kVillage, {{0, 0, kStaff}}));
    Engine().CloseChapter();
    EXPECT_TRUE(Objects().FindEntity(kStaff));
    Engine().CloseQuest();
    EXPECT_FALSE(Objects().FindEntity(kStaff));
}

TEST_F(Fights, ACombatIsHeardWhileItRuns) {
    TurnSoundOn();
    Begin();
    Stage();
    BeginDuel();
    EXPECT_GT(Listen().left, 0);
    FightToTheEnd(kDuel);
    EXPECT_EQ(Listen().left, 0);
}

TEST_F(Fights, ACombatThatWasSavedHalfWayIsFoughtAgain) {
    BeginDuel();
    Run(0.2);
    ASSERT_TRUE(Restore(Save(), [this] {
        Begin();
        Stage();
    }));
    EXPECT_FALSE(Engine().IsCombatDone(kDuel));
    ASSERT_TRUE(FightToTheEnd(kDuel));
    Frame();
    EXPECT_TRUE(Objects().IsEntityDead(kPartner));
    EXPECT_FALSE(IsLocked() || world->IsCameraActive(kSpareCamera) || Objects().IsObjectHeld(kStaff));
    EXPECT_EQ(Tracked(), kHero);
}

}  // namespace
