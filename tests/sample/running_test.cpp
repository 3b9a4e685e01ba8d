// Wennet runs at random through every place of the sample adventure, on fast machines and slow ones.
// For a longer run by hand:
//     BOUTS=20000 sample_test --gtest_filter='*SampleRunning*'
#include <numbers>
#include <random>
#include <set>

#include "decor/dec_man.h"
#include "decor/decor_script.h"
#include "entities/entite.h"
#include "support/footing.h"
#include "support/sample_folder.h"
#include "support/sample_world.h"
#include "support/test_world.h"

namespace {

using namespace sample;

enum Other : int32_t { kDouble = 109, kBead = 427, kPebble, kRug, kScarecrow = 436, kGoose };
enum Thing : int32_t { kLantern = 540, kMask = 600, kTuft = 710, kReeds = 716, kKey, kClapper = 719 };

struct Scene {
    const char* name;
    int32_t quest;
    int32_t area;
    std::vector<std::pair<int32_t, int32_t>> cast;  // who stands on which box, on either side of the story
};

const Scene kOpening = {"Opening", 20, 0, {{kOsk, 16}, {kPebble, 3}, {kBead, 4}, {kRug, 5}}};

const Scene kScenes[] = {
    {"Village", 0, kVillage, {{kGoose, 12}, {kEbbrit, 60}, {kScarecrow, 63}, {kTuft, 81}, {kKey, 82}, {kNib, 1002}}},
    {"VillageLater", 1, kVillage, {{kGoose, 13}, {kScarecrow, 63}}},
    {"Shore", 0, kShore, {{kTavi, 10}, {kReeds, 31}, {kNib, 1002}}},
    {"ShoreCelte", 1, kShore, {{kTavi, 18}, {kReeds, 31}}},
    {"Hall", 0, kHall, {{kOsk, 16}}},
    {"Chapel", 0, kChapel, {{kCorm, 10}, {kClapper, 32}}},
    {"Cottage", 0, kCottage, {{kMarrel, 10}, {kTavi, 13}}},
    {"Thoughts", 0, 112, {{kMask, 1}, {kLantern, 2}, {kDouble, 3}}},
    kOpening,
};

void PrintTo(const Scene& scene, std::ostream* out) {
    *out << scene.name;
}

// Frames a second, and the share of them that take as long as the world lets a frame be.
constexpr struct Pace {
    int rate;
    float stutters = 0;
} kPaces[] = {{10}, {15}, {20}, {24}, {30}, {60}, {60, 0.2f}, {30, 0.4f}};

class SampleRunning : public WorldTest, public testing::WithParamInterface<Scene> {
protected:
    void SetUp() override {
        ASSERT_TRUE(script.Parse());
        WorldSetup setup = SampleWorldSetup(SampleFolder());
        setup.keepsPanoramas = true;
        world = std::make_unique<CEng>(setup);
        ASSERT_TRUE(world->Init3D() && world->GotoArea(scene.quest, false) && world->GotoAreaEntry(scene.area));
        ASSERT_TRUE(Objects().PlaceCharacter(kWennet, 1, scene.area) && world->SetPlayer(kWennet));
        world->run = true;
        for (const auto& [id, box] : scene.cast) {
            ASSERT_TRUE(Objects().PlaceCharacter(id, box, scene.area));
        }
        // She stays in the area, and so meets what lies behind its exits too.
        ForEach("TOZI", [this](int32_t id) { Decor().EnableTriggerA(id, false); });
        ForEach("BACK", [this](int32_t id) { Decor().EnableTriggerC(id, false); });
        ForEach("COLLI", [this](int32_t id) { Decor().EnableCollisionObject(id, true); });
    }

    // The ids of the area's lines with that keyword.
    void ForEach(const char* keyword, const std::function<void(int32_t)>& take) const {
        const auto kind = Decor().IsInInterior() ? DecorSectionKind::kInterior : DecorSectionKind::kLandscape;
        for (const CDecorEntry& module : script.FindSection(kind, scene.area)->modules) {
            for (const CValues& line : module.Lines(keyword)) {
                take(line.Int(0));
            }
        }
    }

    // Nobody is left who might plug a gap.
    void ClearAllWays() {
        for (const auto& [id, box] : scene.cast) {
            Objects().SetEntityActive(id, false);
        }
        Decor().DisableAllCollisionObjects();
        ForEach("DOOR", [this](int32_t id) { Objects().OpenCloseDoor(id, true, true); });
    }

    // With all that stands on it now, but herself.
    void SurveyOpenFloor() {
        Objects().SetEntityColEnt(kWennet, false);
        Run(0.1);
        Objects().SetEntityColEnt(kWennet, true);
        starts.clear();
        openFloor.clear();
        ForEach("IN", [this](int32_t id) {
            const CDecorBox& entry = *Decor().FindEntryBox(id);
            const CVector3 foot = entry.GetFrame().World().position;
            if (!openFloor.contains(CellOf(foot))) {
                for (const CVector3& place : Roam(Decor(), entry.module, {foot})) {
                    starts.push_back({entry.module, place});
                    openFloor.insert(CellOf(place));
                }
            }
        });
    }

