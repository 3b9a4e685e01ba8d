#include "sample/generator/sounds/sounds.h"

#include <cmath>

#include "sample/generator/music/instruments.h"
#include "sample/generator/paint/noise.h"
#include "sample/generator/paint/shapes.h"
#include "sample/generator/sounds/synth.h"

namespace {

constexpr float kFrame = 1.0f / 30;  // of an animation

struct Cue {
    Tone tone;
    float second = 0;
    float volume = 1;
};

Sound Mixed(const char* name, float peak, const std::vector<Cue>& cues, float hall = 0) {
    float seconds = 0;
    for (const Cue& cue : cues) {
        seconds = std::max(seconds, cue.second + static_cast<float>(cue.tone.size()) / kSampleRate);
    }
    CMix mix(seconds + 0.03f + hall, CMix::End::Open);
    for (const Cue& cue : cues) {
        mix.Add(cue.tone, cue.second, cue.volume);
    }
    if (hall > 0) {
        mix.AddHall(hall);
    }
    return {name, mix, peak};
}

// `count` tones, each at about its turn, round a ring without a seam.
Sound Loop(const char* name, float peak, float seconds, uint32_t count, Tone (*tone)(uint32_t seed)) {
    CMix mix(seconds, CMix::End::Ring);
    for (uint32_t i = 0; i < count; ++i) {
        mix.Add(tone(i), (static_cast<float>(i) + 0.6f * Random(i, 7)) * seconds / static_cast<float>(count),
                0.5f + 0.5f * Random(i, 8));
    }
    return {name, mix, peak};
}

float Hertz(float pitch) {
    return 440 * std::exp2((pitch - 69) / 12);
}

// ---- Creatures ----

Tone Honk(float hertz = 390) {
    return Call(0.24f, 0.72f, [=](float way) {
        return Throat{hertz * (0.8f + 0.35f * Swell(way, 0.35f)), kAh, Swell(way, 0.15f), 0.16f};
    });
}

Tone GooseHiss() {
    return Hiss(0.9f, 3600, 1800, 3, [](float way) { return Swell(way, 0.25f); });
}

Tone Bleat(float hertz) {
    return Call(0.85f, 0.9f, [=](float way) {
        const float shake = std::sin(way * 48);
        return Throat{hertz * (1 + 0.05f * shake - 0.1f * way), Between(kMm, kEh, Smooth(0, 0.12f, way)),
                      Swell(way, 0.18f) * (1 + 0.45f * shake), 0.1f};
    });
}

Tone Wail(float seconds) {
    return Call(seconds, 0.62f, [](float way) {
        return Throat{400 + 110 * Swell(way, 0.3f), Between(kOo, kAh, Smooth(0, 0.25f, way)), Swell(way, 0.2f), 0.09f};
    });
}

Tone Oof() {
    return Call(0.26f, 0.82f, [](float way) {
        return Throat{340 - 110 * way, Between(kOh, kOo, way), Swell(way, 0.2f)};
    });
}

Sound Goose(const char* name) {
    return Mixed(name, 0.7f, {{Honk()}, {Honk(420), 0.33f}});
}

Sound Sheep() {
    return Mixed("sheep", 0.6f, {{Bleat(250)}, {Bleat(330), 0.7f, 0.5f}}, 0.25f);
}

Sound Lullaby() {
    constexpr float kBeat = 0.36f;
    std::vector<Cue> cues;
    float second = 0;
    for (const auto& [pitch, beats] : kLullaby) {
        const float seconds = beats * kBeat + 0.08f;
        const float hertz = Hertz(pitch);
        cues.push_back({Call(seconds, 0.85f,
                             [=](float way) {
                                 return Throat{hertz * (1 + 0.008f * way * std::sin(way * seconds * 33)),
                                               Between(kMm, kOo, 0.5f), Swell(way, 0.08f / seconds), 0.004f};
                             }),
                        second});
        second += beats * kBeat;
    }
    return Mixed("lullaby", 0.55f, cues, 0.2f);
}

// Wennet's "no", with her lips shut.
Tone Hum(float hertz) {
    return Call(0.17f, 0.84f, [=](float way) { return Throat{hertz * (1 - 0.08f * way), kMm, Swell(way, 0.25f)}; });
}

// ---- Things ----

// Wood that sticks and slips.
Tone Creak(float seconds, float from, float to) {
    return Call(seconds, 1.0f, [=](float way) {
        return Throat{Lerp(from, to, way), {620, 1450}, Swell(way, 0.3f), 0.35f};
    });
}

Sound CradleCreak() {
    return Mixed("creak", 0.45f, {{Creak(0.45f, 70, 150)}, {Creak(0.35f, 130, 80), 1.2f, 0.7f}});
}

Sound Step(const char* name, float thud, float scuff, float scuffSeconds, float share) {
    return Mixed(name, 0.42f,
                 {{Knock(0.11f, thud, thud * 0.7f, 1)}, {Knock(scuffSeconds, scuff, scuff * 0.8f, 2), 0.008f, share}});
}

std::vector<Cue> Blows(std::initializer_list<float> frames, float rustle) {
    std::vector<Cue> cues;
    for (const float frame : frames) {
        cues.push_back({Hiss(0.16f, 900, 700, 4, [](float way) { return Swell(way); }), frame * kFrame - 0.15f, 0.16f});
        cues.push_back({Drum(1), frame * kFrame});
        cues.push_back({Knock(0.22f, rustle, rustle, 5), frame * kFrame, 0.6f});
    }
    return cues;
}

Sound Combat(const char* name, std::vector<Cue> blows, const std::vector<Cue>& more) {
    blows.insert(blows.end(), more.begin(), more.end());
    return Mixed(name, 0.85f, blows);
}

Tone Lap(uint32_t seed) {
    return Hiss(1.0f + Random(seed, 1), 380 + 900 * Random(seed, 2), 700, seed, [seed](float way) {
        return Smooth(0, 0.2f, way) * Smooth(1, 0.2f, way) * (0.3f + Noise(way * 16, static_cast<float>(seed)));
    });
}

Tone Drop(float hertz) {
    return Call(0.07f, 1.0f, [=](float way) {
        return Throat{hertz * (1 + way), {hertz * (1 + way), 3000}, Smooth(1, 0, way), 0};
    });
}

}  // namespace

