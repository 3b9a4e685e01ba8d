#include "imaging/pixel_format.h"

#include <algorithm>
#include <bit>
#include <cstdio>
#include <iterator>

CPixelFormat g_ScreenPixelFormat;
CPixelFormat g_TexFormatAlpha1;
CPixelFormat g_TexFormatAlpha;

namespace {

struct NamedFormat {
    int code;
    const char* name;
    CPixelFormat format;
};

constexpr uint32_t FourCC(const char (&text)[5]) {
    uint32_t value = 0;
    for (int i = 3; i >= 0; --i) {
        value = value << 8 | static_cast<uint8_t>(text[i]);
    }
    return value;
}

constexpr uint32_t kRgba = kPixelRgb | kPixelAlpha;
constexpr uint32_t kLuminanceAlpha = kPixelLuminance | kPixelAlpha;
constexpr uint32_t kIntegerDepth = kPixelDepth | kPixelInteger;
constexpr uint32_t kDepthStencil = kPixelDepth | kPixelStencil;

// Flags, bits, four characters, then the masks of red, green, blue and alpha. Searched in this order.
constexpr NamedFormat kFormats[] = {
    {128, "unknown", {}},
    {129, "palette1", {kPixelPaletted, 1, 0, 0, 0, 0, 0}},
    {130, "palette2", {kPixelPaletted, 2, 0, 0, 0, 0, 0}},
    {131, "palette4", {kPixelPaletted, 4, 0, 0, 0, 0, 0}},
    {132, "palette8", {kPixelPaletted, 8, 0, 0, 0, 0, 0}},
    {133, "palette16", {kPixelPaletted, 16, 0, 0, 0, 0, 0}},
    {134, "r3g3b2", {kPixelRgb, 8, 0, 0xE0, 0x1C, 0x3, 0}},
    {135, "b3g3r2", {kPixelRgb, 8, 0, 0x3, 0x1C, 0xE0, 0}},
    {136, "r5g5b5", {kPixelRgb, 16, 0, 0x7C00, 0x3E0, 0x1F, 0}},
    {137, "b5g5r5", {kPixelRgb, 16, 0, 0x1F, 0x3E0, 0x7C00, 0}},
    {138, "r5g6b5", {kPixelRgb, 16, 0, 0xF800, 0x7E0, 0x1F, 0}},
    {139, "b5g6r5", {kPixelRgb, 16, 0, 0x1F, 0x7E0, 0xF800, 0}},
    {140, "a4r4g4b4", {kRgba, 16, 0, 0xF00, 0xF0, 0xF, 0xF000}},
    {141, "r4g4b4a4", {kRgba, 16, 0, 0xF000, 0xF00, 0xF0, 0xF}},
    {142, "a1r5g5b5", {kRgba, 16, 0, 0x7C00, 0x3E0, 0x1F, 0x8000}},
    {148, "r8g8b8", {kPixelRgb, 24, 0, 0xFF0000, 0xFF00, 0xFF, 0}},
    {149, "b8g8r8", {kPixelRgb, 24, 0, 0xFF, 0xFF00, 0xFF0000, 0}},
    {150, "x8r8g8b8", {kPixelRgb, 32, 0, 0xFF0000, 0xFF00, 0xFF, 0}},
    {151, "x8b8g8r8", {kPixelRgb, 32, 0, 0xFF, 0xFF00, 0xFF0000, 0}},
    {152, "r8g8b8x8", {kPixelRgb, 32, 0, 0xFF000000, 0xFF0000, 0xFF00, 0}},
    {153, "b8g8r8x8", {kPixelRgb, 32, 0, 0xFF00, 0xFF0000, 0xFF000000, 0}},
    {154, "a8r8g8b8", {kRgba, 32, 0, 0xFF0000, 0xFF00, 0xFF, 0xFF000000}},
    {155, "a8b8g8r8", {kRgba, 32, 0, 0xFF, 0xFF00, 0xFF0000, 0xFF000000}},
    {158, "l8", {kPixelLuminance, 8, 0, 0, 0, 0xFF, 0}},
    {159, "a8l8", {kLuminanceAlpha, 16, 0, 0, 0, 0xFF, 0xFF00}},
    {160, "l8a8", {kLuminanceAlpha, 16, 0, 0, 0, 0xFF00, 0xFF}},
    {161, "d16", {kPixelDepth, 16, 0, 0, 0, 0, 0xFFFF}},
    {162, "d24", {kPixelDepth, 24, 0, 0, 0, 0, 0xFFFFFF}},
    {163, "d24x8", {kPixelDepth, 32, 0, 0, 0, 0, 0xFFFFFF00}},
    {164, "x8d24", {kPixelDepth, 32, 0, 0, 0, 0, 0xFFFFFF}},
    {165, "d32", {kPixelDepth, 32, 0, 0, 0, 0, 0xFFFFFFFF}},
    {166, "z16", {kIntegerDepth, 16, 0, 0, 0, 0, 0xFFFF}},
    {167, "z24", {kIntegerDepth, 24, 0, 0, 0, 0, 0xFFFFFF}},
    {168, "z32", {kIntegerDepth, 32, 0, 0, 0, 0, 0xFFFFFFFF}},
    {169, "s8", {kPixelStencil, 8, 0, 0xFF, 0, 0, 0}},
    {170, "s16", {kPixelStencil, 16, 0, 0xFFFF, 0, 0, 0}},
    {171, "s24", {kPixelStencil, 24, 0, 0xFFFFFF, 0, 0, 0}},
    {172, "s32", {kPixelStencil, 32, 0, 0xFFFFFFFF, 0, 0, 0}},
    {175, "d24s8", {kDepthStencil, 32, 0, 0xFF, 0, 0, 0xFFFFFF00}},
    {176, "s8d24", {kDepthStencil, 32, 0, 0xFF000000, 0, 0, 0xFFFFFF}},
    {174, "s1d15", {kDepthStencil, 16, 0, 0x8000, 0, 0, 0x7FFF}},
    {173, "d15s1", {kDepthStencil, 16, 0, 0x1, 0, 0, 0xFFFE}},
    {177, "dxt1", {kPixelFourCC, 0, FourCC("DXT1"), 0, 0, 0, 0}},
    {178, "dxt2", {kPixelFourCC, 0, FourCC("DXT2"), 0, 0, 0, 0}},
    {179, "dxt3", {kPixelFourCC, 0, FourCC("DXT3"), 0, 0, 0, 0}},
    {180, "dxt4", {kPixelFourCC, 0, FourCC("DXT4"), 0, 0, 0, 0}},
    {181, "dxt5", {kPixelFourCC, 0, FourCC("DXT5"), 0, 0, 0, 0}},
};

// The words of the flags, from the lowest bit up.
constexpr const char* kFlagWords[] = {"rgb ",      "yuv ",       "alpha ",     "depth ",   "compressed ", "fourcc ",
                                      "paletted ", "intensity ", "luminance ", "stencil ", "bump ",       "integer "};

const NamedFormat* FindFormat(const CPixelFormat& format) {
    const auto* found =
        std::find_if(std::begin(kFormats), std::end(kFormats), [&](const auto& row) { return row.format == format; });
    return found == std::end(kFormats) ? nullptr : found;
}

// The top bits of an 8-bit channel, moved to the place of the mask.
uint32_t PackChannel(uint32_t channel, uint32_t mask) {
    return static_cast<uint32_t>(uint64_t{channel & 0xFF} << CountMaskBits(mask) >> 8 << MaskShift(mask));
}

uint32_t ConvertChannel(uint32_t value, uint32_t from, uint32_t to) {
    // The channel's top end goes from below bit 32 to its new place; 64 bits hold every shift on the way.
    const uint64_t top = uint64_t{value & from} << (32 - MaskShift(from) - CountMaskBits(from));
    return static_cast<uint32_t>(top >> (32 - MaskShift(to) - CountMaskBits(to))) & to;
}

}  // namespace

