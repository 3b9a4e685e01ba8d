#include "sample/generator/room/room.h"

#include <algorithm>
#include <cmath>

#include "sample/generator/paint/noise.h"
#include "sample/generator/paint/shapes.h"

namespace {

constexpr CVector3 kStone{0.58f, 0.54f, 0.48f};
constexpr CVector3 kDarkStone{0.42f, 0.40f, 0.38f};
constexpr CVector3 kOak{0.42f, 0.27f, 0.15f};
constexpr CVector3 kDarkOak{0.27f, 0.17f, 0.10f};
constexpr CVector3 kPine{0.60f, 0.43f, 0.26f};
constexpr CVector3 kWhitewash{0.80f, 0.76f, 0.66f};
constexpr CVector3 kRed{0.55f, 0.12f, 0.10f};
constexpr CVector3 kBlue{0.14f, 0.22f, 0.42f};
constexpr CVector3 kIron{0.20f, 0.20f, 0.22f};
constexpr CVector3 kSky{0.78f, 0.90f, 1.00f};
constexpr CVector3 kFire{1.00f, 0.55f, 0.16f};
constexpr CVector3 kFlame{1.00f, 0.90f, 0.55f};

constexpr float kCeiling = -3.6f;

class RoomBuilder {
public:
    std::vector<RoomBox> Build() {
        AddWalls();
        AddCeiling();
        for (const float x : {-2.4f, 2.4f}) {
            for (const float z : {-1.7f, 1.7f}) {
                AddPillar(x, z);
            }
        }
        AddHearth();
        AddDoor();
        AddTable();
        AddStores();
        AddCloths();
        return std::move(boxes);
    }

private:
    void Add(const CVector3& low, const CVector3& high, const CVector3& colour,
             RoomPattern pattern = RoomPattern::Plain, bool solid = true) {
        boxes.push_back({low, high, colour, pattern, solid});
    }

    void AddWalls() {
        Add({-5, 0, -4}, {5, 0.3f, 4}, kStone, RoomPattern::Flags);
        Add({-5.5f, kCeiling, -4}, {-5, 0, 4}, kStone, RoomPattern::Stones);
        Add({5, kCeiling, -4}, {5.5f, 0, 4}, kStone, RoomPattern::Stones);
        Add({-5.5f, kCeiling, -4.5f}, {5.5f, 0, -4}, kWhitewash, RoomPattern::Plaster);
        // The wall with the two windows, in pieces around them, and the sky behind.
        Add({-5.5f, -1.1f, 4}, {5.5f, 0, 4.5f}, kStone, RoomPattern::Stones);
        Add({-5.5f, kCeiling, 4}, {5.5f, -2.7f, 4.5f}, kStone, RoomPattern::Stones);
        const float edges[] = {-5.5f, -3.6f, -2.4f, 2.4f, 3.6f, 5.5f};
        for (int i = 0; i < 6; i += 2) {
            Add({edges[i], -2.7f, 4}, {edges[i + 1], -1.1f, 4.5f}, kStone, RoomPattern::Stones);
        }
        Add({-5.5f, -2.9f, 4.6f}, {5.5f, -0.9f, 4.7f}, kSky, RoomPattern::Glow, false);
        for (const float x : {-3.0f, 3.0f}) {
            Add({x - 0.7f, -1.1f, 3.88f}, {x + 0.7f, -1.02f, 4.4f}, kDarkOak, RoomPattern::Planks, false);
            Add({x - 0.03f, -2.7f, 4.15f}, {x + 0.03f, -1.1f, 4.21f}, kDarkOak, RoomPattern::Plain, false);
            Add({x - 0.6f, -1.95f, 4.15f}, {x + 0.6f, -1.89f, 4.21f}, kDarkOak, RoomPattern::Plain, false);
        }
    }

    void AddCeiling() {
        Add({-5.5f, kCeiling - 0.3f, -4.5f}, {5.5f, kCeiling, 4.5f}, kPine, RoomPattern::Planks, false);
        for (int i = 0; i < 5; ++i) {
            const float x = -4.4f + 2.2f * static_cast<float>(i);
            Add({x - 0.13f, kCeiling, -4}, {x + 0.13f, kCeiling + 0.28f, 4}, kDarkOak, RoomPattern::Planks, false);
        }
        for (const float z : {-1.7f, 1.7f}) {
            Add({-5, kCeiling + 0.28f, z - 0.16f}, {5, kCeiling + 0.55f, z + 0.16f}, kOak, RoomPattern::Planks, false);
        }
    }

