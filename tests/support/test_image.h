// An image that a test fills and reads pixel by pixel, whatever their width.
#pragma once

#include <cstdint>
#include <vector>

#include "imaging/image.h"
#include "imaging/pixel_access.h"

class CTestImage : public CImage {
public:
    // The pixels row by row; those not given are 0.
    CTestImage(int width, int height, int formatCode, const std::vector<uint32_t>& values = {}, int pitch = 0) {
        Create(width, height, CPixelFormat().SetFromCode(formatCode), pitch);
        for (size_t i = 0; i < values.size(); ++i) {
            Set(static_cast<int>(i) % width, static_cast<int>(i) / width, values[i]);
        }
    }

    void Set(int x, int y, uint32_t value) {
        WithPixelType(format.bitsPerPixel,
                      [&](auto pixel) { RowAs<decltype(pixel)>(y)[x] = static_cast<decltype(pixel)>(value); });
    }

    uint32_t At(int x, int y) const {
        uint32_t value = 0;
        WithPixelType(format.bitsPerPixel, [&](auto pixel) { value = RowAs<decltype(pixel)>(y)[x]; });
        return value;
    }

    std::vector<uint32_t> Pixels() const {
        std::vector<uint32_t> values;
        for (int i = 0; i < width * height; ++i) {
            values.push_back(At(i % width, i / width));
        }
        return values;
    }
};
