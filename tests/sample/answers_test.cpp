// Whoever walks or runs up to a thing or to somebody, and then presses Space, hears what belongs to it, and not that
// nothing is within reach.
#include <map>
#include <set>

#include "adventure/events/event_server.h"
#include "sample/approach.h"
#include "script/interp.h"
#include "world/tracker.h"

namespace {

using namespace sample;

struct Thing {
    const char* name;
    int32_t celte, paladin;  // the line in the first chapter of either side, or kNone
    int32_t area, entry;
    Goal place;
};

constexpr Thing kThings[] = {
    {"Well", 22, 21, kVillage, 2, {-0.7f, 1, 1.56f, kAllRound}},
    {"Goose", 21, 20, kVillage, 2, {-3.6f, -2.4f, 0.5f, kAllRound}},
    {"Gate", 32, 22, kVillage, 2, {2.8f, 5, 2.2f, kNorth}},
    {"GateLamp", 32, 22, kVillage, 2, {1.45f, 5.1f, 0.3f, kNorth}},
    {"Signpost", 32, 22, kVillage, 2, {4.3f, 5, 0.3f, kNorth}},
    {"Bench", 15, 62, kVillage, 2, {-6.2f, -1.5f, 0.8f, kAllRound}},
    {"BarrelsOutside", 15, 62, kVillage, 2, {-6.6f, 3.6f, 0.8f, kAllRound}},
    {"Woodshed", 40, 35, kVillage, 2, {-3.6f, 5, 2.2f, kNorth}},
    {"WoodshedCrate", 40, 35, kVillage, 2, {-1.7f, 4.3f, 0.6f, kNorth}},
    {"LaneLamp", 6, 6, kVillage, 2, {5, -4.3f, 0.3f, kAllRound}},
    {"Lane", 6, 6, kVillage, 2, {3.6f, -4.9f, 2.2f, kSouth}},
    {"Stone", 11, 18, kVillage, 52, {-4.2f, -15.8f, 1, kAllRound}},
    {"StonesMouth", 11, 18, kVillage, 52, {-4.2f, -16.15f, 1.4f, kNorth}},
    {"Thorn", 12, 71, kVillage, 52, {-6.35f, -19.2f, 0.5f, kWest}},
    {"ThornFromTheStone", 12, 71, kVillage, 52, {-6.3f, -18, 0.6f, kSouth}},
    {"Sheep", 41, 36, kVillage, 52, {-7, -16.4f, 1.4f, kWest}},
    {"ChapelDoor", 23, 11, kVillage, 52, {9.4f, -17.5f, 1.1f, kEast}},
    {"ChapelDoorPastTheCabbages", 23, 11, kVillage, 52, {8.4f, -18.3f, 0.3f, kEast}},
    {"Key", kNone, 12, kVillage, 52, {7.9f, -15.5f, 0.2f, kAllRound}},
    {"Scarecrow", 24, 25, kVillage, 52, {6.45f, -20.6f, 0.5f, kAllRound}},
    {"Cabbages", 24, 25, kVillage, 52, {6.5f, -19.45f, 1.4f, 118}},
    {"Ebbrit", 200, kNone, kVillage, 52, {-1.6f, -21.65f, 0.5f, kAllRound}},
    {"ShoreGate", 27, 26, kShore, 1, {3.6f, 35.5f, 2.2f, kSouth}},
    {"ShoreGateLamp", 27, 26, kShore, 1, {5, 35.5f, 0.3f, kSouth}},
    {"ShoreSignpost", 27, 26, kShore, 1, {2.1f, 35.5f, 0.3f, kSouth}},
    {"Jetty", 28, 33, kShore, 1, {-0.8f, 45, 1.2f, kNorth}},
    {"JettyLamp", 28, 33, kShore, 1, {-1.7f, 44.3f, 0.3f, kAllRound}},
    {"JettyCrate", 28, 33, kShore, 1, {-2.1f, 41, 0.5f, kNorth}},
    {"Loch", 28, 33, kShore, 1, {2, 41.2f, 2, kNorth}},
    {"Boat", 42, 37, kShore, 1, {-4.3f, 36.4f, 2.5f, kSouth}},
    {"Net", 45, 48, kShore, 1, {-4.3f, 41.2f, 1.6f, kNorth}},
    {"ShoreBarrel", 46, 49, kShore, 1, {-6.1f, 40.5f, 0.7f, kAllRound}},
    {"Heron", 29, 27, kShore, 1, {5.6f, 41.2f, 1.4f, kNorth}},
    {"TaviAshore", 300, 300, kShore, 1, {-1.92f, 37.35f, 0.5f, kAllRound}},
    {"Armchair", 31, 28, kHall, 2, {-3.45f, 2.25f, 0.9f, 310}},
    {"LeftWindow", 19, 66, kHall, 2, {-2.2f, 4, 1.4f, kNorth}},
    {"RightWindow", 19, 66, kHall, 2, {2.2f, 4, 1.4f, kNorth}},
    {"LeftTable", 48, 67, kHall, 2, {-0.6f, -1.53f, 0.84f, kSouth}},
    {"RightTable", 48, 67, kHall, 2, {1.8f, -1.53f, 0.84f, kSouth}},
    {"Slate", 90, 90, kHall, 2, {-2.7f, -2.1f, 1.2f, kSouth}},
    {"StoresByHearth", 48, 67, kHall, 2, {-4.3f, -2.1f, 1, kSouth}},
    {"StoresByDoor", 48, 67, kHall, 2, {3.6f, -2.1f, 1, kSouth}},
    {"Pillar", 80, 80, kHall, 2, {3.2f, 1.7f, 0.8f, 45}},
    {"Osk", 100, 100, kHall, 2, {-3.3f, 0, 0.5f, kAllRound}},
    {"SpinningWheel", 43, 38, kCottage, 1, {-1.95f, 1.95f, 0.8f, kNorth}},
    {"Chest", 44, 39, kCottage, 1, {2.26f, -0.94f, 0.9f, 134}},
    {"CottageTable", 48, 67, kCottage, 1, {0.5f, -1.25f, 1.9f, kSouth}},
    {"Bed", 81, 81, kCottage, 1, {-2.15f, -1.25f, 2, kSouth}},
    {"CottageHearth", 49, 68, kCottage, 1, {-2.25f, 0.5f, 1.6f, kWest}},
    {"Cradle", 30, 34, kCottage, 1, {2.1f, 1.95f, 0.9f, kNorth}},
    {"Marrel", 400, 400, kCottage, 1, {0.04f, 1.64f, 0.5f, kAllRound}},
    {"Corm", kNone, 200, kChapel, 1, {2.4f, 1.85f, 0.5f, kAllRound}},
    {"Altar", kNone, 70, kChapel, 1, {0.15f, 3.65f, 1.7f, kNorth}},
    {"Font", kNone, 70, kChapel, 1, {-2.9f, 0.65f, 0.84f, kAllRound}},
    {"Pews", kNone, 69, kChapel, 1, {1, -0.6f, 3, kEast}},
    {"BackPew", kNone, 31, kChapel, 1, {-0.6f, -3.4f, 3, kSouth}},
    {"Ladder", kNone, 14, kChapel, 1, {-2.6f, 4, 0.6f, kNorth}},
    {"Bell", kNone, 16, kChapel, 2, {0, 1.1f, 1.1f, kNorth}},
    {"Rope", kNone, 15, kChapel, 2, {1.3f, 0.6f, 0.1f, kEast}},
    {"Straw", kNone, 29, kChapel, 2, {-2.05f, 1.8f, 0.9f, kAllRound}},
};

// Of later chapters, where they have other lines or stand in other places.
struct LaterPartner {
    ScriptPosition chapter;
    Thing thing;
};

constexpr Goal kOsksPlace{-3.3f, 0, 0.5f, kAllRound}, kMarrelsPlace{0.04f, 1.64f, 0.5f, kAllRound};
constexpr LaterPartner kLaterPartners[] = {
    {{false, 0, 2}, {"Osk", 110, kNone, kHall, 2, kOsksPlace}},
    {{false, 0, 2}, {"Marrel", 400, kNone, kCottage, 1, kMarrelsPlace}},
    {{false, 0, 2}, {"Tavi", 300, kNone, kCottage, 1, {2.05f, -0.25f, 0.5f, kAllRound}}},
    {{true, 0, 2}, {"Osk", kNone, 110, kHall, 2, kOsksPlace}},
    {{true, 0, 2}, {"Marrel", kNone, 400, kCottage, 1, kMarrelsPlace}},
    {{false, 1, 1}, {"Osk", 110, kNone, kHall, 2, kOsksPlace}},
    {{false, 1, 1}, {"Marrel", 400, kNone, kCottage, 1, kMarrelsPlace}},
    {{true, 1, 1}, {"Osk", kNone, 110, kHall, 2, kOsksPlace}},
    {{true, 1, 1}, {"Marrel", kNone, 400, kCottage, 1, kMarrelsPlace}},
};

struct Case {
    const Thing& thing;
    ScriptPosition chapter;
};

void PrintTo(const Case& tried, std::ostream* out) {
    const auto& [paladin, quest, chapter] = tried.chapter;
    *out << tried.thing.name << (paladin ? "Paladin" : "Celte");
    if (quest != 0 || chapter != 1) {
        *out << quest << chapter;
    }
}

// Of these things, or of all.
std::vector<Case> Cases(const std::set<std::string>& names = {}) {
    std::vector<Case> cases;
    for (const Thing& thing : kThings) {
        for (const bool paladin : {false, true}) {
            const bool isThere = (paladin ? thing.paladin : thing.celte) != kNone;
            if (isThere && (names.empty() || names.contains(thing.name))) {
                cases.push_back({thing, {paladin, 0, 1}});
            }
        }
    }
    return cases;
}

std::vector<Case> LaterCases() {
    std::vector<Case> cases;
    for (const LaterPartner& partner : kLaterPartners) {
        cases.push_back({partner.thing, partner.chapter});
    }
    return cases;
}

// With a chapter of the story.
class SampleStory : public ApproachTest {
protected:
    SampleStory(ScriptPosition chapter, int32_t area, int32_t entry, const Goal& goal)
        : ApproachTest(goal), chapter(chapter), area(area), entry(entry) {}