Tone StoneNote(float pitch, float seconds) {
    return Call(seconds, 1.1f, [=](float way) {
        return Throat{Hertz(pitch - 0.5f * Smooth(0.12f, 0, way)), Between(kOo, kOh, Swell(way)),
                      Swell(way, 0.25f) * (1 + 0.12f * std::sin(way * seconds * 19)), 0.006f};
    });
}

Tone MuffledBell(float seconds) {
    Tone tone = Bell(62, seconds);
    float dull = 0;
    for (size_t i = 0; i < tone.size(); ++i) {
        dull = Lerp(dull, tone[i], 0.06f);
        tone[i] = 2 * dull * Smooth(0, 0.03f * kSampleRate, static_cast<float>(i));
    }
    return tone;
}

Tone Halloo() {
    return Call(1.5f, 1.1f, [](float way) {
        return Throat{Lerp(196, 165, Smooth(0.28f, 0.36f, way)), Between(kAh, kOo, Smooth(0.2f, 0.45f, way)),
                      Swell(way, 0.12f), 0.04f};
    });
}

Tone Gust(float seconds, uint32_t seed) {
    return Hiss(seconds, 260 + 380 * Random(seed, 3), 130 + 160 * Random(seed, 4), seed,
                [](float way) { return Swell(way); });
}

Sound PlayJackdaw() {
    const Tone chack = Call(0.13f, 0.66f, [](float way) {
        return Throat{820 - 300 * way, Between(kEe, kAh, way), Swell(way, 0.15f), 0.3f};
    });
    return Mixed("jackdaw", 0.6f, {{chack}, {chack, 0.24f, 0.9f}, {chack, 0.85f}}, 0.2f);
}

