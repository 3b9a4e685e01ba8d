#include "imaging/pixels16.h"

#include <algorithm>
#include <cstring>

#include "imaging/pixel_access.h"

namespace {

constexpr uint16_t kHalfMask555 = 0x7BDE;
constexpr uint16_t kHalfMask565 = 0xF7DE;

// The part of first..last that lies inside 0..size-1; its count is below 1 when there is none.
struct ClippedRun {
    int first;
    int count;

    ClippedRun(int first, int last, int size)
        : first(std::max(first, 0)), count(std::min(last, size - 1) - this->first + 1) {}
};

bool IsInside(int position, int size) {
    return position >= 0 && position < size;
}

uint16_t PackForScreen(uint32_t colour) {
    return static_cast<uint16_t>(g_ScreenPixelFormat.PackColor(colour));
}

uint16_t Half(uint16_t value, uint16_t mask) {
    return static_cast<uint16_t>((value & mask) >> 1);
}

// Adds half of each pixel to `half`, which is the other half of the mixture.
void MixSpan(uint16_t* first, int count, uint16_t half, uint16_t mask) {
    ForRow16(count, [=](int x, auto lane) {
        using Lane = decltype(lane);
        StorePixels<Lane>(first + x, ((LoadPixels<Lane>(first + x) & mask) >> 1) + half);
    });
}

}  // namespace

uint16_t HalfMask16() {
    return g_ScreenPixelFormat == CPixelFormat().SetFromCode(kFormatR5G5B5) ? kHalfMask555 : kHalfMask565;
}

void PutPixel16(CImageBase& image, uint32_t colour, int x, int y) {
    DrawHLine16(image, colour, x, x, y);
}

void BlendPixel16(CImageBase& image, uint32_t colour, int x, int y) {
    BlendHLine16(image, colour, x, x, y);
}

void DrawHLine16(CImageBase& image, uint32_t colour, int x0, int x1, int y) {
    const ClippedRun run(x0, x1, image.width);
    if (IsInside(y, image.height)) {
        FillSpan16(image.RowAs<uint16_t>(y) + run.first, run.count, PackForScreen(colour));
    }
}

void BlendHLine16(CImageBase& image, uint32_t colour, int x0, int x1, int y) {
    const ClippedRun run(x0, x1, image.width);
    if (IsInside(y, image.height)) {
        BlendSpan16(image.RowAs<uint16_t>(y) + run.first, run.count, PackForScreen(colour), HalfMask16());
    }
}

void DrawVLine16(CImageBase& image, uint32_t colour, int y0, int y1, int x) {
    const ClippedRun run(y0, y1, image.height);
    if (IsInside(x, image.width) && run.count > 0) {
        FillColumn16(image.RowAs<uint16_t>(run.first) + x, image.pitch, run.count, PackForScreen(colour));
    }
}

void BlendVLine16(CImageBase& image, uint32_t colour, int y0, int y1, int x) {
    const ClippedRun run(y0, y1, image.height);
    if (IsInside(x, image.width) && run.count > 0) {
        BlendColumn16(image.RowAs<uint16_t>(run.first) + x, image.pitch, run.count, PackForScreen(colour),
                      HalfMask16());
    }
}

void StorePixel16(uint16_t* pixel, uint16_t value) {
    *pixel = value;
}

void BlendPixel16Raw(uint16_t* pixel, uint16_t value, uint16_t mask) {
    *pixel = static_cast<uint16_t>(Half(*pixel, mask) + Half(value, mask));
}

void FillSpan16(uint16_t* first, int count, uint16_t value) {
    if (count > 0) {
        std::fill_n(first, count, value);
    }
}

void BlendSpan16(uint16_t* first, int count, uint16_t value, uint16_t mask) {
    MixSpan(first, count, Half(value, mask), mask);
}

void FillColumn16(uint16_t* first, int pitch, int count, uint16_t value) {
    for (ptrdiff_t y = 0; y < count; ++y) {
        first[y * pitch] = value;
    }
}

void BlendColumn16(uint16_t* first, int pitch, int count, uint16_t value, uint16_t mask) {
    for (ptrdiff_t y = 0; y < count; ++y) {
        BlendPixel16Raw(first + y * pitch, value, mask);
    }
}

void FillRect16(uint16_t* first, int pitch, int width, int height, uint16_t value) {
    for (ptrdiff_t y = 0; y < height; ++y) {
        FillSpan16(first + y * pitch, width, value);
    }
}

void BlendRect16(uint16_t* first, int pitch, int width, int height, uint16_t mask) {
    for (ptrdiff_t y = 0; y < height; ++y) {
        MixSpan(first + y * pitch, width, 0, mask);
    }
}

void CopyRowsFlipped(const void* source, void* destination, size_t rowBytes, size_t rows) {
    const auto* from = static_cast<const uint8_t*>(source);
    auto* to = static_cast<uint8_t*>(destination) + rows * rowBytes;
    for (size_t y = 0; y < rows; ++y) {
        to -= rowBytes;
        std::memcpy(to, from, rowBytes);
        from += rowBytes;
    }
}
