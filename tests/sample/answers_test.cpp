// Whoever walks or runs up to a thing or to somebody, a little aslant and up to half a metre beside it, and then
// presses Space, hears what belongs to it, and not that nothing is within reach. For a longer run by hand:
//     APPROACHES=200 sample_test --gtest_filter='*SampleAnswers*'
#include <cmath>
#include <map>
#include <numbers>
#include <random>

#include "adventure/aengine.h"
#include "adventure/events/event_server.h"
#include "decor/dec_man.h"
#include "script/interp.h"
#include "support/footing.h"
#include "support/sample_folder.h"
#include "support/sample_world.h"
#include "support/test_world.h"

namespace {

using namespace sample;

constexpr float kDegree = std::numbers::pi_v<float> / 180;
constexpr float kNorth = 0, kEast = 90, kSouth = 180, kWest = 270, kAllRound = -1;

struct Thing {
    const char* name;
    int32_t celte, paladin;  // the line in the first chapter of either side, or kNone
    int32_t area, entry;
    float x, z;  // the middle of its front, or with kAllRound its own
    float width;
    float heading;  // of who comes to it, clockwise from north
};

constexpr Thing kThings[] = {
    {"Well", 22, 21, kVillage, 2, -0.7f, 1, 1.56f, kAllRound},
    {"Goose", 21, 20, kVillage, 2, -3.6f, -2.4f, 0.5f, kAllRound},
    {"Gate", 32, 22, kVillage, 2, 2.8f, 5, 2.2f, kNorth},
    {"GateLamp", 32, 22, kVillage, 2, 1.45f, 5.1f, 0.3f, kNorth},
    {"Signpost", 32, 22, kVillage, 2, 4.3f, 5, 0.3f, kNorth},
    {"Bench", 15, 62, kVillage, 2, -6.2f, -1.5f, 0.8f, kAllRound},
    {"BarrelsOutside", 15, 62, kVillage, 2, -6.6f, 3.6f, 0.8f, kAllRound},
    {"Woodshed", 40, 35, kVillage, 2, -3.6f, 5, 2.2f, kNorth},
    {"WoodshedCrate", 40, 35, kVillage, 2, -1.7f, 4.3f, 0.6f, kNorth},
    {"LaneLamp", 6, 6, kVillage, 2, 5, -4.3f, 0.3f, kAllRound},
    {"Lane", 6, 6, kVillage, 2, 3.6f, -4.9f, 2.2f, kSouth},
    {"Stone", 11, 18, kVillage, 52, -4.2f, -15.8f, 1, kAllRound},
    {"StonesMouth", 11, 18, kVillage, 52, -4.2f, -16.15f, 1.4f, kNorth},
    {"Thorn", 12, 71, kVillage, 52, -6.7f, -19.2f, 0.5f, kWest},
    {"Sheep", 41, 36, kVillage, 52, -7, -16.8f, 2, kWest},
    {"ChapelDoor", 23, 11, kVillage, 52, 9.4f, -17.5f, 1.1f, kEast},
    {"Key", kNone, 12, kVillage, 52, 7.9f, -15.5f, 0.2f, kAllRound},
    {"Scarecrow", 24, 25, kVillage, 52, 6.45f, -20.6f, 0.5f, kAllRound},
    {"Cabbages", 24, 25, kVillage, 52, 7.3f, -18.7f, 2, kSouth},
    {"Ebbrit", 200, kNone, kVillage, 52, -1.6f, -21.65f, 0.5f, kAllRound},
    {"ShoreGate", 27, 26, kShore, 1, 3.6f, 35.5f, 2.2f, kSouth},
    {"ShoreGateLamp", 27, 26, kShore, 1, 5, 35.5f, 0.3f, kSouth},
    {"ShoreSignpost", 27, 26, kShore, 1, 2.1f, 35.5f, 0.3f, kSouth},
    {"Jetty", 28, 33, kShore, 1, -0.8f, 45, 1.2f, kNorth},
    {"JettyLamp", 28, 33, kShore, 1, -1.7f, 44.3f, 0.3f, kAllRound},
    {"JettyCrate", 28, 33, kShore, 1, -2.1f, 41, 0.5f, kNorth},
    {"Loch", 28, 33, kShore, 1, 2, 41.2f, 2, kNorth},
    {"Boat", 42, 37, kShore, 1, -4.3f, 36.4f, 2.5f, kSouth},
    {"Net", 45, 48, kShore, 1, -4.3f, 41.2f, 1.6f, kNorth},
    {"ShoreBarrel", 46, 49, kShore, 1, -6.1f, 40.5f, 0.7f, kAllRound},
    {"Heron", 29, 27, kShore, 1, 5.6f, 41.2f, 1.4f, kNorth},
    {"TaviAshore", 300, 300, kShore, 1, -1.92f, 37.35f, 0.5f, kAllRound},
    {"SpinningWheel", 43, 38, kCottage, 1, -1.7f, 1.95f, 0.8f, kNorth},
    {"Chest", 44, 39, kCottage, 1, 2.55f, -1.25f, 0.9f, kSouth},
    {"CottageTable", 48, 67, kCottage, 1, 0.5f, -1.25f, 1.9f, kSouth},
    {"Bed", 81, 81, kCottage, 1, -2.15f, -1.25f, 2, kSouth},
    {"CottageHearth", 49, 68, kCottage, 1, -2.25f, 0.5f, 1.6f, kWest},
    {"Cradle", 30, 34, kCottage, 1, 1.95f, 1.95f, 0.9f, kNorth},
    {"Marrel", 400, 400, kCottage, 1, 0.04f, 1.64f, 0.5f, kAllRound},
    {"Corm", kNone, 200, kChapel, 1, 1.5f, 1.95f, 0.5f, kAllRound},
    {"Altar", kNone, 70, kChapel, 1, 0.15f, 3.65f, 1.7f, kNorth},
    {"Font", kNone, 70, kChapel, 1, -2.5f, 3.7f, 0.84f, kAllRound},
    {"Pews", kNone, 69, kChapel, 1, 1, -0.6f, 3, kEast},
    {"BackPew", kNone, 31, kChapel, 1, -0.6f, -3.4f, 3, kSouth},
    {"Ladder", kNone, 14, kChapel, 1, -2.6f, 0.7f, 0.6f, kWest},
    {"Bell", kNone, 16, kChapel, 2, 0, 1.1f, 1.1f, kNorth},
    {"Rope", kNone, 15, kChapel, 2, 1.3f, 0.6f, 0.1f, kEast},
    {"Straw", kNone, 29, kChapel, 2, -2.05f, 1.8f, 0.9f, kAllRound},
};

struct Case {
    const Thing& thing;
    bool paladin;
};

void PrintTo(const Case& tried, std::ostream* out) {
    *out << tried.thing.name << (tried.paladin ? "Paladin" : "Celte");
}

std::vector<Case> AllCases() {
    std::vector<Case> cases;
    for (const Thing& thing : kThings) {
        for (const bool paladin : {false, true}) {
            if ((paladin ? thing.paladin : thing.celte) != kNone) {
                cases.push_back({thing, paladin});
            }
        }
    }
    return cases;
}

class SampleAnswers : public WorldTest, public testing::WithParamInterface<Case> {
protected:
    void SetUp() override {
        const std::string folder = SampleFolder();
        WorldSetup setup = SampleWorldSetup(folder);
        setup.keepsPanoramas = true;
        world = std::make_unique<CEng>(setup);
        ASSERT_TRUE(world->Init3D());
        const CStr scripts = (folder + "/Scenario/").c_str();
        engine = std::make_unique<CAEngine>(
            *world, AdventureSetup{.scenarioFolder = scripts,
                                   .catalogFolder = (folder + "/Locale/english/Catalogs/").c_str(),
                                   .voicesFolder = {},
                                   .soundFolders = {}});
        interp = std::make_unique<CInterp>(*engine, *world, scripts.text, ScriptPosition{GetParam().paladin, 0, 1});
        ASSERT_TRUE(interp->LoadScripts());
        BeginAgain();
        const CDecorBox& entry = *Decor().FindEntryBox(thing.entry);
        module = entry.module;
        Objects().SetEntityColEnt(kWennet, false);  // or she would stand in the way
        Frame();
        floor = Roam(Decor(), module, {entry.GetFrame().World().position});
        Objects().SetEntityColEnt(kWennet, true);
    }

