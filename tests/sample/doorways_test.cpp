// Whoever walks or runs at a doorway comes in.
#include "sample/approach.h"

namespace {

using namespace sample;

struct Doorway {
    const char* name;
    int32_t area;
    int32_t entry;   // on the side that she comes from
    Goal threshold;  // with half a metre on either side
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
    {"LadderToBelfry", kChapel, 1, {-2.6f, 0.7f, 1.6f, kWest}},
    {"HatchToNave", kChapel, 2, {-1.8f, -0.8f, 1.8f, kWest}},
    {"CottageFromShore", kShore, 2, {-6.5f, 38, 2.1f, kWest}},
    {"ShoreFromCottage", kCottage, 1, {3.2f, 0.6f, 2.1f, kEast}},
};

class SampleDoorways : public ApproachTest, public testing::WithParamInterface<Doorway> {
protected:
    SampleDoorways() : ApproachTest(GetParam().threshold, 1.2f) {}

    void SetUp() override {
        ApproachTest::SetUp();
        ASSERT_TRUE(world->GotoArea(0, false) && world->GotoAreaEntry(doorway.area));
        ASSERT_TRUE(Objects().PlaceCharacter(kWennet, 1, doorway.area) && world->SetPlayer(kWennet));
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
        Hold(Key::up);
        RunUntil([this] { return IsIn(); }, 4);
        Hold(Key::up, false);
        return RunUntil([this] { return IsIn(); }, 0.5);
    }

    const Doorway& doorway = GetParam();
};

TEST_P(SampleDoorways, LetInWhoeverWalksAtThem) {
    Approach();
}

INSTANTIATE_TEST_SUITE_P(All, SampleDoorways, testing::ValuesIn(kDoorways), testing::PrintToStringParamName());

}  // namespace
