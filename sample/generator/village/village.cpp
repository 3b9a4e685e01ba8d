#include "sample/generator/village/village.h"

#include "sample/generator/paint/canvas.h"
#include "sample/generator/paint/noise.h"
#include "sample/generator/paint/shapes.h"
#include "sample/generator/village/stonework.h"

namespace {

float BoxDistance3(const CVector3& p, const CVector3& half, float round = 0.0f) {
    const CVector3 q{std::abs(p.x) - half.x + round, std::abs(p.y) - half.y + round, std::abs(p.z) - half.z + round};
    const CVector3 outside{std::max(q.x, 0.0f), std::max(q.y, 0.0f), std::max(q.z, 0.0f)};
    return std::sqrt(outside.LengthSquared()) + std::min(std::max({q.x, q.y, q.z}), 0.0f) - round;
}

// A place on the ground with a direction of its own.
struct Site {
    float x, z;
    float turn;  // radians about the upright

    CVector3 Local(const CVector3& p, float ground) const {
        const float c = std::cos(turn);
        const float s = std::sin(turn);
        const float dx = p.x - x;
        const float dz = p.z - z;
        return {dx * c - dz * s, p.y - ground, dx * s + dz * c};
    }
    CVector3 World(const CVector3& p, float ground) const {
        const float c = std::cos(turn);
        const float s = std::sin(turn);
        return {x + p.x * c + p.z * s, ground + p.y, z - p.x * s + p.z * c};
    }
};

// ---- Houses: their gables face along their own z ----

struct House {
    Site site;
    float halfWidth, wall, halfLength;
    float ground = 0.0f;

