#include "sample/generator/music/instruments.h"

#include <cmath>
#include <numeric>

#include "sample/generator/paint/noise.h"
#include "sample/generator/paint/shapes.h"

namespace {

float Frequency(float pitch) {
    return 440.0f * std::exp2((pitch - 69.0f) / 12.0f);
}

Tone Silence(float seconds) {
    return Tone(static_cast<size_t>(seconds * kSampleRate));
}

float TimeOf(size_t sample) {
    return static_cast<float>(sample) / kSampleRate;
}

float White(size_t sample, uint32_t seed) {
    return Random(static_cast<uint32_t>(sample), seed) * 2.0f - 1.0f;
}

// Takes away what is faster than `pass` (0 = all, 1 = nothing).
class CDuller {
public:
    explicit CDuller(float pass) : pass(pass) {}
    float Step(float in) { return value += (in - value) * pass; }

private:
    float pass;
    float value = 0.0f;
};

}  // namespace

Tone Harp(float pitch, float softness) {
    // A string that is bent, let go, and loses its high partials on every way back.
    const float period = kSampleRate / Frequency(pitch) - 0.5f;
    const int length = static_cast<int>(period);
    const float rest = period - static_cast<float>(length);
    Tone string(length + 1);
    CDuller finger(Lerp(0.9f, 0.22f, softness));
    for (int i = 0; i <= length; ++i) {
        const float way = static_cast<float>(i) / period;
        const float bend = way < 0.22f ? way / 0.22f : (1.0f - way) / 0.78f;
        string[i] = finger.Step(bend * 1.2f - 0.6f + 0.55f * White(i, static_cast<uint32_t>(pitch)));
    }
    const float middle = std::accumulate(string.begin(), string.end(), 0.0f) / static_cast<float>(string.size());
    for (float& bend : string) {
        bend -= middle;
    }
    Tone tone = Silence(3.4f);
    const float hold = std::exp2(-period / (kSampleRate * 0.55f));
    float last = 0.0f;
    size_t at = 0;
    for (size_t i = 0; i < tone.size(); ++i) {
        const size_t next = (at + 1) % string.size();
        const float now = Lerp(string[next], string[at], rest);
        tone[i] = now * Smooth(3.4f, 2.2f, TimeOf(i)) * Smooth(0.0f, 0.002f, TimeOf(i));
        string[at] = (now * 0.52f + last * 0.48f) * hold;
        last = now;
        at = next;
    }
    return tone;
}

Tone Flute(float pitch, float seconds) {
    constexpr float kRelease = 0.14f;
    constexpr float kPartials[] = {1.0f, 0.42f, 0.16f, 0.07f, 0.03f};
    Tone tone = Silence(seconds + kRelease);
    CDuller breath(0.35f);
    float phase = 0.0f;
    for (size_t i = 0; i < tone.size(); ++i) {
        const float time = TimeOf(i);
        const float loud = Smooth(0.0f, 0.085f, time) * Smooth(seconds + kRelease, seconds - 0.02f, time) *
                           (0.86f + 0.14f * Smooth(0.0f, 0.5f, time));
        // The player finds the note from below, and lets long ones tremble.
        const float tremble = Smooth(0.22f, 0.75f, time) * std::sin(2.0f * kPi * 5.1f * time);
        phase += 2.0f * kPi * Frequency(pitch + 0.11f * tremble - 0.35f * std::exp(-time * 38.0f)) / kSampleRate;
        float sum = 0.0f;
        for (int k = 0; k < 5; ++k) {
            sum += kPartials[k] * std::sin(phase * static_cast<float>(k + 1));
        }
        const float air = breath.Step(White(i, 77)) * (0.05f + 0.16f * std::exp(-time * 22.0f));
        tone[i] = loud * (sum * (0.55f + 0.05f * tremble) + air);
    }
    return tone;
}

Tone Drone(float pitch, float seconds) {
    Tone tone = Silence(seconds);
    for (const float detune : {-0.07f, 0.0f, 0.06f}) {
        for (int partial = 1; partial <= 9; ++partial) {
            const auto k = static_cast<float>(partial);
            const float step = 2.0f * kPi * Frequency(pitch + detune) * k / kSampleRate;
            const float start =
                6.3f * Random(static_cast<uint32_t>(partial), static_cast<uint32_t>(pitch), detune < 0.0f);
            for (size_t i = 0; i < tone.size(); ++i) {
                const float bow = 0.75f + 0.25f * std::sin(TimeOf(i) * (0.9f + 0.31f * k) + start);
                tone[i] += std::sin(step * static_cast<float>(i) + start) * bow / (k * k * 0.6f + 1.0f);
            }
        }
    }
    const float swell = std::min(1.6f, seconds * 0.4f);
    for (size_t i = 0; i < tone.size(); ++i) {
        tone[i] *= 0.3f * Smooth(0.0f, swell, TimeOf(i)) * Smooth(seconds, seconds - swell, TimeOf(i));
    }
    return tone;
}

Tone Drum(float strength) {
    Tone tone = Silence(0.6f);
    CDuller skin(0.12f);
    float phase = 0.0f;
    for (size_t i = 0; i < tone.size(); ++i) {
        const float time = TimeOf(i);
        phase += 2.0f * kPi * (62.0f + 48.0f * std::exp(-time * 34.0f)) / kSampleRate;
        tone[i] = strength *
                  (std::sin(phase) * std::exp(-time * 9.0f) + skin.Step(White(i, 5)) * 0.9f * std::exp(-time * 42.0f)) *
                  Smooth(0.6f, 0.45f, time);
    }
    return tone;
}

Tone Bell(float pitch, float seconds) {
    struct Partial {
        float ratio, loud, fade;
    };
    constexpr Partial kPartials[] = {{0.5f, 0.5f, 0.6f}, {1.0f, 0.8f, 1.0f},  {1.19f, 0.55f, 1.3f}, {1.5f, 0.3f, 1.7f},
                                     {2.0f, 0.5f, 2.1f}, {2.74f, 0.2f, 3.4f}, {3.76f, 0.13f, 5.0f}};
    Tone tone = Silence(seconds);
    for (const Partial& partial : kPartials) {
        const float step = 2.0f * kPi * Frequency(pitch) * partial.ratio / kSampleRate;
        for (size_t i = 0; i < tone.size(); ++i) {
            const float time = TimeOf(i);
            tone[i] += partial.loud * std::sin(step * static_cast<float>(i)) *
                       std::exp(-time * partial.fade * 3.2f / seconds) * Smooth(0.0f, 0.003f, time) *
                       Smooth(seconds, seconds * 0.75f, time) * 0.4f;
        }
    }
    return tone;
}

Tone Rustle(float seconds, float low, float high, float attack) {
    const auto pass = [](float pitch) { return 1.0f - std::exp(-2.0f * kPi * Frequency(pitch) / kSampleRate); };
    CDuller slow(pass(low));
    CDuller fast(pass(high));
    Tone tone = Silence(seconds);
    for (size_t i = 0; i < tone.size(); ++i) {
        const float time = TimeOf(i);
        const float heard = fast.Step(White(i, 9));
        tone[i] = (heard - slow.Step(heard)) * Smooth(0.0f, attack, time) * Smooth(seconds, attack, time);
    }
    return tone;
}
