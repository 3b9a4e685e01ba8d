#include "sample/generator/room/panorama.h"

#include <algorithm>
#include <cmath>

#include "sample/generator/paint/noise.h"
#include "sample/generator/paint/parallel.h"
#include "sample/generator/paint/shapes.h"
#include "sample/generator/room/room.h"

namespace {

using Floats = float __attribute__((vector_size(16)));
constexpr int kLanes = 4;
constexpr float kFar = 1000;

float Component(const CVector3& v, int axis) {
    return axis == 0 ? v.x : axis == 1 ? v.y : v.z;
}

struct Ray {
    CVector3 from, direction;
    CVector3 At(float t) const { return from + direction * t; }
};

struct Hit {
    float t = kFar;
    int box = -1;
};

// Boxes side by side, four of which are tested at once.
class BoxSet {
public:
    template <class Wanted>
    explicit BoxSet(Wanted wanted) {
        const std::vector<RoomBox>& boxes = RoomBoxes();
        for (size_t i = 0; i < boxes.size(); ++i) {
            if (wanted(boxes[i])) {
                Add(boxes[i], static_cast<int>(i));
            }
        }
    }

    Hit Nearest(const Ray& ray) const {
        Hit hit;
        const Slopes slopes(ray);
        for (const Group& group : groups) {
            const Floats entry = slopes.Entry(group, hit.t);
            for (int lane = 0; lane < kLanes; ++lane) {
                if (entry[lane] < hit.t) {
                    hit = {entry[lane], group.index[lane]};
                }
            }
        }
        return hit;
    }

    bool Blocks(const Ray& ray, float length) const {
        const Slopes slopes(ray);
        return std::any_of(groups.begin(), groups.end(), [&](const Group& group) {
            const Floats entry = slopes.Entry(group, length);
            bool any = false;
            for (int lane = 0; lane < kLanes; ++lane) {
                any |= entry[lane] < length;
            }
            return any;
        });
    }

private:
    struct Group {
        Floats low[3], high[3];
        int index[kLanes];
    };

    struct Slopes {
        float from[3], inverse[3];
        explicit Slopes(const Ray& ray) {
            for (int axis = 0; axis < 3; ++axis) {
                const float slope = Component(ray.direction, axis);
                from[axis] = Component(ray.from, axis);
                inverse[axis] = 1 / (std::fabs(slope) < 1e-7f ? 1e-7f : slope);
            }
        }
        // Where the ray comes into each box; `length` for those that it misses.
        Floats Entry(const Group& group, float length) const {
            Floats first = Floats{};
            Floats last = Floats{} + length;
            for (int axis = 0; axis < 3; ++axis) {
                const Floats a = (group.low[axis] - from[axis]) * inverse[axis];
                const Floats b = (group.high[axis] - from[axis]) * inverse[axis];
                const Floats in = a < b ? a : b;
                const Floats out = a < b ? b : a;
                first = in > first ? in : first;
                last = out < last ? out : last;
            }
            return first < last ? first : Floats{} + length;
        }
    };

    void Add(const RoomBox& box, int index) {
        const int lane = count++ % kLanes;
        if (lane == 0) {
            Group empty{};
            for (int axis = 0; axis < 3; ++axis) {
                empty.low[axis] += kFar;
                empty.high[axis] += kFar;
            }
            groups.push_back(empty);
        }
        for (int axis = 0; axis < 3; ++axis) {
            groups.back().low[axis][lane] = Component(box.low, axis);
            groups.back().high[axis][lane] = Component(box.high, axis);
        }
        groups.back().index[lane] = index;
    }

    std::vector<Group> groups;
    int count = 0;
};

// Points spread evenly over the unit square: the same ones for every place, so that no grain shows.
CVector3 SpreadPoint(int i, int count) {
    return {(static_cast<float>(i) + 0.5f) / static_cast<float>(count), Fraction(static_cast<float>(i) * 0.618034f), 0};
}

// The light on every side of every box that the eye can see, in a grid of points. Between them it changes evenly.
class RoomLight {
public:
    RoomLight() : casting([](const RoomBox& box) { return box.pattern != RoomPattern::Glow; }) {
        for (const RoomBox& box : RoomBoxes()) {
            for (int side = 0; side < 6; ++side) {
                sheets.emplace_back(box, side);
            }
        }
        InParallel(static_cast<int>(sheets.size()), [this](int i) { Fill(sheets[static_cast<size_t>(i)]); });
    }

    CVector3 At(int box, int side, const CVector3& p) const {
        const Sheet& sheet = sheets[static_cast<size_t>(box * 6 + side)];
        const float u = sheet.Place(0, Component(p, sheet.across));
        const float v = sheet.Place(1, Component(p, sheet.down));
        const int column = std::min(static_cast<int>(u), sheet.points[0] - 2);
        const int row = std::min(static_cast<int>(v), sheet.points[1] - 2);
        CVector3 sum;
        float shares = 1e-6f;
        for (int corner = 0; corner < 4; ++corner) {
            const int x = column + corner % 2;
            const int y = row + corner / 2;
            const CVector4& light = sheet.light[static_cast<size_t>(y * sheet.points[0] + x)];
            const float share = (1 - std::fabs(u - static_cast<float>(x))) * (1 - std::fabs(v - static_cast<float>(y)));
            sum = sum + CVector3(light.x, light.y, light.z) * (share * light.w);
            shares += share * light.w;
        }
        return sum / shares;
    }

private:
    static constexpr float kSpacing = 0.06f;
    static constexpr float kAbove = 0.004f;  // how far off the surface the light is gathered

