// Wennet walks or runs up to something in the sample adventure: off the floor around it, within 45 degrees of straight
// and up to half a metre beside it. Of 100 times 95 are to succeed at once, and the others after a few steps back.
// For a longer run by hand:
//     APPROACHES=200 sample_test --gtest_filter='*SampleDoorways*:*SampleAnswers*:*OpeningAnswers*'
#pragma once

#include <cmath>
#include <functional>
#include <numbers>
#include <random>

#include "adventure/aengine.h"
#include "decor/dec_man.h"
#include "support/footing.h"
#include "support/sample_folder.h"
#include "support/sample_world.h"
#include "support/test_world.h"

constexpr float kDegree = std::numbers::pi_v<float> / 180;
constexpr float kNorth = 0, kEast = 90, kSouth = 180, kWest = 270, kAllRound = -1;

struct Goal {
    float x, z;  // the middle of its front, or with kAllRound its own
    float width;
    float heading;  // of who comes to it, clockwise from north
};

class ApproachTest : public WorldTest {
protected:
    // No exit lies in her way, up to `clearTo` before the goal.
    explicit ApproachTest(const Goal& goal, float clearTo = 0) : goal(goal), clearTo(clearTo) {}

    void SetUp() override {
        const auto folder = [](const char* name) { return CStr((SampleFolder() + '/' + name + '/').c_str()); };
        WorldSetup setup = SampleWorldSetup(SampleFolder());
        setup.keepsPanoramas = true;
        world = std::make_unique<CEng>(setup);
        ASSERT_TRUE(world->Init3D());
        engine = std::make_unique<CAEngine>(*world, AdventureSetup{.scenarioFolder = folder("Scenario"),
                                                                   .catalogFolder = folder("Locale/english/Catalogs"),
                                                                   .voicesFolder = {},
                                                                   .soundFolders = {}});
    }

    // Each time anew.
    virtual void BeginAgain() = 0;
    // From where she stands, and the way that she faces.
    virtual bool Succeeds() = 0;

    void Approach(int count = 20) {
        using namespace sample;
        if (const char* asked = getenv("APPROACHES")) {
            count = atoi(asked);
        }
        int atOnce = 0;
        for (int i = 0; i < count; ++i) {
            BeginAgain();
            world->run = i % 2 == 0;
            frameSeconds = 1.0 / (15 << i % 3);
            const auto [foot, way] = RoughApproach();
            Stand(foot, way);
            if (Succeeds()) {
                ++atOnce;
                continue;
            }
            StepBack();
            EXPECT_TRUE(Succeeds()) << "from " << foot.x << ", " << foot.z << " by way of " << way.x << ", " << way.z;
        }
        EXPECT_GE(atOnce * 100, count * 95) << atOnce << " of " << count;
        RecordProperty("AtOnce", atOnce);
    }

    // Without a story.
    void Enter(int32_t area, int32_t box) {
        using namespace sample;
        ASSERT_TRUE(world->GotoArea(0, false) && world->GotoAreaEntry(area));
        ASSERT_TRUE(Objects().PlaceCharacter(kWennet, box, area) && world->SetPlayer(kWennet));
    }

    void Stand(const CVector3& foot, const CVector3& way) {
        using namespace sample;
        Objects().PlayEntityAnim(kWennet, "pause");
        Objects().SetEntityMatrix(kWennet, CFrame(g_RootFrame, foot, {{0, 1, 0}, std::atan2(-way.x, -way.z)}, 1));
        Objects().SetEntityModule(kWennet, module);
        Frame();
    }

    // In degrees: how far she would have to turn to have that place ahead.
    float ToTheLeft(const CVector3& place) const {
        const CVector3 ahead = FacingOf(sample::kWennet), way = place - PlaceOf(sample::kWennet);
        return std::atan2(ahead.x * way.z - ahead.z * way.x, ahead.x * way.x + ahead.z * way.z) / kDegree;
    }