    float Ridge() const { return wall + halfWidth * 1.15f; }
    float Reach() const { return halfWidth + halfLength + 2.0f; }
};

const std::vector<House>& Houses() {
    static const std::vector<House> houses = [] {
        std::vector<House> list = {
            {{-13.5f, 47.0f, 0.9f}, 2.3f, 2.2f, 3.6f}, {{-19.5f, 56.0f, 0.3f}, 2.4f, 2.2f, 3.8f},
            {{-6.8f, 54.0f, -0.7f}, 2.3f, 2.3f, 3.4f}, {{-12.0f, 63.0f, 1.2f}, 2.5f, 2.4f, 4.0f},
            {{0.5f, 61.0f, 0.5f}, 2.4f, 2.3f, 3.6f},   {{7.5f, 55.0f, -1.0f}, 2.3f, 2.2f, 3.6f},
            {{-2.5f, 73.0f, 1.3f}, 2.5f, 2.4f, 4.0f},  {{11.0f, 66.0f, 0.4f}, 2.5f, 2.3f, 3.8f},
            {{-22.5f, 69.0f, 1.0f}, 2.4f, 2.3f, 3.6f}, {{18.5f, 73.0f, -0.6f}, 2.5f, 2.3f, 3.8f},
        };
        for (House& house : list) {
            house.ground = GroundHeight(house.site.x, house.site.z) - 0.15f;
        }
        return list;
    }();
    return houses;
}

float RoofDistance(const CVector3& p, float halfWidth, float eaves, float ridge, float halfLength) {
    const float rise = ridge - eaves;
    const float slope = std::sqrt(rise * rise + halfWidth * halfWidth);
    const float side = (std::abs(p.x) * rise + (p.y - ridge) * halfWidth) / slope;
    return std::max({side, eaves - p.y, std::abs(p.z) - halfLength});
}

float HouseDistance(const House& house, const CVector3& point) {
    const CVector3 p = house.site.Local(point, house.ground);
    const float walls = BoxDistance3(p - CVector3(0, house.wall * 0.5f, 0),
                                     {house.halfWidth, house.wall * 0.5f + 0.3f, house.halfLength}, 0.08f);
    const float thatch =
        RoofDistance(p, house.halfWidth + 0.45f, house.wall - 0.35f, house.Ridge(), house.halfLength + 0.35f) - 0.12f;
    const float chimney =
        BoxDistance3(p - CVector3(0.3f, house.Ridge(), house.halfLength * 0.55f), {0.36f, 0.8f, 0.36f});
    return std::min({walls, thatch, chimney});
}

// ---- The chapel: its front with the tower looks along -z ----

constexpr Site kChapel{13.6f, 33.0f, 0.52f};
constexpr float kNaveWidth = 2.6f;
constexpr float kNaveWall = 3.7f;
constexpr float kNaveRidge = 6.9f;
constexpr float kNaveLength = 5.2f;
constexpr CVector3 kTower{0.0f, 0.0f, -kNaveLength - 1.1f};
constexpr float kTowerWidth = 1.5f;
constexpr float kTowerWall = 8.0f;
constexpr float kSpire = 12.2f;

float ChapelGround() {
    static const float ground = GroundHeight(kChapel.x, kChapel.z) - 0.3f;
    return ground;
}

float ChapelDistance(const CVector3& point) {
    const CVector3 p = kChapel.Local(point, ChapelGround());
    const float nave =
        BoxDistance3(p - CVector3(0, kNaveWall * 0.5f, 0), {kNaveWidth, kNaveWall * 0.5f + 0.4f, kNaveLength});
    const float roof = RoofDistance(p, kNaveWidth + 0.35f, kNaveWall - 0.15f, kNaveRidge, kNaveLength + 0.15f);
    const CVector3 t = p - kTower;
    const float tower = BoxDistance3(t - CVector3(0, kTowerWall * 0.5f, 0),
                                     {kTowerWidth, kTowerWall * 0.5f + 0.4f, kTowerWidth}, 0.03f);
    const float cornice =
        BoxDistance3(t - CVector3(0, kTowerWall, 0), {kTowerWidth + 0.18f, 0.14f, kTowerWidth + 0.18f});
    const float up = (kSpire - t.y) / (kSpire - kTowerWall);
    const float spire =
        std::max((std::max(std::abs(t.x), std::abs(t.z)) - (kTowerWidth + 0.1f) * up) * 0.93f, kTowerWall - t.y);
    const CVector3 c = t - CVector3(0, kSpire + 0.55f, 0);
    const float cross = std::min(BoxDistance3(c, {0.06f, 0.62f, 0.06f}),
                                 BoxDistance3(c - CVector3(0, 0.16f, 0), {0.34f, 0.06f, 0.06f}));
    const CVector3 b{p.x, p.y - 1.2f, std::abs(std::abs(p.z) - 1.75f) - 1.75f};
    const float buttress = BoxDistance3(b, {kNaveWidth + 0.45f, 1.8f, 0.22f});
    return std::min({nave, roof, tower, cornice, spire, cross, buttress});
}

// ---- The standing stone: its carved face looks along -z ----

constexpr Site kStone{-3.05f, 7.6f, 0.16f};
constexpr float kStoneHeight = 4.75f;
constexpr float kStoneThickness = 0.42f;

float StoneGround() {
    static const float ground = GroundHeight(kStone.x, kStone.z);
    return ground;
}

// Upright though it leans a little.
CVector3 InStone(const CVector3& point) {
    CVector3 p = kStone.Local(point, StoneGround());
    p.x -= 0.035f * p.y;
    p.z -= 0.02f * p.y;
    return p;
}

float StoneHalfWidth(float height) {
    return 0.94f - 0.26f * Smooth(0.3f, kStoneHeight, height);
}

float StoneDistance(const CVector3& point) {
    const CVector3 p = InStone(point);
    const float top = kStoneHeight + 0.22f * p.x;
    const float half = (top + 0.8f) * 0.5f;
    const float wide = StoneHalfWidth(p.y);
    const float rough = BoxDistance3({p.x, p.y - top + half, p.z}, {wide, half, kStoneThickness}, 0.24f);
    if (rough > 0.3f) {
        return rough - 0.1f;
    }
    return rough + 0.13f * (Fractal(p * 1.1f, 2) - 0.5f) + 0.035f * (Noise(p * 5.0f) - 0.5f);
}

// Smaller stones lie about it.
struct Boulder {
    CVector3 place;
    float size;
};
constexpr Boulder kBoulders[] = {{{-4.75f, 0.0f, 7.9f}, 0.5f}, {{-1.3f, 0.0f, 8.4f}, 0.36f},
                                 {{-1.0f, 0.0f, 6.3f}, 0.2f},  {{3.9f, 0.0f, 8.2f}, 0.42f},
                                 {{4.7f, 0.0f, 8.9f}, 0.27f},  {{-4.2f, 0.0f, 5.6f}, 0.24f}};

const std::vector<CVector3>& BoulderHearts() {
    static const std::vector<CVector3> hearts = [] {
        std::vector<CVector3> list;
        for (const Boulder& boulder : kBoulders) {
            const float ground = GroundHeight(boulder.place.x, boulder.place.z);
            list.push_back(boulder.place + CVector3(0.0f, ground + boulder.size * 0.25f, 0.0f));
        }
        return list;
    }();
    return hearts;
}

float BoulderDistance(const CVector3& p) {
    float nearest = 1e9f;
    for (size_t i = 0; i < std::size(kBoulders); ++i) {
        const float size = kBoulders[i].size;
        const CVector3 q = p - BoulderHearts()[i];
        float distance = 0.7f * (std::sqrt(q.x * q.x * 0.7f + q.y * q.y * 1.7f + q.z * q.z) - size);
        if (distance < 0.25f) {
            distance += size * (0.55f * (Noise(p * 2.6f) - 0.5f) + 0.16f * (Noise(p * 7.0f) - 0.5f));
        }
        nearest = std::min(nearest, distance);
    }
    return nearest;
}

// ---- What things are made of ----

constexpr CVector3 kWindowGlow{3.0f, 1.15f, 0.26f};
constexpr CVector3 kGlassGlow{2.6f, 1.10f, 0.27f};

// 1 inside an opening with a round top, with its cross of wood or lead.
float Opening(float x, float y, float halfWidth, float height, float bars) {
    const float arch = std::max(y - height + halfWidth, 0.0f);
    const float inside = std::max(Length({x, arch}) - halfWidth, -y);
    const float bar = std::min(std::abs(x), std::abs(y - height * 0.5f)) - bars;
    return Smooth(0.015f, -0.015f, inside) * Smooth(-0.01f, 0.01f, bar);
}

Matter HouseMatter(const House& house, const CVector3& point) {
    const CVector3 p = house.site.Local(point, house.ground);
    const bool isRoof = p.y > house.wall - 0.5f && RoofDistance(p, house.halfWidth + 0.45f, house.wall - 0.35f,
                                                                house.Ridge(), house.halfLength + 0.35f) < 0.2f;
    const float grain = Fractal(CVector3(p.x * 3.0f, p.y * 9.0f, p.z * 14.0f), 2);
    if (isRoof) {
        return {CVector3(0.20f, 0.155f, 0.10f) * (0.5f + grain), {}, {}};
    }
    Matter matter{CVector3(0.40f, 0.37f, 0.33f) * (0.75f + 0.5f * grain), {}, {}};
    const bool isGable = std::abs(p.z) > house.halfLength - 0.12f;
    const float across = isGable ? std::abs(p.x) - 1.05f : std::abs(std::abs(p.z) - 1.25f);
    const float window = Opening(across, p.y - 1.0f, 0.5f, 1.05f, 0.04f);
    const float door = isGable ? Opening(p.x, p.y - 0.1f, 0.42f, 1.75f, -1.0f) : 0.0f;
    const bool isLit = Random(static_cast<uint32_t>(house.site.x * 10.0f + 900.0f), isGable, p.z > 0.0f) < 0.8f;
    matter.colour = matter.colour * (1.0f - window);
    matter.colour = Lerp(matter.colour, CVector3(0.10f, 0.055f, 0.03f), door);
    matter.glow = kWindowGlow * (window * (isLit ? 1.0f : 0.04f));
    return matter;
}

Matter ChapelMatter(const CVector3& point) {
    const CVector3 p = kChapel.Local(point, ChapelGround());
    const CVector3 t = p - kTower;
    const bool inTower = std::abs(t.x) < kTowerWidth + 0.3f && std::abs(t.z) < kTowerWidth + 0.3f;
    const bool isRoof =
        inTower ? t.y > kTowerWall + 0.12f
                : p.y > kNaveWall - 0.1f && std::abs(p.z) < kNaveLength + 0.2f &&
                      RoofDistance(p, kNaveWidth + 0.35f, kNaveWall - 0.15f, kNaveRidge, kNaveLength + 0.15f) < 0.06f &&
                      std::abs(p.z) < kNaveLength + 0.1f;
    if (isRoof) {
        return {CVector3(0.105f, 0.115f, 0.145f) * Masonry(inTower ? t.x + t.z : p.z, p.y * 1.3f, 0.24f), {}, {}};
    }
    const bool facesFront = std::abs(std::abs(inTower ? t.z : p.z) - (inTower ? kTowerWidth : kNaveLength)) < 0.1f;
    const float along = facesFront ? p.x : p.z;
    Matter matter{
        CVector3(0.37f, 0.35f, 0.33f) * Masonry(along, p.y, 0.42f) * (0.7f + 0.6f * Fractal(p * 1.4f, 2)), {}, {}};
    float window = 0.0f;
    float door = 0.0f;
    if (inTower) {
        const float sideways = facesFront ? t.x : t.z;
        window = std::max(Opening(std::abs(sideways) - 0.42f, t.y - 5.9f, 0.24f, 1.35f, -1.0f) * 0.32f,
                          facesFront ? 0.0f : Opening(sideways, t.y - 2.6f, 0.2f, 1.2f, 0.02f));
        if (facesFront) {
            door = Opening(t.x, t.y - 0.2f, 0.62f, 2.3f, -1.0f);
            const Point2 rose{t.x, t.y - 3.85f};
            const float spoke = std::abs(std::sin(std::atan2(rose.y, rose.x) * 4.0f)) * Length(rose) - 0.045f;
            window = std::max(window, Smooth(0.60f, 0.57f, Length(rose)) * Smooth(-0.01f, 0.02f, spoke) *
                                          Smooth(0.02f, 0.05f, std::abs(Length(rose) - 0.24f)));
        }
    } else if (!facesFront) {
        const float bay = std::abs(std::abs(p.z) - 1.75f);
        window = Opening(std::abs(p.z) < 0.9f ? p.z : bay, p.y - 1.25f, 0.30f, 1.9f, 0.022f);
    }
    const float frame = std::max(window, door);
    matter.colour = matter.colour * (1.0f - frame);
    matter.colour = matter.colour + CVector3(0.13f, 0.065f, 0.03f) * door;
    // Coloured panes among the golden ones.
    const float pane = CellNoise(along * 7.0f, p.y * 6.0f, 3);
    const CVector3 tint = pane < 0.14f   ? CVector3(0.95f, 0.35f, 0.25f)
                          : pane < 0.26f ? CVector3(0.45f, 0.65f, 1.6f)
                                         : CVector3(1, 1, 1);
    matter.glow = Times(kGlassGlow, tint) * window;
    return matter;
}

Matter StoneMatter(const CVector3& point, float width) {
    const CVector3 p = InStone(point);
    const float grain = Fractal(p * 7.0f, 4);
    const float lichen = Smooth(0.55f, 0.68f, Fractal(p * 2.3f + CVector3(9, 4, 1), 4));
    CVector3 colour = CVector3(0.30f, 0.30f, 0.31f) * (0.45f + 1.1f * grain);
    colour = Lerp(colour, CVector3(0.34f, 0.36f, 0.24f) * (0.5f + grain), lichen * 0.6f);
    colour = Lerp(colour, CVector3(0.10f, 0.14f, 0.06f), Smooth(1.0f, 0.0f, p.y) * Smooth(0.35f, 0.6f, grain) * 0.8f);
    Matter matter{colour, {}, {}};
    if (p.z < 0.0f && std::abs(p.x) < 0.8f && p.y < kStoneHeight - 0.4f) {
        const float wear = Smooth(0.12f, 0.42f, Fractal(p * 1.7f, 2));
        const float step = std::max(0.006f, width);
        const float depth = CarvingAt(p.x, p.y) * wear;
        matter.colour = matter.colour * (1.0f - 0.55f * depth);
        // The old stone still remembers: a breath of light in its cuts.
        matter.glow = CVector3(0.015f, 0.12f, 0.115f) * (depth * depth * Smooth(2.4f, 3.2f, p.y));
        const float strength = 0.055f * wear / step;
        matter.normal = CVector3(CarvingAt(p.x + step, p.y) - CarvingAt(p.x - step, p.y),
                                 CarvingAt(p.x, p.y + step) - CarvingAt(p.x, p.y - step), 0.0f) *
                        (strength * 0.5f);
    }
    const float rough = 0.55f;
    matter.normal =
        matter.normal + CVector3(Noise(p * 16.0f) - 0.5f, Noise(p * 16.0f + CVector3(7, 0, 0)) - 0.5f, 0.0f) * rough;
    return matter;
}

float PathDistance(float x, float z) {
    const float middle = 0.9f + 1.9f * std::sin(z * 0.095f) - 0.02f * z;
    return std::abs(x - middle) - 0.55f;
}

Matter GroundMatter(const CVector3& p) {
    const float patches = Fractal(p.x * 0.35f, p.z * 0.35f, 3);
    const float blades = Fractal(p.x * 5.0f, p.z * 2.2f, 3);
    CVector3 grass =
        Lerp(CVector3(0.085f, 0.115f, 0.045f), CVector3(0.20f, 0.17f, 0.075f), Smooth(0.35f, 0.65f, patches));
    grass = grass * (0.45f + 1.1f * blades);
    const float path = Smooth(0.25f, -0.2f, PathDistance(p.x, p.z) + 0.7f * (blades - 0.5f));
    const CVector3 earth = CVector3(0.23f, 0.175f, 0.125f) * (0.6f + 0.8f * Fractal(p.x * 3.0f, p.z * 3.0f, 3));
    const float shore = Smooth(kLochLevel + 0.5f, kLochLevel, p.y);
    Matter matter{Lerp(Lerp(grass, earth, path), CVector3(0.07f, 0.065f, 0.06f), shore), {}, {}};
    matter.normal = CVector3(blades - Fractal(p.x * 5.0f + 0.12f, p.z * 2.2f, 3), 0.0f,
                             blades - Fractal(p.x * 5.0f, p.z * 2.2f + 0.12f, 3)) *
                    (2.2f * (1.0f - path * 0.6f));
    return matter;
}

// Within 20 centimetres of the true one.
float RoughGroundHeight(float x, float z) {
    constexpr float kDotsPerMetre = 2.0f;
    constexpr float kLeft = -80.0f;
    constexpr float kNear = -10.0f;
    static const CField map = MakeField(320, 260, [](float column, float row) {
        return GroundHeight(kLeft + column / kDotsPerMetre, kNear + row / kDotsPerMetre);
    });
    return map.Between((x - kLeft) * kDotsPerMetre, (z - kNear) * kDotsPerMetre);
}

}  // namespace

