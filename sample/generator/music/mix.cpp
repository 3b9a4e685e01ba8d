#include "sample/generator/music/mix.h"

#include <algorithm>
#include <cmath>

#include "sample/generator/paint/shapes.h"

namespace {

// Repeats what it hears after a while, each time duller and quieter.
class CEcho {
public:
    CEcho(int delay, float feedback) : line(delay), feedback(feedback) {}

    float Step(float in) {
        const float out = line[at];
        dull = Lerp(out, dull, 0.32f);
        line[at] = in + dull * feedback;
        at = (at + 1) % line.size();
        return out;
    }

private:
    Tone line;
    float feedback;
    float dull = 0.0f;
    size_t at = 0;
};

// Blurs single echoes into one sound without changing its colour.
class CDiffuser {
public:
    explicit CDiffuser(int delay) : line(delay) {}

    float Step(float in) {
        const float late = line[at];
        line[at] = in + late * 0.5f;
        at = (at + 1) % line.size();
        return late - in;
    }

private:
    Tone line;
    size_t at = 0;
};

// Both ears hear the same room with walls at slightly other distances.
Tone HallOf(const Tone& dry, int ear, bool isRing) {
    constexpr int kEchoes[] = {673, 713, 769, 811, 857, 907, 953, 997};
    constexpr int kDiffusers[] = {277, 221, 171, 113};
    constexpr int kOtherEar = 19;
    std::vector<CEcho> echoes;
    std::vector<CDiffuser> diffusers;
    for (const int delay : kEchoes) {
        echoes.emplace_back(delay + kOtherEar * ear, 0.885f);
    }
    for (const int delay : kDiffusers) {
        diffusers.emplace_back(delay + kOtherEar * ear);
    }
    // A ring is heard twice: the second time the hall is still full of its end.
    Tone wet(dry.size());
    for (int round = isRing ? 0 : 1; round < 2; ++round) {
        for (size_t i = 0; i < dry.size(); ++i) {
            float sum = 0.0f;
            for (CEcho& echo : echoes) {
                sum += echo.Step(dry[i]);
            }
            for (CDiffuser& diffuser : diffusers) {
                sum = diffuser.Step(sum);
            }
            wet[i] = sum * 0.125f;
        }
    }
    return wet;
}

int16_t ToSample(float value) {
    return static_cast<int16_t>(std::lround(std::clamp(value, -1.0f, 1.0f) * 32767.0f));
}

float Loudest(const Tone& tone) {
    float loudest = 1e-6f;
    for (const float sample : tone) {
        loudest = std::max(loudest, std::abs(sample));
    }
    return loudest;
}

}  // namespace

CMix::CMix(float seconds, End end)
    : length(static_cast<int>(seconds * kSampleRate)), end(end), channels{Tone(length), Tone(length)} {}

void CMix::Add(const Tone& tone, float second, float volume, float side) {
    const float angle = (side + 1.0f) * kPi * 0.25f;
    const float shares[] = {std::cos(angle) * volume, std::sin(angle) * volume};
    const auto first = static_cast<size_t>(std::max(0.0f, second) * kSampleRate);
    for (size_t i = 0; i < tone.size(); ++i) {
        size_t place = first + i;
        if (place >= static_cast<size_t>(length)) {
            if (end == End::Open) {
                return;
            }
            place %= length;
        }
        channels[0][place] += tone[i] * shares[0];
        channels[1][place] += tone[i] * shares[1];
    }
}

void CMix::AddHall(float share) {
    const Tone dry[] = {channels[0], channels[1]};
    for (int ear = 0; ear < 2; ++ear) {
        Tone heard(dry[ear].size());
        for (size_t i = 0; i < heard.size(); ++i) {
            heard[i] = dry[ear][i] * 0.7f + dry[1 - ear][i] * 0.3f;
        }
        const Tone wet = HallOf(heard, ear, end == End::Ring);
        for (size_t i = 0; i < wet.size(); ++i) {
            channels[ear][i] += wet[i] * share;
        }
    }
}

float CMix::Share(int frame) const {
    constexpr float kCutOff = 0.03f * kSampleRate;
    return end == End::Ring ? 1.0f : std::min(1.0f, static_cast<float>(length - 1 - frame) / kCutOff);
}

std::vector<int16_t> CMix::Stereo(float peak) const {
    const float gain = peak / std::max(Loudest(channels[0]), Loudest(channels[1]));
    std::vector<int16_t> samples;
    samples.reserve(static_cast<size_t>(length) * 2);
    for (int i = 0; i < length; ++i) {
        samples.push_back(ToSample(channels[0][i] * gain * Share(i)));
        samples.push_back(ToSample(channels[1][i] * gain * Share(i)));
    }
    return samples;
}

std::vector<int16_t> CMix::Mono(float peak) const {
    Tone both(length);
    for (int i = 0; i < length; ++i) {
        both[i] = channels[0][i] + channels[1][i];
    }
    const float gain = peak / Loudest(both);
    std::vector<int16_t> samples;
    for (int i = 0; i < length; ++i) {
        samples.push_back(ToSample(both[i] * gain * Share(i)));
    }
    return samples;
}