    void TearDown() override {
        interp.reset();
        engine.reset();
    }

    void StepGame() override {
        engine->Update();
        interp->Run();
        if (engine->CurrentLine() != kNone) {
            heard = engine->CurrentLine();
        }
    }

    // The chapter, without the scene that opens it.
    void BeginAgain() {
        constexpr int32_t kArrival = 1, kBags = 3;
        engine->CloseChapter();
        for (int32_t bag = 0; bag < kBags; ++bag) {
            engine->DeleteInventoryNode(kWennet, bag);
            engine->AddToInventory(kWennet, bag);
        }
        ASSERT_TRUE(interp->LoadChapter());
        engine->Events().FindEvent(kArrival)->SetActive(false);
        if (CurrentArea() != thing.area) {
            if (thing.area == kVillage || thing.area == kShore) {
                Objects().RequestExitToLand(thing.area, thing.entry);
            } else {
                Objects().RequestExitToZI(thing.area, thing.entry, false);
            }
        }
        Run(0.2);
        // The last remark may still be turning her to its thing.
        RunUntil([this] { return engine->IsPersoTurnDone(kWennet) && Objects().TestEntityState(kWennet); }, 3);
    }

    struct Front {
        CVector3 middle, inwards;

        float Ahead(const CVector3& foot) const { return Dot(middle - foot, inwards); }
    };

    Front FrontSeenFrom(const CVector3& foot) const {
        const CVector3 middle(thing.x, 0, thing.z);
        if (thing.heading != kAllRound) {
            return {middle, {std::sin(thing.heading * kDegree), 0, std::cos(thing.heading * kDegree)}};
        }
        const CVector3 inwards = CVector3(middle.x - foot.x, 0, middle.z - foot.z).Normalized();
        return {middle - inwards * (thing.width / 2), inwards};
    }

