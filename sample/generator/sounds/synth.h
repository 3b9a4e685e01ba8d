// The two sources of all sounds that are no music: a throat, and noise through a resonance.
#pragma once

#include <functional>

#include "sample/generator/music/mix.h"

// The two lowest resonances of a mouth, in hertz.
struct Vowel {
    float first, second;
};
constexpr Vowel kAh{720, 1200};
constexpr Vowel kEh{520, 1800};
constexpr Vowel kEe{320, 2200};
constexpr Vowel kOh{480, 860};
constexpr Vowel kOo{330, 780};
constexpr Vowel kMm{250, 1000};
Vowel Between(const Vowel& from, const Vowel& to, float way);

struct Throat {
    float hertz;
    Vowel vowel;
    float loud = 1.0f;
    float rough = 0.03f;  // how much each pulse differs from the last
};

// `throat` gets the way through the sound, 0 to 1. A `size` below 1 is a smaller creature. The loudest sample is 1.
Tone Call(float seconds, float size, const std::function<Throat(float way)>& throat);

// Noise about one pitch, `width` hertz wide; `loud` gets the way through it. The loudest sample is 1.
Tone Hiss(float seconds, float hertz, float width, uint32_t seed, const std::function<float(float way)>& loud);
// The same, struck and dying away.
Tone Knock(float seconds, float hertz, float width, uint32_t seed = 0);

// Rises over the first `edge` of the way and falls over the last.
float Swell(float way, float edge = 0.5f);