    void RunBouts(int count) {
        SurveyOpenFloor();
        for (int bout = 0; bout < count; ++bout) {
            const Pace& pace = kPaces[bout % std::size(kPaces)];
            const auto& [module, foot] = starts[random() % starts.size()];
            const CQuaternion heading({0, 1, 0}, Chance() * 2 * std::numbers::pi_v<float>);
            Objects().SetEntityMatrix(kWennet, CFrame(g_RootFrame, foot, heading, 1));
            Objects().SetEntityModule(kWennet, module);
            const bool stayed = RunAbout(pace);
            const CVector3 end = PlaceOf(kWennet);
            EXPECT_TRUE(stayed && FindsWayOut()) << (stayed ? "stuck at " : "off the floor at ") << end.x << ", "
                                                 << end.z << " in bout " << bout << ", at " << pace.rate << " a second";
        }
    }

    // Mostly ahead, since walls lead her into every corner. False as soon as she is off the floor.
    bool RunAbout(const Pace& pace) {
        for (double time = 0, whimEnds = 0; time < 4; time += frameSeconds) {
            if (time >= whimEnds) {
                const bool turns = Chance() < 0.5f;
                Steer(Chance() < 0.9f ? Key::up : Key::down, turns);
                whimEnds = time + Chance() * (turns ? 0.4f : 1.5f);
            }
            frameSeconds = Chance() < pace.stutters ? CFrameClock::kLongestFrame : 1.0 / pace.rate;
            Frame();
            if (!IsOnTheFloor(Decor(), *Objects().Player())) {
                return false;
            }
        }
        return true;
    }

    // At full speed: short steps do not squeeze through every gap that long ones have passed.
    bool FindsWayOut() {
        frameSeconds = 1.0 / 60;
        for (int attempt = 0; attempt < 200; ++attempt) {
            Steer(Key::up, attempt % 2 == 0);
            if (RunUntil([this] { return openFloor.contains(CellOf(PlaceOf(kWennet))); }, Chance())) {
                return true;
            }
        }
        return false;
    }

    void Steer(uint32_t ahead, bool turns) {
        const uint32_t side = Chance() < 0.5f ? Key::left : Key::right;
        for (const uint32_t key : {Key::up, Key::down, Key::left, Key::right}) {
            Hold(key, key == ahead || (turns && key == side));
        }
    }

    float Chance() { return static_cast<float>(random() % 4096) / 4096; }

    const Scene& scene = GetParam();
    CDecorScript script{SampleFolder() + FormatText("/Decor/Q%03d.sdc", scene.quest)};
    std::mt19937 random;
    std::vector<std::pair<int32_t, CVector3>> starts;  // each with its module
    std::set<FloorCell> openFloor;
};

TEST_P(SampleRunning, NeverLeavesTheFloorNorEndsWhereNoKeyLeadsOut) {
    const int bouts = getenv("BOUTS") ? atoi(getenv("BOUTS")) : 48;
    RunBouts(bouts);
    ClearAllWays();
    RunBouts(bouts);
}

INSTANTIATE_TEST_SUITE_P(All, SampleRunning, testing::ValuesIn(kScenes), testing::PrintToStringParamName());

class SampleOpening : public SampleRunning {};

// Osk's portrait shows within 2 m, but she answers only who faces her within 1.3 m.
TEST_P(SampleOpening, WhoRunsFromTheTableStopsFacingOskOrAwayFromHer) {
    const CVector3 osk = PlaceOf(kOsk);
    const int32_t module = CurrentModule();
    for (const float x : {-0.9f, -0.5f, 0.5f}) {
        for (const float degrees : {-20, -10, 0, 10, 20}) {  // off due west
            const float angle = (90 + degrees) * std::numbers::pi_v<float> / 180;
            Objects().SetEntityMatrix(kWennet, CFrame(g_RootFrame, {x, osk.y, -0.95f}, {{0, 1, 0}, angle}, 1));
            Objects().SetEntityModule(kWennet, module);
            Hold(Key::up);
            Run(4);
            Hold(Key::up, false);
            Run(0.5);
            const CVector3 way = osk - PlaceOf(kWennet);
            const float distance = std::hypot(way.x, way.z);
            const float cosine = Dot(way, FacingOf(kWennet)) / distance;
            EXPECT_TRUE(distance > 2 || (distance < 1.3f && cosine > 0.77f))
                << "from " << x << " at " << degrees << " degrees: " << distance << " m away, cosine " << cosine;
        }
    }
}

INSTANTIATE_TEST_SUITE_P(All, SampleOpening, testing::Values(kOpening), testing::PrintToStringParamName());

}  // namespace
