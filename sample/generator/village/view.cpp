#include "sample/generator/village/view.h"

#include "sample/generator/paint/noise.h"
#include "sample/generator/village/sky.h"
#include "sample/generator/village/village.h"

namespace {

constexpr float kFarthest = 400.0f;  // that solid things are looked for
constexpr float kHorizon = 2500.0f;  // of the loch

struct Look {
    CVector3 light;
    float distance;
};

// The way to the first surface; kFarthest when there is none.
float Cast(const CVector3& from, const CVector3& direction, float start, float limit, float pixel) {
    float way = start;
    for (int i = 0; i < 170 && way < limit; ++i) {
        const float distance = VillageDistance(from + direction * way);
        if (distance < 0.0008f + pixel * 0.35f * way) {
            return way;
        }
        way += distance;
    }
    return way < limit ? way : kFarthest;
}

CVector3 NormalAt(const CVector3& p, float step) {
    const CVector3 corners[] = {{1, -1, -1}, {-1, -1, 1}, {-1, 1, -1}, {1, 1, 1}};
    CVector3 sum;
    for (const CVector3& corner : corners) {
        sum = sum + corner * VillageDistance(p + corner * step);
    }
    return sum.LengthSquared() > 0.0f ? sum.Normalized() : CVector3(0, 1, 0);
}

// 1 = the whole light arrives, less where something stands close to its way.
float Shadow(const CVector3& from, const CVector3& toLight, float limit, float softness) {
    float open = 1.0f;
    float way = 0.06f;
    for (int i = 0; i < 40 && way < limit; ++i) {
        const float distance = VillageDistance(from + toLight * way);
        open = std::min(open, 0.5f + 0.5f * distance * softness / way);
        if (open < 0.02f) {
            return 0.0f;
        }
        way += std::clamp(distance, 0.04f, 3.0f);
    }
    return open * open * (3.0f - 2.0f * open);
}

float Openness(const CVector3& p, const CVector3& normal) {
    float closed = 0.0f;
    float weight = 1.0f;
    for (const float step : {0.05f, 0.16f, 0.4f, 0.9f}) {
        closed += weight * std::max(0.0f, step - VillageDistance(p + normal * step)) / step;
        weight *= 0.75f;
    }
    return std::max(0.0f, 1.0f - 0.42f * closed);
}

CVector3 LightAt(const CVector3& p, const CVector3& normal, float open, float softerNormal) {
    // The last of the sun rakes over the land; the eastern sky lights what looks away from it.
    const CVector3 sun = CVector3(0.42f, 0.17f, 0.89f).Normalized();
    const CVector3 east = CVector3(-0.50f, 0.55f, -0.67f).Normalized();
    CVector3 light = CVector3(0.115f, 0.150f, 0.270f) * ((0.55f + 0.45f * normal.y) * open);
    light = light + CVector3(0.20f, 0.085f, 0.06f) * (std::max(0.0f, 0.3f + 0.7f * normal.z) * open);
    const float fromSun = Dot(normal, sun);
    if (fromSun > 0.0f) {
        light = light + CVector3(1.25f, 0.50f, 0.19f) * (fromSun * Shadow(p, sun, 60.0f, 14.0f));
    }
    const float fromEast = Dot(normal, east);
    if (fromEast > 0.0f) {
        light = light + CVector3(0.17f, 0.225f, 0.36f) * (fromEast * (0.4f + 0.6f * Shadow(p, east, 8.0f, 6.0f)));
    }
    for (const Lamp& lamp : VillageLamps()) {
        const CVector3 way = lamp.position - p;
        const float away = std::sqrt(way.LengthSquared());
        if (away < lamp.reach) {
            const float facing = std::max(0.0f, Dot(normal, way / away) * (1 - softerNormal) + softerNormal);
            const float fade = 1.0f - away / lamp.reach;
            light = light + lamp.colour * (facing * fade * fade / (0.12f + away * away) * (0.3f + 0.7f * open));
        }
    }
    return light;
}

// Mist lies in the hollows and over the loch; all that is far takes the colour of the air.
CVector3 ThroughAir(const CVector3& light, const CVector3& from, const CVector3& direction, float way) {
    const CVector3 air =
        SkyLight(CVector3(direction.x, 0.004f, direction.z).Normalized()) * 0.34f + CVector3(0.010f, 0.022f, 0.045f);
    const CVector3 end = from + direction * way;
    const float drift = Fractal(end.x * 0.07f + 3.0f, end.z * 0.045f + end.y * 0.5f, 4);
    const float low = Smooth(-4.0f, -9.3f, end.y) * Smooth(18.0f, 75.0f, way) * Smooth(0.30f, 0.75f, drift);
    const float thick = 1.0f - std::exp(-way * 0.0042f);
    return Lerp(light, air, Clamp01(thick + 0.55f * low));
}

Look LookAlong(const CVector3& eye, const CVector3& direction, float pixel) {
    const float toLoch = direction.y < 0.0f ? (kLochLevel - eye.y) / direction.y : kHorizon;
    const float way = Cast(eye, direction, 0.4f, std::min(toLoch, kFarthest), pixel);
    if (way >= kFarthest) {
        if (toLoch >= kHorizon) {
            return {Backdrop(direction), kFarthest};
        }
        // Still water with long, low ripples that mirrors the far shore.
        const CVector3 p = eye + direction * toLoch;
        const float ripple = (Fractal(p.x * 0.22f, p.z * 0.75f, 4) - 0.5f) * Smooth(900.0f, 60.0f, toLoch);
        const CVector3 mirrored =
            CVector3(direction.x + 0.05f * ripple, -direction.y + 0.16f * std::abs(ripple) + 0.01f, direction.z)
                .Normalized();
        const CVector3 water = Backdrop(mirrored) * 0.80f + CVector3(0.004f, 0.008f, 0.014f);
        return {ThroughAir(water, eye, direction, std::min(toLoch, 130.0f)), std::min(toLoch, kFarthest)};
    }
    const CVector3 p = eye + direction * way;
    const float width = pixel * way;
    const Matter matter = VillageMatter(p, width);
    const CVector3 smooth = NormalAt(p, std::max(0.004f, width * 0.7f));
    const CVector3 normal = (smooth + matter.normal).Normalized();
    const float open = Openness(p, smooth);
    const CVector3 light =
        Times(matter.colour, LightAt(p + smooth * (0.01f + width), normal, open, 0.12f)) + matter.glow;
    return {ThroughAir(light, eye, direction, way), way};
}

}  // namespace