    void AddPillar(float x, float z) {
        const auto block = [this, x, z](float half, float top, float bottom, const CVector3& colour) {
            Add({x - half, top, z - half}, {x + half, bottom, z + half}, colour, RoomPattern::Stones);
        };
        block(0.34f, -0.28f, 0, kDarkStone);
        block(0.24f, -2.72f, -0.28f, kStone);
        block(0.33f, kCeiling + 0.55f, -2.72f, kDarkStone);
        // A candle on an iron arm, on the side of the middle aisle.
        const float side = z < 0 ? 1.0f : -1.0f;
        const float tip = z + side * 0.42f;
        Add({x - 0.02f, -1.92f, std::min(z, tip)}, {x + 0.02f, -1.88f, std::max(z, tip)}, kIron, RoomPattern::Plain,
            false);
        Add({x - 0.03f, -2.06f, tip - 0.03f}, {x + 0.03f, -1.92f, tip + 0.03f}, kWhitewash, RoomPattern::Plain, false);
        Add({x - 0.015f, -2.12f, tip - 0.015f}, {x + 0.015f, -2.06f, tip + 0.015f}, kFlame, RoomPattern::Glow, false);
    }

    void AddHearth() {
        Add({-5, -0.12f, -1.3f}, {-3.9f, 0, 1.3f}, kDarkStone, RoomPattern::Flags);
        Add({-5, -1.5f, -1.15f}, {-4.2f, -0.12f, -0.75f}, kDarkStone, RoomPattern::Stones);
        Add({-5, -1.5f, 0.75f}, {-4.2f, -0.12f, 1.15f}, kDarkStone, RoomPattern::Stones);
        Add({-5, -1.72f, -1.3f}, {-4.1f, -1.5f, 1.3f}, kOak, RoomPattern::Planks);
        Add({-5, kCeiling, -0.9f}, {-4.4f, -1.72f, 0.9f}, kWhitewash, RoomPattern::Plaster);
        Add({-5, -1.5f, -0.75f}, {-4.92f, -0.12f, 0.75f}, {0.07f, 0.06f, 0.06f}, RoomPattern::Stones);
        // Logs and the fire between them.
        Add({-4.75f, -0.26f, -0.45f}, {-4.6f, -0.12f, 0.45f}, kDarkOak, RoomPattern::Planks);
        Add({-4.45f, -0.26f, -0.4f}, {-4.3f, -0.12f, 0.4f}, kDarkOak, RoomPattern::Planks);
        Add({-4.6f, -0.24f, -0.36f}, {-4.45f, -0.12f, 0.36f}, kFire, RoomPattern::Glow, false);
        const float flames[][3] = {{-0.2f, 0.07f, 0.62f}, {-0.04f, 0.09f, 0.80f}, {0.14f, 0.06f, 0.54f}};
        for (const auto& [z, half, top] : flames) {
            Add({-4.56f, -top, z - half}, {-4.49f, -0.24f, z + half}, kFire, RoomPattern::Glow, false);
            Add({-4.55f, -top - 0.1f, z - half / 2}, {-4.5f, -top, z + half / 2}, kFlame, RoomPattern::Glow, false);
        }
        // Jugs on the mantelpiece.
        for (const float z : {-1.0f, -0.7f, 0.95f}) {
            Add({-4.75f, -1.95f, z - 0.08f}, {-4.59f, -1.72f, z + 0.08f}, {0.62f, 0.33f, 0.20f}, RoomPattern::Plain,
                false);
        }
    }

    void AddDoor() {
        Add({4.93f, -2.25f, -0.6f}, {5, 0, 0.6f}, kOak, RoomPattern::Planks);
        for (const float z : {-0.74f, 0.6f}) {
            Add({4.86f, -2.25f, z}, {5, 0, z + 0.14f}, kDarkOak, RoomPattern::Planks);
        }
        Add({4.84f, -2.45f, -0.84f}, {5, -2.25f, 0.84f}, kDarkOak, RoomPattern::Planks);
        for (const float y : {-1.9f, -0.4f}) {
            Add({4.91f, y - 0.05f, -0.6f}, {4.94f, y + 0.05f, 0.3f}, kIron, RoomPattern::Plain, false);
        }
        Add({4.87f, -1.15f, 0.4f}, {4.93f, -1.05f, 0.46f}, kIron, RoomPattern::Plain, false);
    }

