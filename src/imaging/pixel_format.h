// How one pixel of an image is stored, and the table of formats that go by a code.
#pragma once

#include <cstdint>
#include <string>

// What kind of data a pixel holds: the bits of CPixelFormat::flags.
enum PixelFlags : uint32_t {
    kPixelRgb = 0x1,
    kPixelYuv = 0x2,
    kPixelAlpha = 0x4,
    kPixelDepth = 0x8,
    kPixelCompressed = 0x10,
    kPixelFourCC = 0x20,
    kPixelPaletted = 0x40,
    kPixelIntensity = 0x80,
    kPixelLuminance = 0x100,
    kPixelStencil = 0x200,
    kPixelBump = 0x400,
    kPixelInteger = 0x800,  // depth as a fraction; 32-bit depth without this bit holds floats
};

// The codes that the engine uses by name; the table in pixel_format.cpp has them all.
enum PixelFormatCode {
    kFormatUnknown = 128,
    kFormatPalette8 = 132,
    kFormatPalette16 = 133,
    kFormatR3G3B2 = 134,
    kFormatR5G5B5 = 136,
    kFormatR5G6B5 = 138,
    kFormatA4R4G4B4 = 140,
    kFormatA1R5G5B5 = 142,
    kFormatR8G8B8 = 148,
    kFormatX8R8G8B8 = 150,
    kFormatX8B8G8R8 = 151,
    kFormatA8R8G8B8 = 154,
    kFormatD16 = 161,
    kFormatD32 = 165,
    kFormatZ16 = 166,
    kFormatZ32 = 168,
    kFormatDxt1 = 177,
    kFormatDxt5 = 181,
};

struct CPixelFormat {
    uint32_t flags = 0;         // PixelFlags
    uint32_t bitsPerPixel = 0;  // 0 for the block-compressed formats
    uint32_t fourCC = 0;        // the first character in the lowest byte
    // Luminance stands in the blue mask, depth in the alpha mask, stencil in the red mask.
    uint32_t redMask = 0;
    uint32_t greenMask = 0;
    uint32_t blueMask = 0;
    uint32_t alphaMask = 0;

    void Clear() { *this = CPixelFormat(); }
    void Set(uint32_t bits, uint32_t kind, uint32_t characters, uint32_t red, uint32_t green, uint32_t blue,
             uint32_t alpha);

    // Becomes the format with that code; a code that has none changes nothing.
    CPixelFormat& SetFromCode(int code);
    // kFormatUnknown when the table has no such format.
    int GetCode() const;
    // The table's name, or a description for the log.
    std::string GetName() const;

    bool operator==(const CPixelFormat&) const = default;
    bool Equals(const CPixelFormat& other) const { return *this == other; }
    bool Has(uint32_t kind) const { return (flags & kind) != 0; }
    int BytesPerPixel() const { return static_cast<int>(bitsPerPixel / 8); }

    // The pixel of a colour 0x00RRGGBB: the top bits of each channel, alpha 0. A paletted format takes the value as the
    // index, a format without colours gives 0.
    uint32_t PackColor(uint32_t colour) const;
};

// The same pixel in another format. A narrower channel keeps its top bits, a wider one is filled up with zeros.
uint32_t ConvertPixel(const CPixelFormat& destination, const CPixelFormat& source, uint32_t value);

// Zero bits below the lowest set bit; 0 for 0.
int MaskShift(uint32_t mask);
// One bits from the lowest set bit upwards, up to the first gap.
int CountMaskBits(uint32_t mask);

// Formats of the open display: images meant for the screen, and textures with one bit and with more bits of alpha.
extern CPixelFormat g_ScreenPixelFormat;
extern CPixelFormat g_TexFormatAlpha1;
extern CPixelFormat g_TexFormatAlpha;