    void SetUp() override {
        ApproachTest::SetUp();
        const std::string scripts = SampleFolder() + "/Scenario/";
        interp = std::make_unique<CInterp>(*engine, *world, scripts.c_str(), chapter);
        ASSERT_TRUE(interp->LoadScripts());
        BeginAgain();
        FindFloor(entry);
    }

    void StepGame() override {
        engine->Update();
        interp->Run();
        if (engine->CurrentLine() != kNone) {
            heard = engine->CurrentLine();
        }
    }

    // The chapter, without the scene that opens it.
    void BeginAgain() override {
        constexpr int32_t kArrival = 1, kBags = 3;
        engine->CloseChapter();
        for (int32_t bag = 0; bag < kBags; ++bag) {
            engine->DeleteInventoryNode(kWennet, bag);
            engine->AddToInventory(kWennet, bag);
        }
        ASSERT_TRUE(interp->LoadChapter());
        engine->Events().FindEvent(kArrival)->SetActive(false);
        if (CurrentArea() != area) {
            if (area == kVillage || area == kShore) {
                Objects().RequestExitToLand(area, entry);
            } else {
                Objects().RequestExitToZI(area, entry, false);
            }
        }
        Run(0.2);
        // The last remark may still be turning her to its thing.
        RunUntil([this] { return engine->IsPersoTurnDone(kWennet) && Objects().TestEntityState(kWennet); }, 3);
    }

