#include "sample/generator/music/pieces.h"

#include <span>

#include "sample/generator/music/instruments.h"
#include "sample/generator/paint/noise.h"

namespace {

// A slow air in three, 24 bars long: the flute sings, the harp answers, then the flute comes back with the drum.
constexpr float kEighth = 60.0f / 84.0f / 2.0f;
constexpr int kEighthsPerBar = 6;
constexpr int kBars = 24;

struct Note {
    int pitch;  // 0 = a rest
    int eighths;
};

constexpr Note kSong[] = {
    {69, 2}, {74, 3}, {76, 1},           // out of the valley
    {76, 2}, {72, 2}, {67, 2},           //
    {69, 1}, {74, 1}, {77, 2}, {81, 2},  //
    {79, 1}, {77, 1}, {76, 4},           //
    {77, 3}, {79, 1}, {81, 2},           // and home again
    {79, 2}, {76, 2}, {72, 2},           //
    {72, 2}, {69, 2}, {72, 2},           //
    {74, 5}, {0, 1},
};
constexpr Note kAnswer[] = {
    {72, 2}, {77, 2}, {81, 2},           //
    {79, 3}, {77, 1}, {76, 2},           //
    {77, 2}, {76, 1}, {74, 1}, {69, 2},  //
    {72, 4}, {76, 2},                    //
    {74, 2}, {79, 2}, {83, 2},           //
    {81, 1}, {79, 1}, {76, 2}, {79, 2},  //
    {81, 3}, {79, 1}, {76, 2},           //
    {74, 6},
};

// The lowest note of each bar's chord, and whether its third is a great one.
struct Chord {
    int root;
    bool isMajor;
};
constexpr Chord kD{50, false}, kC{48, true}, kA{45, false}, kF{53, true}, kG{55, true};
constexpr Chord kSongChords[] = {kD, kC, kD, kA, kF, kC, kA, kD};
constexpr Chord kAnswerChords[] = {kF, kC, kD, kA, kG, kC, kA, kD};

// Nobody plays like a clock.
float Human(int number, float reach) {
    return (Random(static_cast<uint32_t>(number), 31) - 0.5f) * 2.0f * reach;
}

template <class Play>
void ForEachNote(std::span<const Note> melody, int firstBar, const Play& play) {
    int at = firstBar * kEighthsPerBar;
    for (const Note& note : melody) {
        if (note.pitch) {
            play(note, static_cast<float>(at) * kEighth, at);
        }
        at += note.eighths;
    }
}

void PlayHarpBar(CMix& mix, const Chord& chord, int bar, float volume) {
    const int third = chord.isMajor ? 4 : 3;
    const int steps[kEighthsPerBar] = {0, 7, 12, 12 + third, 12, 7};
    for (int i = 0; i < kEighthsPerBar; ++i) {
        const int at = bar * kEighthsPerBar + i;
        const float accent = i == 0 ? 1.0f : 0.62f + Human(at, 0.07f);
        mix.Add(Harp(static_cast<float>(chord.root + steps[i]), 0.75f),
                static_cast<float>(at) * kEighth + 0.008f + Human(at, 0.007f), volume * accent,
                -0.35f + 0.1f * static_cast<float>(i));
    }
    mix.Add(Harp(static_cast<float>(chord.root - 12), 0.9f), static_cast<float>(bar * kEighthsPerBar) * kEighth,
            volume * 0.8f, -0.2f);
}

void PlayFlute(CMix& mix, int firstBar, float volume, bool ornaments) {
    ForEachNote(kSong, firstBar, [&](const Note& note, float second, int at) {
        const float length = static_cast<float>(note.eighths) * kEighth;
        if (ornaments && note.eighths >= 3) {
            // A quick touch of the note above.
            mix.Add(Flute(static_cast<float>(note.pitch + 2), 0.04f), second, volume * 0.7f, 0.25f);
            second += 0.07f;
        }
        mix.Add(Flute(static_cast<float>(note.pitch), length - 0.06f), second + 0.01f + Human(at, 0.008f), volume,
                0.25f);
    });
}

}  // namespace

