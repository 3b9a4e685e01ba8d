// Whoever walks or runs at a doorway within 45 degrees of straight, up to half a metre beside it, comes in.
// For a longer run by hand:
//     APPROACHES=200 sample_test --gtest_filter='*SampleDoorways*'
#include <cmath>
#include <numbers>
#include <random>

#include "decor/dec_man.h"
#include "support/footing.h"
#include "support/sample_folder.h"
#include "support/sample_world.h"
#include "support/test_world.h"

namespace {

using namespace sample;

constexpr float kDegree = std::numbers::pi_v<float> / 180;

struct Doorway {
    const char* name;
    int32_t area;
    int32_t entry;  // on the side that she comes from
    float x, z;     // the middle of its threshold
    float heading;  // of who goes in, clockwise from north
    float width;
};

void PrintTo(const Doorway& doorway, std::ostream* out) {
    *out << doorway.name;
}

constexpr Doorway kDoorways[] = {
    {"PorchFromGreen", kVillage, 2, -7, 1, 270, 2.8f},        {"HallFromPorch", kHall, 1, 5.4f, -0.2f, 270, 1.1f},
    {"PorchFromHall", kHall, 2, 5, -0.2f, 90, 1.1f},          {"GreenFromPorch", kHall, 1, 12.2f, -0.2f, 90, 2.8f},
    {"ChapelFromHill", kVillage, 52, 8.5f, -17.5f, 90, 1.1f}, {"HillFromChapel", kChapel, 1, -3.2f, -2, 270, 1.3f},
    {"LadderToBelfry", kChapel, 1, -2.6f, 0.7f, 270, 0.6f},   {"HatchToNave", kChapel, 2, -1.8f, -0.8f, 270, 0.8f},
    {"CottageFromShore", kShore, 2, -6.5f, 38, 270, 1.1f},    {"ShoreFromCottage", kCottage, 1, 3.2f, 0.6f, 90, 1.1f},
};

class SampleDoorways : public WorldTest, public testing::WithParamInterface<Doorway> {
protected:
    void SetUp() override {
        WorldSetup setup = SampleWorldSetup(SampleFolder());
        setup.keepsPanoramas = true;
        world = std::make_unique<CEng>(setup);
        ASSERT_TRUE(world->Init3D() && world->GotoArea(0, false) && world->GotoAreaEntry(doorway.area));
        ASSERT_TRUE(Objects().PlaceCharacter(kWennet, 1, doorway.area) && world->SetPlayer(kWennet));
        const CDecorBox& entry = *Decor().FindEntryBox(doorway.entry);
        module = entry.module;
        OpenDoors();
        Objects().SetEntityColEnt(kWennet, false);  // or she would stand in the way
        Frame();
        floor = Roam(Decor(), module, {entry.GetFrame().World().position});
        Objects().SetEntityColEnt(kWennet, true);
    }

    void OpenDoors() {
        for (const int32_t door : {1, 2}) {
            Objects().SetDoorFlag(door, false);
            Objects().OpenCloseDoor(door, true, true);
        }
        Decor().EnableTriggerD(1, true);  // at the ladder
    }

    // How far before the threshold.
    float Ahead(const CVector3& foot) const { return Dot(threshold - foot, inwards); }

    bool IsIn() const {
        return CurrentArea() != doorway.area || Objects().moduleChanged || Ahead(PlaceOf(kWennet)) < -0.8f;
    }

    // Off the floor that she can come from, towards a point on the line of the threshold.
    struct Approach {
        CVector3 foot, target;
    };
    Approach RoughApproach() {
        const CVector3 aside(inwards.z, 0, -inwards.x);
        for (;;) {
            const CVector3 foot = floor[random() % floor.size()];
            const CVector3 target = threshold + aside * ((2 * Chance() - 1) * (doorway.width / 2 + 0.5f));
            const float ahead = Ahead(foot);
            const bool isSteep = std::abs(Dot(target - foot, aside)) > ahead;
            if (ahead > 0.8f && ahead < 2.6f && !isSteep && !IsInExit(Decor(), module, foot) && IsClear(foot, target)) {
                return {foot, target};
            }
        }
    }

    // Of everything but what stands right beside the doorway.
    bool IsClear(CVector3 foot, const CVector3& target) const {
        const CVector3 step = CVector3(target.x - foot.x, 0, target.z - foot.z).Normalized() * 0.2f;
        while (Ahead(foot) > 1.2f) {
            const std::optional<CVector3> next = TryStep(Decor(), module, foot, step);
            if (!next) {
                return false;
            }
            foot = *next;
        }
        return true;
    }

    void PutHer(const CVector3& foot, const CVector3& way) {
        Objects().PlayEntityAnim(kWennet, "pause");
        Objects().SetEntityMatrix(kWennet, CFrame(g_RootFrame, foot, {{0, 1, 0}, std::atan2(-way.x, -way.z)}, 1));
        Objects().SetEntityModule(kWennet, module);
        Frame();
    }

    void ComeBack() {
        if (CurrentArea() != doorway.area) {
            world->GotoAreaEntry(doorway.area);
            Objects().SetEntityAreaModule(kWennet, doorway.area, module);
            OpenDoors();
        }
    }

    bool WalksIn() {
        Hold(Key::up);
        RunUntil([this] { return IsIn(); }, 4);
        Hold(Key::up, false);
        return RunUntil([this] { return IsIn(); }, 0.5);
    }

    // A few steps back, and straight at it.
    bool WalksInAtTheSecondTry() {
        Hold(Key::down);
        Run(1.5);
        Hold(Key::down, false);
        Run(0.7);
        const auto toTheLeft = [this] {
            const CVector3 ahead = FacingOf(kWennet);
            const CVector3 way = threshold + inwards * 0.3f - PlaceOf(kWennet);
            return std::atan2(ahead.x * way.z - ahead.z * way.x, ahead.x * way.x + ahead.z * way.z) / kDegree;
        };
        RunUntil(
            [&] {
                Hold(Key::left, toTheLeft() > 12);
                Hold(Key::right, toTheLeft() < -12);
                return std::abs(toTheLeft()) <= 12;
            },
            3);
        return WalksIn();
    }

    float Chance() { return static_cast<float>(random() % 4096) / 4096; }

    const Doorway& doorway = GetParam();
    const CVector3 threshold{doorway.x, 0, doorway.z};
    const CVector3 inwards{std::sin(doorway.heading * kDegree), 0, std::cos(doorway.heading* kDegree)};
    int32_t module = 0;
    std::vector<CVector3> floor;
    std::mt19937 random;
};

TEST_P(SampleDoorways, LetInWhoeverWalksAtThem) {
    const int count = getenv("APPROACHES") ? atoi(getenv("APPROACHES")) : 20;
    int atOnce = 0;
    for (int i = 0; i < count; ++i) {
        ComeBack();
        const Approach approach = RoughApproach();
        world->run = i % 2 == 0;
        frameSeconds = 1.0 / (15 << i % 3);
        PutHer(approach.foot, approach.target - approach.foot);
        const bool isIn = WalksIn();
        atOnce += isIn;
        EXPECT_TRUE(isIn || WalksInAtTheSecondTry()) << "from " << approach.foot.x << ", " << approach.foot.z
                                                     << " towards " << approach.target.x << ", " << approach.target.z;
    }
    EXPECT_GE(atOnce * 100, count * 95) << atOnce << " of " << count;
    RecordProperty("LetInAtOnce", atOnce);
}

INSTANTIATE_TEST_SUITE_P(All, SampleDoorways, testing::ValuesIn(kDoorways), testing::PrintToStringParamName());

}  // namespace