void CPixelFormat::Set(uint32_t bits, uint32_t kind, uint32_t characters, uint32_t red, uint32_t green, uint32_t blue,
                       uint32_t alpha) {
    *this = {kind, bits, characters, red, green, blue, alpha};
}

CPixelFormat& CPixelFormat::SetFromCode(int code) {
    for (const NamedFormat& row : kFormats) {
        if (row.code == code) {
            *this = row.format;
            break;
        }
    }
    return *this;
}

int CPixelFormat::GetCode() const {
    const NamedFormat* row = FindFormat(*this);
    return row ? row->code : kFormatUnknown;
}

std::string CPixelFormat::GetName() const {
    if (const NamedFormat* row = FindFormat(*this)) {
        return row->name;
    }
    const char* unknown = kFormats[0].name;
    char text[256];
    if (Has(kPixelFourCC)) {
        std::snprintf(text, sizeof text, "%s : bpp %d, fourCC %c%c%c%c, r %x, g %x, b %x, a %x", unknown, bitsPerPixel,
                      fourCC & 0xFF, fourCC >> 8 & 0xFF, fourCC >> 16 & 0xFF, fourCC >> 24, redMask, greenMask,
                      blueMask, alphaMask);
        return text;
    }
    std::string words;
    for (size_t bit = 0; bit < std::size(kFlagWords); ++bit) {
        if (flags >> bit & 1) {
            words += kFlagWords[bit];
        }
    }
    std::snprintf(text, sizeof text, "%s : %s(%x), bpp %d, r %x, g %x, b %x, a %x", unknown, words.c_str(), flags,
                  bitsPerPixel, redMask, greenMask, blueMask, alphaMask);
    return text;
}

uint32_t CPixelFormat::PackColor(uint32_t colour) const {
    if (Has(kPixelPaletted)) {
        return colour;
    }
    if (!Has(kPixelRgb)) {
        return 0;
    }
    return PackChannel(colour >> 16, redMask) | PackChannel(colour >> 8, greenMask) | PackChannel(colour, blueMask);
}

uint32_t ConvertPixel(const CPixelFormat& destination, const CPixelFormat& source, uint32_t value) {
    return ConvertChannel(value, source.redMask, destination.redMask) |
           ConvertChannel(value, source.greenMask, destination.greenMask) |
           ConvertChannel(value, source.blueMask, destination.blueMask) |
           ConvertChannel(value, source.alphaMask, destination.alphaMask);
}

int MaskShift(uint32_t mask) {
    return mask ? std::countr_zero(mask) : 0;
}

int CountMaskBits(uint32_t mask) {
    return std::countr_one(mask >> MaskShift(mask));
}
