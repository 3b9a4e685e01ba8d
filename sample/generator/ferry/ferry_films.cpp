#include "sample/generator/ferry/ferry_films.h"

#include <algorithm>
#include <cmath>
#include <memory>

#include "sample/generator/cast/cast.h"
#include "sample/generator/cast/people/body.h"
#include "sample/generator/cast/things/things.h"
#include "sample/generator/cast/workshop/studio.h"
#include "sample/generator/music/instruments.h"
#include "sample/generator/paint/noise.h"
#include "sample/generator/sounds/sounds.h"
#include "sample/generator/village/sky.h"

namespace {

// A wide picture between black bars. Only what changes from one picture to the next costs bytes, so the water is still.
constexpr int kWidth = 800;
constexpr int kHeight = 400;
constexpr int kBar = 100;
constexpr float kHorizon = kBar + 190;
constexpr float kFocal = 900;
constexpr float kEyeHeight = 1.9f;
constexpr float kLostSeconds = 7.4f;
constexpr float kHomeSeconds = 10;
constexpr CVector3 kLamplight{1.0f, 0.66f, 0.28f};

// Where a point on the water shows: so many metres to the right, and away.
Point2 OnWater(float right, float away) {
    return {kWidth / 2 + right * kFocal / away, kHorizon + kEyeHeight * kFocal / away};
}

CCanvas PaintLoch() {
    CCanvas loch(kWidth, kHeight + 2 * kBar);
    loch.Paint([](float x, float y, Texel& texel) {
        const float below = std::max(y - kHorizon, 0.0f);
        const float away = kEyeHeight * kFocal / (below + 4);
        const float ripple = Fractal((x - kWidth / 2) * away / kFocal * 0.9f + 50, away * 3.5f, 3) - 0.5f;
        const float up = std::abs(y - kHorizon) + ripple * below * 0.9f;
        const CVector3 sky = Backdrop(CVector3((x - kWidth / 2) / kFocal + 0.15f, up / kFocal * 1.5f, 1).Normalized());
        const CVector3 water = Times(sky, {0.55f, 0.58f, 0.68f}) * Lerp(1.0f, 0.55f, below / kHeight * 2);
        const float bank = Fractal(x / 170, y / 16, 4);
        const float mist = Smooth(75, 0, std::abs(y - kHorizon - 8)) * (0.45f + 0.75f * bank);
        texel.Lay(Lerp(Developed(below > 0 ? water : sky), {0.74f, 0.60f, 0.64f}, Clamp01(mist)), 1);
    });
    return loch;
}

// Draws a group of models that stands on the water, and its mirror image.
class CGroup {
public:
    // It is `metres` wide and may be 2.4 m high.
    CGroup(float right, float away, float metres)
        : foot(OnWater(right, away)),
          metre(kFocal / away),
          width(static_cast<int>(metres * metre) + 1),
          height(static_cast<int>(kAbove * metre) + 1),
          corner{std::floor(foot.x - static_cast<float>(width) / 2), std::floor(foot.y) - static_cast<float>(height)},
          studio(width, height, ShotOf()) {}

    CStudio& Studio() { return studio; }
    Point2 Shown(const CVector3& point) const { return foot + Point2{point.x, -point.z} * metre; }
    float Metre() const { return metre; }

    void LayOn(CCanvas& picture, float opacity) const {
        const CCanvas group = studio.Picture();
        CCanvas mirrored(width, height);
        mirrored.Paint([&](float x, float y, Texel& texel) {
            const float ripple = std::abs(Fraction(y * 6 / metre) - 0.5f) - 0.25f;
            const int column = std::clamp(static_cast<int>(x + 0.08f * metre * ripple), 0, width - 1);
            texel = group.At(column, height - 1 - static_cast<int>(y)) * (0.42f * Smooth(1.8f * metre, 0, y));
            texel.colour = texel.colour * 0.6f;
        });
        picture.Lay(mirrored, static_cast<int>(corner.x), static_cast<int>(corner.y) + height, opacity);
        picture.Lay(group, static_cast<int>(corner.x), static_cast<int>(corner.y), opacity);
    }

private:
    static constexpr float kAbove = 2.4f;

    // Level, so that the picture's lower edge is the waterline.
    Shot ShotOf() const {
        const float metres = static_cast<float>(height) / metre;
        return {.target = {(corner.x + static_cast<float>(width) / 2 - foot.x) / metre, 0, metres / 2},
                .height = metres,
                .turn = 0,
                .tilt = 0,
                .ambient = {0.46f, 0.42f, 0.54f},
                .light = {0.62f, 0.44f, 0.30f},
                .toLight = {0.5f, -0.7f, 0.35f},
                .samples = 2};
    }