    // What can be reached from there is where she comes from.
    void FindFloor(int32_t inModule, const CVector3& start) {
        module = inModule;
        Objects().SetEntityColEnt(sample::kWennet, false);  // or she would stand in the way
        Frame();
        floor = Roam(Decor(), module, {start});
        std::erase_if(floor, [this](const CVector3& foot) { return IsInExit(Decor(), module, foot); });
        Objects().SetEntityColEnt(sample::kWennet, true);
    }

    void FindFloor(int32_t entry) {
        const CDecorBox& box = *Decor().FindEntryBox(entry);
        FindFloor(box.module, box.GetFrame().World().position);
    }

    struct Front {
        CVector3 middle, inwards;

        float Ahead(const CVector3& foot) const { return Dot(middle - foot, inwards); }
    };

    Front FrontSeenFrom(const CVector3& foot) const {
        const CVector3 middle(goal.x, 0, goal.z);
        if (goal.heading != kAllRound) {
            return {middle, {std::sin(goal.heading * kDegree), 0, std::cos(goal.heading * kDegree)}};
        }
        const CVector3 inwards = CVector3(middle.x - foot.x, 0, middle.z - foot.z).Normalized();
        return {middle - inwards * (goal.width / 2), inwards};
    }

    float Ahead() const { return FrontSeenFrom(PlaceOf(sample::kWennet)).Ahead(PlaceOf(sample::kWennet)); }

    // Straight on, for so long at most.
    bool WalkUntil(const std::function<bool()>& isThere, double seconds) {
        Hold(Key::up);
        const bool arrived = RunUntil(isThere, seconds);
        Hold(Key::up, false);
        return arrived;
    }

    // Until she runs into something or is before the goal. She has yet to come to a stand.
    void WalkTo() {
        float fastest = 0;
        Hold(Key::up);
        Run(0.3);
        RunUntil(
            [&] {
                const float last = Ahead();
                Run(0.15);
                const float nearer = last - Ahead();
                fastest = std::max(fastest, nearer);
                return nearer < 0.6f * fastest || Ahead() < 0.5f;
            },
            2);
        Hold(Key::up, false);
    }

    void WalkUp() {
        WalkTo();
        Run(0.2);
        RunUntil([this] { return Objects().TestEntityState(sample::kWennet); }, 1);
    }

    const Goal goal;
    std::unique_ptr<CAEngine> engine;
    int32_t module = 0;
    std::vector<CVector3> floor;
    std::mt19937 random;

private:
    struct Start {
        CVector3 foot, way;
    };

    Start RoughApproach() {
        const auto chance = [this] { return static_cast<float>(random() % 4096) / 4096; };
        for (;;) {
            const CVector3 foot = floor[random() % floor.size()];
            const Front front = FrontSeenFrom(foot);
            const CVector3 aside(front.inwards.z, 0, -front.inwards.x);
            const CVector3 target = front.middle + aside * ((2 * chance() - 1) * std::max(goal.width / 2, 0.5f));
            const CVector3 way = CVector3(target.x - foot.x, 0, target.z - foot.z).Normalized();
            const float ahead = front.Ahead(foot);
            const bool isSteep = std::abs(Dot(target - foot, aside)) > ahead;
            if (ahead > 0.8f && ahead < 2.6f && !isSteep && IsClear(foot, way, front)) {
                return {foot, way};
            }
        }
    }

    // Of exits, and of everything but what stands right beside the goal.
    bool IsClear(CVector3 foot, const CVector3& way, const Front& front) const {
        while (front.Ahead(foot) > clearTo) {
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

    // And then she turns to the goal.
    void StepBack() {
        using namespace sample;
        Hold(Key::down);
        Run(1);
        Hold(Key::down, false);
        Run(0.5);
        const auto toTheLeft = [this] {
            const Front front = FrontSeenFrom(PlaceOf(kWennet));
            return ToTheLeft(front.middle + front.inwards * 0.3f);
        };
        RunUntil(
            [&] {
                Hold(Key::left, toTheLeft() > 12);
                Hold(Key::right, toTheLeft() < -12);
                return std::abs(toTheLeft()) <= 12;
            },
            3);
        Hold(Key::left, false);
        Hold(Key::right, false);
    }

    const float clearTo;
};
