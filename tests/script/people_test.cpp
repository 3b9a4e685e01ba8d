// People whom several scripts have loaded, and those whom a load brings back.
#include <cmath>
#include <regex>

#include "entities/entite.h"
#include "script/scripted_game.h"
#include "support/near.h"

namespace {

using namespace figure;
using namespace place;
using story::kSpark;

class People : public ScriptedGame {
protected:
    People() { frameSeconds = 0.1; }

    // Who is here, where and how he stands, and how many objects he has.
    std::string Seen() const {
        std::string seen = FormatText("player %d", Engine().GetPlayerId());
        for (const int32_t id : {kHero, kPartner, kStranger}) {
            const CEntite* entity = Objects().FindEntity(id);
            if (entity && Objects().IsInCurrentArea(*entity)) {
                const CVector3 place = PlaceOf(id);
                seen += FormatText("; %d at %ld %ld %d%d%d hands %d%d objects %d", id, std::lround(place.x * 5),
                                   std::lround(place.z * 5), entity->enabled, entity->visible,
                                   entity->collisions.withDecor, Objects().HasInHand(id, kLeftHand),
                                   Objects().HasInHand(id, kRightHand), Engine().GetInventoryCount(id, 0));
            }
        }
        return seen + (Objects().HasFXInstance(kSpark) ? "; a spark" : "");
    }

    // As the version before this one wrote it.
    static std::string Older(const std::string& save) {
        const size_t engine = save.find("[Adv]");
        const std::string people = std::regex_replace(save.substr(engine), std::regex("\"Unloaded\""), "\"Unknown\"");
        return save.substr(0, engine) +
               std::regex_replace(people, std::regex("\\b(Box|Target|ColliB|Played)\\b"), "Other");
    }

