// Going from area to area and from module to module.
#include "base/save_archive.h"
#include "decor/decor_camera.h"
#include "decor/waypoints.h"
#include "decor_fixture.h"
#include "sample/writers/smc_writer.h"

namespace {

constexpr int32_t kVillage = 2;
constexpr int32_t kHill = 3;
constexpr int32_t kHut = 10;
constexpr int32_t kCellar = 11;  // like the hut, but without a PARENT
constexpr int32_t kArena = 112;

// The village's west half (module 7) is open to its east half (module 4); the way back is not.
constexpr const char* kQuest = R"(
SECTION IN
ID 0
[def, 1]
AREA 0 2
SECTION END
SECTION LAND
ID 2
[def, 1]
REGION "Le village"
ICON "villag"
TOLAND 20 3 5 1
TOLAND 21 3 5 0
[mod, 7]
FILE "WEST"
IN 1 1 0
TODEC 1 1 2 1 1
TOZI 1 2 10 8 1
TELEP 1 3 2 1
BACK 1 9 1 1
[mod, 4]
FILE "EAST"
IN 2 1 0
TODEC 2 1 1 0 1
SECTION END
SECTION LAND
ID 3
[def, 1]
REGION "La colline"
[mod, 1]
FILE "ROOM"
IN 5 1 0
TOZI 1 1 10 8 1
SECTION END
SECTION ZINTER
ID 10
[def, 1]
PARENT 2
[mod, 1]
FILE "ROOM"
IN 8 1 0
BACK 1 1 2 1
SECTION END
SECTION ZINTER
ID 11
[mod, 1]
FILE "ROOM"
IN 9 1 0
BACK 1 1 2 1
SECTION END
SECTION ZINTER
ID 112
[mod, 1]
FILE "ROOM"
IN 3 1 0
SECTION END
)";

class DecMan : public testing::Test {
protected:
    DecMan() {
        CModuleScene west;
        west.Floor({-9, -9}, {0, 9}).Box(1, {-5, 0}).Trigger(1, {0, -1}, {1, 1}).Trigger(2, {-9, 5}, {-7, 7});
        west.Trigger(3, {-9, -7}, {-7, -5});
        west.Waypoint("PP_001", {-5, 0}, "PP_001_EAST").Waypoint("PP_001_EAST", {2, 0}, "PP_001");
        CModuleScene east;
        east.Floor({0, -9}, {9, 9}).Box(1, {5, 0}).Trigger(1, {-2, -1}, {-1, 1});
        east.Waypoint("PP_001", {2, 0}, "PP_002").Waypoint("PP_002", {6, 0}, "PP_001");
        const std::string mask = WriteSmc(8, 8, [](uint32_t, uint32_t) { return true; });
        sandbox.Write("first/WEST.db", west.File());
        sandbox.Write("first/WEST.smc", mask);
        sandbox.Write("second/EAST.db", east.File());
        sandbox.Write("second/EAST.smc", mask);
        sandbox.Write("first/ROOM.db", CModuleScene().Box(1, {}).Trigger(1, {1, 1}, {3, 3}).File());
        EXPECT_TRUE(decor.Load(kQuest) && decor.LoadArea(1, true));
    }
    ~DecMan() override { EXPECT_EQ(TakeWarning(), kNoWarning); }

    static std::pair<int32_t, int32_t> Place(const CDecMan& manager) {
        std::pair place(kNoArea, kAnyModule);
        manager.GetCurrentArea(place.first);
        manager.GetZoneEntry(place.second);
        return place;
    }

    std::string Saved(const CDecMan& manager) {
        CSaveArchive::OpenArchive("save\\", 1, 1, 'C', false);
        const CStr path = g_SaveWriterPath;
        EXPECT_TRUE(manager.Save() && CSaveArchive::Close());
        CTextFile file;
        EXPECT_TRUE(file.Open(path.text));
        const std::string text = file.text;
        return text.substr(text.find('{'));
    }

    bool Restore(CDecMan& manager, const std::string& text) {
        sandbox.Write("block.txt", text);
        g_SaveReader = std::make_unique<CTextFile>();
        return g_SaveReader->Open("block.txt") &&
               CSaveArchive::ForEachBlock([&](const CStr& name) { return name == "DecMan" && manager.Restore(); });
    }