float GroundHeight(float x, float z) {
    const float slope = -0.75f - 0.03f * z - 5.4f * Smooth(7.5f, 36.0f, z);
    const float shore = -2.2f * Smooth(76.0f, 98.0f, z + 0.15f * x);
    const float dx = x - 12.5f;
    const float dz = z - 31.0f;
    const float mound = 4.4f * std::exp(-(dx * dx + dz * dz) * 0.0055f);
    const float left = 1.6f * std::exp(-((x + 15.0f) * (x + 15.0f) + (z - 22.0f) * (z - 22.0f)) * 0.006f);
    const float path = -0.10f * Smooth(0.5f, -0.3f, PathDistance(x, z));
    return slope + shore + mound + left + path + 0.9f * (Noise(x * 0.13f, z * 0.13f) - 0.5f) +
           0.16f * (Noise(x * 0.9f, z * 0.9f) - 0.5f);
}

float VillageDistance(const CVector3& p) {
    // High above the ground a rough map of it will do.
    const float above = p.y - RoughGroundHeight(p.x, p.z);
    float nearest = above > 0.5f ? (above - 0.2f) * 0.8f : (p.y - GroundHeight(p.x, p.z)) * 0.8f;
    // A thing is looked at closely only when its surroundings are nearer than all else.
    const auto consider = [&](float x, float z, float reach, const auto& distance) {
        const float away = std::sqrt((p.x - x) * (p.x - x) + (p.z - z) * (p.z - z)) - reach;
        if (away < nearest) {
            nearest = std::min(nearest, away > 0.5f ? away : distance());
        }
    };
    consider(kStone.x, kStone.z, 1.6f, [&] { return StoneDistance(p) * 0.85f; });
    consider(kChapel.x, kChapel.z, 9.5f, [&] { return ChapelDistance(p); });
    if (p.z < 11.0f && p.y < 1.5f) {
        nearest = std::min(nearest, BoulderDistance(p));
    }
    if (p.z > 38.0f) {
        for (const House& house : Houses()) {
            consider(house.site.x, house.site.z, house.Reach(), [&] { return HouseDistance(house, p); });
        }
    }
    return nearest;
}

