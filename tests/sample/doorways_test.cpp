// Whoever walks or runs at a doorway comes in.
#include "entities/entite.h"
#include "sample/approach.h"

namespace {

using namespace sample;

struct Doorway {
    const char* name;
    int32_t area;
    int32_t entry;   // on the side that she comes from
    Goal threshold;  // with half a metre on either side, but for the hatch: there the way to the straw begins
};

void PrintTo(const Doorway& doorway, std::ostream* out) {
    *out << doorway.name;
}

constexpr Doorway kDoorways[] = {
    {"PorchFromGreen", kVillage, 2, {-7, 1, 3.8f, kWest}},
    {"HallFromPorch", kHall, 1, {5.4f, -0.2f, 2.1f, kWest}},
    {"PorchFromHall", kHall, 2, {5, -0.2f, 2.1f, kEast}},
    {"GreenFromPorch", kHall, 1, {12.2f, -0.2f, 3.8f, kEast}},
    {"ChapelFromHill", kVillage, 52, {8.5f, -17.5f, 2.1f, kEast}},
    {"HillFromChapel", kChapel, 1, {-3.2f, -2, 2.3f, kWest}},
    {"LadderToBelfry", kChapel, 1, {-2.6f, 4, 1.6f, kNorth}},
    {"HatchToNave", kChapel, 2, {-1.95f, -0.85f, 1.3f, kWest}},
    {"CottageFromShore", kShore, 2, {-6.5f, 38, 2.1f, kWest}},
    {"ShoreFromCottage", kCottage, 1, {3.2f, 0.6f, 2.1f, kEast}},
};

class SampleDoorways : public ApproachTest, public testing::WithParamInterface<Doorway> {
protected:
    SampleDoorways() : ApproachTest(GetParam().threshold, 1.2f) {}

    void SetUp() override {
        ApproachTest::SetUp();
        Enter(doorway.area, 1);
        OpenDoors();
        FindFloor(doorway.entry);
    }

    void OpenDoors() {
        for (const int32_t door : {1, 2}) {
            Objects().SetDoorFlag(door, false);
            Objects().OpenCloseDoor(door, true, true);
        }
        Decor().EnableTriggerD(1, true);  // at the ladder
    }

    void BeginAgain() override {
        if (CurrentArea() != doorway.area) {
            world->GotoAreaEntry(doorway.area);
            Objects().SetEntityAreaModule(kWennet, doorway.area, module);
            OpenDoors();
        }
    }

    bool IsIn() const { return CurrentArea() != doorway.area || Objects().moduleChanged || Ahead() < -0.8f; }

    bool Succeeds() override {
        WalkUntil([this] { return IsIn(); }, 4);
        return RunUntil([this] { return IsIn(); }, 0.5);
    }

    const Doorway& doorway = GetParam();
};

TEST_P(SampleDoorways, LetInWhoeverWalksAtThem) {
    Approach();
}

INSTANTIATE_TEST_SUITE_P(All, SampleDoorways, testing::ValuesIn(kDoorways), testing::PrintToStringParamName());

// She presses Space as she lets go of the arrow.
class SampleDoors : public SampleDoorways {
    void BeginAgain() override {
        SampleDoorways::BeginAgain();
        Objects().OpenCloseDoor(kHallDoor, false, true);
    }

    bool Succeeds() override {
        WalkTo();
        world->doorCheckPending = true;
        Run(1.5);
        return Objects().GetDoorFlag(kHallDoor);
    }

    static constexpr int32_t kHallDoor = 1;
};

TEST_P(SampleDoors, OpenToWhoeverHasNotYetComeToAStand) {
    Approach();
}

INSTANTIATE_TEST_SUITE_P(Hall, SampleDoors, testing::Values(kDoorways[1], kDoorways[2]),
                         testing::PrintToStringParamName());

// From a box in the chapel to something else on that storey.
struct Errand {
    const char* name;
    int32_t from;
    CVector3 to;
};

void PrintTo(const Errand& errand, std::ostream* out) {
    *out << errand.name;
}

constexpr CVector3 kBeforeStraw(-1.7f, 0, 1.3f), kBeforeAltar(0.15f, 0, 3.2f), kInDoorway(-3, 0, -2);

constexpr Errand kErrands[] = {
    {"FromHatchToStraw", 2, kBeforeStraw}, {"FromBellToStraw", 12, kBeforeStraw}, {"FromRopeToStraw", 13, kBeforeStraw},
    {"FromLadderToDoor", 3, kInDoorway},   {"FromCormToDoor", 11, kInDoorway},    {"FromDoorToAltar", 1, kBeforeAltar},
};

class SampleErrands : public ApproachTest, public testing::WithParamInterface<Errand> {
protected:
    SampleErrands() : ApproachTest({}) {}