Sound PlayFire() {
    Sound fire = Loop("fire", 0.55f, 7, 70, [](uint32_t seed) {
        return Knock(0.008f + 0.03f * Random(seed, 1) * Random(seed, 2), 1200 + 3200 * Random(seed, 3), 1500, seed);
    });
    for (uint32_t i = 0; i < 7; ++i) {
        fire.mix.Add(Hiss(2.4f, 150, 220, i, [](float way) { return Swell(way); }), static_cast<float>(i), 0.5f);
    }
    return fire;
}

std::vector<Sound> PlayStorySounds() {
    const Tone pan = Bell(83.4f, 0.5f);
    const Tone clank = Knock(0.25f, 1900, 260);
    const Tone snore = Call(1.1f, 1.0f, [](float way) { return Throat{42 + 14 * way, kOh, Swell(way), 0.4f}; });
    const Tone breath = Hiss(0.9f, 1500, 500, 6, [](float way) { return Swell(way); });
    return {
        Combat("cb29", Blows({16, 40, 72}, 600), {{Oof(), 74 * kFrame, 0.5f}}),
        Combat("cb_scarecrow", Blows({20, 48, 68}, 2600), {}),
        Combat("cb_pillow", Blows({34}, 350), {{Oof(), 36 * kFrame, 0.5f}, {Knock(0.2f, 200, 200), 50 * kFrame, 0.4f}}),
        Mixed("cb_goose", 0.8f,
              {{GooseHiss(), 0, 0.4f},
               {Honk(), 15 * kFrame},
               {Oof(), 21 * kFrame, 0.6f},
               {Honk(430), 35 * kFrame},
               {Oof(), 41 * kFrame, 0.6f},
               {Honk(), 54 * kFrame},
               {Honk(450), 63 * kFrame}}),
        Mixed("stone_low", 0.95f, {{StoneNote(33, 3.4f)}, {StoneNote(39.3f, 3.2f), 0.1f, 0.7f}}, 0.6f),
        Mixed("stone_mid", 0.6f,
              {{StoneNote(50, 3.4f)}, {StoneNote(57, 3.0f), 0.4f, 0.45f}, {Flute(62, 2.4f), 0.6f, 0.15f}}, 0.6f),
        Mixed("stone_high", 0.55f,
              {{Flute(93, 2.6f)},
               {Flute(93.6f, 2.2f), 0.3f, 0.5f},
               {Bleat(260), 1.9f},
               {Bleat(340), 2.3f},
               {Bleat(210), 2.6f}},
              0.5f),
        Mixed("bell_loud", 0.95f, {{Bell(62, 2.6f)}, {clank, 0, 0.3f}, {Bell(62, 2.6f), 1.0f}, {clank, 1.0f, 0.3f}},
              0.5f),
        Mixed("bell_pan", 0.9f,
              {{Bell(62, 1.4f), 0, 0.6f},
               {pan},
               {clank},
               {pan, 0.22f, 0.6f},
               {Bell(62, 1.4f), 1.0f, 0.6f},
               {pan, 1.0f},
               {clank, 1.0f},
               {clank, 2.0f},
               {pan, 2.3f, 0.8f},
               {clank, 2.5f, 0.6f},
               {pan, 2.65f, 0.4f},
               {clank, 2.75f, 0.3f}},
              0.5f),
        Mixed("bell_soft", 0.55f, {{MuffledBell(2.4f)}, {MuffledBell(2.4f), 1.0f}, {MuffledBell(2.4f), 2.0f}}, 0.5f),
        Lullaby(),
        Mixed("baby", 0.6f, {{Wail(0.5f), 0, 0.6f}, {Wail(0.9f), 0.7f}, {Wail(1.2f), 1.8f}}),
        Mixed("snore", 0.5f, {{snore}, {breath, 1.2f, 0.3f}, {snore, 2.3f}}),
        Sheep(),
        Goose("goose"),
        PlayJackdaw(),
        CradleCreak(),
        Mixed("unlock", 0.6f,
              {{Knock(0.06f, 3000, 500), 0, 0.5f},
               {Creak(0.2f, 200, 320), 0.15f, 0.25f},
               {Knock(0.12f, 1300, 250), 0.36f},
               {Knock(0.15f, 240, 120), 0.37f}}),
        Mixed("rustle", 0.4f, {{Rustle(0.3f, 85, 115, 0.1f)}, {Rustle(0.35f, 80, 112, 0.08f), 0.28f}}),
        Mixed("splash", 0.8f,
              {{Knock(0.25f, 180, 150)},
               {Knock(1.1f, 1700, 2400), 0.03f},
               {Drop(600), 0.4f, 0.3f},
               {Drop(820), 0.62f, 0.25f},
               {Lap(3), 0.4f, 0.4f}}),
        Mixed("drip", 0.4f, {{Drop(700)}, {Drop(820), 0.35f}, {Drop(760), 0.66f}}),
        Mixed("thump", 0.8f, {{Drum(1)}, {Knock(0.2f, 400, 400), 0, 0.5f}}),
    };
}