    // Side 0 looks along -x, 1 along +x, 2 along -y and so on.
    struct Sheet {
        int axis, across, down;
        float plane, toward;  // the side's place along the axis and the direction it looks in
        float low[2], high[2];
        int points[2];
        std::vector<CVector4> light;  // w is 0 for points inside another box

        Sheet(const RoomBox& box, int side)
            : axis(side / 2), across((axis + 1) % 3), down((axis + 2) % 3), toward(side % 2 ? 1.0f : -1.0f) {
            plane = Component(side % 2 ? box.high : box.low, axis);
            for (int i = 0; i < 2; ++i) {
                const int along = i == 0 ? across : down;
                low[i] = Component(box.low, along);
                high[i] = Component(box.high, along);
                points[i] = 2 + static_cast<int>((high[i] - low[i]) / kSpacing);
            }
        }

        bool FacesEye() const { return (Component(kRoomEye, axis) - plane) * toward > 0; }
        float Place(int i, float coordinate) const {
            const float part = (coordinate - low[i]) / (high[i] - low[i]);
            return std::clamp(part, 0.0f, 1.0f) * static_cast<float>(points[i] - 1);
        }
        CVector3 Point(int x, int y) const {
            const float parts[] = {static_cast<float>(x) / static_cast<float>(points[0] - 1),
                                   static_cast<float>(y) / static_cast<float>(points[1] - 1)};
            float p[3];
            p[axis] = plane + toward * kAbove;
            for (int i = 0; i < 2; ++i) {
                // Off the edges, where boxes touch.
                const float inset = std::min(kAbove, (high[i] - low[i]) / 4);
                p[i == 0 ? across : down] = std::lerp(low[i] + inset, high[i] - inset, parts[i]);
            }
            return {p[0], p[1], p[2]};
        }
        CVector3 Turned(float outward, float a, float b) const {
            float p[3];
            p[axis] = toward * outward;
            p[across] = a;
            p[down] = b;
            return {p[0], p[1], p[2]};
        }
    };

    void Fill(Sheet& sheet) const {
        if (!sheet.FacesEye()) {
            return;
        }
        for (int y = 0; y < sheet.points[1]; ++y) {
            for (int x = 0; x < sheet.points[0]; ++x) {
                const CVector3 p = sheet.Point(x, y);
                const CVector3 light = IsInside(p) ? CVector3() : Gather(sheet, p);
                sheet.light.push_back({light.x, light.y, light.z, IsInside(p) ? 0.0f : 1.0f});
            }
        }
    }

    static bool IsInside(const CVector3& p) {
        return std::any_of(RoomBoxes().begin(), RoomBoxes().end(), [&p](const RoomBox& box) {
            return p.x > box.low.x && p.x < box.high.x && p.y > box.low.y && p.y < box.high.y && p.z > box.low.z &&
                   p.z < box.high.z;
        });
    }

    CVector3 Gather(const Sheet& sheet, const CVector3& p) const {
        CVector3 light = kRoomAmbient * (1.7f * Openness(sheet, p));
        for (const RoomLamp& lamp : RoomLamps()) {
            light = light + lamp.colour * LampShare(lamp, sheet.Turned(1, 0, 0), p);
        }
        return light;
    }

    // How much of the half space before the surface is free nearby: corners and the ground under furniture are dark.
    float Openness(const Sheet& sheet, const CVector3& p) const {
        constexpr int kRays = 24;
        constexpr float kReach = 1.4f;
        float open = 0;
        for (int i = 0; i < kRays; ++i) {
            const CVector3 spread = SpreadPoint(i, kRays);
            const float radius = std::sqrt(spread.x);
            const float angle = 6.2831853f * spread.y;
            const Ray ray = {p,
                             sheet.Turned(std::sqrt(1 - spread.x), radius * std::cos(angle), radius * std::sin(angle))};
            const float free = std::min(casting.Nearest(ray).t / kReach, 1.0f);
            open += free * (2 - free);
        }
        return open / kRays;
    }

