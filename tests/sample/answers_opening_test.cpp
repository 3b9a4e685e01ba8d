// In the hall, whoever walks or runs up to a thing or to Osk, within 45 degrees of straight and up to half a metre
// beside it, has Space answered by just that. For a longer run by hand:
//     APPROACHES=200 sample_test --gtest_filter='*HallAnswers*'
#include <cmath>
#include <numbers>
#include <random>

#include "adventure/aengine.h"
#include "adventure/events/event_server.h"
#include "decor/dec_man.h"
#include "game/quest/scenes/opening.h"
#include "script/interp.h"
#include "support/footing.h"
#include "support/sample_folder.h"
#include "support/sample_world.h"
#include "support/test_world.h"

namespace {

using namespace sample;

constexpr float kDegree = std::numbers::pi_v<float> / 180;
constexpr float kAnyWay = -1;

struct Goal {
    const char* name;
    float x, z;
    float heading;  // of who walks straight at it, clockwise from north
    float reach;    // how far from it she then comes to stand
    int32_t event;  // that answers
};

struct Scene {
    const char* name;
    int32_t area;
    std::vector<Goal> goals;
};

void PrintTo(const Scene& scene, std::ostream* out) {
    *out << scene.name;
}

const Scene kScenes[] = {{"Opening",
                          0,
                          {{"pebble", -0.55f, -1.95f, 180, 0.9f, opening::kWays[1].token.pickEvent},
                           {"bead", 1.55f, -1.95f, 180, 0.9f, opening::kWays[0].token.pickEvent},
                           {"left window", -2.2f, 4, 0, 0.3f, opening::kWays[1].window.firstLook},
                           {"right window", 2.2f, 4, 0, 0.3f, opening::kWays[0].window.firstLook},
                           {"rug", 0, 2.9f, 0, 1, opening::kLookAtDummy},
                           {"Osk", -3.3f, 0, kAnyWay, 1, opening::kDialogue}}},
                         {"FirstChapter",  // the events of GH_C.snr
                          kHall,
                          {{"armchair", -3.9f, 2.65f, 310, 0.9f, 43},
                           {"left window", -2.2f, 4, 0, 0.3f, 55},
                           {"right window", 2.2f, 4, 0, 0.3f, 55},
                           {"left table", -0.55f, -1.95f, 180, 0.9f, 56},
                           {"right table", 1.55f, -1.95f, 180, 0.9f, 56},
                           {"slate", -2.7f, -2.3f, 180, 0.7f, 68},
                           {"stores by the hearth", -4.2f, -2.3f, 180, 0.7f, 56},
                           {"stores by the door", 3.6f, -2.3f, 180, 0.7f, 56},
                           {"pillar", 3.5f, 2, 45, 0.7f, 64},
                           {"Osk", -3.3f, 0, kAnyWay, 1, kOsk}}}};

class HallAnswers : public WorldTest, public testing::WithParamInterface<Scene> {
protected:
    void SetUp() override {
        const auto folder = [](const char* name) { return CStr((SampleFolder() + '/' + name + '/').c_str()); };
        world = std::make_unique<CEng>(SampleWorldSetup(SampleFolder()));
        AdventureSetup setup;
        setup.scenarioFolder = folder("Scenario");
        setup.catalogFolder = folder("Locale/english/Catalogs");
        engine = std::make_unique<CAEngine>(*world, setup);
        engine->SetEventContext({});
        ASSERT_TRUE(world->Init3D());
        scene.area == kHall ? BeginChapter(setup.scenarioFolder.text) : BeginOpening();
        ASSERT_EQ(CurrentArea(), scene.area);
        module = CurrentModule();
        Objects().SetEntityColEnt(kWennet, false);  // or she would stand in the way
        Frame();
        floor = Roam(Decor(), module, {{0, PlaceOf(kWennet).y, 0.5f}});
        Objects().SetEntityColEnt(kWennet, true);
    }

    // After the first talk, when pebble and bead can be taken.
    void BeginOpening() {
        opening = std::make_unique<COpening>(*engine);
        ASSERT_TRUE(opening->SetUpOpeningScene());
        Run(0.3);
        opening->StepOpeningScene(/*clicked=*/true);
        Run(1);
        for (const opening::Way& way : opening::kWays) {
            engine->Events().FindEvent(way.token.lookEvent)->SetActive(false);
            engine->Events().FindEvent(way.token.pickEvent)->SetActive(true);
        }
    }

    void BeginChapter(const char* scripts) {
        interp = std::make_unique<CInterp>(*engine, *world, scripts, ScriptPosition{.chapter = 1});
        ASSERT_TRUE(interp->LoadScripts());
        Run(1);
        ASSERT_TRUE(RunUntil([this] { return !Objects().IsEntityLocked(kWennet); }));
        Objects().RequestExitToZI(kHall, 2, false);
        Run(1);
    }

