#include "sound/apc.h"

#include <algorithm>
#include <atomic>
#include <cstring>
#include <span>

#include "base/byte_reader.h"

namespace {

constexpr int kSteps = 89;
constexpr int32_t kStepTable[kSteps] = {
    7,    8,     9,     10,    11,    12,    13,    14,    16,    17,    19,    21,    23,    25,   28,
    31,   34,    37,    41,    45,    50,    55,    60,    66,    73,    80,    88,    97,    107,  118,
    130,  143,   157,   173,   190,   209,   230,   253,   279,   307,   337,   371,   408,   449,  494,
    544,  598,   658,   724,   796,   876,   963,   1060,  1166,  1282,  1411,  1552,  1707,  1878, 2066,
    2272, 2499,  2749,  3024,  3327,  3660,  4026,  4428,  4871,  5358,  5894,  6484,  7132,  7845, 8630,
    9493, 10442, 11487, 12635, 13899, 15289, 16818, 18500, 20350, 22385, 24623, 27086, 29794, 32767};
constexpr int32_t kIndexMoves[8] = {-1, -1, -1, -1, 2, 4, 6, 8};

constexpr char kMagic[] = "VASK_APC";
constexpr char kVersion[] = "1.20";

constexpr const char* kErrorTexts[] = {
    "The request completed successfully.",
    "Wrong Adpcm library version.",
    "You must call Adpcm_Init() first.",
    "PcmSize parameter must be even (Pcm samples are 16 bits).",
    "PcmSize parameter must not be 0.",
    "PcmSize parameter must not be NULL.",
    "AdpcmBuf parameter must not be NULL.",
    "Frequency parameter must not be NULL.",
    "AdpcmSize parameter must not be 0.",
    "AdpcmSize parameter must not be NULL.",
    "AdpcmBuf parameter must not be NULL.",
    "fStereo parameter must not be NULL.",
    "StreamDatas parameter must not be NULL.",
    "File is not a valid APC file.",
    "Invalid APC file version.",
    "Unknown ErrorCode parameter",
    "szOutStr parameter must not be NULL.",
};

std::atomic<bool> isInitialised{false};  // streams and films read it on their own threads

struct Header {
    uint32_t frames, rate;
    int32_t left, right;
    uint32_t flags;
};

Header ParseHeader(const void* bytes) {
    CByteReader reader({static_cast<const uint8_t*>(bytes), kApcHeaderSize});
    reader.Seek(sizeof kMagic - 1 + sizeof kVersion - 1);
    return reader.Read<Header>();
}

int CheckHeader(const void* bytes) {
    const auto* text = static_cast<const char*>(bytes);
    constexpr size_t kMagicLength = sizeof kMagic - 1;
    if (std::memcmp(text, kMagic, kMagicLength) != 0) {
        return kApcWrongMagic;
    }
    return std::memcmp(text + kMagicLength, kVersion, sizeof kVersion - 1) == 0 ? kApcOk : kApcWrongVersion;
}

ApcStreamDatas StartOf(const void* bytes) {
    const Header header = ParseHeader(bytes);
    return {.stereo = header.flags & 1,
            .data = static_cast<const uint8_t*>(bytes) + kApcHeaderSize,
            .toggle = 0,
            .rate = header.rate,
            .frames = header.frames,
            .framesLeft = header.frames,
            .predictorLeft = header.left,
            .predictorRight = header.right,
            .indexLeft = 0,
            .indexRight = 0,
            .stepLeft = kStepTable[0],
            .stepRight = kStepTable[0],
            .held = 0};
}

// One channel on its way. The predictor never saturates: loud sounds wrap, and the files are made for that.
class Channel {
public:
    Channel(int32_t predictor, int32_t index) : predictor(static_cast<uint32_t>(predictor)), index(index) {}

    int16_t Next(uint32_t nibble) {
        const int32_t step = kStepTable[index];
        int32_t difference = step >> 3;
        difference += nibble & 4 ? step : 0;
        difference += nibble & 2 ? step >> 1 : 0;
        difference += nibble & 1 ? step >> 2 : 0;
        predictor += static_cast<uint32_t>(nibble & 8 ? -difference : difference);
        index = std::clamp(index + kIndexMoves[nibble & 7], 0, kSteps - 1);
        return static_cast<int16_t>(predictor);
    }