    std::unique_ptr<CInterp> interp;
    int32_t heard = kNone;

private:
    const ScriptPosition chapter;
    const int32_t area, entry;
};

class SampleAnswers : public SampleStory, public testing::WithParamInterface<Case> {
protected:
    SampleAnswers()
        : SampleStory(GetParam().chapter, GetParam().thing.area, GetParam().thing.entry, GetParam().thing.place) {}

    bool Succeeds() override {
        WalkUp();
        engine->StopLine();
        Frame();
        return IsAnswered();
    }

    bool IsAnswered() {
        const int32_t line = GetParam().chapter.paladin ? thing.paladin : thing.celte;
        heard = kNone;
        engine->input.actionKey = true;
        Frame();
        if (RunUntil([&] { return heard == line; }, 6)) {
            return true;
        }
        ++otherLines[heard];
        for (int lines = 0; lines < 20 && Objects().IsEntityLocked(kPlayerEntity); ++lines) {
            engine->input.returnKey = true;  // out of a talk with somebody else
            Run(0.3);
        }
        return false;
    }

    const Thing& thing = GetParam().thing;
    std::map<int32_t, int> otherLines;
};

TEST_P(SampleAnswers, AreHeardByWhoeverWalksUpAndPressesSpace) {
    Approach();
    EXPECT_FALSE(HasFailure()) << "Heard instead: " << testing::PrintToString(otherLines);
}

INSTANTIATE_TEST_SUITE_P(All, SampleAnswers, testing::ValuesIn(Cases()), testing::PrintToStringParamName());

// She need not wait until she stands: she presses Space as she lets go of the arrow.
class HastyAnswers : public SampleAnswers {
    bool Succeeds() override {
        WalkTo();
        engine->StopLine();
        return IsAnswered();
    }
};

TEST_P(HastyAnswers, AreHeardByWhoeverPressesSpaceBeforeSheStands) {
    Approach();
    EXPECT_FALSE(HasFailure()) << "Heard instead: " << testing::PrintToString(otherLines);
}

INSTANTIATE_TEST_SUITE_P(People, HastyAnswers,
                         testing::ValuesIn(Cases({"Ebbrit", "TaviAshore", "Osk", "Marrel", "Corm", "Bell", "Rope",
                                                  "Key"})),
                         testing::PrintToStringParamName());

INSTANTIATE_TEST_SUITE_P(Later, HastyAnswers, testing::ValuesIn(LaterCases()), testing::PrintToStringParamName());

class SampleCorm : public SampleStory {
protected:
    SampleCorm() : SampleStory({true, 0, 1}, kChapel, 1, kPlace) {}