    void SetUp() override {
        ApproachTest::SetUp();
        Enter(kChapel, 1);
        Decor().EnableTriggerC(1, false);  // the way out
        Decor().EnableTriggerD(1, true);   // at the ladder
    }

    void BeginAgain() override {}
    // She is on the storey where she set off.
    bool Succeeds() override { return std::abs(PlaceOf(kWennet).y - level) < 4; }

    // She sets off at once, and turns as she goes. What lies behind her she may turn to by either side.
    void GoTo(const CVector3& place, uint32_t side) {
        constexpr float kBehind = 100, kStraight = 12;
        bool turnsRound = std::abs(ToTheLeft(place)) > kBehind;
        Hold(Key::up);
        RunUntil(
            [&] {
                const float left = ToTheLeft(place);
                turnsRound = turnsRound && std::abs(left) > kStraight;
                Hold(Key::left, turnsRound ? side == Key::left : left > kStraight);
                Hold(Key::right, turnsRound ? side == Key::right : left < -kStraight);
                const CVector3 way = place - PlaceOf(kWennet);
                return !Succeeds() || std::hypot(way.x, way.z) < 0.4f;
            },
            6);
        for (const uint32_t key : {Key::up, Key::left, Key::right}) {
            Hold(key, false);
        }
        Run(0.5);
    }

    float level = 0;
};

TEST_P(SampleErrands, LeadPastTheLadderAndTheHatch) {
    for (const bool runs : {false, true}) {
        for (const uint32_t side : {Key::left, Key::right}) {
            for (const float turned : {-30.0f, -15.0f, 0.0f, 15.0f, 30.0f}) {
                world->run = runs;
                Objects().PutEntityOnBox(kWennet, GetParam().from, true);
                const CVector3 ahead = FacingOf(kWennet);
                module = Objects().Player()->module;
                Stand(PlaceOf(kWennet), CQuaternion({0, 1, 0}, turned * kDegree).Rotate(ahead));
                level = PlaceOf(kWennet).y;
                GoTo(GetParam().to, side);
                EXPECT_TRUE(Succeeds()) << (runs ? "running, " : "walking, ") << turned << " degrees";
            }
        }
    }
}

INSTANTIATE_TEST_SUITE_P(All, SampleErrands, testing::ValuesIn(kErrands), testing::PrintToStringParamName());

class SampleLadder : public ApproachTest {
protected:
    SampleLadder() : ApproachTest({-2.6f, 4, 1.6f, kNorth}) {}

    void SetUp() override {
        ApproachTest::SetUp();
        Enter(kChapel, 1);
        FindFloor(1);
        Decor().EnableTriggerD(1, true);
        world->run = true;
    }

    void BeginAgain() override {}

    bool Succeeds() override {
        constexpr float kLoft = 8;
        const bool isUp = WalkUntil([this] { return PlaceOf(kWennet).y < -kLoft / 2; }, 3);
        Run(0.5);
        return isUp;
    }
};

// She heads for it between ladder and altar.
TEST_F(SampleLadder, IsReachedPastTheCandlestick) {
    const CVector3 candlestick(-1.7f, 0, goal.z);
    std::erase_if(floor, [](const CVector3& from) { return from.x < -0.7f || from.x > 0.3f || from.z < 2; });
    for (const CVector3& from : floor) {
        Stand(from, candlestick - from);
        EXPECT_TRUE(Succeeds()) << "from " << from.x << ", " << from.z;
    }
}

class SampleCabbages : public ApproachTest {
protected:
    SampleCabbages() : ApproachTest({9.4f, -17.5f, 1.1f, kEast}) {}

    void SetUp() override {
        constexpr int32_t kScarecrow = 436, kChapelDoor = 2, kWayIn = 2;
        ApproachTest::SetUp();
        Enter(kVillage, 52);
        ASSERT_TRUE(Objects().PlaceCharacter(kScarecrow, 63, kVillage));
        Objects().SetDoorFlag(kChapelDoor, false);
        Objects().OpenCloseDoor(kChapelDoor, true, true);
        Decor().EnableTriggerA(kWayIn, false);
        world->run = true;
        FindFloor(52);
    }

    void BeginAgain() override {}

    bool Succeeds() override {
        const bool isThere = WalkUntil([this] { return Ahead() < 0; }, 5);
        Run(0.5);
        return isThere;
    }
};

TEST_F(SampleCabbages, LeadOnWhoeverRunsIntoThemOnTheWayToTheChapel) {
    const CVector3 door(goal.x, 0, goal.z);
    std::erase_if(floor, [](const CVector3& foot) { return foot.x < 3 || foot.x > 5 || foot.z > -18.5f; });
    for (size_t i = 0; i < floor.size(); i += 3) {
        Stand(floor[i], door - floor[i]);
        EXPECT_TRUE(Succeeds()) << "from " << floor[i].x << ", " << floor[i].z;
    }
}

}  // namespace