    plat::test::Sandbox sandbox;
    CTestDecor decor{sandbox};
};

}  // namespace

TEST_F(DecMan, StartsInTheFirstModuleOfTheStartArea) {
    EXPECT_EQ(Place(decor), std::pair(kVillage, 7));
    EXPECT_TRUE(decor.IsInLandscape());
    EXPECT_TRUE(decor.HasModuleLighting(7));
    CStr region, icon;
    EXPECT_TRUE(decor.GetModuleTexts(kVillage, region, icon));
    EXPECT_EQ(icon, "villag");
    EXPECT_FALSE(decor.GetModuleTexts(kHill, region, icon));
    EXPECT_EQ(region, "La colline");
    EXPECT_TRUE(decor.IsModuleFlagSet(20));
    EXPECT_FALSE(decor.IsModuleFlagSet(21));
    EXPECT_EQ(decor.FindVirtualTrigger(21)->destination.area, kHill);
    EXPECT_EQ(decor.FindVirtualTrigger(21)->destination.entryBox, 5);
}

TEST_F(DecMan, AnEntryBoxIsFoundInAnyModuleOfTheAreaButNotInAnotherArea) {
    int32_t first = 0, second = 0;
    ASSERT_TRUE(decor.GetEntryBoxModule(1, first) && decor.GetEntryBoxModule(2, second));
    EXPECT_NE(first, second);
    EXPECT_TRUE(decor.FindEntryBox(1, first) && decor.FindEntryBox(2, second));
    EXPECT_FALSE(decor.GetEntryBoxModule(5, first));
}

TEST_F(DecMan, AnUnknownAreaChangesNothingAndAnUnknownQuestLeavesNone) {
    EXPECT_FALSE(decor.GotoArea(99));
    EXPECT_EQ(Place(decor), std::pair(kVillage, 7));
    EXPECT_FALSE(decor.LoadArea(50, true));
    EXPECT_EQ(Place(decor), std::pair(kNoArea, kAnyModule));
    EXPECT_FALSE(decor.GotoArea(kVillage));
    EXPECT_FALSE(decor.FindEntryBox(1) || decor.GetCollisionGroup(kAnyModule) || decor.EnableTriggerA(1, true));
    EXPECT_TRUE(decor.GetAreaDoors().empty() && decor.NewCameraRecords().empty());
    decor.Tick();
    EXPECT_TRUE(decor.LoadArea(1, true));
}

TEST_F(DecMan, OneModuleIsCurrentAndSeesThroughOpenPassages) {
    EXPECT_TRUE(decor.IsModuleVisibleFrom(4, kAnyModule));
    decor.SetCurrentModule(4);
    decor.SetCurrentModule(99);
    EXPECT_EQ(Place(decor), std::pair(kVillage, 4));
    EXPECT_EQ(decor.NewCameraRecords()[0].name, "EAST");
    EXPECT_TRUE(decor.IsInShade({5, 0, 0}, kAnyModule));
    EXPECT_FALSE(decor.HasModuleLighting(7));
    EXPECT_TRUE(decor.IsModuleVisibleFrom(4, kAnyModule));
    EXPECT_FALSE(decor.IsModuleVisibleFrom(7, kAnyModule));
}

TEST_F(DecMan, PathsCrossFromModuleToModule) {
    EXPECT_EQ(decor.GetWaypointGraph()->FindPath("pp_001_west", "pp_002_east").size(), 3u);
    EXPECT_EQ(decor.GetWaypointGraph()->FindPath("pp_002_east", "pp_001_west").size(), 3u);
}

