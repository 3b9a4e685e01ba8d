// How one channel of an APC sound goes from sample to sample. Decoder and writer share it.
#pragma once

#include <algorithm>
#include <cstdint>

// The predictor never saturates: sounds that are too loud wrap, and the files are made for that.
class ApcChannel {
public:
    static constexpr int32_t kSteps[] = {
        7,    8,     9,     10,    11,    12,    13,    14,    16,    17,    19,    21,    23,    25,   28,
        31,   34,    37,    41,    45,    50,    55,    60,    66,    73,    80,    88,    97,    107,  118,
        130,  143,   157,   173,   190,   209,   230,   253,   279,   307,   337,   371,   408,   449,  494,
        544,  598,   658,   724,   796,   876,   963,   1060,  1166,  1282,  1411,  1552,  1707,  1878, 2066,
        2272, 2499,  2749,  3024,  3327,  3660,  4026,  4428,  4871,  5358,  5894,  6484,  7132,  7845, 8630,
        9493, 10442, 11487, 12635, 13899, 15289, 16818, 18500, 20350, 22385, 24623, 27086, 29794, 32767};

    ApcChannel(int32_t predictor, int32_t index) : predictor(static_cast<uint32_t>(predictor)), index(index) {}

    // The sample that the next four bits lead to.
    int16_t Next(uint32_t nibble) {
        constexpr int32_t kIndexMoves[8] = {-1, -1, -1, -1, 2, 4, 6, 8};
        constexpr int32_t kLastIndex = std::size(kSteps) - 1;
        const int32_t step = kSteps[index];
        int32_t difference = step >> 3;
        difference += nibble & 4 ? step : 0;
        difference += nibble & 2 ? step >> 1 : 0;
        difference += nibble & 1 ? step >> 2 : 0;
        predictor += static_cast<uint32_t>(nibble & 8 ? -difference : difference);
        index = std::clamp(index + kIndexMoves[nibble & 7], 0, kLastIndex);
        return static_cast<int16_t>(predictor);
    }

    int32_t Predictor() const { return static_cast<int32_t>(predictor); }
    int32_t Index() const { return index; }

private:
    uint32_t predictor;
    int32_t index;
};
