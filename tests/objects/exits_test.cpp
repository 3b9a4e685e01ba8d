// The ways from module to module and from area to area.
#include "decor/dec_man.h"
#include "framework/callback_node.h"
#include "support/near.h"
#include "support/test_world.h"

namespace {

using namespace figure;
using namespace place;

class Exits : public WorldTest {
protected:
    void Start() {
        StartInVillage();
        heard.clear();
        Decor().AddZoneExitCallback({.call = [this](int32_t area, bool isLandscape) {
            heard += FormatText("%s %d;", isLandscape ? "land" : "zone", area);
        }});
        Decor().AddTeleportCallback({.call = [this](int32_t entry) { heard += FormatText("teleport %d;", entry); }});
    }

    // Upright as on box 1, in the module that he is in.
    void PutAt(int32_t id, const CVector3& position) {
        CFrame frame;
        Objects().GetEntityTransform(id, frame);
        frame.SetPosition(g_RootFrame, position);
        Objects().SetEntityMatrix(id, frame);
    }

    std::pair<int32_t, int32_t> AreaAndModuleOf(int32_t id) const {
        std::pair<int32_t, int32_t> found;
        EXPECT_TRUE(Objects().GetEntityArea(id, found.first) && Objects().GetEntityModule(id, found.second));
        return found;
    }

