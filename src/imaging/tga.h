// Truevision TGA pictures: those that the game ships, and the thumbnails beside its saves.
#pragma once

#include <cstdint>
#include <iosfwd>

#include "imaging/image.h"

enum TgaImageType : uint8_t { kColourMapped = 1, kTrueColour = 2, kColourMappedRuns = 9, kTrueColourRuns = 10 };

struct TgaHeader {
    static constexpr uint8_t kTopDown = 0x20;  // in the descriptor

    uint8_t idLength = 0;
    uint8_t colourMapType = 0;
    uint8_t imageType = 0;
    uint16_t colourMapLength = 0;  // entries
    uint8_t colourMapEntryBits = 0;
    uint16_t width = 0;
    uint16_t height = 0;
    uint8_t pixelDepth = 0;  // bits
    uint8_t descriptor = 0;

    bool HasColourMap() const { return colourMapType != 0; }
    bool IsTopDown() const { return (descriptor & kTopDown) != 0; }
    // The game uses colour-mapped and true-colour pictures, plain and run-length coded.
    bool HasKnownType() const;
};

// Leaves the stream behind the identification field: at the colour map, or at the pixels.
bool ReadTgaHeader(std::istream& stream, TgaHeader& header);

// The format of the pixels and of the colour map's entries; all zero for a depth that no picture has.
CPixelFormat& TgaPixelFormat(const TgaHeader& header, CPixelFormat& format);
CPixelFormat& TgaPaletteFormat(const TgaHeader& header, CPixelFormat& format);

// Fills a locked image of the header's size and pixel format. False when the file ends early or holds a kind of picture
// that the game does not use; the rows that are missing stay as they were.
bool ReadTgaPixels(std::istream& stream, const TgaHeader& header, CImageBase& image);

// Writes 16 bits a pixel, or 32 with alpha for images of more than 23 bits.
bool WriteTga(std::ostream& stream, CImageBase& image);