    float LampShare(const RoomLamp& lamp, const CVector3& normal, const CVector3& p) const {
        constexpr int kRays = 20;
        constexpr float kRadius = 0.16f;
        const CVector3 toLamp = lamp.position - p;
        const float distance = std::sqrt(toLamp.LengthSquared());
        const float strength = std::clamp((lamp.end - distance) / (lamp.end - lamp.start), 0.0f, 1.0f);
        const float slant = Dot(normal, toLamp) / std::max(distance, 0.01f);
        if (strength <= 0 || slant <= 0) {
            return 0;
        }
        int free = 0;
        for (int i = 0; i < kRays; ++i) {
            // A ball of light, sampled on its surface.
            const CVector3 spread = SpreadPoint(i, kRays);
            const float height = 2 * spread.x - 1;
            const float ring = std::sqrt(1 - height * height);
            const float angle = 6.2831853f * spread.y;
            const CVector3 onBall(ring * std::cos(angle), height, ring * std::sin(angle));
            free += !casting.Blocks({p, toLamp + onBall * kRadius}, 1.0f);
        }
        return strength * slant * static_cast<float>(free) / kRays;
    }

    BoxSet casting;
    std::vector<Sheet> sheets;
};

// The rays of a face: straight ahead, to the right and down. One texel of each side overlaps with the next face.
struct FaceRays {
    CVector3 ahead, right, down;
    CVector3 Through(float x, float y) const {
        constexpr float kMiddle = kPanoramaSide / 2;
        return ahead + right * ((x - kMiddle) / (kMiddle - 1)) + down * ((y - kMiddle) / (kMiddle - 1));
    }
};
constexpr FaceRays kFaces[6] = {{{0, 0, 1}, {1, 0, 0}, {0, 1, 0}},  {{0, 0, -1}, {-1, 0, 0}, {0, 1, 0}},
                                {{0, -1, 0}, {1, 0, 0}, {0, 0, 1}}, {{0, 1, 0}, {1, 0, 0}, {0, 0, -1}},
                                {{-1, 0, 0}, {0, 0, 1}, {0, 1, 0}}, {{1, 0, 0}, {0, 0, -1}, {0, 1, 0}}};

class Painter {
public:
    PaintedPanorama Paint() const {
        PaintedPanorama panorama;
        panorama.origin = kRoomEye;
        for (PaintedFace& face : panorama.faces) {
            face.colours.resize(kPanoramaSide * kPanoramaSide);
            face.depths.resize(kPanoramaSide * kPanoramaSide);
        }
        InParallel(6 * kPanoramaSide, [&](int i) {
            PaintRow(kFaces[i / kPanoramaSide], i % kPanoramaSide,
                     panorama.faces[static_cast<size_t>(i / kPanoramaSide)]);
        });
        return panorama;
    }

private:
    void PaintRow(const FaceRays& rays, int y, PaintedFace& face) const {
        constexpr float kOffsets[4][2] = {{-0.375f, -0.125f}, {0.125f, -0.375f}, {0.375f, 0.125f}, {-0.125f, 0.375f}};
        for (int x = 0; x < kPanoramaSide; ++x) {
            const float column = static_cast<float>(x) + 0.5f;
            const float row = static_cast<float>(y) + 0.5f;
            CVector3 colour;
            for (const auto& [right, down] : kOffsets) {
                colour = colour + Colour({kRoomEye, rays.Through(column + right, row + down)}) * 0.25f;
            }
            const auto at = static_cast<size_t>(y * kPanoramaSide + x);
            face.colours[at] = Packed(colour, x, y);
            face.depths[at] = std::min(1 / boxes.Nearest({kRoomEye, rays.Through(column, row)}).t, 1.0f);
        }
    }

    CVector3 Colour(const Ray& ray) const {
        const Hit hit = boxes.Nearest(ray);
        if (hit.box < 0) {
            return {};
        }
        const RoomBox& box = RoomBoxes()[static_cast<size_t>(hit.box)];
        const CVector3 p = ray.At(hit.t);
        const CVector3 colour = RoomColour(box, p);
        return box.pattern == RoomPattern::Glow ? colour : Times(colour, light.At(hit.box, SideAt(box, p), p));
    }

    static int SideAt(const RoomBox& box, const CVector3& p) {
        int nearest = 0;
        float least = kFar;
        for (int side = 0; side < 6; ++side) {
            const float plane = Component(side % 2 ? box.high : box.low, side / 2);
            const float distance = std::fabs(Component(p, side / 2) - plane);
            const bool facesEye = (Component(kRoomEye, side / 2) - plane) * (side % 2 ? 1.0f : -1.0f) > 0;
            if (facesEye && distance < least) {
                least = distance;
                nearest = side;
            }
        }
        return nearest;
    }

    // Five bits a channel would show as steps on smooth walls: neighbours round at slightly different heights.
    static uint16_t Packed(const CVector3& colour, int x, int y) {
        const float threshold = 0.25f + 0.5f * CellNoise(static_cast<float>(x), static_cast<float>(y), 5);
        const auto channel = [threshold](float value) {
            const float soft = value < 0.8f ? value : 1 - 0.2f * std::exp(4 - 5 * value);  // no hard edge to white
            return static_cast<int>(std::clamp(soft * 31 + threshold, 0.0f, 31.0f));
        };
        return static_cast<uint16_t>(channel(colour.x) << 10 | channel(colour.y) << 5 | channel(colour.z));
    }

    BoxSet boxes{[](const RoomBox&) { return true; }};
    RoomLight light;
};

}  // namespace

PaintedPanorama PaintRoomPanorama() {
    return Painter().Paint();
}