Matter VillageMatter(const CVector3& point, float width) {
    constexpr float kTouch = 0.04f;
    const float touch = std::min(kTouch + width, point.y - GroundHeight(point.x, point.z) - 0.02f);
    const auto isNear = [&](const Site& site, float reach) {
        return Length({point.x - site.x, point.z - site.z}) < reach;
    };
    if (isNear(kStone, 1.9f) && StoneDistance(point) < touch) {
        Matter matter = StoneMatter(point, width);
        // From the stone's own directions into the village's.
        const CVector3 n = matter.normal;
        matter.normal = {n.x * std::cos(kStone.turn), n.y, -n.x * std::sin(kStone.turn)};
        return matter;
    }
    if (isNear(kChapel, 10.0f) && ChapelDistance(point) < touch) {
        return ChapelMatter(point);
    }
    for (const House& house : Houses()) {
        if (isNear(house.site, house.Reach()) && HouseDistance(house, point) < touch) {
            return HouseMatter(house, point);
        }
    }
    if (point.z < 11.0f && BoulderDistance(point) < touch) {
        const float grain = Fractal(point * 6.0f, 4);
        return {CVector3(0.27f, 0.27f, 0.27f) * (0.4f + 1.2f * grain), {}, {}};
    }
    return GroundMatter(point);
}

