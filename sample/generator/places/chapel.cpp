// The chapel's nave, and the belfry above it. What each box and trigger is for stands in the decor scripts.
#include "sample/generator/building/furniture.h"
#include "sample/generator/building/module_files.h"
#include "sample/generator/install/job.h"
#include "sample/generator/outdoors/brennock.h"
#include "sample/generator/outdoors/houses.h"

using namespace scenery;

namespace {

constexpr float kEaves = 4.2f;
constexpr float kDoor = -2;       // z in the west wall
constexpr float kFont = 0.65f;    // likewise
constexpr float kLadder = -2.6f;  // x at the north wall: in the corner, which nobody passes on his way
constexpr float kLoft = 8;        // the belfry's floor

void Pew(const CBuilder& at, float length) {
    Bench(at, length);
    at.At({0, 0.45f, -0.17f}).Tilted(8).Box({-length / 2, 0.1f, -0.03f}, {length / 2, 0.42f, 0}, kBoards);
    for (const float x : {-length / 2, length / 2}) {
        at.At({x, 0, 0}, kEast)
            .Prism({{-0.2f, 0}, {0.24f, 0}, {0.26f, 0.92f}, {0.1f, 0.92f}, {-0.2f, 0.6f}}, -0.03f, 0.03f, kOak);
    }
}

void CandleStand(const CBuilder& at, int lamp) {
    at.Solid().Lathe({}, {{0.2f, 0}, {0.03f, 0.1f}, {0.025f, 1.2f}, {0.16f, 1.26f}, {0, 1.26f}}, kBronze);
    for (const float heading : {0.0f, 120.0f, 240.0f}) {
        Candle(at.At({}, heading).At({0, 1.26f, 0.1f}), 0.16f + heading / 2000);
    }
    at.Light({{0, 1.6f, 0}, kCandlelight * 2.4f, 9, 0.12f, 0.8f}, lamp);
}

void BuildAltar(const CBuilder& at) {
    at.Solid().Box({-0.85f, 0, 0.2f}, {0.85f, 0.9f, 0.95f}, kAshlar);
    at.Box({-0.98f, 0.9f, 0.12f}, {0.98f, 1.0f, 1.03f}, kWool);
    at.Box({-0.35f, 0.3f, 0.1f}, {0.35f, 1.005f, 1.04f}, kWeave);
    at.Beam({0, 1, 0.4f}, {0, 1.6f, 0.4f}, 0.05f, kBronze);
    at.Beam({-0.17f, 1.42f, 0.4f}, {0.17f, 1.42f, 0.4f}, 0.05f, kBronze);
    ArchedWindow(at.At({0, 1.75f, 0}), 1.1f, 2.3f, kStainedGlass);
    for (const float side : {-1.0f, 1.0f}) {
        ArchedWindow(at.At({side * 1.05f, 1.9f, 0}), 0.55f, 1.6f, kStainedGlass);
        Candle(at.At({side * 0.7f, 1, 0.6f}), 0.22f);
        CandleStand(at.At({side * 1.6f, 0, 0.8f}), side > 0 ? 2 : 3);
    }
    Hanging(at.At({-2.5f, 3.3f, 0}), 0.8f, 2, kWoad);
}

// The pews keep everybody away from the camera in the corner.
void BuildNave(const CBuilder& at) {
    const CBuilder solid = at.Solid();
    at.Floor({-5.6f, -0.2f, -4.4f}, {3.9f, 0, 5}, kFlags);
    at.Box({-5.6f, kEaves, -4.4f}, {3.9f, kEaves + 0.2f, 5}, kBoards);
    solid.Box({-3.6f, 0, 4.6f}, {3.9f, kEaves, 5}, kAshlar);
    solid.Box({-3.6f, 0, -4.4f}, {3.9f, kEaves, -4}, kPlaster);
    solid.Box({3.5f, 0, -4}, {3.9f, kEaves, 4.6f}, kPlaster);
    solid.At({-3.2f, 0, 0}, kEast).Wall({-4.6f, 0, -0.4f}, {4, kEaves, 0}, kPlaster, {{-kDoor, 1.3f, 0, 2.5f, true}});
    for (const float z : {-3.4f, -0.7f, 2.0f}) {
        at.Beam({-3.2f, kEaves - 0.14f, z}, {3.5f, kEaves - 0.14f, z}, 0.28f, kDarkOak);
        for (const float x : {-3.2f, 3.5f}) {
            solid.Box({x - 0.14f, 0, z - 0.22f}, {x + 0.14f, 3.1f, z + 0.22f}, kAshlar);
            at.Beam({x, 3, z}, {x * 0.65f, kEaves - 0.15f, z}, 0.2f, kDarkOak);
        }
    }
    ArchedWindow(at.At({-3.2f, 1.5f, kFont}, kEast), 0.7f, 1.9f, kStainedGlass);
    for (const float z : {0.7f, 3.3f}) {
        ArchedWindow(at.At({3.5f, 1.5f, z}, kWest), 0.7f, 1.9f, kStainedGlass);
    }
    BuildAltar(at.At({0.15f, 0, 4.6f}, kSouth));
    Carpet(at.At({0.15f, 0, 2.4f}), {1.1f, 1.1f}, kMadder);
    for (const float z : {-2.3f, -1.2f, -0.1f, 1.0f}) {
        Pew(at.At({2.2f, 0, z}), 2.3f);
    }
    Pew(at.At({-0.6f, 0, -3.6f}), 3);
    // Whoever runs past the door along its wall slides back into it.
    Chest(at.At({-2.65f, 0, -3.65f}));
    at.Enclose({{-3.2f, -3.35f}, {-2.05f, -2.85f}, {-2.05f, -4}, {-3.2f, -4}});
    at.Block({{1, -4}, {3.5f, 1.2f}});
    // Behind Brother Corm, where he would hide her, and on to the altar, so that no nook is left between them.
    Chest(at.At({2.3f, 0, 2.75f}, kSouth));
    Basket(at.At({3.05f, 0, 2.7f}), kWool);
    at.Enclose({{1.75f, 2.3f}, {1.05f, 3.65f}, {1.05f, 4.6f}, {3.5f, 4.6f}, {3.5f, 2.3f}});
    at.Block({{2.9f, 1.2f}, {3.5f, 2.3f}});
    Chandelier(at.At({-0.6f, 3.1f, -0.7f}), kEaves - 3.3f, 6, 4);
    Ladder(at.At({kLadder, 0, 4}, kSouth), kEaves, 0.5f);
    at.Box({kLadder - 0.5f, kEaves - 0.01f, 3.7f}, {kLadder + 0.5f, kEaves, 4.6f}, kSoot);
    at.Block({{-3.2f, 4}, {kLadder + 0.3f, 4.6f}});
    // Whoever runs into the candlestick beside it slides along to it.
    at.Enclose({{-0.8f, 3.6f}, {-1.55f, 3.5f}, {kLadder + 0.3f, 4}, {kLadder + 0.3f, 4.6f}, {-0.8f, 4.6f}});
    solid.Lathe({-2.9f, 0, kFont},
                {{0.3f, 0}, {0.15f, 0.15f}, {0.15f, 0.6f}, {0.42f, 0.8f}, {0.42f, 0.98f}, {0.34f, 0.98f}, {0, 0.85f}},
                kRock);

    // Beyond the doorway lies the dusk.
    for (const float z : {kDoor - 0.95f, kDoor + 0.65f}) {
        solid.Box({-5.6f, 0, z}, {-3.6f, kEaves, z + 0.3f}, kAshlar);
    }
    at.Block({{-5.7f, kDoor - 1}, {-5.5f, kDoor + 1}});
    at.Light({{-4.9f, 1.6f, kDoor - 0.3f}, CVector3(0.45f, 0.5f, 1.0f) * 3, 8, 0.25f}, 5);
}

// Its timbers keep everybody away from the camera.
void BuildBelfry(const CBuilder& at) {
    constexpr float kTop = 3.4f;
    const CBuilder solid = at.Solid();
    at.Floor({-3.1f, -0.3f, -4.4f}, {3.1f, 0, 2.9f}, kBoards);
    at.Box({-3.1f, kTop, -4.4f}, {3.1f, kTop + 0.2f, 2.9f}, kBoards);
    solid.Box({-3.1f, 0, -4.4f}, {3.1f, kTop, -4}, kAshlar);
    solid.Wall({-3.1f, 0, 2.5f}, {3.1f, kTop, 2.8f}, kAshlar,
               {{-1.55f, 1.6f, 0.7f, 2.9f, true}, {1.55f, 1.6f, 0.7f, 2.9f, true}});
    for (const float x : {-3.0f, 2.7f}) {
        solid.At({x, 0, 0}, kEast).Wall({-2.5f, 0, 0}, {4, kTop, 0.3f}, kAshlar, {{-0.8f, 1.6f, 0.7f, 2.9f, true}});
    }
    for (const float x : {-0.95f, 0.95f}) {
        solid.Box({x - 0.09f, 0, 1.41f}, {x + 0.09f, kTop, 1.59f}, kDarkOak);
    }
    at.Block({{-0.95f, 1.1f}, {0.95f, 2.5f}});
    at.Beam({-2.7f, kTop - 0.12f, 0.6f}, {2.7f, kTop - 0.12f, 0.6f}, 0.22f, kDarkOak);

    at.Box({-2.7f, 0, -1.25f}, {-1.95f, 0.004f, -0.35f}, kSoot);
    Ladder(at.At({-2.35f, -0.3f, -0.8f}, kEast), 1.5f, 0.25f);
    Lantern(at.At({-0.9f, 2.6f, -0.7f}), 5, 6);
    at.Trimming().Rod({-0.9f, 2.9f, -0.7f}, {-0.9f, kTop, -0.7f}, 0.008f, 0.008f, kIron);
    at.Beam({-2.7f, 0.14f, -1.85f}, {2.7f, 0.14f, -1.85f}, 0.28f, kOak);
    Crate(at.At({2.2f, 0, -1.3f}, 8), 0.65f);
    // Nobody walks through the rope, or gets behind it.
    at.Block({{1.26f, 0.56f}, {1.34f, 1.1f}});
    Barrel(at.At({2.33f, 0, 1.45f}), 0.7f);
    Sack(at.At({1.72f, 0, 1.38f}));
    at.Block({{0.95f, 1.1f}, {2.7f, 2.5f}});
    at.Block({{-2.7f, -4}, {2.7f, -1.7f}});

    // The bell and its beam are a model, which swings.
    const CBuilder bell = at.At({0, 1.35f, 1.5f}).Unseen();
    bell.Lathe({}, {{0.58f, 0}, {0.36f, 0.4f}, {0.27f, 0.8f}, {0, 0.9f}}, kBronze);
    bell.Beam({-1.05f, 1.08f, 0}, {1.4f, 1.08f, 0}, 0.22f, kOak);
}

void Stage(Place& chapel) {
    chapel.cameras = {{1, {2.9f, 2.3f, -3.2f}, {-1.2f, 1, 1.2f}},
                      {2, {0.7f, kLoft + 1.9f, -3.7f}, {-0.2f, kLoft + 1.1f, 0.5f}}};
    chapel.zones = {{1, {{-6, -4}, {3.5f, 5}}}, {2, {{-3, -2}, {3, 3}}, kLoft}};
    chapel.boxes = {
        {1, {-1.9f, 0, kDoor}, 70},
        {2, {-0.4f, kLoft, -0.5f}, 30},
        {3, {-1.6f, 0, 2.7f}, 140},
        {10, {2.4f, 0, 1.85f}, 265},
        {11, {1.3f, 0, 1.8f}, 85},
        {12, {-0.45f, kLoft, 0.75f}, 30},
        {13, {0.93f, kLoft, 0.58f}, kEast},
        {14, {-1.5f, kLoft, 1.1f}, 320},
        {30, {1.3f, kLoft, 0.6f}},
        {31, {-2.05f, kLoft, 1.8f}},
        {32, {0, kLoft + 1.08f, 1.5f}},
        {33, {kLadder, 1, 4.1f}},
        {34, {-0.6f, 0, -40}},
        {35, {40, 0, -0.3f}},
        {36, {0.15f, 0, 40}},
        {37, {-3, kLoft, 3}},
        {38, {0, kLoft, 5}},
        {39, {0, kLoft + 1.35f, 1.5f}},
    };
    chapel.triggers = {
        {1, {{-5.6f, kDoor - 1.15f}, {-2.8f, kDoor + 1.15f}}},
        {2, {{-3.2f, 3.2f}, {kLadder + 0.7f, 4.6f}}},
        {3, {{-2.7f, -1.7f}, {-1.95f, -0.15f}}, kLoft},
        {10, {{-3.2f, 2.7f}, {kLadder + 1, 4.6f}}},
        {11, {{-1.35f, -0.8f}, {1, 1.9f}}, kLoft},
        {12, {{0.5f, -0.8f}, {2.7f, 1.2f}}, kLoft},
        {13, {{-2.7f, -0.2f}, {-1, 2.5f}}, kLoft},
        {14, {{-2.7f, -1.8f}, {2.7f, 2.5f}}, kLoft},
        {15, {{-2.6f, -4}, {1.2f, -2.2f}}},
        {16, {{-3.2f, 2.3f}, {kLadder + 1.3f, 4.6f}}},
        {17, {{-0.3f, -2.1f}, {3.5f, 2}}},
        {18, {{-3.2f, kFont - 1}, {3.5f, 4.7f}}},
    };
    chapel.waypoints = {
        {1, {-1.7f, 0, kDoor}, {2}},        {2, {-1.4f, 0, 2.4f}, {3}}, {3, {-0.2f, 0, 1.9f}},
        {4, {-0.5f, kLoft, -0.2f}, {5, 6}}, {5, {0.9f, kLoft, 0.3f}},   {6, {-1.6f, kLoft, 0.7f}},
    };
    chapel.screens = {{{-6, kEaves, -5}, {4, kLoft - 0.3f, 5}}};
    chapel.ambient = {0.46f, 0.42f, 0.44f};
    chapel.shadowDirection = {-0.1f, -1, -0.4f};
}

}  // namespace

void RunJob(const CInstallation& installation) {
    // The village lies deep enough to stay under the nave's floor. Nobody walks there.
    constexpr CVector3 kVillage{-kChapelDoor.x - 3, -kHillLevel - 1.2f, -kChapelDoor.y};
    Place chapel{.name = "CHAPEL"};
    const CBuilder at(chapel);
    BuildAroundChapel(at.At(kVillage));
    chapel.floors.clear();
    chapel.barriers.clear();
    chapel.stageLamps.clear();
    chapel.scenery.mistLevel = kLoch + kVillage.y;
    chapel.scenery.fill = {0.075f, 0.07f, 0.09f};

    BuildNave(at);
    BuildBelfry(at.At({0, kLoft, 0}));
    Stage(chapel);
    InstallPlace(installation, chapel);
}