    Point2 foot;
    float metre;
    int width, height;
    Point2 corner;
    CStudio studio;
};

void LayGlow(CCanvas& picture, Point2 at, float radius, float strength) {
    const Point2 corner{std::floor(at.x - radius), std::floor(at.y - radius)};
    const int side = static_cast<int>(2 * radius) + 2;
    CCanvas glow(side, side);
    glow.Paint([&](float x, float y, Texel& texel) {
        const float near = Clamp01(1 - Length(corner + Point2{x, y} - at) / radius);
        texel.Light(kLamplight * (strength * (0.35f * near * near + 1.2f * Smooth(0.82f, 1.05f, near))));
    });
    picture.Lay(glow, static_cast<int>(corner.x), static_cast<int>(corner.y));
}

CModel Jetty() {
    const Paint wood = [](const Spot& spot) {
        return CVector3(0.42f, 0.30f, 0.22f) * (0.6f + 0.8f * Fractal(spot.at * 6, 3));
    };
    CModel model = PlainThing();
    model.AddBlock({{-2.2f, -0.6f, 0.42f}, {2.2f, 0.6f, 0.55f}}, wood);
    for (const float x : {-2.05f, -0.7f, 0.7f, 2.05f}) {
        model.AddTube({{{x, -0.65f, 0.75f}, 0.07f}, {{x, -0.65f, -0.1f}, 0.08f}}, wood);
    }
    return model;
}

// He stands facing the bow, and pushes: the stroke goes from -1 to 1.
Posture Rowing(float stroke) {
    Posture posture;
    posture.hips = {0, 0.04f, -0.06f};
    posture.hipTurn.x = 12 + 10 * stroke;
    return posture.BothWrists({0.03f, -0.16f - 0.08f * stroke, -0.38f});
}

// All that the films show; it is only read.
class CStage {
public:
    CCanvas Lost(float second) const {
        CCanvas picture = loch;
        const float gone = Smooth(0, kLostSeconds, second);
        const bool calls = second < 4.4f;
        LayFerry(picture, Lerp(0.6f, -1.2f, gone), Lerp(9.5f, 17, gone), Smooth(7.0f, 3.5f, second), second,
                 calls ? Playing("hail", second - 1.2f) : Playing("found", second - 4.4f), 0);
        Frame(picture, second, kLostSeconds);
        return picture;
    }

    CCanvas Home(Beacon beacon, float second) const {
        CCanvas picture = loch;
        LayRings(picture, beacon == Beacon::Stone ? CVector3(0.10f, 0.42f, 0.36f) : CVector3(0.42f, 0.30f, 0.10f),
                 second);
        const float near = Smooth(-2, kHomeSeconds - 1.5f, second);
        constexpr float kHails = 6.5f;
        const float rows = Smooth(kHails, kHails - 0.7f, second);
        const float stroke = rows * std::sin(second * 3.6f);
        LayFerry(picture, Lerp(-6.5f, -1.55f, near), Lerp(26, 10.6f, near), Smooth(-3.0f, 1.5f, second), second,
                 second < kHails ? PoseOf(Blend({}, Rowing(stroke), rows)) : Playing("hail", second - kHails), stroke);
        LayJetty(picture, second);
        Frame(picture, second, kHomeSeconds);
        return picture;
    }

private:
    // Before and after the move, the pose in which it begins and ends.
    Pose Playing(std::string_view name, float second) const {
        const Move& move = *std::ranges::find(moves, name, &Move::name);
        return move.pose(std::clamp(second * 30, 0.0f, static_cast<float>(move.frames)));
    }

    void LayFerry(CCanvas& picture, float right, float away, float opacity, float second, const Pose& pose,
                  float stroke) const {
        CGroup group(right, away, 3.9f);
        const Placement hull{Turned({0, 1.6f * std::sin(second * 1.7f), 0}).Multiply(Turned({0, 0, 68})), {}};
        const CVector3 lamp = hull.ToOuter({0, -1.9f, 1.0f});
        Pose oars(boat.rig.size());
        oars[kOar + kLeft].orientation = Turned({0, 0, 24 * stroke});
        oars[kOar + kRight].orientation = Turned({0, 0, -24 * stroke});
        group.Studio().Draw(boat, oars, hull);
        group.Studio().Draw(dunnic, pose, {Turned({0, 0, 55}), hull.ToOuter({0, 0, 0.05f}), 1.1f});
        group.Studio().Draw(lantern, {}, {{}, lamp});
        group.LayOn(picture, opacity);
        LayGlow(picture, group.Shown(lamp - CVector3(0, 0, 0.23f)), 0.9f * group.Metre(), 0.35f + 0.4f * opacity);
    }

