#include "sample/generator/sounds/synth.h"

#include <algorithm>
#include <cmath>

#include "sample/generator/paint/noise.h"
#include "sample/generator/paint/shapes.h"

namespace {

// Lets a band about one pitch through.
class CResonance {
public:
    float Step(float in, float hertz, float width) {
        const float hold = std::exp(-kPi * width / kSampleRate);
        const float now =
            in * (1 - hold) + 2 * hold * std::cos(2 * kPi * hertz / kSampleRate) * last - hold * hold * before;
        const float out = now - before;
        before = last;
        last = now;
        return out;
    }

private:
    float last = 0, before = 0;
};

// sample(index, way), brought to full loudness.
template <class Sample>
Tone Played(float seconds, Sample sample) {
    Tone tone(static_cast<size_t>(seconds * kSampleRate));
    float loudest = 1e-9f;
    for (uint32_t i = 0; i < tone.size(); ++i) {
        tone[i] = sample(i, static_cast<float>(i) / static_cast<float>(tone.size()));
        loudest = std::max(loudest, std::abs(tone[i]));
    }
    for (float& value : tone) {
        value /= loudest;
    }
    return tone;
}

}  // namespace

Vowel Between(const Vowel& from, const Vowel& to, float way) {
    return {Lerp(from.first, to.first, way), Lerp(from.second, to.second, way)};
}

Tone Call(float seconds, float size, const std::function<Throat(float)>& throat) {
    CResonance mouth[3];
    float phase = 0;
    uint32_t pulses = 0;
    return Played(seconds, [&](uint32_t i, float way) {
        const Throat now = throat(way);
        phase += now.hertz * (1 + now.rough * (Random(pulses, 1) - 0.5f)) / kSampleRate;
        if (phase >= 1) {
            phase -= 1;
            ++pulses;
        }
        // The cords open slowly and shut fast.
        constexpr float kShut = 0.88f;
        const float flow = phase < kShut ? phase / kShut : (1 - phase) / (1 - kShut);
        const float air = (flow - 0.5f + (0.03f + now.rough * 0.5f) * (Random(i, 2) - 0.5f)) * now.loud;
        return mouth[0].Step(air, now.vowel.first / size, 130) +
               1.1f * mouth[1].Step(air, now.vowel.second / size, 170) + 0.5f * mouth[2].Step(air, 2700 / size, 260) +
               0.10f * air;
    });
}

Tone Hiss(float seconds, float hertz, float width, uint32_t seed, const std::function<float(float)>& loud) {
    CResonance first, second;
    return Played(seconds, [&](uint32_t i, float way) {
        return second.Step(first.Step(Random(i, seed) - 0.5f, hertz, width), hertz, width * 2) * loud(way);
    });
}

Tone Knock(float seconds, float hertz, float width, uint32_t seed) {
    return Hiss(seconds, hertz, width, seed, [](float way) { return std::exp(-6 * way) * Smooth(1, 0.8f, way); });
}

float Swell(float way, float edge) {
    return Smooth(0, edge, way) * Smooth(1, 1 - edge, way);
}