    // Off the floor that she can come from, and the way towards a point along the thing's front.
    struct Approach {
        CVector3 foot, way;
    };

    Approach RoughApproach() {
        for (;;) {
            const CVector3 foot = floor[random() % floor.size()];
            const Front front = FrontSeenFrom(foot);
            const CVector3 aside(front.inwards.z, 0, -front.inwards.x);
            const CVector3 target = front.middle + aside * ((2 * Chance() - 1) * std::max(thing.width / 2, 0.5f));
            const CVector3 way = CVector3(target.x - foot.x, 0, target.z - foot.z).Normalized();
            const float ahead = front.Ahead(foot);
            const bool isSteep = std::abs(Dot(target - foot, aside)) > ahead;
            if (ahead > 0.8f && ahead < 2.6f && !isSteep && IsClear(foot, way, front)) {
                return {foot, way};
            }
        }
    }

    // Of exits, and of everything but what stands right beside the thing.
    bool IsClear(CVector3 foot, const CVector3& way, const Front& front) const {
        while (front.Ahead(foot) > 0) {
            if (IsInExit(Decor(), module, foot)) {
                return false;
            }
            const std::optional<CVector3> next = TryStep(Decor(), module, foot, way * 0.2f);
            if (!next) {
                return front.Ahead(foot) < 1;
            }
            foot = *next;
        }
        return true;
    }

    void PutHer(const Approach& at) {
        Objects().PlayEntityAnim(kWennet, "pause");
        const float heading = std::atan2(-at.way.x, -at.way.z);
        Objects().SetEntityMatrix(kWennet, CFrame(g_RootFrame, at.foot, {{0, 1, 0}, heading}, 1));
        Objects().SetEntityModule(kWennet, module);
        Frame();
    }

    // Until she touches something or is before the thing, and then until she stands.
    void WalkUp() {
        Hold(Key::up);
        Run(0.3);
        RunUntil(
            [this] {
                const CVector3 last = PlaceOf(kWennet);
                Run(0.15);
                const CVector3 foot = PlaceOf(kWennet), step = foot - last, ahead = FacingOf(kWennet);
                const float forth = Dot(step, ahead), aside = std::abs(step.x * ahead.z - step.z * ahead.x);
                return forth < 0.04f || aside > forth / 2 || FrontSeenFrom(foot).Ahead(foot) < 0.5f;
            },
            2);
        Hold(Key::up, false);
        Run(0.2);
        RunUntil([this] { return Objects().TestEntityState(kWennet); }, 1);
    }

    bool GetsItsLine() {
        engine->StopLine();
        Frame();
        heard = kNone;
        engine->input.actionKey = true;
        Frame();
        RunUntil([this] { return heard != kNone; }, 6);
        return heard == (GetParam().paladin ? thing.paladin : thing.celte);
    }

    // Out of a talk with somebody else, a few steps back, and straight at it.
    bool GetsItsLineAtTheSecondTry() {
        for (int lines = 0; lines < 20 && Objects().IsEntityLocked(kPlayerEntity); ++lines) {
            engine->input.returnKey = true;
            Run(0.3);
        }
        Hold(Key::down);
        Run(0.6);
        Hold(Key::down, false);
        Run(0.5);
        const CVector3 foot = PlaceOf(kWennet);
        PutHer({foot, CVector3(thing.x - foot.x, 0, thing.z - foot.z).Normalized()});
        WalkUp();
        return GetsItsLine();
    }

    float Chance() { return static_cast<float>(random() % 4096) / 4096; }

    const Thing& thing = GetParam().thing;
    std::unique_ptr<CAEngine> engine;
    std::unique_ptr<CInterp> interp;
    int32_t module = 0;
    int32_t heard = kNone;
    std::vector<CVector3> floor;
    std::mt19937 random;
};

TEST_P(SampleAnswers, AreHeardByWhoeverWalksUpAndPressesSpace) {
    const int count = getenv("APPROACHES") ? atoi(getenv("APPROACHES")) : 20;
    int atOnce = 0;
    std::map<int32_t, int> otherLines;
    for (int i = 0; i < count; ++i) {
        BeginAgain();
        world->run = i % 2 == 0;
        frameSeconds = 1.0 / (15 << i % 3);
        const Approach approach = RoughApproach();
        PutHer(approach);
        WalkUp();
        if (GetsItsLine()) {
            ++atOnce;
            continue;
        }
        ++otherLines[heard];
        EXPECT_TRUE(GetsItsLineAtTheSecondTry()) << "from " << approach.foot.x << ", " << approach.foot.z
                                                 << " by way of " << approach.way.x << ", " << approach.way.z;
    }
    EXPECT_GE(atOnce * 100, count * 95) << atOnce << " of " << count << "; else " << testing::PrintToString(otherLines);
    RecordProperty("AnsweredAtOnce", atOnce);
}

INSTANTIATE_TEST_SUITE_P(All, SampleAnswers, testing::ValuesIn(AllCases()), testing::PrintToStringParamName());

}  // namespace