    void LayJetty(CCanvas& picture, float second) const {
        const struct {
            const Sitter& sitter;
            float x, scale;
            const char* move;
            float start;
        } waiting[] = {{wennet, -1.55f, 1.0f, "hail", second < 7.5f ? 4.6f : 7.6f},
                       {tavi, -0.85f, 0.78f, second < 7 ? "point" : "clap", second < 7 ? 3.4f : 7.8f},
                       {marrel, -0.2f, 1.04f, "hum", 5.0f},
                       {osk, 0.65f, 0.96f, "nod", 8.0f}};
        CGroup group(2.7f, 10, 4.4f);
        group.Studio().Draw(jetty);
        for (const auto& person : waiting) {
            group.Studio().Draw(person.sitter, Playing(person.move, second - person.start),
                                {Turned({0, 0, -52}), {person.x, 0, 0.55f}, person.scale});
        }
        group.LayOn(picture, 1);
    }

    // Three of them, from the shore on the right.
    static void LayRings(CCanvas& picture, const CVector3& light, float second) {
        picture.Paint([&](float x, float y, Texel& texel) {
            if (y <= kHorizon + kEyeHeight * kFocal / 35 || y > kBar + kHeight) {
                return;
            }
            const float away = kEyeHeight * kFocal / (y - kHorizon);
            const float far = Length({(x - kWidth / 2) * away / kFocal - 6, away - 7});
            for (const float start : {0.5f, 1.5f, 2.5f}) {
                const float radius = (second - start) * 5;
                texel.Light(light * (Smooth(0.25f + far * 0.04f, 0, std::abs(far - radius)) * Smooth(28, 6, far)));
            }
        });
    }

    // The bars, and the fades at both ends.
    static void Frame(CCanvas& picture, float second, float seconds) {
        const float fade = Smooth(0, 0.4f, second) * Smooth(seconds, seconds - 0.5f, second);
        picture.Paint([fade](float, float y, Texel& texel) {
            texel.colour = texel.colour * (y > kBar && y < kBar + kHeight ? fade : 0.0f);
        });
    }

    const CCanvas loch = PaintLoch();
    const Moves moves = PeopleMoves();
    const Sitter boat{CastModel("boat")}, lantern{CastModel("hand_lantern"), 64}, jetty{Jetty()};
    const Sitter dunnic{CastModel("dunnic")}, wennet{CastModel("wennet")}, tavi{CastModel("tavi")};
    const Sitter marrel{CastModel("marrel")}, osk{CastModel("osk")};
};

int Pictures(float seconds) {
    return static_cast<int>(seconds * kPicturesPerSecond);
}

float SecondOf(int picture) {
    return static_cast<float>(picture) / kPicturesPerSecond;
}

CMix Wind(float seconds) {
    CMix mix(seconds, CMix::End::Open);
    for (uint32_t i = 0; static_cast<float>(2 * i + 4) <= seconds; ++i) {
        mix.Add(Gust(4, i), static_cast<float>(2 * i), 0.10f, i % 2 == 0 ? -0.5f : 0.5f);
    }
    return mix;
}

// The lullaby on the harp, over what has called the ferry.
CMix WithLullaby(CMix mix) {
    float second = 4.6f;
    for (const auto& [pitch, beats] : kLullaby) {
        mix.Add(Harp(pitch, 0.6f), second, 0.45f, -0.2f);
        mix.Add(Flute(pitch + 12, beats * 0.4f), second, 0.10f, 0.3f);
        second += beats * 0.42f;
    }
    mix.Add(Drone(50, 6.5f), 4.4f, 0.25f);
    mix.AddHall(0.6f);
    return mix;
}

}  // namespace

Film FerryLost() {
    return {"intro", Pictures(kLostSeconds),
            [stage = std::make_shared<const CStage>()](int picture) { return stage->Lost(SecondOf(picture)); }};
}

Film FerryHome(Beacon beacon) {
    return {beacon == Beacon::Stone ? "Duel_C" : "Duel_P", Pictures(kHomeSeconds),
            [stage = std::make_shared<const CStage>(), beacon](int picture) {
                return stage->Home(beacon, SecondOf(picture));
            }};
}

CMix PlayFerryLost(float seconds) {
    CMix mix = Wind(seconds);
    mix.Add(Drone(38, seconds), 0, 0.25f, -0.3f);
    mix.Add(Halloo(), 1.4f, 0.35f);
    // The lullaby's first notes, which stop short.
    for (int note = 0; note < 3; ++note) {
        mix.Add(Harp(kLullaby[note].pitch, 0.8f), 4.2f + 0.8f * static_cast<float>(note), 0.3f, 0.3f);
    }
    mix.AddHall(0.8f);
    return mix;
}

CMix PlayStoneCall(float seconds) {
    CMix mix = Wind(seconds);
    mix.Add(StoneNote(50, 5), 0.3f, 0.35f, 0.5f);
    mix.Add(StoneNote(57, 4), 1.2f, 0.15f, 0.5f);
    return WithLullaby(mix);
}

CMix PlayBellCall(float seconds) {
    CMix mix = Wind(seconds);
    for (const float second : {0.5f, 1.5f, 2.5f}) {
        mix.Add(MuffledBell(3), second, 0.45f, 0.5f);
    }
    return WithLullaby(mix);
}
