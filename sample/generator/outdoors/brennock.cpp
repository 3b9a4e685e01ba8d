#include "sample/generator/outdoors/brennock.h"

#include "sample/generator/building/furniture.h"
#include "sample/generator/outdoors/houses.h"
#include "sample/generator/outdoors/landmarks.h"
#include "sample/generator/outdoors/plants.h"
#include "sample/generator/paint/noise.h"

namespace scenery {
namespace {

float Height(Point2 p) {
    const float wild = Smooth(22, 70, std::abs(p.x)) + Smooth(-30, -70, p.y);
    const float rolling = wild * 9 * Fractal(p.x * 0.025f, p.y * 0.025f, 3) * Smooth(75, 25, p.y);
    const float hill = kHillLevel * Smooth(-4.5f, -14.5f, p.y);
    const float bank = kShoreLevel * Smooth(8, 34, p.y) - 0.1f * Smooth(36, 40.5f, p.y);
    const float spit = Smooth(3.2f, 4.4f, p.x) * Smooth(10, 7.5f, p.x) * 3;  // of the reed bed
    const float out = p.y - spit + 0.5f * Noise(p.x * 0.5f, 3) - 0.25f;
    return rolling + hill + bank - 0.6f * Smooth(40.5f, 42.6f, out) - Smooth(44, 50, out);
}

const Land& TheLand() {
    static const Land land{
        Height,
        {{{{-7.6f, 1},
           {-4.5f, 0.8f},
           {-2.2f, -0.6f},
           {0.5f, -0.9f},
           {2.8f, -1.8f},
           {3.6f, -4},
           {3.6f, -14},
           {3.4f, -16.4f}},
          1.3f},
         {{{0.5f, -0.9f}, {2.2f, 1.6f}, {2.8f, 5}, {2.2f, 12}, {5, 22}, {3.6f, 35.5f}, {2.2f, 38}, {-0.8f, 39.5f}},
          1.3f},
         {{{-0.8f, 1}, {-0.6f, 1}}, 2.6f},
         {{{-3.6f, 1}, {-3.6f, 6.5f}}, 0.5f},
         {{{-4.2f, -16.9f}, {-1, -17.9f}, {3.4f, -16.4f}, {6, -17.4f}, {8.5f, -17.5f}}, 1.0f},
         {{{6.2f, -21.2f}, {8, -21.2f}, {8, -19.6f}, {6.4f, -19.6f}}, 1.3f},
         {{{-6.5f, 38}, {-3, 38.2f}, {-0.8f, 39.5f}}, 1.1f},
         {{{2.2f, 38}, {5.4f, 40}, {5.6f, 43}}, 0.7f}},
        kLoch};
    return land;
}

// Builds on the ground.
struct Site {
    CBuilder at;

