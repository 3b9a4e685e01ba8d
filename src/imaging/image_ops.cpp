#include "imaging/image_ops.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <cstring>

#include "imaging/pixel_access.h"

namespace {

// Only indices of 8 and 16 bits are drawn.
template <class Work>
void WithDrawablePixel(const CImageBase& image, Work work) {
    if (!image.format.Has(kPixelPaletted) || image.format.bitsPerPixel <= 16) {
        WithPixelType(image.format.bitsPerPixel, work);
    }
}

enum OutCode { kRightOf = 1, kLeftOf = 2, kAbove = 4, kBelow = 8 };

int GetOutCode(const CRect& rect, int x, int y) {
    return (x > rect.right ? kRightOf : 0) | (x < rect.left ? kLeftOf : 0) | (y < rect.top ? kAbove : 0) |
           (y > rect.bottom ? kBelow : 0);
}

// Moves the end (x, y), which lies outside, to where the segment from the anchor crosses an edge of the rectangle;
// false when it crosses none. A crossing with a horizontal edge counts more than one with a vertical edge.
bool MoveToEdge(const CRect& rect, int anchorX, int anchorY, int& x, int& y) {
    const int code = GetOutCode(rect, x, y);
    const float dx = static_cast<float>(x) - static_cast<float>(anchorX);
    const float dy = static_cast<float>(y) - static_cast<float>(anchorY);
    int newX = x;
    int newY = y;
    bool found = false;
    if ((code & (kLeftOf | kRightOf)) && dx != 0) {
        const int edge = code & kRightOf ? rect.right : rect.left;
        const float crossing = std::trunc(anchorY + dy / dx * (edge - anchorX) + 0.5f);
        if (crossing >= rect.top && crossing <= rect.bottom) {
            newX = edge;
            newY = static_cast<int>(crossing);
            found = true;
        }
    }
    if ((code & (kAbove | kBelow)) && dy != 0) {
        const int edge = code & kBelow ? rect.bottom : rect.top;
        const float crossing = std::trunc(anchorX + dx / dy * (edge - anchorY) + 0.5f);
        if (crossing >= rect.left && crossing <= rect.right) {
            newX = static_cast<int>(crossing);
            newY = edge;
            found = true;
        }
    }
    x = newX;
    y = newY;
    return found;
}

// Walks from one end to the other along the axis on which they lie further apart. The steps are those of `major` and
// `minor` through memory.
template <class Pixel>
void DrawSteps(Pixel* pixel, int majorLength, int minorLength, ptrdiff_t majorStep, ptrdiff_t minorStep, Pixel value) {
    int error = 2 * minorLength - majorLength;
    *pixel = value;
    for (int i = 0; i < majorLength; ++i) {
        if (error < 0) {
            error += 2 * minorLength;
        } else {
            error += 2 * (minorLength - majorLength);
            pixel += minorStep;
        }
        pixel += majorStep;
        *pixel = value;
    }
}

}  // namespace

void FillRect(CImageBase& image, const CRect& rect, uint32_t colour) {
    CImageLock lock(image, kImageWrite);
    const uint32_t value = image.format.PackColor(colour);
    WithDrawablePixel(image, [&](auto pixel) {
        pixel = static_cast<decltype(pixel)>(value);
        for (int y = rect.top; y <= rect.bottom; ++y) {
            auto* row = image.RowAs<decltype(pixel)>(y);
            std::fill(row + rect.left, row + rect.right + 1, pixel);
        }
    });
}

void ClearImage(CImageBase& image, uint32_t colour) {
    CImageLock lock(image, kImageWrite);
    if (colour == 0 && image.pitch == image.width) {
        std::memset(image.pixels, 0, static_cast<size_t>(image.RowStride()) * static_cast<size_t>(image.height));
        return;
    }
    FillRect(image, image.Bounds(), colour);
}

void PutPixelClipped(CImageBase& image, const POINT& point, const CRect& clip, uint32_t colour) {
    if (GetOutCode(clip, point.x, point.y) != 0) {
        return;
    }
    const uint32_t value = image.format.PackColor(colour);
    WithDrawablePixel(image, [&](auto pixel) {
        image.RowAs<decltype(pixel)>(point.y)[point.x] = static_cast<decltype(pixel)>(value);
    });
}

void PutPixel(CImageBase& image, const POINT& point, uint32_t colour) {
    PutPixelClipped(image, point, image.Bounds(), colour);
}

bool ClipLine(const CRect& rect, int& x0, int& y0, int& x1, int& y1) {
    const int code0 = GetOutCode(rect, x0, y0);
    const int code1 = GetOutCode(rect, x1, y1);
    if (code0 & code1) {
        return false;
    }
    return (code1 == 0 || MoveToEdge(rect, x0, y0, x1, y1)) && (code0 == 0 || MoveToEdge(rect, x1, y1, x0, y0));
}

void DrawLine(CImageBase& image, const POINT& from, const POINT& to, const CRect& clip, uint32_t colour) {
    const uint32_t value = image.format.PackColor(colour);
    int x0 = from.x;
    int y0 = from.y;
    int x1 = to.x;
    int y1 = to.y;
    if (!ClipLine(clip, x0, y0, x1, y1)) {
        return;
    }
    const bool steep = std::abs(x1 - x0) < std::abs(y1 - y0);
    if (steep ? y0 > y1 : x0 > x1) {
        std::swap(x0, x1);
        std::swap(y0, y1);
    }
    WithDrawablePixel(image, [&](auto pixel) {
        using Pixel = decltype(pixel);
        Pixel* start = image.RowAs<Pixel>(y0) + x0;
        const ptrdiff_t down = image.pitch;
        if (steep) {
            DrawSteps(start, y1 - y0, std::abs(x1 - x0), down, x1 < x0 ? -1 : 1, static_cast<Pixel>(value));
        } else {
            DrawSteps(start, x1 - x0, std::abs(y1 - y0), 1, y1 < y0 ? -down : down, static_cast<Pixel>(value));
        }
    });
}

void DrawCheckerboard(CImageBase& image, int cellSize) {
    constexpr uint32_t kBlack = 0xFF000000;
    constexpr uint32_t kWhite = 0xFFFFFFFF;
    for (int x = 0; x < image.width; ++x) {
        for (int y = 0; y < image.height; ++y) {
            const bool isOdd = (x / cellSize + y / cellSize) % 2 != 0;
            PutPixel(image, {x, y}, isOdd ? kBlack : kWhite);
        }
    }
}