const std::vector<Lamp>& VillageLamps() {
    static const std::vector<Lamp> lamps = [] {
        std::vector<Lamp> list;
        // Candles at the foot of the stone.
        constexpr CVector3 kCandles[] = {
            {-0.55f, 0.34f, -0.95f}, {-0.16f, 0.22f, -1.12f}, {0.20f, 0.40f, -0.98f}, {0.62f, 0.25f, -0.90f}};
        for (const CVector3& candle : kCandles) {
            list.push_back({kStone.World(candle, StoneGround()), CVector3(1.0f, 0.42f, 0.11f) * 0.46f, 5.0f, 0.12f});
        }
        // The lantern at the chapel's door, and the light that falls from its windows.
        const auto chapel = [&](const CVector3& place) { return kChapel.World(place, ChapelGround()); };
        list.push_back({chapel({1.15f, 2.2f, -kNaveLength - 3.2f}), CVector3(1.0f, 0.55f, 0.2f) * 2.2f, 9.0f, 0.2f});
        list.push_back({chapel({-kNaveWidth - 1.8f, 0.9f, 0.0f}), CVector3(1.0f, 0.55f, 0.2f) * 1.9f, 8.0f, 0.0f});
        for (const House& house : Houses()) {
            list.push_back({house.site.World({0.0f, 1.1f, -house.halfLength - 1.3f}, house.ground),
                            CVector3(1.0f, 0.5f, 0.17f) * 1.7f, 8.0f, 0.0f});
        }
        return list;
    }();
    return lamps;
}

std::vector<CVector3> VillageChimneys() {
    std::vector<CVector3> places;
    for (const House& house : Houses()) {
        places.push_back(house.site.World({0.3f, house.Ridge() + 0.9f, house.halfLength * 0.55f}, house.ground));
    }
    return places;
}