    CBuilder operator()(float x, float z, float heading = kNorth) const { return at.At(OnGround(x, z), heading); }
    void Wall(const std::vector<Point2>& line) const { DryWall(at, TheLand(), line); }
    void Rails(const std::vector<Point2>& line) const { Fence(at, TheLand(), line); }
};

void BuildGreen(const Site& on) {
    Hall(on(-7, 1, kEast), 4);
    Bench(on(-6.22f, -1.52f, 47), 1.6f);
    Barrel(on(-6.8f, 3.35f));
    Barrel(on(-6.6f, 4.0f), 0.7f);
    Bush(on(-6.6f, 4.6f), 0.7f, kSummerLeaves);
    // They lead whoever heads for the door behind the rails to the open end of the porch.
    for (const CVector3& bush : {CVector3(-6.75f, 0.6f, -2.45f),
                                 {-5.7f, 0.55f, -2.75f},
                                 {-6.5f, 0.6f, -3.4f},
                                 {-5.1f, 0.5f, -3.25f},
                                 {-5.65f, 0.5f, -3.6f},
                                 {-4.4f, 0.4f, -3.8f}}) {
        Bush(on(bush.x, bush.z), bush.y, kHeather);
    }
    Well(on(-0.7f, 1, 15));
    Bucket(on(-1.5f, 1.5f));
    Woodshed(on(-3.6f, 5, kSouth), 1.3f, 2.3f);
    Crate(on(-1.7f, 4.6f, 10), 0.6f);
    Sack(on(-1.0f, 4.7f));
    Gate(on(2.8f, 5.2f), 2.2f);
    LampPost(on(1.45f, 5.1f, kSouth), 5);
    Signpost(on(4.3f, 5.0f, 300));
    LampPost(on(5.0f, -4.3f, kWest), 6);
    on.Wall({{-7.4f, -4.1f}, {-7.4f, -0.7f}});
    on.Wall({{-7.4f, 2.7f}, {-7.4f, 5.25f}, {-5, 5.25f}});
    on.Wall({{-2.2f, 5.25f}, {1.5f, 5.25f}});
    on.Wall({{4.1f, 5.25f}, {6.25f, 5.25f}, {6.25f, 3}});
    on.Rails({{6.1f, 3}, {6.1f, -2.1f}, {4.9f, -4.1f}, {4.9f, -13.9f}});
    on.Rails({{-7.1f, -4.1f}, {2.3f, -4.1f}, {2.3f, -13.9f}});
    Bush(on(6.4f, 6.2f), 1.0f, kSummerLeaves);
    Bush(on(0.2f, 6.1f), 0.7f, kHeather);
    Tree(on(-8.5f, 8.5f), 7.5f, kAutumnLeaves);
    Tree(on(-10.5f, -6.5f), 6.5f, kSummerLeaves);
    Bush(on(0.9f, -9.5f), 0.8f, kSummerLeaves);
    Bush(on(6.3f, -10), 0.9f, kHeather);
}

void BuildHill(const Site& on) {
    StandingStone(on(kStoneFoot.x, kStoneFoot.y, kSouth), 7);
    on.Wall({{2.15f, -13.75f}, {-7.25f, -13.75f}, {-7.25f, -22.25f}});
    on.Wall({{5.05f, -13.75f}, {8.75f, -13.75f}, {8.75f, -15.9f}});
    on.Wall({{8.75f, -19.1f}, {8.75f, -22.25f}});
    on.Rails({{-7.1f, -22.1f}, {8.6f, -22.1f}});
    for (const CVector3& boulder : {CVector3(-6.2f, 0.55f, -15), {-2.3f, 0.4f, -14.7f}, {-6.6f, 0.3f, -20.6f}}) {
        Boulder(on(boulder.x, boulder.z), boulder.y);
        on(boulder.x, boulder.z).Block({{-boulder.y, -0.8f * boulder.y}, {boulder.y, 0.8f * boulder.y}});
    }
    // The thorn. Nobody stands in it or right behind it: the tuft would show through his clothes, or before them.
    Bush(on(-7.1f, -19.2f), 0.65f, kSummerLeaves);
    on(-7.1f, -19.2f).Block({{0, -1.2f}, {0.75f, 1.2f}});
    Bush(on(0.6f, -13.4f), 0.6f, kHeather);
    for (const Point2& p : {Point2{5.95f, -21.7f},
                            {6.55f, -21.45f},
                            {7.2f, -21.6f},
                            {8, -21.6f},
                            {7.4f, -20.9f},
                            {8.1f, -20.8f},
                            {7.5f, -20.1f},
                            {8.1f, -20},
                            {6.7f, -19.9f},
                            {6.9f, -19.4f},
                            {7.7f, -18.9f},
                            {7.6f, -19.4f},
                            {8.2f, -19.3f},
                            {7, -18.95f}}) {
        Cabbage(on(p.x, p.y));
    }
    for (const Point2& p : {Point2{10, -21}, {11.3f, -22.2f}, {12.8f, -21.6f}, {9.9f, -13.6f}, {11.4f, -12.8f}}) {
        Headstone(on(p.x, p.y, kWest + 3 * p.y + 50));
    }
    for (const CVector3& sheep :
         {CVector3(-8.8f, 120, -17), {-9.9f, 40, -19.2f}, {-10.5f, 200, -14.6f}, {-2, 150, -11.8f}}) {
        Sheep(on(sheep.x, sheep.z, sheep.y));
    }
    BareTree(on(14.5f, -6.5f), 8.5f);
    Tree(on(-13.5f, -19), 7, kSummerLeaves);
    Tree(on(16, -25), 8, kAutumnLeaves);
}

void BuildShore(const Site& on) {
    House(on(-6.5f, 38, kEast), {.isOpen = true, .lamp = 9});
    const CBuilder jetty = on.at.At({-0.8f, kShoreLevel, 39.8f});
    Jetty(jetty, 0.85f, 5.3f);
    LampPost(jetty.At({-0.9f, 0, 4.5f}, kEast), 10);
    NetRack(on(-4.3f, 41.4f, 10));
    Barrel(on(-6.1f, 40.5f));
    Basket(on(-6.1f, 36.3f), kWool);
    Crate(on(-2.1f, 41.0f, 20), 0.5f);
    UpturnedBoat(on(-4.3f, 35.95f, 4));
    Gate(on(3.6f, 35.3f), 2.2f);
    LampPost(on(5.0f, 35.3f), 11);
    Signpost(on(2.1f, 35.2f, 70));
    on.Rails({{-6.5f, 35.35f}, {2.4f, 35.35f}});
    on.Rails({{4.8f, 35.35f}, {7.1f, 35.35f}, {7.1f, 41}});
    for (const Point2& p : {Point2{3.7f, 42.6f},
                            {3.9f, 43.8f},
                            {4.8f, 44.6f},
                            {6, 44.7f},
                            {7.2f, 44.9f},
                            {8.3f, 45.5f},
                            {9.9f, 44.4f},
                            {10.8f, 43},
                            {12, 42},
                            {-8, 42.2f},
                            {-9.4f, 42}}) {
        Reeds(on(p.x, p.y), 0.55f);
    }
    for (uint32_t i = 0; i < 260; ++i) {
        const float x = 24 * Random(i, 1) - 12;
        const float big = Random(i, 3);
        Boulder(on(x, 40.2f + 2 * Random(i, 2)), 0.035f + 0.11f * big * big * big);
    }
    Boulder(on(-3.6f, 43.2f), 0.6f);
    Boulder(on(-6.5f, 44), 0.9f);
    Tree(on(-12, 32.5f), 7.5f, kAutumnLeaves);
}

void BuildBetween(const Site& on) {
    // x, heading, z
    constexpr CVector3 kHouses[] = {{9.5f, 250, 10.5f}, {-4.5f, 130, 15}, {11, 230, 21}, {-3, 110, 25.5f},
                                    {-15, 150, 16},     {19, 200, 6},     {-17, 100, 27}};
    for (const CVector3& house : kHouses) {
        House(on(house.x, house.z, house.y));
    }
    for (uint32_t i = 0; i < 70; ++i) {
        const Point2 p{130 * Random(i, 11) - 65, 95 * Random(i, 12) - 60};
        if (std::abs(p.x) > 24 || p.y < -33) {
            Tree(on(p.x, p.y), 6 + 4 * Random(i, 13),
                 Lerp(kSummerLeaves, kAutumnLeaves, Smooth(0.5f, 1, Random(i, 14))));
        }
    }
}

// Counter-clockwise about all the ground that can be walked on; it reaches into the doorways.
const std::vector<Point2> kGreenAndHill = {
    {-3.6f, -4},     {2.4f, -4},       {2.4f, -14},      {-7, -14},       {-7, -22},       {8.5f, -22}, {8.5f, -18.65f},
    {9.4f, -18.05f}, {10.6f, -18.05f}, {10.6f, -16.95f}, {9.4f, -16.95f}, {8.5f, -16.35f}, {8.5f, -14}, {4.8f, -14},
    {4.8f, -4},      {6, -2},          {6, 5},           {-2.4f, 5},      {-2.4f, 7},      {-4.8f, 7},  {-4.8f, 5},
    {-6, 5},         {-6.15f, 3.9f},   {-7, 2.4f},       {-9, 2.4f},      {-9, -0.4f},     {-7, -0.4f}};
const std::vector<Point2> kShore = {{-6.5f, 35.5f}, {7, 35.5f},     {7, 44},         {4.2f, 44},     {4.2f, 41.2f},
                                    {3.2f, 41.2f},  {3.2f, 43.4f},  {0.8f, 43.4f},   {0.8f, 41.2f},  {-0.05f, 41.2f},
                                    {-0.05f, 45},   {-1.55f, 45},   {-1.55f, 41.2f}, {-6.5f, 41.2f}, {-6.5f, 38.6f},
                                    {-8.3f, 38.6f}, {-8.3f, 37.4f}, {-6.5f, 37.4f}};

}  // namespace

CVector3 OnGround(float x, float z) {
    return TheLand().On({x, z});
}

void BuildAroundChapel(const CBuilder& at) {
    LayLand(at, TheLand());
    for (const auto build : {BuildGreen, BuildHill, BuildShore, BuildBetween}) {
        build({at});
    }
}

Place OutdoorPlace(const std::string& name, const Patch& extent) {
    Place place{.name = name, .extent = extent};
    const CBuilder at(place);
    BuildAroundChapel(at);
    Chapel(Site{at}(kChapelDoor.x, kChapelDoor.y, kWest), 8);
    SowGrass(at, TheLand(), {extent.low - Point2{2, 3}, extent.high + Point2{2, 2}}, 330);
    place.barriers.push_back({kGreenAndHill, kHillLevel / 2});
    place.barriers.push_back({kShore, kShoreLevel});
    place.scenery.fill = {0.075f, 0.075f, 0.10f};
    place.scenery.mistLevel = kLoch;

    constexpr float kFar = 200;
    place.ambient = {0.46f, 0.44f, 0.52f};
    place.stageLamps.push_back({2, {kToSun * kFar, {3.4f, 1.2f, 0.45f}, 10 * kFar}});
    place.stageLamps.push_back({3, {CVector3(-0.5f, 0.55f, -0.67f) * kFar, {0.55f, 0.6f, 0.9f}, 10 * kFar}});
    place.shadowDirection = {-kToSun.x, -1.1f, -kToSun.z};
    return place;
}

}  // namespace scenery