    void AddTable() {
        Add({-1.1f, -0.80f, 0.55f}, {1.5f, -0.73f, 1.45f}, kPine, RoomPattern::Planks);
        for (const float x : {-0.95f, 1.25f}) {
            for (const float z : {0.65f, 1.25f}) {
                Add({x, -0.73f, z}, {x + 0.1f, 0, z + 0.1f}, kOak);
            }
        }
        for (const float z : {0.05f, 1.7f}) {
            Add({-1.0f, -0.46f, z}, {1.4f, -0.41f, z + 0.28f}, kPine, RoomPattern::Planks);
            for (const float x : {-0.85f, 1.15f}) {
                Add({x, -0.41f, z + 0.04f}, {x + 0.1f, 0, z + 0.24f}, kOak);
            }
        }
        Add({-0.5f, -0.88f, 0.85f}, {-0.15f, -0.80f, 1.05f}, {0.72f, 0.48f, 0.22f}, RoomPattern::Plain, false);
        Add({0.35f, -1.04f, 0.92f}, {0.51f, -0.80f, 1.08f}, {0.30f, 0.42f, 0.40f}, RoomPattern::Plain, false);
        for (const float x : {0.05f, 0.75f, 1.1f}) {
            Add({x, -0.90f, 0.7f}, {x + 0.08f, -0.80f, 0.78f}, kDarkOak, RoomPattern::Plain, false);
        }
    }

    void AddStores() {
        // A chest, crates, and shelves on the white wall.
        Add({3.9f, -0.50f, -3.9f}, {4.9f, -0.08f, -3.3f}, kOak, RoomPattern::Planks);
        Add({3.86f, -0.62f, -3.94f}, {4.94f, -0.50f, -3.26f}, kDarkOak, RoomPattern::Planks);
        Add({4.34f, -0.56f, -3.27f}, {4.46f, -0.42f, -3.24f}, kIron, RoomPattern::Plain, false);
        Add({-4.9f, -0.75f, -3.9f}, {-4.15f, 0, -3.15f}, kPine, RoomPattern::Planks);
        Add({-4.05f, -0.55f, -3.9f}, {-3.5f, 0, -3.35f}, kPine, RoomPattern::Planks);
        Add({-4.8f, -1.25f, -3.8f}, {-4.3f, -0.75f, -3.3f}, kOak, RoomPattern::Planks);
        const CVector3 pots[] = {{0.62f, 0.33f, 0.20f}, kBlue, {0.35f, 0.45f, 0.25f}, kRed, kDarkOak};
        for (int shelf = 0; shelf < 2; ++shelf) {
            const float y = -1.3f - 0.55f * static_cast<float>(shelf);
            Add({-1.6f, y, -4}, {1.6f, y + 0.05f, -3.72f}, kOak, RoomPattern::Planks, false);
            for (int i = 0; i < 8; ++i) {
                const float x = -1.45f + 0.38f * static_cast<float>(i);
                const float height = 0.16f + 0.05f * static_cast<float>((i * 5 + shelf * 3) % 4);
                Add({x, y - height, -3.95f}, {x + 0.17f, y, -3.78f}, pots[(i * 3 + shelf) % 5], RoomPattern::Plain,
                    false);
            }
        }
    }

    void AddCloths() {
        Add({-1.9f, -0.015f, -1.2f}, {2.0f, 0, -0.2f}, kRed, RoomPattern::Cloth, false);
        for (const float z : {-2.9f, 2.0f}) {
            Add({4.96f, -2.7f, z}, {5, -1.0f, z + 0.9f}, z < 0 ? kBlue : kRed, RoomPattern::Cloth, false);
        }
        Add({-0.55f, -2.9f, 3.96f}, {0.55f, -1.2f, 4}, kBlue, RoomPattern::Cloth, false);
    }