std::vector<Sound> PlayPlaceSounds() {
    const auto whistle = [](float way) {
        return Throat{
            1250 + 750 * Smooth(0.45f, 0.8f, way), {1250 + 750 * Smooth(0.45f, 0.8f, way), 100}, Swell(way, 0.2f), 0};
    };
    const Tone curlew = Call(0.55f, 1.0f, whistle);
    return {
        Loop("wind", 0.4f, 14, 9, [](uint32_t seed) { return Gust(5.5f, seed); }),
        Loop("lapping", 0.4f, 10, 16, Lap),
        Loop("room", 0.12f, 6, 6,
             [](uint32_t seed) { return Hiss(3.0f, 110, 120, seed, [](float way) { return Swell(way); }); }),
        PlayFire(),
        CradleCreak(),
        Sheep(),
        Mixed("curlew", 0.3f, {{curlew}, {curlew, 0.75f, 0.8f}}, 0.6f),
        Goose("goose"),
        PlayJackdaw(),
    };
}

std::vector<Sound> PlayCastSounds() {
    const Tone clap = Knock(0.09f, 1400, 1100, 3);
    std::vector<Cue> clops;
    for (int i = 0; i < 14; ++i) {  // Nib makes them with his tongue
        clops.push_back({Knock(0.06f, i % 2 == 0 ? 1050.0f : 780.0f, 90),
                         (static_cast<float>(i) * 4.5f - static_cast<float>(i % 2)) * kFrame});
    }
    return {
        // The letter is that of the module's AENV: 0 H, 1 T, 2 P, 3 N, 4 C, 5 M.
        Step("step", 130, 1500, 0.09f, 0.30f),
        Step("step_H", 110, 3200, 0.15f, 0.28f),
        Step("step_P", 240, 1900, 0.04f, 0.60f),
        Step("step_C", 170, 520, 0.10f, 0.70f),
        Mixed("clap", 0.8f, {{clap, 12 * kFrame}, {clap, 20 * kFrame}, {clap, 28 * kFrame}}, 0.15f),
        Mixed("trot", 0.5f, clops),
        Mixed("no", 0.3f, {{Hum(270)}, {Hum(225), 0.21f}}),
        Goose("honk"),
        Mixed("hiss", 0.5f, {{GooseHiss(), 0.15f}}),
        Mixed("croak", 0.65f,
              {{Call(0.45f, 0.8f,
                     [](float way) {
                         return Throat{230 - 60 * way, kAh, Swell(way, 0.15f), 0.6f};
                     })},
               {Knock(0.25f, 300, 300), 0.45f, 0.4f},
               {Knock(0.25f, 300, 300), 0.83f, 0.3f}}),
        Mixed("door_open", 0.55f, {{Knock(0.08f, 1500, 400)}, {Creak(0.85f, 60, 190), 0.12f, 0.6f}}),
        Mixed("door_close", 0.65f,
              {{Creak(0.7f, 160, 70), 0.2f, 0.4f},
               {Knock(0.3f, 120, 90), 1.03f},
               {Knock(0.07f, 1500, 400), 1.08f, 0.4f}}),
    };
}
