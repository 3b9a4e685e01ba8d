// What passes between the program and a picture decoder module ("KQ6_640.dll" and its relatives), and how the pictures
// of films and packed panoramas are stored.
#pragma once

#include <cstdint>

constexpr char kVxmInitName[] = "VXMPI_Init";
constexpr char kVxmDecodeFrameName[] = "VXMPI_DecodeFrame";
constexpr char kVxmCleanupName[] = "VXMPI_Cleanup";

extern "C" {
// Makes the module ready for pictures of that size, decoded to `depth` bits: 15 or 16. `header` begins with "VXM6".
// 0 = failure.
using VxmInitFn = int32_t(int32_t depth, int32_t height, int32_t width, const void* header);
// Unfolds one picture. `previous` holds the pixels of the one before, or is null. 1 = good.
using VxmDecodeFrameFn = int32_t(const void* picture, const void* previous, void* pixels);
using VxmCleanupFn = void();
}

// A decoder is not told how long its data is. With so many zero bytes behind it, also a damaged picture ends in time.
constexpr uint32_t kVxmPictureTail = 512;

// A picture is a sequence of records {u8 kind, u8 n}, each for the next n pixels, row after row. Any other kind, and
// n = 0, end it.
enum VxmRecord : uint8_t {
    kVxmKeep = 1,    // as in the previous picture; black without one
    kVxmPixels = 2,  // n r5g6b5 words follow
    kVxmFill = 3,    // one r5g6b5 word follows
};
