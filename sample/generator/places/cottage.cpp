// The ferryman's cottage. What each box and trigger is for stands in the decor scripts.
#include "sample/generator/building/furniture.h"
#include "sample/generator/building/module_files.h"
#include "sample/generator/install/job.h"
#include "sample/generator/outdoors/houses.h"
#include "sample/generator/outdoors/land.h"

using namespace scenery;

namespace {

constexpr float kCeiling = 2.9f;
constexpr float kDoor = 0.6f;  // z in the east wall

void Bed(const CBuilder& at) {
    at.Solid().Box({-0.6f, 0.15f, -1}, {0.6f, 0.4f, 1}, kOak);
    at.Box({-0.6f, 0, -1.05f}, {0.6f, 1.0f, -1}, kBoards);
    at.Box({-0.6f, 0, 1}, {0.6f, 0.62f, 1.05f}, kBoards);
    at.Lump({0, 0.42f, 0.2f}, {0.66f, 0.18f, 0.86f}, 0.12f, kPlaid, 12);
    at.Lump({0, 0.52f, -0.72f}, {0.42f, 0.12f, 0.24f}, 0.12f, kWool);
}

void SpinningWheel(const CBuilder& at) {
    const CBuilder wheel = at.At({0.15f, 0.78f, 0}).Tilted(90);
    wheel.Lathe({}, {{0.3f, -0.025f}, {0.35f, -0.025f}, {0.35f, 0.025f}, {0.3f, 0.025f}, {0.3f, -0.025f}}, kPine);
    for (float heading = 0; heading < 180; heading += 36) {
        wheel.At({}, heading).Rod({0, 0, -0.31f}, {0, 0, 0.31f}, 0.012f, 0.012f, kPine);
    }
    at.Solid().Box({-0.45f, 0.34f, -0.09f}, {0.4f, 0.4f, 0.09f}, kOak);
    for (const float x : {-0.38f, 0.15f}) {
        at.Rod({x * 1.3f, 0, 0}, {x, 0.8f, -0.05f}, 0.025f, 0.02f, kOak);
    }
    at.Lump({-0.38f, 0.9f, -0.05f}, {0.08f, 0.15f, 0.08f}, 0.2f, kWool);
}

void BuildRoom(const CBuilder& at) {
    const CBuilder solid = at.Solid();
    at.Floor({-3.5f, -0.3f, -3.9f}, {5.2f, 0, 3.1f}, kBoards);
    at.Box({-3.5f, kCeiling, -3.9f}, {3.5f, kCeiling + 0.2f, 3.1f}, kBoards);
    solid.Box({-3.5f, 0, -3.9f}, {-3.2f, kCeiling, 3.1f}, kRubble);
    solid.Box({-3.2f, 0, -3.9f}, {3.2f, kCeiling, -3.6f}, kPlaster);
    constexpr Opening kWindow{-1.2f, 1.2f, 1.1f, 2.15f};
    solid.At({0, 0, 2.8f}, kSouth).Wall({-3.2f, 0, -0.3f}, {3.2f, kCeiling, 0}, kPlaster, {kWindow});
    const CBuilder north = at.At({0, 0, 2.8f}, kSouth);
    Casing(north, kWindow, 0.3f);
    north.Beam({kWindow.x, 1.1f, -0.2f}, {kWindow.x, 2.15f, -0.2f}, 0.05f, kDarkOak);
    Candle(north.At({kWindow.x - 0.3f, 1.11f, 0.02f}), 0.18f);  // for the ferry
    north.Light({{kWindow.x - 0.3f, 1.45f, 0.2f}, kCandlelight * 0.6f, 5, 0.05f, 2});
    Shelf(north.At({1.1f, 1.75f, 0}), 1.7f);
    solid.At({3.2f, 0, kDoor}, kWest).Wall({-4.5f, 0, -0.3f}, {2.5f, kCeiling, 0}, kPlaster, {kDoorway});
    Casing(at.At({3.2f, 0, kDoor}, kWest), kDoorway, 0.3f);
    for (const float z : {kDoor - 0.8f, kDoor + 0.6f}) {
        at.Block({{3.5f, z}, {5.2f, z + 0.2f}});
    }
    at.Block({{5, kDoor - 1}, {5.2f, kDoor + 1}});
    for (const float z : {-1.2f, 0.8f, 2.72f}) {
        at.Beam({-3.2f, kCeiling - 0.1f, z}, {3.2f, kCeiling - 0.1f, z}, 0.2f, kDarkOak);
    }
    for (const float x : {-3.1f, 0.1f, 3.1f}) {
        at.Beam({x, 0, 2.8f}, {x, kCeiling, 2.8f}, 0.16f, kDarkOak);
    }
}

// Bed, table and chest keep everybody away from the camera.
void Furnish(const CBuilder& at) {
    Hearth(at.At({-3.2f, 0, 0.5f}, kEast), 0.95f, kCeiling, 2);
    Carpet(at.At({0, 0, 0.6f}), {1.3f, 0.8f}, kWoad);
    SpinningWheel(at.At({-1.95f, 0, 2.3f}, 160));
    Basket(at.At({-0.9f, 0, 2.4f}), kWool);  // undyed: all her blue is in the stone
    // A runner would squeeze in between the things along the wall, and never out; and Marrel would hide Wennet.
    at.Block({{-3.2f, 1.95f}, {3.2f, 2.8f}});
    at.Enclose({{-3.2f, 1.3f}, {-3.2f, 1.95f}, {-2.1f, 1.95f}, {-2.25f, 1.3f}});
    Stool(at.At({0.8f, 0, 2.35f}));
    for (const float x : {-2.2f, -1.8f, 1.9f, 2.3f}) {
        Herbs(at.At({x, kCeiling - 0.2f, 0.8f}));
    }
    Lantern(at.At({0.9f, 2.3f, 0.8f}), 1.8f, 3);
    Bed(at.At({-2.15f, 0, -1.75f}, kEast));
    Table(at.At({0.5f, 0, -1.6f}), 1.9f, 0.8f);
    const CBuilder top = at.At({0.5f, kTableHeight, -1.6f});
    Loaf(top.At({0.4f, 0, 0}, 160));
    Crock(top.At({-0.2f, 0, 0.1f}));
    Crock(top.At({-0.65f, 0, -0.1f}));
    at.Light({{0.2f, 2, -2.4f}, kCandlelight * 1.8f, 8, 0.3f}, 4);
    Bucket(at.At({1.65f, 0, -1.5f}));
    at.Block({{-3.2f, -3.6f}, {3.2f, -1.25f}});
    // Across the corner, so that it leads who runs along it out of the door.
    Chest(at.At({2.46f, 0, -1.13f}, 314));
    at.Enclose({{3.2f, kDoor - 0.55f}, {3.2f, -1.25f}, {1.96f, -1.25f}});
    // Nobody slides in between hearth and bed.
    Basket(at.At({-2.6f, 0, -0.9f}), kOak);
    at.Enclose({{-3.2f, -1.25f}, {-3.2f, -0.6f}, {-2.25f, -0.6f}, {-1.95f, -1.25f}});
}

float Height(Point2 p) {
    return -0.1f - Smooth(4, 12, p.y);
}

}  // namespace