    std::string heard;
};

TEST_F(Exits, WhoGoesWhere) {
    constexpr CVector3 kPassage(10.5f, 0, 0), kTeleport(-8, 0, 5), kLaneEnd(29, 0, 0), kHallDoor(0, 0, -9);
    constexpr auto kStayed = WorldStep::kStayed, kNewModule = WorldStep::kModuleChanged;
    const struct {
        const char* name;
        int32_t who, tracked, fromArea, fromModule;
        CVector3 at;
        WorldStep result;
        int32_t area, module, currentModule;
        CVector3 arrival;
        const char* heard = "";
    } cases[] = {
        {"open passage", kHero, kHero, kVillage, kYard, kPassage, kNewModule, kVillage, kLane, kLane, kPassage},
        {"unwatched hero", kHero, kPartner, kVillage, kYard, kPassage, kStayed, kVillage, kLane, kYard, kPassage},
        {"another", kPartner, kHero, kVillage, kYard, kPassage, kStayed, kVillage, kLane, kYard, kPassage},
        {"another, watched", kPartner, kPartner, kVillage, kYard, kPassage, kNewModule, kVillage, kLane, kLane,
         kPassage},
        {"one of another area", kPartner, kHero, kMoor, kYard, kPassage, kStayed, kMoor, kYard, kYard, kPassage},
        {"closed passage", kPartner, kHero, kVillage, kLane, kLaneEnd, kStayed, kVillage, kYard, kYard, {0, 0, 5}},
        {"another module's", kPartner, kHero, kVillage, kYard, kLaneEnd, kStayed, kVillage, kYard, kYard, kLaneEnd},
        {"teleport",
         kHero,
         kHero,
         kVillage,
         kYard,
         kTeleport,
         kNewModule,
         kVillage,
         kLane,
         kLane,
         {25, 0, 5},
         "teleport 4;"},
        {"another's teleport",
         kPartner,
         kHero,
         kVillage,
         kYard,
         kTeleport,
         kStayed,
         kVillage,
         kLane,
         kYard,
         {25, 0, 5}},
        {"zone exit",
         kHero,
         kPartner,
         kVillage,
         kYard,
         kHallDoor,
         WorldStep::kAreaChanged,
         kHall,
         kRoom,
         kRoom,
         {0, 0, 2},
         "zone 5;"},
        {"only for the player", kPartner, kPartner, kVillage, kYard, kHallDoor, kStayed, kVillage, kYard, kYard,
         kHallDoor},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        Start();
        Objects().PlaceCharacter(kPartner, 3, kVillage);
        world->SetTrackerTarget(c.tracked);
        Objects().SetEntityAreaModule(c.who, c.fromArea, c.fromModule);
        PutAt(c.who, c.at);
        Frame();
        EXPECT_EQ(lastStep, c.result);
        EXPECT_EQ(AreaAndModuleOf(c.who), std::pair(c.area, c.module));
        EXPECT_EQ(CurrentModule(), c.currentModule);
        EXPECT_TRUE(IsNear(PlaceOf(c.who), c.arrival, 0.01f));
        EXPECT_EQ(heard, c.heard);
        EXPECT_EQ(Objects().moduleChanged, heard.starts_with("teleport"));
        Frame();
        EXPECT_EQ(lastStep, kStayed);
        EXPECT_FALSE(Objects().moduleChanged);
    }
}

TEST_F(Exits, IntoTheHallAndBackWithWhatHeCarries) {
    Start();
    Objects().PlaceCharacter(kPartner, 3, kVillage);
    world->SetTrackerTarget(kPartner);
    ASSERT_TRUE(Objects().PlaceObject(kCup, -1) && Objects().PutInHand(kHero, kCup, 1));
    Objects().OpenCloseDoor(1, true, true);
    Objects().PutEntityOnBox(kHero, 8, true);
    Hold(Key::up);
    ASSERT_TRUE(RunUntil([&] { return CurrentArea() == kHall; }));
    EXPECT_EQ(AreaAndModuleOf(kCup), std::pair(kHall, kRoom));
    EXPECT_EQ(AreaAndModuleOf(kPartner), std::pair(kVillage, kYard));
    EXPECT_TRUE(Objects().Entities(EntityList::kDoorLeaves).empty());
    int32_t target = 0;
    EXPECT_TRUE(world->GetTrackerTargetId(target) && target == kHero);

    Objects().PutEntityOnBox(kHero, 4, true);
    ASSERT_TRUE(RunUntil([&] { return CurrentArea() == kVillage; }));
    EXPECT_TRUE(IsNear(PlaceOf(kHero), {-3, 0, -4}, 0.01f));
    EXPECT_TRUE(IsNear(PlaceOf(kCup), PlaceOf(kHero) + CVector3(0.3f, -1, 0), 0.01f));
    EXPECT_EQ(Objects().Entities(EntityList::kDoorLeaves).size(), 1u);
    EXPECT_EQ(heard, "zone 5;land 2;");
}

TEST_F(Exits, ADestinationLeadsToAnotherLandscapeAndEndsHisWalk) {
    Start();
    int arrivals = 0;
    Objects().GotoBox(kHero, 9, 0, false);
    Objects().AddGotoWaiter(std::make_unique<CNotifyNode>(nullptr, 0, [&] { ++arrivals; }), kHero);
    EXPECT_FALSE(Objects().RequestExitByRecord(9));
    EXPECT_FALSE(Objects().IsExitPending());

    EXPECT_TRUE(Objects().RequestExitByRecord(1));
    EXPECT_TRUE(Objects().IsExitPending());
    Frame();
    EXPECT_EQ(lastStep, WorldStep::kAreaChanged);
    EXPECT_FALSE(Objects().IsExitPending());
    EXPECT_EQ(heard, "land 3;");
    EXPECT_EQ(arrivals, 1);
    Run(2.0);
    EXPECT_TRUE(IsNear(PlaceOf(kHero), {0, 0, 2}, 0.01f));
}

TEST_F(Exits, FromTheFightZoneHeComesBackToWhereHeStood) {
    for (const auto& [area, box, module] : {std::tuple(kVillage, 21, kLane), std::tuple(kHall, 3, kRoom)}) {
        SCOPED_TRACE(area);
        Start();
        ASSERT_TRUE(world->GotoAreaEntry(area));
        Objects().SetEntityAreaModule(kHero, area, module);
        Objects().PutEntityOnBox(kHero, box, true);
        Frame();
        const CVector3 stood = PlaceOf(kHero), faced = FacingOf(kHero);
        int32_t entry = 0;
        ASSERT_TRUE(world->GetModuleOfBox(-1, entry));

        Decor().SetAreaValue(true);
        Objects().SaveEntityPosition(kPlayerEntity);
        Objects().RequestExitToZI(kFightZone, 3, false);
        Run(0.2);
        EXPECT_EQ(AreaAndModuleOf(kHero), std::pair(kFightZone, kRoom));
        EXPECT_TRUE(IsNear(PlaceOf(kHero), {0, 0, 2}, 0.01f));

        Objects().RequestExitToZI(area, entry, true);
        Frame();
        EXPECT_EQ(AreaAndModuleOf(kHero), std::pair(area, module));
        EXPECT_EQ(CurrentModule(), module);
        EXPECT_EQ(Decor().IsInLandscape(), area == kVillage);
        EXPECT_TRUE(IsNear(PlaceOf(kHero), stood, 0.01f));
        EXPECT_TRUE(IsNear(FacingOf(kHero), faced, 0.01f));
    }
}

TEST_F(Exits, TheHallLeadsBackToItsVillageWhereverHeCameFrom) {
    Start();
    Objects().RequestExitToLand(kMoor, -1);
    Frame();
    Objects().RequestExitToZI(kHall, -1, false);
    Frame();
    PutAt(kHero, {0, 0, 5});
    Frame();
    EXPECT_EQ(heard, "land 3;zone 5;land 2;");
}

}  // namespace