    void Store(int32_t& storedPredictor, int32_t& storedIndex, int32_t& storedStep) const {
        storedPredictor = static_cast<int32_t>(predictor);
        storedIndex = index;
        storedStep = kStepTable[index];
    }

private:
    uint32_t predictor;
    int32_t index;
};

int16_t* DecodeStereo(ApcStreamDatas& state, Channel& left, Channel& right, uint32_t frames, int16_t* out) {
    for (uint32_t i = 0; i < frames; ++i) {
        const uint8_t byte = *state.data++;
        *out++ = left.Next(byte >> 4);
        *out++ = right.Next(byte & 15);
        state.held = byte;
    }
    return out;
}

int16_t* DecodeMono(ApcStreamDatas& state, Channel& channel, uint32_t frames, int16_t* out) {
    if (frames > 0 && state.toggle) {
        *out++ = channel.Next(state.held & 15);
        state.toggle = 0;
        --frames;
    }
    for (uint32_t i = 0; i < frames / 2; ++i) {
        const uint8_t byte = *state.data++;
        *out++ = channel.Next(byte >> 4);
        *out++ = channel.Next(byte & 15);
        state.held = byte;
    }
    if (frames % 2) {
        state.held = *state.data++;
        state.toggle = 1;
        *out++ = channel.Next(state.held >> 4);
    }
    return out;
}

int16_t* Decode(ApcStreamDatas& state, uint32_t frames, int16_t* out) {
    Channel left(state.predictorLeft, state.indexLeft);
    Channel right(state.predictorRight, state.indexRight);
    out = state.stereo ? DecodeStereo(state, left, right, frames, out) : DecodeMono(state, left, frames, out);
    left.Store(state.predictorLeft, state.indexLeft, state.stepLeft);
    right.Store(state.predictorRight, state.indexRight, state.stepRight);
    return out;
}

}  // namespace

int Adpcm_Init(int version) {
    if (version != kApcLibraryVersion) {
        return kApcWrongLibrary;
    }
    isInitialised = true;
    return kApcOk;
}

int ApcReadHeader(const void* AdpcmBuf, uint32_t* PcmSize, uint32_t* Frequency, uint32_t* fStereo) {
    if (!isInitialised) {
        return kApcNotInitialised;
    }
    if (!AdpcmBuf) {
        return kApcNoInput;
    }
    if (!PcmSize) {
        return kApcNoPcmSize;
    }
    if (!Frequency) {
        return kApcNoFrequency;
    }
    if (!fStereo) {
        return kApcNoStereo;
    }
    if (const int result = CheckHeader(AdpcmBuf); result != kApcOk) {
        return result;
    }
    const Header header = ParseHeader(AdpcmBuf);
    *fStereo = header.flags & 1;
    *PcmSize = header.frames * (*fStereo ? 4 : 2);
    *Frequency = header.rate;
    return kApcOk;
}

int ApcInitDecoder(const void* AdpcmBuf, ApcStreamDatas* StreamDatas) {
    if (!isInitialised) {
        return kApcNotInitialised;
    }
    if (!AdpcmBuf) {
        return kApcNoInput;
    }
    if (!StreamDatas) {
        return kApcNoState;
    }
    const int result = CheckHeader(AdpcmBuf);
    if (result == kApcOk) {
        *StreamDatas = StartOf(AdpcmBuf);
    }
    return result;
}

int ApcDecode(int16_t** PcmBuf, ApcStreamDatas* StreamDatas, uint32_t frames, uint32_t* shortfall) {
    if (!isInitialised) {
        return kApcNotInitialised;
    }
    if (!PcmBuf || !*PcmBuf) {
        return kApcNoOutput;
    }
    if (!StreamDatas) {
        return kApcNoInput;
    }
    const uint32_t present = std::min(frames, StreamDatas->framesLeft);
    *shortfall = frames - present;
    StreamDatas->framesLeft -= present;
    *PcmBuf = Decode(*StreamDatas, present, *PcmBuf);
    return kApcOk;
}

uint32_t ApcBytesFor(const ApcStreamDatas& state, uint32_t frames) {
    return state.stereo ? frames : frames / 2 + (frames % 2 > state.toggle);
}

void ApcDecodeAll(const void* AdpcmBuf, int16_t* PcmBuf) {
    if (AdpcmBuf && PcmBuf) {
        ApcStreamDatas state = StartOf(AdpcmBuf);
        state.stereo = ParseHeader(AdpcmBuf).flags != 0;
        Decode(state, state.frames, PcmBuf);
    }
}

const char* ApcErrorText(int code) {
    const std::span texts(kErrorTexts);
    return texts[code >= 0 && static_cast<size_t>(code) < texts.size() ? static_cast<size_t>(code) : kApcUnknownError];
}
