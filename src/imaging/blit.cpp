#include "imaging/blit.h"

#include <algorithm>
#include <array>
#include <bit>
#include <cmath>
#include <cstring>

#include "imaging/pixel_access.h"

namespace {

// The area that two images have in common.
struct Overlap {
    int width;
    int height;

    Overlap(const CImageBase& a, const CImageBase& b)
        : width(std::min(a.width, b.width)), height(std::min(a.height, b.height)) {}
};

// Bits that move to their new place together.
struct BitMove {
    uint32_t mask = 0;
    int left = 0;
    int right = 0;
};

// What turns a pixel of one colour format into another: channels that move equally far go in one move.
class CColourMoves {
public:
    CColourMoves(const CPixelFormat& from, const CPixelFormat& to, bool moveAlpha) {
        Add(from.redMask, to.redMask);
        Add(from.greenMask, to.greenMask);
        Add(from.blueMask, to.blueMask);
        if (moveAlpha) {
            Add(from.alphaMask, to.alphaMask);
        }
    }

    int Count() const { return count; }
    const BitMove& operator[](int i) const { return moves[i]; }

    uint32_t Convert(uint32_t pixel) const {
        uint32_t result = 0;
        for (const BitMove& move : moves) {
            result |= (pixel & move.mask) << move.left >> move.right;
        }
        return result;
    }

private:
    void Add(uint32_t from, uint32_t to) {
        if (from == 0 || to == 0) {
            return;
        }
        const int distance = MaskShift(to) + CountMaskBits(to) - MaskShift(from) - CountMaskBits(from);
        const int left = std::max(distance, 0);
        const int right = std::max(-distance, 0);
        // Only bits that have a place in the new format set out.
        const uint32_t mask = from & static_cast<uint32_t>(uint64_t{to} << right >> left);
        for (int i = 0; i < count; ++i) {
            if (moves[i].left == left && moves[i].right == right) {
                moves[i].mask |= mask;
                return;
            }
        }
        moves[count++] = {mask, left, right};
    }