CMix PlayHomeTune() {
    CMix mix(static_cast<float>(kBars * kEighthsPerBar) * kEighth, CMix::End::Ring);
    for (int bar = 0; bar < kBars; ++bar) {
        const int part = bar / 8;
        PlayHarpBar(mix, part == 1 ? kAnswerChords[bar % 8] : kSongChords[bar % 8], bar, part == 1 ? 0.26f : 0.32f);
        if (part > 0) {
            const float second = static_cast<float>(bar * kEighthsPerBar) * kEighth;
            mix.Add(Drum(1.0f), second, 0.30f, 0.05f);
            mix.Add(Drum(0.6f), second + 4.0f * kEighth, 0.17f, 0.1f);
            mix.Add(Drum(0.5f), second + 5.0f * kEighth, 0.13f, 0.0f);
        }
    }
    PlayFlute(mix, 0, 0.30f, false);
    PlayFlute(mix, 16, 0.31f, true);
    ForEachNote(kAnswer, 8, [&](const Note& note, float second, int at) {
        mix.Add(Harp(static_cast<float>(note.pitch), 0.3f), second + Human(at, 0.006f), 0.52f, -0.1f);
        mix.Add(Harp(static_cast<float>(note.pitch - 12), 0.6f), second + 0.012f, 0.22f, -0.1f);
    });
    // The drones overlap, so that they never stop.
    constexpr float kFourBars = 4.0f * kEighthsPerBar * kEighth;
    for (int i = 0; i < kBars / 4; ++i) {
        const float second = static_cast<float>(i) * kFourBars;
        mix.Add(Drone(38.0f, kFourBars + 1.6f), second, 0.15f, -0.5f);
        mix.Add(Drone(45.0f, kFourBars + 1.6f), second, 0.085f, 0.5f);
        mix.Add(Drone(50.0f, kFourBars + 1.6f), second, 0.05f, 0.15f);
    }
    mix.AddHall(0.55f);
    return mix;
}

CMix PlayStoneLogo(float seconds) {
    CMix mix(seconds, CMix::End::Open);
    mix.Add(Drone(38.0f, seconds), 0.0f, 0.35f, -0.4f);
    mix.Add(Drone(45.0f, seconds), 0.0f, 0.22f, 0.4f);
    mix.Add(Rustle(2.2f, 40.0f, 75.0f, 1.3f), 0.1f, 0.20f);
    const float chime[] = {62, 69, 74, 77, 81, 86};
    for (int i = 0; i < 6; ++i) {
        mix.Add(Harp(chime[i], 0.4f), 1.35f + 0.13f * static_cast<float>(i), 0.42f,
                -0.5f + 0.2f * static_cast<float>(i));
    }
    mix.AddHall(0.7f);
    return mix;
}

CMix PlayBellLogo(float seconds) {
    CMix mix(seconds, CMix::End::Open);
    mix.Add(Drone(43.0f, seconds), 0.0f, 0.28f, 0.3f);
    mix.Add(Bell(62.0f, seconds), 0.45f, 0.55f, 0.2f);
    mix.Add(Bell(57.0f, seconds), 1.75f, 0.45f, 0.3f);
    mix.Add(Flute(74.0f, 0.7f), 1.3f, 0.16f, -0.3f);
    mix.Add(Flute(77.0f, 1.1f), 2.0f, 0.16f, -0.3f);
    mix.AddHall(0.75f);
    return mix;
}

std::vector<Sound> PlayInterfaceSounds() {
    CMix click(0.16f, CMix::End::Open);  // two pebbles
    click.Add(Bell(98.0f, 0.05f), 0.0f, 0.4f);
    click.Add(Rustle(0.03f, 80.0f, 120.0f, 0.002f), 0.0f, 0.8f);
    click.Add(Drum(0.5f), 0.0f, 0.35f);
    CMix page(0.55f, CMix::End::Open);  // stiff parchment
    page.Add(Rustle(0.30f, 85.0f, 118.0f, 0.10f), 0.0f, 0.7f);
    page.Add(Rustle(0.16f, 75.0f, 110.0f, 0.02f), 0.27f, 0.9f);
    CMix taken(1.2f, CMix::End::Open);
    taken.Add(Harp(74.0f, 0.2f), 0.0f, 0.5f);
    taken.Add(Harp(81.0f, 0.2f), 0.09f, 0.6f);
    CMix learned(1.8f, CMix::End::Open);
    learned.Add(Bell(81.0f, 1.6f), 0.0f, 0.5f);
    learned.Add(Bell(86.0f, 1.4f), 0.16f, 0.4f);
    CMix written(1.4f, CMix::End::Open);  // a quill, then a string
    written.Add(Rustle(0.12f, 90.0f, 120.0f, 0.05f), 0.0f, 0.5f);
    written.Add(Rustle(0.18f, 90.0f, 120.0f, 0.06f), 0.14f, 0.6f);
    written.Add(Harp(69.0f, 0.4f), 0.3f, 0.5f);
    return {{"clic", click, 0.55f},
            {"page", page, 0.5f},
            {"JPick", taken, 0.6f},
            {"SBoule", learned, 0.5f},
            {"SBJeu", written, 0.5f}};
}
