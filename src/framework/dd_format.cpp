#include "framework/dd_format.h"

// The order matters where DirectDraw keeps two things in one word: the later one stays.
DDPIXELFORMAT PixelFormatToDD(const CPixelFormat& format) {
    DDPIXELFORMAT dd{};
    dd.dwSize = sizeof(dd);
    if (format.Has(kPixelFourCC)) {
        dd.dwFlags |= DDPF_FOURCC;
        dd.dwFourCC = format.fourCC;
    }
    if (format.Has(kPixelRgb)) {
        dd.dwFlags |= DDPF_RGB;
        dd.dwRGBBitCount = format.bitsPerPixel;
        dd.dwRBitMask = format.redMask;
        dd.dwGBitMask = format.greenMask;
        dd.dwBBitMask = format.blueMask;
    }
    if (format.Has(kPixelLuminance)) {
        dd.dwFlags |= DDPF_LUMINANCE;
        dd.dwLuminanceBitCount = format.bitsPerPixel;
        dd.dwLuminanceBitMask = format.blueMask;
    }
    if (format.Has(kPixelAlpha)) {
        dd.dwFlags |= DDPF_ALPHAPIXELS;
        dd.dwRGBAlphaBitMask = format.alphaMask;
    }
    if (format.Has(kPixelDepth)) {
        dd.dwFlags |= DDPF_ZBUFFER;
        dd.dwZBitMask = format.alphaMask;
        dd.dwZBufferBitDepth = CountMaskBits(format.alphaMask);
    }
    if (format.Has(kPixelStencil)) {
        dd.dwFlags |= DDPF_STENCILBUFFER;
        dd.dwStencilBitMask = format.redMask;
        dd.dwStencilBitDepth = CountMaskBits(format.redMask);
    }
    if (format.Has(kPixelPaletted)) {
        dd.dwFlags |= DDPF_RGB;
        dd.dwRGBBitCount = format.bitsPerPixel;
        switch (format.bitsPerPixel) {
            case 1:
                dd.dwFlags |= DDPF_PALETTEINDEXED1;
                break;
            case 2:
                dd.dwFlags |= DDPF_PALETTEINDEXED2;
                break;
            case 4:
                dd.dwFlags |= DDPF_PALETTEINDEXED4;
                break;
            case 8:
                dd.dwFlags |= DDPF_PALETTEINDEXED8;
                break;
        }
    }
    return dd;
}

CPixelFormat PixelFormatFromDD(const DDPIXELFORMAT& dd) {
    constexpr uint32_t anyPalette = DDPF_PALETTEINDEXED1 | DDPF_PALETTEINDEXED2 | DDPF_PALETTEINDEXED4 |
                                    DDPF_PALETTEINDEXEDTO8 | DDPF_PALETTEINDEXED8;
    const auto has = [&dd](uint32_t flags) { return (dd.dwFlags & flags) != 0; };
    CPixelFormat format;
    format.bitsPerPixel = dd.dwRGBBitCount;  // whatever the kind, the count stands here
    if (has(DDPF_FOURCC)) {
        format.flags |= kPixelFourCC;
        format.fourCC = dd.dwFourCC;
    }
    if (has(anyPalette)) {
        format.flags |= kPixelPaletted;
        return format;
    }
    if (has(DDPF_RGB)) {
        format.flags |= kPixelRgb;
        format.redMask = dd.dwRBitMask;
        format.greenMask = dd.dwGBitMask;
        format.blueMask = dd.dwBBitMask;
    }
    if (has(DDPF_LUMINANCE)) {
        format.flags |= kPixelLuminance;
        format.blueMask = dd.dwLuminanceBitMask;
    }
    if (has(DDPF_BUMPDUDV)) {
        format.flags |= kPixelBump;
    }
    if (has(DDPF_BUMPLUMINANCE)) {
        format.flags |= kPixelLuminance | kPixelBump;
    }
    if (has(DDPF_ALPHAPIXELS | DDPF_ALPHA)) {
        format.flags |= kPixelAlpha;
        format.alphaMask = dd.dwRGBAlphaBitMask;
    }
    if (has(DDPF_STENCILBUFFER)) {
        format.flags |= kPixelStencil;
        format.redMask = dd.dwStencilBitMask;
    }
    if (has(DDPF_ZBUFFER)) {
        format.flags |= kPixelDepth;
        format.alphaMask = dd.dwZBitMask;
    }
    if (has(DDPF_ZPIXELS)) {
        format.flags |= kPixelDepth;
        format.alphaMask = static_cast<uint32_t>((uint64_t{1} << (format.bitsPerPixel & 63)) - 1);
    }
    return format;
}