    std::array<BitMove, 4> moves;
    int count = 0;
};

void CopyRows(CImageBase& destination, const CImageBase& source, Overlap area) {
    const size_t rowBytes = static_cast<size_t>(area.width) * static_cast<size_t>(source.format.BytesPerPixel());
    if (destination.pitch == area.width && source.pitch == area.width) {
        std::memcpy(destination.pixels, source.pixels, rowBytes * static_cast<size_t>(area.height));
        return;
    }
    for (int y = 0; y < area.height; ++y) {
        std::memcpy(destination.Row(y), source.Row(y), rowBytes);
    }
}

// Between 16-bit formats, eight pixels at once. `Moves` is the number of moves that the formats need.
template <int Moves>
void ConvertRows16(CImageBase& destination, const CImageBase& source, const CColourMoves& moves, uint16_t fill) {
    const Overlap area(destination, source);
    for (int y = 0; y < area.height; ++y) {
        const uint16_t* from = source.RowAs<uint16_t>(y);
        uint16_t* to = destination.RowAs<uint16_t>(y);
        ForRow16(area.width, [&, moves](int x, auto lane) {
            using Lane = decltype(lane);
            const Lane pixel = LoadPixels<Lane>(from + x);
            Lane result = lane | fill;
            for (int i = 0; i < Moves; ++i) {
                result |= (pixel & static_cast<uint16_t>(moves[i].mask)) << moves[i].left >> moves[i].right;
            }
            StorePixels(to + x, result);
        });
    }
}

template <class From, class To, class Convert>
void ConvertRows(CImageBase& destination, const CImageBase& source, Convert convert) {
    const Overlap area(destination, source);
    for (int y = 0; y < area.height; ++y) {
        const From* from = source.RowAs<From>(y);
        To* to = destination.RowAs<To>(y);
        for (int x = 0; x < area.width; ++x) {
            to[x] = static_cast<To>(convert(from[x]));
        }
    }
}

void ConvertColours(CImageBase& destination, const CImageBase& source, bool useKey, uint32_t key) {
    const bool hasAlpha = source.format.Has(kPixelAlpha);
    const CColourMoves moves(source.format, destination.format, hasAlpha && destination.format.Has(kPixelAlpha));
    // Colours without alpha are opaque; with alpha of their own they have no key.
    const uint32_t fill = hasAlpha ? 0 : destination.format.alphaMask;
    const bool keyed = useKey && !hasAlpha;

    if (source.format.bitsPerPixel == 16 && destination.format.bitsPerPixel == 16 && !keyed) {
        constexpr decltype(&ConvertRows16<0>) kRows[] = {ConvertRows16<0>, ConvertRows16<1>, ConvertRows16<2>,
                                                         ConvertRows16<3>, ConvertRows16<4>};
        kRows[moves.Count()](destination, source, moves, static_cast<uint16_t>(fill));
        return;
    }
    WithPixelType(source.format.bitsPerPixel, [&](auto from) {
        WithPixelType(destination.format.bitsPerPixel, [&](auto to) {
            using From = decltype(from);
            using To = decltype(to);
            if (keyed) {
                ConvertRows<From, To>(destination, source,
                                      [=](uint32_t pixel) { return pixel == key ? 0 : moves.Convert(pixel) | fill; });
            } else {
                ConvertRows<From, To>(destination, source, [=](uint32_t pixel) { return moves.Convert(pixel) | fill; });
            }
        });
    });
}

// What each index of an 8-bit image becomes in the destination. An index without a colour is 0.
std::array<uint32_t, 256> ConvertPalette(const CPixelFormat& destination, const CPixelFormat& source,
                                         const CImageBase& palette, bool useKey, uint32_t key) {
    const bool asTheyAre = !useKey && destination == palette.format;
    const bool hasAlpha = useKey && source.Has(kPixelAlpha);
    const uint32_t fill = hasAlpha ? 0 : destination.alphaMask;
    const CColourMoves moves(palette.format, destination, false);

    std::array<uint32_t, 256> colours{};
    const int count = std::min<int>(palette.width, colours.size());
    WithPixelType(palette.format.bitsPerPixel, [&](auto pixel) {
        const auto* entries = palette.RowAs<decltype(pixel)>(0);
        for (int i = 0; i < count; ++i) {
            const uint32_t entry = entries[i];
            colours[i] = asTheyAre ? entry : moves.Convert(entry) | fill;
        }
    });
    if (!asTheyAre && !hasAlpha && key < colours.size()) {
        colours[key] = 0;
    }
    return colours;
}

void ConvertIndices(CImageBase& destination, const CImageBase& source, const CImageBase& palette, bool useKey,
                    uint32_t key) {
    if (source.format.bitsPerPixel != 8 || palette.format.bitsPerPixel < 16 || palette.height < 1) {
        return;
    }
    const auto colours = ConvertPalette(destination.format, source.format, palette, useKey, key);
    WithPixelType(destination.format.bitsPerPixel, [&](auto to) {
        ConvertRows<uint8_t, decltype(to)>(destination, source, [&](uint8_t index) { return colours[index]; });
    });
}

// Depth as a whole number of 1 / scale. It is cut to 32 bits like any integer; what is no depth at all is 0.
uint32_t ScaleDepth(float depth, double scale) {
    const double scaled = depth * scale;
    return std::abs(scaled) < 9e18 ? static_cast<uint32_t>(static_cast<int64_t>(scaled)) : 0;
}

constexpr double kDepth32 = 2147483648.0;
constexpr double kDepth16 = 65535.0;

// 5 bits of exponent and the 11 bits below the leading one.
uint16_t FloatDepth16(float depth) {
    const uint32_t value = ScaleDepth(depth, kDepth32);
    if (value == 0) {
        return 0;
    }
    const int exponent = std::bit_width(value) - 1;
    const uint32_t mantissa = static_cast<uint32_t>(uint64_t{value} << 11 >> exponent) & 0x7FF;
    return static_cast<uint16_t>(exponent << 11 | mantissa);
}

}  // namespace

void BlitConvert(CImageBase& destination, const CImageBase& source, const CImageBase* palette, bool useKey,
                 uint32_t key) {
    const CPixelFormat& from = source.format;
    const CPixelFormat& to = destination.format;
    if (from == to && !useKey) {
        CopyRows(destination, source, Overlap(destination, source));
    } else if (from.Has(kPixelRgb) && to.Has(kPixelRgb)) {
        ConvertColours(destination, source, useKey, key);
    } else if (palette && palette->format.Has(kPixelRgb) && from.Has(kPixelPaletted) && to.Has(kPixelRgb)) {
        ConvertIndices(destination, source, *palette, useKey, key);
    } else if (from.Has(kPixelDepth) && to.Has(kPixelDepth)) {
        ConvertDepth(destination, source);
    }
}

