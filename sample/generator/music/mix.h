// A piece of sound while it is put together: two channels that may close into a ring, so that music can begin again
// without a seam.
#pragma once

#include <cstdint>
#include <vector>

constexpr int kSampleRate = 22050;

using Tone = std::vector<float>;  // one channel, about -1 to 1

class CMix {
public:
    enum class End { Open, Ring };

    CMix(float seconds, End end);

    // `side` is -1 for left to 1 for right. In a ring what goes beyond the end sounds at the beginning.
    void Add(const Tone& tone, float second, float volume, float side = 0.0f);
    // The room around the instruments: a stone hall.
    void AddHall(float share);

    // Left and right alternate. The loudest sample reaches `peak`, 0 to 1.
    std::vector<int16_t> Stereo(float peak) const;
    std::vector<int16_t> Mono(float peak) const;

private:
    // An open piece is cut off at its end: softly, or that would be heard as a click.
    float Share(int frame) const;

    int length;
    End end;
    Tone channels[2];
};