CVector3 Eye::Direction(Point2 place, int width, int height) const {
    const float half = static_cast<float>(width) * 0.5f;
    const CVector3 ahead((place.x - half) / half, (static_cast<float>(height) * 0.5f - place.y) / half - lift, zoom);
    const float c = std::cos(turn);
    const float s = std::sin(turn);
    return CVector3(ahead.x * c + ahead.z * s, ahead.y, ahead.z * c - ahead.x * s).Normalized();
}

Eye::Spot Eye::Project(const CVector3& point, int width, int height) const {
    const float half = static_cast<float>(width) * 0.5f;
    const CVector3 way = point - position;
    const float c = std::cos(turn);
    const float s = std::sin(turn);
    const CVector3 ahead(way.x * c - way.z * s, way.y, way.x * s + way.z * c);
    if (ahead.z < 0.1f) {
        return {{}, -1.0f, 0.0f};
    }
    const float metre = half * zoom / ahead.z;
    return {{half + ahead.x * metre, static_cast<float>(height) * 0.5f - ahead.y * metre - lift * half},
            std::sqrt(way.LengthSquared()),
            metre};
}

View PaintVillage(const Eye& eye, int width, int height) {
    const float pixel = 2.0f / (static_cast<float>(width) * eye.zoom);
    const auto look = [&](float x, float y) {
        Look result = LookAlong(eye.position, eye.Direction({x, y}, width, height), pixel);
        result.light = Developed(result.light);
        return result;
    };

    View view{CCanvas(width, height), CField(width, height)};
    view.picture.Paint([&](float x, float y, Texel& texel) {
        const Look middle = look(x, y);
        texel = {middle.light, 1.0f};
        view.distance.At(static_cast<int>(x), static_cast<int>(y)) = middle.distance;
    });
    const CCanvas first = view.picture;
    const auto differs = [&](int x, int y) {
        const Texel& here = first.At(x, y);
        for (const auto& [dx, dy] : {std::pair(1, 0), std::pair(-1, 0), std::pair(0, 1), std::pair(0, -1)}) {
            const CVector3 other = first.At(std::clamp(x + dx, 0, width - 1), std::clamp(y + dy, 0, height - 1)).colour;
            if ((other - here.colour).LengthSquared() > 0.0022f) {
                return true;
            }
        }
        return false;
    };
    view.picture.Paint([&](float x, float y, Texel& texel) {
        if (differs(static_cast<int>(x), static_cast<int>(y))) {
            for (const Point2 part :
                 {Point2{-0.375f, -0.125f}, {0.125f, -0.375f}, {0.375f, 0.125f}, {-0.125f, 0.375f}}) {
                texel.colour = texel.colour + look(x + part.x, y + part.y).light;
            }
            texel.colour = texel.colour * 0.2f;
        }
    });
    return view;
}