TEST_F(DecMan, EachFamilyOfExitsHasItsOwnSwitch) {
    const struct {
        int32_t area, module;
        FloorPoint inside;
        decltype(&CDecMan::FindZoneExitHit) find;
        decltype(&CDecMan::EnableTriggerA) enable;
        decltype(&CDecMan::IsTriggerAEnabled) isEnabled;
    } cases[] = {
        {kVillage, 7, {-8, 6}, &CDecMan::FindZoneExitHit, &CDecMan::EnableTriggerA, &CDecMan::IsTriggerAEnabled},
        {kVillage, 7, {0.5f, 0}, &CDecMan::FindModuleExitHit, &CDecMan::EnableTriggerB, &CDecMan::IsTriggerBEnabled},
        {kVillage, 7, {-8, -6}, &CDecMan::FindTeleportHit, &CDecMan::EnableTriggerD, &CDecMan::IsTriggerDEnabled},
        {kHut, 1, {2, 2}, &CDecMan::FindLandscapeExitHit, &CDecMan::EnableTriggerC, &CDecMan::IsTriggerCEnabled},
    };
    for (const auto& c : cases) {
        ASSERT_TRUE(decor.GotoArea(c.area));
        EXPECT_TRUE((decor.*c.find)(Visitor(c.module, c.inside)) && (decor.*c.isEnabled)(1));
        EXPECT_FALSE((decor.*c.find)(Visitor(c.module, {-5, 0})));
        EXPECT_FALSE((decor.*c.find)(Visitor(4, c.inside)));
        EXPECT_TRUE((decor.*c.enable)(1, false));
        EXPECT_FALSE((decor.*c.find)(Visitor(c.module, c.inside)) || (decor.*c.isEnabled)(1));
        EXPECT_FALSE((decor.*c.enable)(50, true));
    }
}

TEST_F(DecMan, IntoAnInteriorAndBackToWhereItWasEnteredFrom) {
    EXPECT_EQ(decor.ExitToZIByTrigger(*decor.FindZoneExitHit(Visitor(7, {-8, 6}))), 8);
    EXPECT_EQ(Place(decor), std::pair(kHut, 1));
    EXPECT_TRUE(decor.IsInInterior());
    EXPECT_EQ(decor.ReturnToLand(*decor.FindLandscapeExitHit(Visitor(1, {2, 2}))), 2);
    EXPECT_EQ(Place(decor), std::pair(kVillage, 4));

    // The hill has no entry box 2.
    EXPECT_EQ(decor.ExitToLand(kHill, kFirstEntryBox), 5);
    decor.ExitToZI(kHut, kFirstEntryBox);
    EXPECT_EQ(ErrorOf([&] {
                  decor.ReturnToLand(*decor.FindLandscapeExitHit(Visitor(1, {2, 2})));
              }),
              "Retour landscape #1:\nentrée #2 dans dest inexistante...");
    // Entered from nowhere, it lies in its PARENT.
    ASSERT_TRUE(decor.GotoArea(kHut));
    decor.ReturnToLand(*decor.FindLandscapeExitHit(Visitor(1, {2, 2})));
    EXPECT_EQ(Place(decor), std::pair(kVillage, 4));
}

TEST_F(DecMan, AnExitToNowhereIsFatal) {
    EXPECT_EQ(ErrorOf([&] { decor.ExitToZI(9, 1); }), "CDecMan::ExitToZI():\nZI destination (#9) inexistante...");
    EXPECT_EQ(ErrorOf([&] { decor.ExitToZI(kHut, 4); }), "Sortie vers ZI #10:\nentrée #4 dans ZI dest inexistante...");
    EXPECT_EQ(ErrorOf([&] { decor.ExitToLand(9, 4); }), "Boite entrée #4 dans landscape #9 inexistante...");
}

// A mark on an exit tells the area that was left from one that was built anew.
TEST_F(DecMan, OnlyKeptAreasRememberWhatChanged) {
    const auto fight = [&] { decor.ExitToZI(kArena, 3); };
    const struct {
        const char* trip;
        std::function<void()> make;
        bool remembered;
    } cases[] = {
        {"staying", [&] { decor.GotoArea(kVillage); }, true},
        {"not kept", [&] { decor.GotoArea(kHill) && decor.GotoArea(kVillage); }, false},
        {"kept once", [&] { decor.GotoArea(kHill, {.keepPrevious = true}) && decor.GotoArea(kVillage); }, true},
        {"a fight", [&] { decor.SetAreaValue(true), fight(), decor.ExitToZI(kVillage, 1); }, true},
        {"a landscape exit", [&] { fight(), decor.ExitToLand(kVillage, 1); }, false},
        {"kept again", [&] { decor.SetAreaValue(true), fight(), decor.ExitToZI(kVillage, 1); }, true},
        {"another quest", [&] { fight(), decor.Load(kQuest), decor.GotoArea(kVillage); }, false},
    };
    int32_t marked = 0;
    for (const auto& c : cases) {
        decor.FindVirtualTrigger(20)->key = ++marked;
        c.make();
        EXPECT_EQ(decor.FindVirtualTrigger(20)->key == marked, c.remembered) << c.trip;
        EXPECT_TRUE(decor.IsInLandscape() && decor.HasModuleLighting(7)) << c.trip;
    }
}