void Blit(CImageBase& destination, CImageBase& source, bool useKey, uint32_t key) {
    CImageLock to(destination, kImageWrite);
    CImageLock from(source, kImageRead);
    BlitConvert(destination, source, nullptr, useKey, key);
}

void CopyImage(CImageBase& destination, CImageBase& source) {
    Blit(destination, source, false, 0);
}

void CopyImageKeyed(CImageBase& destination, CImageBase& source, uint32_t key) {
    Blit(destination, source, true, key);
}

void BlitPaletted(CImageBase& destination, CImageBase& source, CImageBase& palette, bool useKey, uint32_t key) {
    CImageLock to(destination, kImageWrite);
    CImageLock from(source, kImageRead);
    CImageLock colours(palette, kImageRead);
    BlitConvert(destination, source, &palette, useKey, key);
}

void CopyImagePaletted(CImageBase& destination, CImageBase& source, CImageBase& palette) {
    BlitPaletted(destination, source, palette, false, 0);
}

void CopyImagePalettedKeyed(CImageBase& destination, CImageBase& source, CImageBase& palette, uint32_t key) {
    BlitPaletted(destination, source, palette, true, key);
}

void CopyImageRect(CImageBase& destination, CImageBase& source, const CRect& rect) {
    const CImageLock to(destination, kImageWrite);
    const CImageLock from(source, kImageRead);
    const int pixelBytes = source.format.BytesPerPixel();
    for (int y = rect.top; y <= rect.bottom; ++y) {
        std::copy_n(source.Row(y) + rect.left * pixelBytes, (rect.right - rect.left + 1) * pixelBytes,
                    destination.Row(y) + rect.left * pixelBytes);
    }
}

void BlitTransparent16(CImageBase& destination, const CRect& destinationRect, CImageBase& source,
                       const CRect& sourceRect, uint32_t colour) {
    if (destination.format != source.format) {
        return;
    }
    CImageLock to(destination, kImageWrite);
    CImageLock from(source, kImageRead);

    // Columns and rows of the copy. Those outside either image fall away; the others keep their places.
    const CRect& d = destinationRect;
    const CRect& s = sourceRect;
    const int left = std::max({0, -d.left, -s.left});
    const int top = std::max({0, -d.top, -s.top});
    const int right =
        std::min({d.right - d.left + 1, s.right - s.left + 1, destination.width - d.left, source.width - s.left});
    const int bottom =
        std::min({d.bottom - d.top + 1, s.bottom - s.top + 1, destination.height - d.top, source.height - s.top});

    const auto key = static_cast<uint16_t>(source.format.PackColor(colour));
    for (int y = top; y < bottom; ++y) {
        const uint16_t* sourceRow = source.RowAs<uint16_t>(s.top + y) + s.left + left;
        uint16_t* destinationRow = destination.RowAs<uint16_t>(d.top + y) + d.left + left;
        // No branches: the picture's outline would mislead the processor at every turn.
        ForRow16(right - left, [=](int x, auto lane) {
            using Lane = decltype(lane);
            const Lane pixel = LoadPixels<Lane>(sourceRow + x);
            const Lane old = LoadPixels<Lane>(destinationRow + x);
            StorePixels<Lane>(destinationRow + x, pixel == key ? old : pixel);
        });
    }
}

void ConvertDepth(CImageBase& destination, const CImageBase& source) {
    const bool isFloat = source.format.bitsPerPixel == 32 && !source.format.Has(kPixelInteger);
    if (!isFloat) {
        return;
    }
    const uint32_t bits = destination.format.bitsPerPixel;
    if (!destination.format.Has(kPixelInteger)) {
        if (bits == 16) {
            ConvertRows<float, uint16_t>(destination, source, FloatDepth16);
        }
    } else if (bits == 16) {
        ConvertRows<float, uint16_t>(destination, source, [](float depth) { return ScaleDepth(depth, kDepth16); });
    } else if (bits == 32) {
        ConvertRows<float, uint32_t>(destination, source, [](float depth) { return ScaleDepth(depth, kDepth32); });
    }
}

bool IntersectRects(const CRect& a, const CRect& b, CRect& common) {
    common = a;
    return common.Intersect(a, b);
}
