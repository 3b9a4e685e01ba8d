// The first 64 bytes of a `.vxm` film, as they stand in the file.
//
// Behind them stand the frames: a u32 with the frame's whole size, then its chunks. A size of 0 ends the film. A chunk
// is {u32 size with these 8 bytes, "AA" or "BB" for sound, "IV" or "IX" for a picture, u8, u8 padding}, then the body,
// filled up to a multiple of 4 bytes. The first sound chunk is a whole APC header with the sound of 32 pictures; each
// later one goes on with the sound of one.
#pragma once

#include <cstdint>

struct VxmHeader {
    char magic[4];
    uint16_t unused1;
    uint8_t sound;  // 0 = none; 0x80 stereo, 0x60 the rate
    uint8_t bitsPerPixel;
    uint16_t width, height;
    uint32_t dataEnd;  // in the file
    uint32_t pictureCount;
    uint32_t unused2[2];
    uint32_t notZero;
    uint32_t unused3[8];

    bool HasSound() const { return sound != 0; }
    uint32_t Channels() const { return sound & 0x80 ? 2 : 1; }
    uint32_t SoundRate() const { return (sound >> 4 & 6) * 11025u; }
};
static_assert(sizeof(VxmHeader) == 64);

// 6 for films that can be played, 5 for an older kind, 0 for other files.
int32_t VxmMagicVersion(const VxmHeader& header);
// A MovieResult. A header of version 5 can be good, too.
int32_t CheckVxmHeader(const VxmHeader& header);