TEST_F(DecMan, CallbacksRunByPriorityAreaAndKeepFlag) {
    std::string log;
    const auto note = [&log](const char* who) {
        return [&log, who](auto... values) {
            log += who;
            ((log += " " + std::to_string(values)), ...);
            log += ", ";
        };
    };
    decor.AddEntryCallback({.call = note("in")});
    decor.AddEntryCallback({.call = note("hut once"), .keep = false, .area = kHut, .priority = 1});
    decor.AddEntryCallback(
        {.call = [&](int32_t, int32_t) { decor.AddEntryCallback({.call = note("late"), .keep = false}); },
         .keep = false});
    decor.AddAreaEntryCallback({.call = note("outdoors")});
    decor.AddZoneExitCallback({.call = note("from village"), .area = kVillage});
    decor.AddTeleportCallback({.call = note("teleport")});

    decor.FireEntryCallbacks();
    decor.FireTeleportCallbacks(*decor.FindTeleportHit(Visitor(7, {-8, -6})));
    decor.ExitToZI(kHut, 8);
    decor.FireEntryCallbacks();
    decor.FireEntryCallbacks();
    decor.ExitToLand(kVillage, 1);
    decor.ExitToLand(kHill, 5);
    EXPECT_EQ(log,
              "in 2 1, outdoors 1, teleport 2, from village 10 0, hut once 10 8, in 10 8, late 10 8, in 10 8, "
              "from village 3 1, ");
}

TEST_F(DecMan, ARestoredDecorSavesTheSameAgain) {
    decor.ExitToLand(kHill, 5);
    decor.ExitToZI(kHut, 8);
    decor.ExitToLand(kVillage, 2);
    const std::string saved = Saved(decor);

    CTestDecor fresh(sandbox);
    ASSERT_TRUE(fresh.LoadArea(1, true));
    ASSERT_NE(Saved(fresh), saved);
    ASSERT_TRUE(Restore(fresh, saved));
    EXPECT_EQ(Saved(fresh), saved);
    EXPECT_EQ(Place(fresh), std::pair(kVillage, 4));
    EXPECT_TRUE(fresh.HasModuleLighting(4));
    EXPECT_FALSE(fresh.HasModuleLighting(7));

    for (const char* key : {"LastInBox", "AreaID", "Parent", "New"}) {
        EXPECT_FALSE(Restore(fresh, std::string(saved).replace(saved.find(key), 1, "x"))) << key;
    }
}

// The hill, from where the zones are entered, has no box for their way back.
TEST_F(DecMan, OnlyAnOpenWayToNowhereMakesTheParentDamage) {
    const struct {
        int32_t zone;
        bool isOpen;
        bool isDamage;
    } cases[] = {{kHut, true, true}, {kHut, false, false}, {kCellar, true, false}, {kCellar, false, false}};
    for (const auto& c : cases) {
        decor.ExitToLand(kHill, 5);
        decor.ExitToZI(c.zone, kFirstEntryBox);
        const std::string saved = Saved(decor);

        CTestDecor fresh(sandbox);
        ASSERT_TRUE(fresh.LoadArea(1, false) && fresh.GotoArea(c.zone) && fresh.EnableTriggerC(1, c.isOpen));
        EXPECT_EQ(Restore(fresh, saved), !c.isDamage) << c.zone << ' ' << c.isOpen;
        EXPECT_EQ(Saved(fresh) == saved, !c.isDamage) << c.zone << ' ' << c.isOpen;
    }
}