    // He has not moved.
    bool Succeeds() override {
        WalkUp();
        return std::hypot(PlaceOf(kCorm).x - kPlace.x, PlaceOf(kCorm).z - kPlace.z) < 0.05f;
    }

    static constexpr Goal kPlace{2.4f, 1.85f, 0.5f, kAllRound};
};

// Else she would end up behind his back.
TEST_F(SampleCorm, IsNotPushedAboutByWhoeverRunsIntoHim) {
    Approach();
}

// Neither altar nor pews turn her away.
TEST_F(SampleCorm, IsReachedByWhoeverPressesSpaceOnTheRun) {
    constexpr CVector3 kFromTheFont{-1.5f, 0, 1};
    world->run = true;
    for (const double seconds : {0.2, 0.4, 0.6}) {
        BeginAgain();
        Stand(kFromTheFont, (CVector3(kPlace.x, 0, kPlace.z) - kFromTheFont).Normalized());
        heard = kNone;
        Hold(Key::up);
        Run(seconds);
        engine->input.actionKey = true;
        Frame();
        WalkTo();
        EXPECT_EQ(heard, kNone) << "after " << seconds;
        EXPECT_LT(Ahead(), 1) << "after " << seconds;
    }
}

constexpr CVector3 kEbbritsPlace{-1.6f, 0, -21.65f};

// On her first way up the lane, on either side.
class SampleHilltop : public SampleStory, public testing::WithParamInterface<bool> {
protected:
    SampleHilltop() : SampleStory({GetParam(), 0, 1}, kVillage, kUpTheLane, {}) {}

    bool Succeeds() override { return heard == kRemark; }

    // In degrees, from the middle of the picture.
    float Aside(const CVector3& place) const {
        const CVector3 eye = world->Tracker()->CurrentCamera()->view.Frame.World().position;
        const auto heading = [&](const CVector3& seen) { return std::atan2(seen.x - eye.x, seen.z - eye.z) / kDegree; };
        return std::abs(std::remainder(heading(place) - heading(PlaceOf(kWennet)), 360.0f));
    }

    static constexpr int32_t kUpTheLane = 51, kRemark = 10;
    static constexpr CVector3 kChapelsDoor{8.5f, 0, -17.5f};
};

// Else she runs past it.
TEST_P(SampleHilltop, ShowsWhatSheSpeaksOf) {
    constexpr float kInSight = 35;
    Objects().RequestExitToLand(kVillage, kUpTheLane);
    Run(0.2);
    world->run = true;
    ASSERT_TRUE(WalkUntil([this] { return Succeeds(); }, 5));
    EXPECT_LT(Aside(GetParam() ? kChapelsDoor : kEbbritsPlace), kInSight);
}

TEST_P(SampleHilltop, KeepsEbbritInSightOfWhoeverRunsStraightToHer) {
    constexpr float kInSight = 35, kWithinReach = 2;
    world->run = true;
    std::erase_if(floor, [](const CVector3& foot) {
        return foot.x < 2.6f || foot.x > 4.2f || foot.z > -14.5f || foot.z < -15.5f;
    });
    ASSERT_FALSE(floor.empty());
    for (size_t i = 0; i < floor.size(); i += 4) {
        Stand(floor[i], kEbbritsPlace - floor[i]);
        float farthest = 0;
        EXPECT_TRUE(WalkUntil(
            [&] {
                farthest = std::max(farthest, Aside(kEbbritsPlace));
                const CVector3 way = kEbbritsPlace - PlaceOf(kWennet);
                return std::hypot(way.x, way.z) < kWithinReach;
            },
            5));
        EXPECT_LT(farthest, kInSight) << "from " << floor[i].x << ", " << floor[i].z;
    }
}

INSTANTIATE_TEST_SUITE_P(Sides, SampleHilltop, testing::Bool(),
                         [](const auto& side) { return side.param ? "Paladin" : "Celte"; });

// The second quest on the way of the stone.
class SampleStone : public SampleStory {
protected:
    SampleStone() : SampleStory({false, 1, 1}, kVillage, 52, {}) {}