    void StepGame() override {
        lastStep = engine->Update();
        engine->notifications = {};
        opening ? opening->StepOpeningScene(false) : static_cast<void>(interp->Run());
    }

    float DistanceTo(const Goal& goal) const {
        const CVector3 foot = PlaceOf(kWennet);
        return std::hypot(foot.x - goal.x, foot.z - goal.z);
    }

    // Puts her on the floor before it, on the way to a point beside it.
    void BeginApproach(const Goal& goal) {
        for (;;) {
            const CVector3 foot = floor[random() % floor.size()];
            const CVector3 straight(goal.x - foot.x, 0, goal.z - foot.z);
            const float heading = goal.heading * kDegree;
            const CVector3 ahead =
                goal.heading == kAnyWay ? straight.Normalized() : CVector3(std::sin(heading), 0, std::cos(heading));
            const CVector3 aside(ahead.z, 0, -ahead.x);
            const CVector3 way = straight + aside * (Chance() - 0.5f);
            const float distance = Dot(straight, ahead) - goal.reach;
            if (distance > 0.8f && distance < 2.6f && std::abs(Dot(way, aside)) < Dot(way, ahead) &&
                IsClear(foot, way.Normalized(), distance - 0.7f)) {
                Objects().PlayEntityAnim(kWennet, "pause");
                Objects().SetEntityMatrix(kWennet,
                                          CFrame(g_RootFrame, foot, {{0, 1, 0}, std::atan2(-way.x, -way.z)}, 1));
                Objects().SetEntityModule(kWennet, module);
                return;
            }
        }
    }

    bool IsClear(CVector3 foot, const CVector3& way, float length) const {
        constexpr float kStep = 0.2f;
        for (float gone = 0; gone < length; gone += kStep) {
            const std::optional<CVector3> next = TryStep(Decor(), module, foot, way * kStep);
            if (!next) {
                return false;
            }
            foot = *next;
        }
        return true;
    }

    // Until she gets no nearer, or stands close enough to talk.
    void WalkUpTo(const Goal& goal) {
        constexpr double kLook = 0.2;
        constexpr float kSlow = 0.6f;  // of her speed on free floor, by which she is seen to have run into something
        const float closeEnough = goal.heading == kAnyWay ? 0.7f + 0.5f * Chance() : 0;
        float fastest = 0;
        Hold(Key::up);
        Run(0.6);
        for (float nearer = 1; nearer > 0 && DistanceTo(goal) > closeEnough;) {
            const CVector3 foot = PlaceOf(kWennet);
            const float distance = DistanceTo(goal);
            Run(kLook);
            const float gone = std::sqrt((PlaceOf(kWennet) - foot).LengthSquared());
            fastest = std::max(fastest, gone);
            nearer = gone < kSlow * fastest ? 0 : distance - DistanceTo(goal);
        }
        Hold(Key::up, false);
        EXPECT_TRUE(RunUntil([this] { return Objects().TestEntityState(kWennet); }));
        Run(0.4);
    }

    // What answers is broken off, so that it can answer again.
    bool IsAnsweredBy(int32_t id) {
        const CEvent& event = *engine->Events().FindEvent(id);
        const uint32_t count = event.Count();
        engine->input.actionKey = true;
        Run(0.1);
        const bool answers =
            event.Count() != count || (engine->Events().Focus() == &event && Objects().IsEntityLocked(kWennet));
        engine->Events().SetArea(scene.area);
        engine->StopLine();
        Run(0.1);
        EXPECT_TRUE(RunUntil([this] { return !Objects().TestEntityFlagB(kWennet); })) << "She does not cease to turn.";
        return answers;
    }

    float Chance() { return static_cast<float>(random() % 4096) / 4096; }

    const Scene& scene = GetParam();
    std::unique_ptr<CAEngine> engine;
    std::unique_ptr<CInterp> interp;
    std::unique_ptr<COpening> opening;
    int32_t module = 0;
    std::vector<CVector3> floor;
    std::mt19937 random;
};

TEST_P(HallAnswers, WhoeverWalksUpToAThing) {
    const int count = getenv("APPROACHES") ? atoi(getenv("APPROACHES")) : 60;
    for (const Goal& goal : scene.goals) {
        int answered = 0;
        for (int i = 0; i < count; ++i) {
            world->run = i % 2 == 0;
            frameSeconds = 1.0 / (15 << i % 3);
            BeginApproach(goal);
            WalkUpTo(goal);
            answered += IsAnsweredBy(goal.event);
        }
        EXPECT_GE(answered * 100, count * 95) << goal.name << ": " << answered << " of " << count;
        RecordProperty(goal.name, answered);
    }
}

INSTANTIATE_TEST_SUITE_P(All, HallAnswers, testing::ValuesIn(kScenes), testing::PrintToStringParamName());

}  // namespace
