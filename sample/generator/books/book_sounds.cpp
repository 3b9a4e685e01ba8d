#include "sample/generator/books/books.h"
#include "sample/generator/music/instruments.h"
#include "sample/generator/sounds/sounds.h"

// Twice over a drone, the second time a fourth lower.
CMix PlayReadingTune(bool paladin) {
    constexpr float kBeat = 0.75f;  // seconds
    constexpr float kVerse = 15 * kBeat;
    CMix mix(2 * kVerse, CMix::End::Ring);
    float start = 0;
    for (const float lift : {0.0f, -5.0f}) {
        mix.Add(Drone(50 + lift, kVerse), start, 0.12f, -0.3f);
        float second = start + kBeat;
        for (const SungNote& note : kLullaby) {
            const float pitch = note.pitch + lift;
            mix.Add(paladin ? Bell(pitch + 12, 2.5f) : Harp(pitch, 0.8f), second, 0.4f, 0.2f);
            second += note.beats * kBeat;
        }
        start += kVerse;
    }
    mix.AddHall(0.3f);
    return mix;
}

std::vector<Sound> PlayHandlingSounds() {
    CMix page(0.35f, CMix::End::Open);
    page.Add(Rustle(0.20f, 85, 118, 0.08f), 0, 0.7f);
    page.Add(Rustle(0.12f, 75, 110, 0.02f), 0.17f, 0.9f);
    CMix item(0.5f, CMix::End::Open);
    item.Add(Harp(81, 0.6f), 0, 0.4f);
    item.Add(Drum(0.4f), 0, 0.4f);
    return {{"photo", page, 0.4f}, {"SItem", item, 0.45f}};
}