    // Two chapters of the quest. $b = 1 ends the first.
    void StartChapters(const std::string& header, const std::string& first, const std::string& second) {
        WriteQuestHeader(0, 2, Section("INIT", header));
        WriteChapter(0, 2, Section("INIT", second));
        ASSERT_TRUE(Start(Section("INIT", first) + Section("LOOP", Block("IF $b = 1", "SET $b, 0\nENDC"))));
        Steps(2);
    }
    void EndChapter() {
        Do("SET $b, 1");
        Steps(3);
    }
};

TEST_F(People, AreAfterALoadThoseOfTheSave) {
    constexpr const char* kStrangerIsHere = "#OBJ.LOAD(_STRANGER, 3, _AREA, 1, 1, 1)";
    const struct {
        const char* name;
        std::string init;
        std::string loop;
    } cases[] = {
        {"who is named again", "", "#INV.PUTPL(31, 0)\n#OBJ.LOADMAIND(_HERO, 3, _AREA, _CUP, 1, 1, 0)"},
        {"who comes late", "", kStrangerIsHere + std::string("\n#INV.ADD(_STRANGER, 0)\n#INV.PUT(_STRANGER, 41, 0)")},
        {"a player who comes late", "", kStrangerIsHere + std::string("\n#INT.CONTROL(_STRANGER)")},
        {"who has gone", kStrangerIsHere, "#OBJ.UNLOAD(_STRANGER)"},
        {"who has gone elsewhere", kStrangerIsHere,
         "#OBJ.UNLOAD(_STRANGER)\n#OBJ.LOAD(_STRANGER, 3, _OTHER_AREA, 1, 1, 1)"},
        {"who is in two places", kStrangerIsHere, "#OBJ.LOAD(_STRANGER, 3, _OTHER_AREA, 1, 0, 1)"},
        {"who has what another has left", "#OBJ.LOADMAIND(_STRANGER, 3, _OTHER_AREA, _CUP, 1, 1, 1)",
         "#OBJ.UNLOAD(_STRANGER)\n#OBJ.LOADMAIND(_PARTNER, 3, _OTHER_AREA, _CUP, 1, 1, 1)\n"
         "#OBJ.LOADMAIND(_STRANGER, 3, _AREA, _CUP, 1, 1, 1)"},
        {"who was put aside", kStrangerIsHere, "#OBJ.MOVETOBOX(_STRANGER, 2)"},
        {"an effect that comes late", "", "#VFX.LOADBOX(70, 2, _AREA, 1)"},
        {"an effect that has gone", "#VFX.LOADBOX(70, 2, _AREA, 1)", "#VFX.UNLOAD(70)"},
        {"an effect that is over", "", "#VFX.LOADBOX(70, 2, _AREA, 1)\n#VFX.START(70)"},
        {"an effect that somebody wears", "#VFX.LOADFLOAT(70)", "#VFX.LINK(70, _HERO, \"mainG\")"},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        std::vector<std::string> stories[2];
        for (const bool isLoaded : {false, true}) {
            ASSERT_TRUE(Start(Section("INIT", c.init)));
            Do(c.loop);
            Run(0.5);
            ASSERT_TRUE(!isLoaded || Restore(Save()));
            stories[isLoaded].push_back(Seen());
            for (const int32_t area : {kHall, kVillage}) {
                GoTo(area);
                stories[isLoaded].push_back(Seen());
            }
        }
        EXPECT_EQ(stories[true], stories[false]);
    }
}

TEST_F(People, WhomAnOlderSaveCannotMakeAreMissingButForThePlayer) {
    ASSERT_TRUE(Start(""));
    Do("#OBJ.LOAD(_PARTNER, 2, _AREA, 1, 1, 1)\n#OBJ.LOAD(_STRANGER, 3, _AREA, 1, 1, 1)\n#INV.ADD(_STRANGER, 0)\n"
       "#INV.PUT(_STRANGER, 41, 0)\n#INT.CONTROL(_STRANGER)");
    Run(0.5);
    const CVector3 place = PlaceOf(kStranger);
    ASSERT_TRUE(Restore(Older(Save())));
    EXPECT_EQ(Engine().GetPlayerId(), kStranger);
    EXPECT_TRUE(IsNear(PlaceOf(kStranger), place, 0.01f) && Engine().InventoryHasObject(kStranger, {41, 0}));
    EXPECT_FALSE(Objects().FindEntity(kPartner));
}

TEST_F(People, HaveTheirBagsEverywhereUntilTheScriptEndsThatGaveThem) {
    StartChapters("#OBJ.LOAD(_STRANGER, 3, _OTHER_AREA, 1, 1, 1)",
                  "#OBJ.LOAD(_STRANGER, 3, _AREA, 1, 1, 1)\n#INV.ADD(_STRANGER, 0)\n#INV.PUT(_STRANGER, 41, 0)", "");
    for (const int32_t area : {kHall, kVillage, kHall}) {
        GoTo(area);
        EXPECT_TRUE(Engine().InventoryHasObject(kStranger, {41, 0})) << area;
    }
    EndChapter();
    EXPECT_TRUE(Objects().FindEntity(kStranger));
    EXPECT_FALSE(Engine().InventoryHasNode(kStranger, 0));
}

TEST_F(People, LookAfterAChapterAsTheirHeaderSays) {
    StartChapters("", "#OBJ.LOADMAIND(_HERO, 1, _AREA, _CUP, 1, 0, 0)", "");
    EXPECT_TRUE(Objects().HasInHand(kHero, kRightHand) && !Objects().IsEntityVisible(kHero));
    EndChapter();
    const CEntite* hero = Objects().FindEntity(kHero);
    ASSERT_TRUE(hero);
    EXPECT_TRUE(hero->visible && hero->collisions.withDecor);
    EXPECT_FALSE(Objects().HasInHand(kHero, kRightHand));
}

TEST_F(People, AreAskedWhereTheyAreFound) {
    ASSERT_TRUE(Start(Section("INIT",
                              "#OBJ.LOAD(_STRANGER, 3, _AREA, 1, 1, 1)\n"
                              "#OBJ.LOAD(_STRANGER, 3, _OTHER_AREA, 1, 1, 1)")));
    Engine().KillPerso(kStranger);
    GoTo(kHall);
    EXPECT_FALSE(Objects().IsEntityDead(kStranger));
    GoTo(kVillage);
    EXPECT_TRUE(Objects().IsEntityDead(kStranger));
}

// The first chapter has used the hall before the moor.
TEST_F(People, WhoAreInTwoOtherAreasAreFoundInTheSameAfterALoad) {
    StartChapters("", "#OBJ.LOAD(_PARTNER, 3, _OTHER_AREA, 1, 1, 1)",
                  "#OBJ.LOAD(_STRANGER, 2, 3, 1, 1, 1)\n#OBJ.LOAD(_STRANGER, 3, _OTHER_AREA, 1, 1, 1)");
    EndChapter();
    for (int loads = 0; loads < 2; ++loads) {
        EXPECT_EQ(Engine().FindPerso(kStranger)->area, kHall);
        ASSERT_TRUE(Restore(Save()));
    }
}

// The chapter's own hero ends with it, where nobody else is.
TEST_F(People, AreAlwaysPlayedByWhomAScriptHasNamed) {
    constexpr const char* kOwnHero = "#OBJ.LOAD(_STRANGER, 3, _OTHER_AREA, 1, 1, 1)";
    constexpr const char* kNobodyElse = "#OBJ.UNLOAD(_HERO)";
    const struct {
        const char* name;
        const char* header;
        std::string init;  // of the next chapter
        int32_t player;
    } cases[] = {
        {"the header's hero", "", "", kHero},
        {"the next chapter's own", "", "#OBJ.LOAD(_PARTNER, 3, _OTHER_AREA, 1, 1, 1)\n#INT.CONTROL(_PARTNER)",
         kPartner},
        {"its own, elsewhere", "", "#OBJ.LOAD(_PARTNER, 2, _AREA, 1, 1, 1)\n#INT.CONTROL(_PARTNER)", kPartner},
        {"the first person whom it loads, and no thing", kNobodyElse,
         "#OBJ.LOAD(_CUP, 1, 3, 1, 1, 0)\n#OBJ.LOAD(_PARTNER, 3, _OTHER_AREA, 1, 1, 1)\n"
         "#OBJ.LOAD(_STRANGER, 2, _AREA, 1, 1, 1)",
         kPartner},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        StartChapters(c.header, kOwnHero, c.init);
        GoTo(kHall);
        Do("#INT.CONTROL(_STRANGER)\n#CAM.TRACK(_STRANGER)");
        GoTo(kMoor);
        EndChapter();
        EXPECT_EQ(Engine().GetPlayerId(), c.player);
        EXPECT_TRUE(Objects().IsPresent(*Objects().Player()));
    }
}

TEST_F(People, BeginAChapterAsTheirHeaderHasThemWhomeverTheLastHasPlayedOrFetched) {
    for (const bool isHeroFetched : {false, true}) {
        SCOPED_TRACE(isHeroFetched);
        StartChapters("#OBJ.LOAD(_STRANGER, 3, _OTHER_AREA, 0, 1, 1)", "#OBJ.LOAD(_STRANGER, 3, _AREA, 1, 1, 1)", "");
        Do("#INT.CONTROL(_STRANGER)\n#CAM.TRACK(_STRANGER)");
        if (isHeroFetched) {
            GoTo(kMoor);
            Do(FormatText("#OBJ.LOAD(_HERO, 3, %d, 1, 1, 1)\n#INT.CONTROL(_HERO)", kMoor));
        }
        EndChapter();
        EXPECT_EQ(CurrentArea(), kVillage);
        EXPECT_EQ(Engine().GetPlayerId(), kHero);
        EXPECT_FALSE(Engine().IsPersoActive(kStranger));
    }
}

TEST_F(People, OfTheWholeGameGoOnAtHomeWhenTheNextQuestLacksThePlaceWhereTheLastHasEnded) {
    WriteGameHeader(Section("INIT", "#OBJ.LOAD(_STRANGER, 3, _AREA, 1, 1, 1)"), /*quests=*/2);
    WriteQuestHeader(1, 1, Section("INIT", "#OBJ.UNLOAD(_HERO)"));
    WriteChapter(1, 1, "");
    ASSERT_TRUE(Start(Section("LOOP", Block("IF $b = 1", "ENDC"))));
    std::string decor = sandbox.Read("Decor/Q001.sdc");
    sandbox.Write("Decor/Q001.sdc", decor.replace(decor.find("ID 3\n"), 4, "ID 9"));
    Do("#INT.CONTROL(_STRANGER)\n#CAM.TRACK(_STRANGER)");
    GoTo(kMoor);
    Do("SET $b, 1");
    Steps(3);
    EXPECT_EQ(Engine().Position().quest, 1);
    EXPECT_EQ(CurrentArea(), kVillage);
    EXPECT_EQ(Engine().GetPlayerId(), kStranger);
    EXPECT_TRUE(Objects().IsPresent(*Objects().Player()));
}

// The chapter's own hero ends with it beside a bystander, and no script has ever named the header's.
TEST_F(People, AreGivenWhatANewChapterHasForThePlayerOnlyWhenItIsTheirs) {
    WriteChapter(0, 2, Section("INIT", "#INV.PUTPL(31, 0)"));
    WriteScript("Q00H_C.snr", "SCRIPT_QHEAD\n" + Section("DECLARE", "_FIRST 1\n_NBR 2\n_AREA 2") +
                                  Section("INIT",
                                          "#OBJ.LOAD(_HERO, 1, _AREA, 1, 1, 1)\n#INV.ADD(_HERO, 0)\n"
                                          "#OBJ.LOAD(_STRANGER, 3, _OTHER_AREA, 1, 1, 1)\n#INV.ADD(_STRANGER, 0)"));
    ASSERT_TRUE(Start(Section("LOOP", Block("IF $b = 1", "SET $b, 0\nENDC"))));
    Do("#OBJ.LOAD(_PARTNER, 2, _AREA, 1, 1, 1)\n#INT.CONTROL(_PARTNER)");
    GoTo(kHall);
    EndChapter();
    EXPECT_EQ(Engine().GetPlayerId(), kHero);
    EXPECT_TRUE(Engine().InventoryHasObject(kHero, {31, 0}));
    EXPECT_FALSE(Engine().InventoryHasObject(kStranger, {31, 0}));
}

TEST_F(People, AreFoundWhereTheyWereLeftButForTheAreaOfTheirLoad) {
    const struct {
        const char* name;
        int32_t area;
        const char* meanwhile;
        int32_t box;  // kNone: they have not moved
    } cases[] = {
        {"elsewhere", kHall, "", kNone},
        {"elsewhere, but moved since", kHall, "#OBJ.MOVETOBOX(_HERO, 3)", 3},
        {"at home", kVillage, "", 1},
    };
    for (const auto& c : cases) {
        for (const bool isLoaded : {false, true}) {
            SCOPED_TRACE(std::string(c.name) + (isLoaded ? ", after a load" : ""));
            ASSERT_TRUE(Start(""));
            GoTo(kHall);
            Do("#OBJ.MOVETOBOX(_HERO, 2)");
            GoTo(c.area);
            CFrame place;
            place.SetPosition(g_RootFrame, PlaceOf(kHero) + CVector3{0.5f, 0, 0.25f});
            Objects().SetEntityMatrix(kHero, place);
            Do(FormatText("#OBJ.LOAD(_STRANGER, 3, %d, 1, 1, 1)\n#INT.CONTROL(_STRANGER)", c.area));
            GoTo(kMoor);
            Do(c.meanwhile);
            ASSERT_TRUE(!isLoaded || Restore(Save()));
            GoTo(c.area);
            if (c.box == kNone) {
                EXPECT_TRUE(IsNear(PlaceOf(kHero), place.World().position, 0.01f));
            } else {
                EXPECT_TRUE(StandsOn(kHero, c.box));
            }
        }
    }
}

}  // namespace
