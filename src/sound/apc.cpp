#include "sound/apc.h"

#include <algorithm>
#include <atomic>
#include <cstring>
#include <iterator>

#include "base/byte_reader.h"
#include "sound/apc_channel.h"

namespace {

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
            .stepLeft = ApcChannel::kSteps[0],
            .stepRight = ApcChannel::kSteps[0],
            .held = 0};
}

int16_t* DecodeStereo(ApcStreamDatas& state, ApcChannel& left, ApcChannel& right, uint32_t frames, int16_t* out) {
    for (uint32_t i = 0; i < frames; ++i) {
        const uint8_t byte = *state.data++;
        *out++ = left.Next(byte >> 4);
        *out++ = right.Next(byte & 15);
        state.held = byte;
    }
    return out;
}

int16_t* DecodeMono(ApcStreamDatas& state, ApcChannel& channel, uint32_t frames, int16_t* out) {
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
    ApcChannel left(state.predictorLeft, state.indexLeft);
    ApcChannel right(state.predictorRight, state.indexRight);
    out = state.stereo ? DecodeStereo(state, left, right, frames, out) : DecodeMono(state, left, frames, out);
    state.predictorLeft = left.Predictor();
    state.predictorRight = right.Predictor();
    state.indexLeft = left.Index();
    state.indexRight = right.Index();
    state.stepLeft = ApcChannel::kSteps[left.Index()];
    state.stepRight = ApcChannel::kSteps[right.Index()];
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
    const bool isKnown = code >= 0 && code < int{std::size(kErrorTexts)};
    return kErrorTexts[isKnown ? code : int{kApcUnknownError}];
}
