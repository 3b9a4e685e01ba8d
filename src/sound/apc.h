// The game's compressed sound format: a header and 4-bit differences that unfold into 16-bit samples.
//
// Nothing here reads files: callers hand over the header and the data behind it. All integers are little-endian.
//
//     offset 0   "VASK_APC"        8   "1.20"
//            12  u32 frames        16  u32 frames a second
//            20  s32 first left sample   24  s32 first right sample
//            28  u32 1 = stereo    32  the data
//
// Each byte of data gives four bytes of samples: two frames in mono (the upper half first), one in stereo (the upper
// half is left).
#pragma once

#include <cstdint>

constexpr uint32_t kApcHeaderSize = 32;
constexpr uint32_t kApcBytesUnfolded = 4;  // from each byte of data

// Where the decoder of one sound stands. Its owner may point `data` at any buffer that holds the next bytes.
struct ApcStreamDatas {
    uint32_t stereo;  // 0 or 1
    const uint8_t* data;
    uint32_t toggle;  // 1 while the lower half of `held` is still to come
    uint32_t rate;
    uint32_t frames;
    uint32_t framesLeft;
    int32_t predictorLeft, predictorRight;
    int32_t indexLeft, indexRight;
    int32_t stepLeft, stepRight;
    uint8_t held;
};

// What all calls return; ApcErrorText has their texts.
enum ApcResult : int {
    kApcOk = 0,
    kApcWrongLibrary = 1,
    kApcNotInitialised = 2,
    kApcNoOutput = 4,
    kApcNoPcmSize = 5,
    kApcNoFrequency = 7,
    kApcNoInput = 10,
    kApcNoStereo = 11,
    kApcNoState = 12,
    kApcWrongMagic = 13,
    kApcWrongVersion = 14,
    kApcUnknownError = 15,
};

constexpr int kApcLibraryVersion = 180;

// Once, with kApcLibraryVersion, before any other call.
int Adpcm_Init(int version);

// The size of all samples in bytes, the rate, and whether there are two channels. A failed call writes nothing.
int ApcReadHeader(const void* AdpcmBuf, uint32_t* PcmSize, uint32_t* Frequency, uint32_t* fStereo);

// Stands at the first frame. `AdpcmBuf` begins with the header.
int ApcInitDecoder(const void* AdpcmBuf, ApcStreamDatas* StreamDatas);

// Unfolds the next `frames` and moves `PcmBuf` behind them. `shortfall` says how many the sound no longer had.
int ApcDecode(int16_t** PcmBuf, ApcStreamDatas* StreamDatas, uint32_t frames, uint32_t* shortfall);

// How many bytes of data the next `frames` need.
uint32_t ApcBytesFor(const ApcStreamDatas& state, uint32_t frames);

// A whole file in memory at once. It must be a sound one: nothing is checked.
void ApcDecodeAll(const void* AdpcmBuf, int16_t* PcmBuf);

const char* ApcErrorText(int code);
