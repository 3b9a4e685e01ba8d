// The village hall and its porch. What each box and trigger is for stands in the decor scripts.
//
// The room lies between x = -5 and 5 and z = -5 and 4: hearth in the west, windows in the north, door in the east.
#include "sample/generator/building/furniture.h"
#include "sample/generator/building/module_files.h"
#include "sample/generator/install/job.h"
#include "sample/generator/outdoors/brennock.h"
#include "sample/generator/outdoors/houses.h"

using namespace scenery;

namespace {

constexpr float kCeiling = kHallEaves;
constexpr float kDoorLine = -0.2f;  // z of the door, the porch and the hearth
constexpr float kWindow = 2.2f;     // x of the windows, left and right
constexpr Point2 kOsk{-3.3f, 0};
constexpr Point2 kRug{0, 2.9f};
constexpr Point2 kArmchair{-3.9f, 2.65f};
constexpr float kStoresEdge = -1.88f;  // z of the tables' and the stores' front
constexpr Point2 kTables[] = {{-0.6f, -1.95f}, {1.8f, -1.95f}};
constexpr float kTableRadius = 0.42f;
constexpr CVector3 kRoomEye{-1.15f, 2.45f, -4.7f};

constexpr Point2 kHallStep{-7, 1};  // where the village has the open end of the porch

void BuildWalls(const CBuilder& at) {
    const CBuilder solid = at.Solid();
    at.Floor({-5.4f, -0.6f, -5.4f}, {5.4f, 0, 4.4f}, kFlags);
    at.Box({-5.4f, kCeiling, -5.4f}, {5.4f, kCeiling + 0.2f, 4.4f}, kBoards);
    solid.Box({-5.4f, 0, -5.4f}, {-5, kCeiling, 4.4f}, kRubble);
    solid.Box({-5, 0, -5.4f}, {5, kCeiling, -5}, kPlaster);

    const CBuilder north = solid.At({0, 0, 4}, kSouth);
    const Opening left{-kWindow, 1.4f, 1.05f, 2.95f};
    const Opening right{kWindow, 1.4f, 1.05f, 2.95f};
    north.Wall({-5, 0, -0.3f}, {5, kCeiling, 0}, kPlaster, {left, right});
    north.Box({-5, 0, 0}, {5, 0.95f, 0.04f}, kBoards);
    const CBuilder fittings = at.At({0, 0, 4}, kSouth);
    Casing(fittings, left, 0.3f);
    Casing(fittings, right, 0.3f);
    for (const float x : {-4.9f, -3.5f, -1.0f, 1.0f, 3.5f, 4.9f}) {
        fittings.Beam({x, 0, 0}, {x, kCeiling, 0}, 0.18f, kDarkOak);
    }
    Hanging(fittings.At({0, 3.4f, 0}), 1.3f, 1.4f, kWoad);

    solid.At({5, 0, kDoorLine}, kWest).Wall({-5.2f, 0, -0.4f}, {4.6f, kCeiling, 0}, kRubble, {kDoorway});
    const CBuilder east = at.At({5, 0, kDoorLine}, kWest);
    Casing(east, kDoorway, 0.4f);
    Hanging(east.At({2.2f, 3.1f, 0}), 1.1f, 1.7f, kMadder);
    Shelf(east.At({-2.2f, 1.7f, 0}), 1.8f);
    Lantern(east.At({1.0f, 2.15f, 0.4f}), 2.0f, 4);

    for (const float z : {-3.4f, -0.8f, 2.0f, 3.9f}) {
        at.Beam({-5, kCeiling - 0.15f, z}, {5, kCeiling - 0.15f, z}, 0.3f, kDarkOak);
    }
    const CBuilder pillar = solid.At({3.5f, 0, 2});
    pillar.Box({-0.36f, 0, -0.36f}, {0.36f, 0.3f, 0.36f}, kRock);
    at.Box({3.22f, 0.3f, 1.72f}, {3.78f, kCeiling - 0.3f, 2.28f}, kAshlar);
}

// Pictures the keys in chalk: the arrows, the space bar, and the mouse with its right button.
CVector3 Chalked(const Spot& spot, const CVector3& slate) {
    const Point2 p{-spot.place.x, spot.place.y};
    float line = std::abs(BoxDistance(p, {0, 0.13f}, {0.52f, 0.06f}, 0.02f));
    constexpr struct {
        Point2 middle;
        float turn;
    } kArrows[] = {
        {{-0.22f, 0.66f}, 0}, {{-0.46f, 0.41f}, kPi / 2}, {{-0.22f, 0.41f}, kPi}, {{0.02f, 0.41f}, -kPi / 2}};
    for (const auto& [middle, turn] : kArrows) {
        const Point2 q = Rotated(p - middle, -turn);
        line = std::min({line, LineDistance(q, {0, -0.08f}, {0, 0.08f}),
                         LineDistance({std::abs(q.x), q.y}, {0, 0.08f}, {0.065f, 0.01f})});
    }
    const float mouse = BoxDistance(p, {0.39f, 0.53f}, {0.13f, 0.2f}, 0.11f);
    const bool isButton = mouse < 0 && p.x > 0.39f && p.y > 0.55f;
    line = isButton ? 0 : std::min(line, std::abs(mouse));
    return Lerp(slate, CVector3(0.9f, 0.9f, 0.85f), Smooth(0.022f, 0.01f, line));
}

void Slate(const CBuilder& at) {
    const CBuilder board = at.At({0, 0.4f, 0.1f}).Tilted(28);
    board.Box({-0.62f, 0, 0}, {0.62f, 0.82f, 0.03f}, {{0.025f, 0.03f, 0.035f}, Chalked});
    board.Box({-0.68f, -0.06f, -0.03f}, {0.68f, 0.88f, 0.02f}, kPine);
    for (const float x : {-0.55f, 0.55f}) {
        board.Beam({x, -0.47f, -0.05f}, {x, 0.9f, -0.05f}, 0.05f, kOak);
    }
    at.Block({{-0.68f, -0.3f}, {0.68f, 0.15f}});
}

// Round, so that whoever walks at what lies in its middle comes to stand before it.
void RoundTable(const CBuilder& at) {
    std::vector<Point2> outline;
    for (float degrees = 360; degrees > 0; degrees -= 18) {
        outline.push_back(Rotated({kTableRadius, 0}, degrees * kPi / 180));
    }
    at.At({0, kTableHeight, 0}).Tilted(90).Prism(outline, -0.06f, 0, kBoards.Dyed(kPine.colour * 0.8f));
    at.Lathe({}, {{0.24f, 0}, {0.22f, 0.06f}, {0.07f, 0.14f}, {0.06f, 0.5f}, {0.13f, kTableHeight - 0.06f}}, kOak);
    at.Enclose(outline);
}

// The tables and the stores beside them keep everybody away from the room's camera.
void Furnish(const CBuilder& at) {
    Hearth(at.At({-5, 0, kDoorLine}, kEast), 1.15f, kCeiling, 2);
    // They fill the corner: who came to the window from there would look past its marker.
    Armchair(at.At({kArmchair.x, 0, kArmchair.y}, 130));
    Logs(at.At({-4.35f, 0, 3.7f}, kSouth), 6, 5);
    at.Enclose({{-5, 1.9f}, {-5, 4}, {-3.05f, 4}, {-3.05f, 3.1f}, {-3.6f, 2.2f}, {-4.2f, 1.9f}});
    Carpet(at.At({-0.2f, 0, 0.1f}), {2.2f, 1.1f}, kMadder);
    Chandelier(at.At({-0.4f, 2.95f, 0.9f}), kCeiling - 2.95f, 7, 3);
    for (const float z : {-1.9f, -1.5f, 1.3f, 1.7f, 2.2f}) {
        Herbs(at.At({-4.75f, 2.7f, z}));
    }
    at.Rod({-4.75f, 2.7f, -2.2f}, {-4.75f, 2.7f, 2.5f}, 0.02f, 0.02f, kDarkOak);
    Shelf(at.At({-5, 1.55f, 2.9f}, kEast), 1.5f);

    for (const Point2& table : kTables) {
        RoundTable(at.At({table.x, 0, table.y}));
    }
    // Stores between the two, or they would pass for one long table.
    const CBuilder crate = at.At({0.6f, 0, -2.3f}, 8);
    Crate(crate, 0.62f);
    Loaf(crate.At({-0.04f, 0.62f, 0.08f}, 20));
    Candle(crate.At({-0.2f, 0.62f, -0.2f}), 0.16f);
    Crock(crate.At({0.16f, 0.62f, -0.16f}));
    Barrel(at.At({1.15f, 0, -2.75f}), 0.8f);
    Sack(at.At({0.1f, 0, -2.7f}));
    at.Light({{0.3f, 2.3f, -3.4f}, kCandlelight * 3.2f, 10, 0.4f}, 5);
    Slate(at.At({-2.9f, 0, -2.45f}, 136));
    Basket(at.At({-1.72f, 0, -2.35f}), kClay.Dyed({0.5f, 0.09f, 0.04f}));
    Basket(at.At({-3.7f, 0, -2.25f}), kWool);
    Barrel(at.At({-4.25f, 0, -2.35f}));
    Sack(at.At({-4.75f, 0, -2.25f}));
    Barrel(at.At({2.65f, 0, -2.35f}), 0.8f);
    Basket(at.At({3.3f, 0, -2.25f}), kWool);
    Sack(at.At({3.9f, 0, -2.3f}));
    Crate(at.At({4.6f, 0, -2.3f}), 0.7f);
    at.Block({{-5, -5}, {5, kStoresEdge}});

    // The corner behind the pillar, where nobody would be seen.
    Barrel(at.At({4.5f, 0, 3.5f}), 1.1f);
    Barrel(at.At({3.7f, 0, 3.55f}));
    Crate(at.At({4.55f, 0, 2.5f}, 12), 0.8f);
    Sack(at.At({3.55f, 0, 2.8f}));
    at.Block({{3.3f, 2}, {5, 4}});

    // What stands beside the door leads into it: the open leaf would catch who comes along the table.
    Chest(at.At({4.35f, 0, 1.65f}, 225));
    Bucket(at.At({4.78f, 0, 0.85f}));
    at.Enclose({{3.3f, 2}, {5, 2}, {5, kDoorLine + 0.55f}, {3.4f, 1.5f}});
    Bucket(at.At({4.75f, 0, -1.55f}));
    at.Enclose({{5, kDoorLine - 0.55f}, {5, kStoresEdge}, {3.4f, kStoresEdge}});
}

// Takes out what rises above the ground inside the patch.
void Clear(Scenery& scenery, const Patch& patch) {
    const auto isInside = [&](const CVector3& p) { return patch.Holds({p.x, p.z}); };
    const auto rises = [](const CVector3& p) { return p.y > 0; };
    for (Triangles* triangles : {&scenery.bodies, &scenery.trimmings}) {
        Triangles kept;
        for (size_t i = 0; i < triangles->corners.size(); ++i) {
            const Corners& corners = triangles->corners[i];
            if (!std::ranges::all_of(corners, isInside) || std::ranges::none_of(corners, rises)) {
                kept.corners.push_back(corners);
                kept.skins.push_back(triangles->skins[i]);
            }
        }
        *triangles = std::move(kept);
    }
    std::erase_if(scenery.lamps, [&](const Lamp& lamp) { return isInside(lamp.position); });
}

// The village as it is, with this hall in the place of the one that the green shows.
void BuildSurroundings(Place& hall) {
    constexpr float kGround = -0.3f;  // it stays under the boards and the flags
    constexpr CVector3 kVillage{5.4f + kHallPorch - kHallStep.x, kGround, kDoorLine - kHallStep.y};
    const CBuilder at(hall);
    const CBuilder village = at.At(kVillage);
    BuildAroundChapel(village);
    Chapel(village.At({kChapelDoor.x, kHillLevel, kChapelDoor.y}, kWest), 0);
    Clear(hall.scenery, {{-7, -7}, {6.2f, 6}});
    Clear(hall.scenery, {{5, kDoorLine - 1.9f}, {13, kDoorLine + 1.9f}});
    hall.floors.clear();  // nobody steps off the porch
    hall.barriers.clear();
    hall.stageLamps.clear();

    const Land lawn{[](Point2) { return kGround; }, {}, kLoch};
    SowGrass(at, lawn, {{5.5f, -5}, {13, -1.7f}}, 330);
    SowGrass(at, lawn, {{5.5f, 1.3f}, {13, 7}}, 200);
    hall.scenery.mistLevel = kLoch + kVillage.y;
}

// Thin and unseen, at angles that run clockwise; 0 is east, 90 north. A walker is caught between their tips.
void AddSpokes(Barrier& star, Point2 middle, float length, std::initializer_list<float> angles) {
    for (const float degrees : angles) {
        for (const Point2& point : {Point2{0.35f, 0.02f}, {length, 0}, {0.35f, -0.02f}}) {
            star.line.push_back(middle + Rotated(point, degrees * kPi / 180));
        }
    }
}

// In the opening Osk answers only within 1.3 m, and only if Wennet faces her; but who walks on into her slides round
// her and past. Unseen spokes catch Wennet instead, where she faces Osk and stands within that reach. The corner
// between hearth and slate is barred, since nobody would be answered there: along the slanting bar before it a runner
// from the tables comes to Osk, and who heads more for the slate ends beside it, over 2 m away, where Osk's portrait
// does not show.
Barrier SpokesRoundOsk() {
    const Patch corner{{-5, kStoresEdge}, {kOsk.x - 0.1f, 1.95f}};
    Barrier star{{corner.low, {corner.low.x, corner.high.y}, corner.high}, 0, 1};
    AddSpokes(star, kOsk, 0.82f, {75, 45, 15});
    star.line.push_back(kOsk + Point2{0.65f, -0.15f});
    star.line.push_back({kOsk.x + 1.9f, kStoresEdge});
    return star;
}

// Pebble and bead answer only within 1.3 m, and only who faces them. Who comes to their table, from whatever side, is
// caught just within that reach: there even who has walked half a metre past them has them before her.
Barrier SpokesRoundTable(Point2 table) {
    Barrier star{{}, 0, 1};
    AddSpokes(star, table, 0.99f, {168, 144, 120, 96, 72, 48, 24, 0});
    return star;
}

// The hanging rug answers only who faces it, and hides who is behind it. Who walks on beside it is led to a window.
Barrier SpokesBeforeTheRug() {
    Barrier star{{{-1.7f, 4}, {1.7f, 4}}, 0, 1};
    AddSpokes(star, kRug, 0.8f, {-15, -45, -75, -105, -135, -165});
    return star;
}

void Stage(Place& hall) {
    hall.cameras = {
        {1, {10.3f, 1.7f, -4.3f}, {10, 1, kDoorLine}},
        {4, kRoomEye, {-1, 0.9f, 0.3f}},
        {8, {2.7f, 1.6f, 0.1f}, {0, 1, 2.4f}},
    };
    hall.zones = {{1, {{5, -2}, {14, 2}}}, {4, {{-5, -3}, {5.1f, 4}}}};
    // Boxes 9 and 10 lie so far out that whoever looks out of their window faces them. At the end of the opening the
    // camera turns to one of them, and still has Wennet in the picture.
    hall.boxes = {
        {1, {-0.9f, 0, -0.5f}, 255},
        {2, {-2.3f, 0, -0.3f}, 115},
        {3, {kTables[0].x, kTableHeight, kTables[0].y}, kNorth},
        {4, {kTables[1].x, kTableHeight, kTables[1].y}, kNorth},
        {5, {kRug.x, 0, kRug.y}, kSouth},
        {6, {0, 1, 2.4f}},
        {7, {kRug.x, 0, kRug.y - 1}, kNorth},
        {9, {-5, -4, 40}},
        {10, {5, -4, 40}},
        {11, {11.5f, 0, kDoorLine}, kWest},
        {13, {8.3f, 0, kDoorLine}, kWest},
        {15, {5.85f, 0, kDoorLine}, kWest},
        {16, {kOsk.x, 0, kOsk.y}, kEast},
        {17, {kOsk.x + 3, 0.9f, kOsk.y}},
        {19, {kOsk.x + 1.05f, 0, kOsk.y}, kWest},
        {20, {10.6f, 0, kDoorLine}, kWest},
        {21, {3.2f, 0, kDoorLine}, kWest},
        {22, {kArmchair.x + 0.76f, 0, kArmchair.y - 0.64f}, 310},
        {23, {1.6f, 0, 1.2f}, 220},
        {30, {5, 0, kDoorLine - 0.55f}, kEast},
        {31, {-4.55f, 0.15f, kDoorLine}, kEast},
        {32, {kArmchair.x - 42, 0, kArmchair.y + 26}},
        {33, {4.4f + kHallPorch, 0, kDoorLine}, kEast},
        {34, {5.2f, 0, kDoorLine}},
        {35, {0, 0, 60}},
        {36, {0, 0, -60}},
        {37, {4.4f, 0, 3.2f}},
        {38, {-2.7f, 0, -2.5f}},
    };
    hall.triggers = {
        {1, {{-3.9f, 3}, {-0.9f, 4}}},
        {2, {{0.9f, 3}, {3.3f, 4}}},
        {3, {{3.65f, -1.35f}, {7.8f, 1.15f}}},
        {4, {{12.2f, -2}, {14, 2}}},
        {5, {{-5, 0.9f}, {-2.6f, 3.5f}}},
        {6, {{2.2f, -1.5f}, {3.6f, 1.5f}}},
        {7, {{-3.1f, 2.2f}, {3.2f, 4}}},
        {8, {{-5, -2.2f}, {5, -0.6f}}},
        {9, {{3.7f, -2}, {14, 2}}},
        {10, {{2.5f, 0.25f}, {3.65f, 3.3f}}},
        {11, {{-3.65f, -2.2f}, {-1.8f, -0.6f}}},
    };
    hall.barriers.push_back(SpokesRoundOsk());
    for (const Point2& table : kTables) {
        hall.barriers.push_back(SpokesRoundTable(table));
    }
    hall.barriers.push_back(SpokesBeforeTheRug());
    hall.waypoints = {
        {1, {10.6f, 0, kDoorLine}, {2}},
        {2, {8.4f, 0, kDoorLine}, {3}},
        {3, {6.1f, 0, kDoorLine}, {4}},
        {4, {3, 0, kDoorLine}, {5, 7}},
        {5, {0.4f, 0, kDoorLine}, {6, 7, 8}},
        {6, {-1.6f, 0, kDoorLine}, {8}},
        {7, {2, 0, 2.2f}},
        {8, {-2.2f, 0, 2.2f}},
    };
    // For a talk with Osk, while the room's zone is off: here one hides the other from the room's camera.
    hall.zones.push_back({8, {{kOsk.x + 0.2f, -1.9f}, {kOsk.x + 1.5f, kOsk.y - 0.4f}}});
    hall.zones.push_back({8, {{kOsk.x - 0.8f, kOsk.y + 0.3f}, {kOsk.x, kOsk.y + 1.5f}}});
    hall.ambient = {0.48f, 0.42f, 0.40f};
    hall.screens = {{{5.15f, -1, -6}, {5.25f, kCeiling, 5}}};
    hall.shadowDirection = {0.45f, -1, 0.2f};
}

}  // namespace

void RunJob(const CInstallation& installation) {
    Place hall{.name = "HALL", .extent = {{-6, -6}, {14, 5}}};
    BuildSurroundings(hall);
    const CBuilder at(hall);
    BuildWalls(at);
    Furnish(at);
    HallFront(at.At({5.4f, 0, kDoorLine}, kEast), 6, 7);
    at.Block({{5.3f + kHallPorch, kDoorLine - 2}, {5.4f + kHallPorch, kDoorLine + 2}});  // nobody steps off it
    hall.scenery.fill = {0.085f, 0.075f, 0.085f};
    Stage(hall);
    InstallPlace(installation, hall);
}