void RunJob(const CInstallation& installation) {
    Place cottage{.name = "COTTAGE"};
    const CBuilder at(cottage);
    const Land land{Height, {}, -0.6f};
    LayLand(at, land);
    SowGrass(at, land, {{3.6f, 0}, {10, 7}}, 200);
    cottage.floors.clear();
    cottage.scenery.mistLevel = land.waterLevel;
    cottage.scenery.fill = {0.085f, 0.07f, 0.075f};
    BuildRoom(at);
    Furnish(at);

    cottage.cameras = {{1, {-0.1f, 2.1f, -3.3f}, {0, 0.9f, 1}}, {2, {2.95f, 2.4f, -2.9f}, {-0.5f, 0.9f, 0.5f}}};
    // In a talk the scripts switch the first zone off: then camera 2 shows Marrel and Tavi to whom Wennet hides them.
    cottage.zones = {{1, {{-3.2f, -1.5f}, {5.2f, 2.8f}}},
                     {2, {{-0.26f, 0.35f}, {0.29f, 1.25f}}},
                     {2, {{1.35f, -1.5f}, {2.0f, -0.6f}}}};
    cottage.boxes = {
        {1, {1.9f, 0, kDoor}, kWest},
        {10, {0.04f, 0, 1.64f}, 150},
        {11, {1.05f, 0, 0.8f}, 310},
        {12, {2.0f, 0, 1.4f}, 7},
        {13, {2.05f, 0, -0.25f}, 80},
        {30, {2.1f, 0, 2.25f}},
        {31, {-2.75f, 0.15f, 0.5f}, kEast},
        {32, {-1.95f, 0, 2.9f}},
        {33, {3.2f, 0, -1.84f}},
        {34, {2.1f, 0, 2.9f}},
        {35, {0.4f, 0, -40}},
        {36, {-5, 0, 0.5f}},
        {37, {7, 0, kDoor}},
        {38, {-2.2f, 0, -4}},
    };
    cottage.triggers = {{1, {{2.8f, kDoor - 0.9f}, {5.2f, kDoor + 0.9f}}},
                        {10, {{1.3f, 1}, {3.2f, 2.8f}}},
                        {11, {{-2.0f, 1.45f}, {-1.2f, 2.8f}}},
                        {12, {{1.6f, -1.5f}, {3.2f, -0.05f}}},
                        {13, {{-0.9f, -1.5f}, {1.6f, -0.2f}}},
                        {14, {{-3.2f, -1.5f}, {-0.9f, 2.8f}}},
                        {15, {{2.3f, -0.2f}, {5.2f, 1.4f}}}};
    cottage.triggers.push_back({16, {{-3.2f, -1.5f}, {-0.9f, -0.6f}}});
    // The first lies on the line from the entry to the cradle, and is the nearest to both.
    cottage.waypoints = {{1, {1.9f, 0, 1}, {2}}, {2, {-0.4f, 0, kDoor}}};
    cottage.ambient = {0.48f, 0.41f, 0.38f};
    cottage.shadowDirection = {0.5f, -1, -0.1f};
    InstallPlace(installation, cottage);
}