    std::vector<RoomBox> boxes;
};

// The point on the side it lies on: u along the side, v down it or across the floor.
struct Surface {
    float u, v;
    float width, height;  // of the side
    float side;           // tells the sides of a box apart
};

Surface OnSurface(const RoomBox& box, const CVector3& p) {
    const CVector3 size = box.high - box.low;
    const CVector3 q = p - box.low;
    const float toX = std::min(std::fabs(p.x - box.low.x), std::fabs(p.x - box.high.x));
    const float toY = std::min(std::fabs(p.y - box.low.y), std::fabs(p.y - box.high.y));
    const float toZ = std::min(std::fabs(p.z - box.low.z), std::fabs(p.z - box.high.z));
    if (toX <= toY && toX <= toZ) {
        return {q.z, q.y, size.z, size.y, 1};
    }
    return toY <= toZ ? Surface{q.x, q.z, size.x, size.z, 2} : Surface{q.x, q.y, size.x, size.y, 3};
}

// Every seed has a grain of its own.
float Grain(float u, float v, float seed) {
    return Fractal(u + 31 * seed, v, 3);
}

// Rows of blocks, every second one moved by half a block. Dark and sunk between them.
float Blocks(const Surface& s, float width, float height, float joint) {
    const float row = std::floor(s.v / height);
    const float u = s.u / width + (static_cast<int>(row) % 2 == 0 ? 0.0f : 0.5f);
    const float edge = std::min({Fraction(u) * width, (1 - Fraction(u)) * width, Fraction(s.v / height) * height,
                                 (1 - Fraction(s.v / height)) * height});
    const float block = 0.82f + 0.26f * CellNoise(u, row, s.side);
    const float worn = 0.86f + 0.28f * Grain(s.u * 9, s.v * 9, s.side);
    return block * worn * (edge < joint ? 0.55f : edge < 2.5f * joint ? 0.88f : 1.0f);
}

float Planks(Surface s) {
    if (s.height > s.width) {
        std::swap(s.u, s.v);
        std::swap(s.width, s.height);
    }
    constexpr float kPlank = 0.17f;
    const float plank = s.v / kPlank;
    const float edge = std::min(Fraction(plank), 1 - Fraction(plank));
    const float tone = 0.84f + 0.24f * CellNoise(plank, s.side, 7);
    const float grain = 0.80f + 0.40f * Grain(s.u * 2.5f, s.v * 45, std::floor(plank));
    return tone * grain * (edge < 0.04f && s.height > kPlank ? 0.5f : 1.0f);
}

// Stripes within a border of gold.
CVector3 Cloth(const Surface& s, const CVector3& colour) {
    constexpr CVector3 kGold{0.80f, 0.62f, 0.24f};
    const float edge = std::min({s.u, s.v, s.width - s.u, s.height - s.v});
    const float weave = 0.9f + 0.1f * Grain(s.u * 60, s.v * 60, 3);
    if (edge > 0.05f && edge < 0.09f) {
        return kGold * weave;
    }
    const float diamonds = std::fabs(Fraction(s.u / 0.3f) - 0.5f) + std::fabs(Fraction(s.v / 0.3f) - 0.5f);
    const bool inside = edge > 0.13f;
    if (inside && diamonds < 0.16f) {
        return kGold * weave;
    }
    return colour * (inside && diamonds < 0.34f ? 0.7f * weave : weave);
}

}  // namespace

const std::vector<RoomBox>& RoomBoxes() {
    static const std::vector<RoomBox> boxes = RoomBuilder().Build();
    return boxes;
}

const std::vector<RoomLamp>& RoomLamps() {
    static const std::vector<RoomLamp> lamps = {
        {{-4.2f, -0.75f, 0}, {1.00f, 0.55f, 0.22f}, 1.5f, 7},        // the fire
        {{-3.0f, -2.1f, 3.6f}, {0.62f, 0.72f, 0.85f}, 1.5f, 7},      // daylight through the windows
        {{3.0f, -2.1f, 3.6f}, {0.62f, 0.72f, 0.85f}, 1.5f, 7},       //
        {{2.4f, -2.3f, -1.1f}, {0.62f, 0.48f, 0.26f}, 0.6f, 4.5f},   // the candles of the far side
        {{-2.4f, -2.3f, -1.1f}, {0.50f, 0.38f, 0.20f}, 0.6f, 4.5f},  //
    };
    return lamps;
}

CVector3 RoomColour(const RoomBox& box, const CVector3& point) {
    const Surface s = OnSurface(box, point);
    switch (box.pattern) {
        case RoomPattern::Stones:
            return box.colour * Blocks(s, 0.62f, 0.30f, 0.012f);
        case RoomPattern::Flags:
            return box.colour * Blocks(s, 1.0f, 0.8f, 0.014f);
        case RoomPattern::Planks:
            return box.colour * Planks(s);
        case RoomPattern::Plaster:
            return box.colour * (0.88f + 0.18f * Grain(s.u * 1.7f, s.v * 1.7f, s.side));
        case RoomPattern::Cloth:
            return Cloth(s, box.colour);
        case RoomPattern::Plain:
            return box.colour * (0.92f + 0.12f * Grain(s.u * 14, s.v * 14, s.side));
        case RoomPattern::Glow:
            break;
    }
    return box.colour;
}
