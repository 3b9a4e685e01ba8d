// The engine's section of a save, and the records of the game database.
#include <tuple>

#include "base/save_archive.h"
#include "entities/entite.h"
#include "support/near.h"
#include "support/test_adventure.h"

namespace {

using namespace figure;
using namespace place;
using namespace story;

std::string EngineSection(const std::string& save) {
    return save.substr(save.find("[Adv]"));
}

class AdventureSave : public AdventureTest {
protected:
    AdventureSave() { OpenChapter(kVillage); }

    // What the chapter's script does at its beginning, and again at each restore.
    void OpenChapter(int32_t area) {
        Begin(area);
        Engine().LoadPerso({Scope::kChapter, kPartner, kVillage, 2});
        Engine().LoadPerso({Scope::kChapter, kStranger, kHall, 3});
        Engine().PutInPlayerInventory({30, 0});
        Engine().LoadFloatFX(Scope::kChapter, kSpark);
        Engine().LoadFXOnBox(Scope::kChapter, kOtherSpark, 2, kHall, true);
    }
    bool RestoreIn(int32_t area, const std::string& save) {
        return Restore(save, [&] { OpenChapter(area); });
    }

    // Something of everything, ending in the hall.
    void PlayAWhile() {
        Objects().PlayEntityAnim(kPartner, "tenir cheval");
        Engine().KillPerso(kPartner);
        Engine().RemoveFromInventory(kHero, {30, 0});
        Engine().PutInPlayerInventory({31, 0});
        Engine().PutInPlayerInventory({32, 1});
        Engine().SetPersoRightHand(kHero, kCup);
        Engine().LinkFX(kSpark, kHero, "mainG");
        Engine().OpenDoor(Scope::kChapter, 1, kVillage, true);
        Engine().SetLinkActive(LinkKind::kExitTel, Scope::kQuest, 1, kVillage, false);
        GoTo(kHall);
        Engine().HidePerso(kStranger);
        Engine().MoveToBox(kHero, 2);
        Engine().StartFX(kSpark);
        Engine().StartFX(kOtherSpark);
        Frame();
    }
};

TEST_F(AdventureSave, ARestoredGameIsTheOneThatWasSaved) {
    PlayAWhile();
    ASSERT_EQ(RunningEffects(), 2);
    const std::string save = Save();
    ASSERT_TRUE(RestoreIn(kHall, save));
    EXPECT_EQ(EngineSection(Save()), EngineSection(save));
    EXPECT_TRUE(Told().newItems.empty());

    Frame();
    EXPECT_EQ(Engine().GetPlayerId(), kHero);
    EXPECT_TRUE(StandsOn(kHero, 2));
    EXPECT_TRUE(Objects().IsObjectHeld(kCup));
    EXPECT_FALSE(Objects().IsEntityVisible(kStranger));
    EXPECT_EQ(RunningEffects(), 1) << "the one on the box has had its turn";

    GoTo(kVillage);
    Run(1);
    EXPECT_TRUE(Objects().IsEntityDead(kPartner));
    EXPECT_EQ(StateOf(kPartner), "tenir cheval");
    EXPECT_TRUE(Objects().GetDoorFlag(1));
}

TEST_F(AdventureSave, SomebodyWhoHasMovedIsFoundWhereHeWasLeft) {
    Engine().SetControlledPerso(kPartner);
    GoTo(kMoor);
    Engine().MovePersoToArea(kHero, kMoor);
    GoTo(kHall);
    Engine().SetControlledPerso(kStranger);
    GoTo(kVillage);

    ASSERT_TRUE(RestoreIn(kVillage, Save()));
    EXPECT_EQ(Engine().GetPlayerId(), kStranger);
    EXPECT_FALSE(Objects().FindEntity(kHero) || Objects().FindEntity(kPartner));
    GoTo(kHall);
    EXPECT_TRUE(Objects().FindEntity(kPartner));
}

TEST_F(AdventureSave, WhomTwoScriptsHaveLoadedComesBackAsHeWasSeen) {
    const auto openIn = [this](int32_t area) {
        OpenChapter(area);
        Engine().LoadPerso({.scope = Scope::kChapter,
                            .id = kHero,
                            .area = kHall,
                            .box = kHallBox,
                            .leftObject = kStaff,
                            .active = false,
                            .visible = false,
                            .collidesWithDecor = false});
    };
    const auto look = [this] {
        return std::tuple(Objects().IsEntityActive(kHero), Objects().IsEntityVisible(kHero),
                          Objects().FindEntity(kHero)->collisions.withDecor, Objects().HasInHand(kHero, kLeftHand),
                          Objects().HasInHand(kHero, kRightHand), RunningEffects());
    };
    openIn(kVillage);
    Engine().SetPersoRightHand(kHero, kCup);
    Engine().LinkFX(kSpark, kHero, "mainG");
    Engine().StartFX(kSpark);
    for (const int32_t area : {kVillage, kHall, kVillage}) {
        SCOPED_TRACE(area);
        GoTo(area);
        ASSERT_EQ(look(), std::tuple(true, true, true, false, true, 1));
        ASSERT_TRUE(Restore(Save(), [&] { openIn(area); }));
        EXPECT_EQ(look(), std::tuple(true, true, true, false, true, 1));
    }
}

TEST_F(AdventureSave, InventoriesComeBackWhateverTheScriptMakesOfThem) {
    Engine().AddToInventory(kHero, 0);
    Engine().AddToInventory(kPartner, 5);
    Engine().PutInInventory(kPartner, {33, 5});
    Engine().DeleteInventoryNode(kHero, 1);

    ASSERT_TRUE(RestoreIn(kVillage, Save()));
    EXPECT_TRUE(Engine().InventoryHasObject(kHero, {30, 0}));
    EXPECT_TRUE(Engine().InventoryHasObject(kPartner, {33, 5}));
    EXPECT_FALSE(Engine().InventoryHasNode(kHero, 1));
}

TEST_F(AdventureSave, AnEffectThatWasTakenOffFloatsAgain) {
    const auto linked = [this] {
        OpenChapter(kVillage);
        Engine().LinkFX(kSpark, kHero, "mainG");
    };
    linked();
    Engine().UnlinkFX(kSpark, kHero);
    ASSERT_TRUE(Restore(Save(), linked));
    EXPECT_FALSE(Engine().UnlinkFX(kSpark, kHero));
    EXPECT_TRUE(Engine().LinkFX(kSpark, kPartner, "mainG"));
}

TEST_F(AdventureSave, WhomTheChapterDoesNotMakeAtItsBeginningComesBackToo) {
    PlayAWhile();
    ASSERT_TRUE(Restore(Save(), [this] { Begin(kHall); }));
    EXPECT_TRUE(Objects().FindEntity(kStranger) && !Objects().IsEntityVisible(kStranger));
    EXPECT_EQ(RunningEffects(), 1);
    EXPECT_TRUE(Engine().InventoryHasObject(kHero, {31, 0}));
    GoTo(kVillage);
    EXPECT_TRUE(Objects().IsEntityDead(kPartner));
}

TEST_F(AdventureSave, ASectionThatIsCutOffIsRefused) {
    PlayAWhile();
    const std::string save = Save();
    const size_t last = save.rfind('}', save.find("\"Fights\""));  // the fights may be left out
    for (size_t end = save.find("[Adv]"); end < last; end = save.find('\n', end + 1)) {
        ASSERT_FALSE(Restore(save.substr(0, end), [] {})) << save.substr(0, end);
    }
    EXPECT_FALSE(Restore(save.substr(0, save.rfind('}')), [] {}));
    EXPECT_TRUE(Restore(save, [] {}));
}

TEST_F(AdventureSave, WildNumbersAreRefusedOrDoNoHarm) {
    PlayAWhile();
    const std::string save = Save();
    const char* const kDigits = "0123456789";
    for (size_t at = save.find_first_of(kDigits, save.find("[Adv]")); at != save.npos;) {
        const size_t end = save.find_first_not_of(kDigits, at);
        for (const char* wild : {"3", "4294967295"}) {
            SCOPED_TRACE(save.substr(at - 30, 30) + wild);
            if (Restore(save.substr(0, at) + wild + save.substr(end), [] {})) {
                Frame();
                EXPECT_EQ(Engine().GetCurrentArea(), kHall);
            }
            TakeWarnings();
        }
        at = save.find_first_of(kDigits, end);
    }
}

class GameDatabaseRecord : public WorldTest {
protected:
    CBJInfo Read() const {
        CBJInfo info;
        EXPECT_TRUE(ReadSave([&] {
            return CSaveArchive::SeekSection("BJeu", false) &&
                   CSaveArchive::ForEachBlock([&](const CStr&) { return info.Restore(); });
        }));
        return info;
    }
    std::string Write(const CBJInfo& info) const {
        return WriteSave([&] { return CSaveArchive::WriteSection("BJeu") && info.Save(); });
    }
};

TEST_F(GameDatabaseRecord, KeepsPlacesToThreeDecimals) {
    const std::string text = Write({.event = 4,
                                    .sub = 0x30028,
                                    .player = {1, "the hero", {{0, 0.6f, 0, -0.8f}, {1.2345f, -0.0004f, -2.5f}}},
                                    .controller = true,
                                    .paladin = true,
                                    .position = {2, 3},
                                    .target = 6,
                                    .area = 7,
                                    .module = 8});
    EXPECT_NE(text.find("PlTrans \t\t1234 0 -2500"), text.npos) << text;
    EXPECT_NE(text.find("NPC     \t\t143165576 \"\""), text.npos) << text;

    const CBJInfo info = Read();
    EXPECT_EQ((std::vector{info.event, info.sub, info.player.id, info.npc.id, info.position.quest,
                           info.position.chapter, info.target, info.area, info.module}),
              (std::vector{4, 0x30028, 1, kNone, 2, 3, 6, 7, 8}));
    EXPECT_EQ(info.player.name, "the hero");
    EXPECT_TRUE(info.controller && info.paladin && !info.fight);
    EXPECT_TRUE(IsNear(info.player.place.position, {1.234f, 0, -2.5f}));
    EXPECT_TRUE(IsNear(info.player.place.orientation, CQuaternion(0, 0.6f, 0, -0.8f), 0.002f));
}

TEST_F(GameDatabaseRecord, OneWithoutAModuleIsInTheFirst) {
    Write({.module = 8});
    std::string save = sandbox.Read(kSaveFile);
    sandbox.Write(kSaveFile, save.replace(save.find("Module"), 6, "Other"));
    EXPECT_EQ(Read().module, 1);
}

}  // namespace