    bool Succeeds() override { return engine->InventoryHasObject(kWennet, kWool); }

    static constexpr CVector3 kMouth{-4.2f, 0, -16.16f};
    static constexpr InventoryItem kWool{711, 0}, kCrook{712, 0};
};

TEST_F(SampleStone, ACrookThatIsTriedAnywhereBeforeItHooksTheWoolAtItsMouth) {
    const auto distance = [](const CVector3& a, const CVector3& b) { return std::hypot(a.x - b.x, a.z - b.z); };
    // Behind the stone is no mouth, and about Ebbrit she is shown the crook.
    std::erase_if(floor, [&](const CVector3& foot) {
        return foot.x > 0.4f || foot.z < -20.4f || foot.z > -15.4f || distance(foot, kEbbritsPlace) < 2.1f;
    });
    for (int i = 0; i < 20; ++i) {
        BeginAgain();
        engine->PutInPlayerInventory(kCrook, /*quiet=*/true);
        Run(0.1);
        const CVector3 foot = floor[random() % floor.size()];
        const float angle = static_cast<float>(random() % 360) * kDegree;
        Stand(foot, {std::sin(angle), 0, std::cos(angle)});
        engine->input.selection = kCrook;
        EXPECT_TRUE(RunUntil([this] { return Succeeds(); }, 15)) << "from " << foot.x << ", " << foot.z;
        EXPECT_LT(distance(PlaceOf(kWennet), kMouth), 0.7f) << "from " << foot.x << ", " << foot.z;
        EXPECT_LT(std::abs(ToTheLeft(kMouth)), 5) << "from " << foot.x << ", " << foot.z;
    }
}

TEST_F(SampleStone, FromItsSidesWennetWalksRoundToTheMouthAtOnce) {
    for (const CVector3& foot : {CVector3(-5.3f, 0, -15.9f), {-3.1f, 0, -15.9f}}) {
        BeginAgain();
        engine->PutInPlayerInventory(kCrook, /*quiet=*/true);
        Run(0.1);
        Stand(foot, {0, 0, 1});
        engine->input.selection = kCrook;
        EXPECT_TRUE(RunUntil([this] { return Succeeds(); }, 10)) << "from " << foot.x;
    }
}

// The second quest on the way of the bell, at its rope.
class SampleBell : public SampleStory {
protected:
    SampleBell() : SampleStory({true, 1, 1}, kChapel, 2, {}) {}

    bool Succeeds() override {
        Objects().PutEntityOnBox(kWennet, kAtRope, true);
        engine->input.actionKey = true;
        return RunUntil([this] { return StateOf(kBell) == "ring"; }, 2);
    }

    static constexpr int32_t kAtRope = 13, kBell = 100039;
    static constexpr InventoryItem kClapper{719, 0};
};

TEST_F(SampleBell, SwingsWhenItIsRungAndTheClapperOnlyOnceItHangs) {
    engine->PutInPlayerInventory(kClapper, /*quiet=*/true);
    EXPECT_TRUE(Succeeds());
    Run(5);
    engine->input.selection = kClapper;
    ASSERT_TRUE(RunUntil([this] { return Objects().IsEntityActive(kClapper.object); }, 5));
    Run(0.5);
    EXPECT_EQ(StateOf(kClapper.object), "pause");
    ASSERT_TRUE(RunUntil([this] { return !Objects().IsEntityLocked(kPlayerEntity); }, 8));
    EXPECT_TRUE(Succeeds());
    EXPECT_EQ(StateOf(kClapper.object), "ring");
}

}  // namespace
