#include "imaging/mipmaps.h"

namespace {

// The mean of the top left pixel and its neighbours to the right and below, for one channel.
template <class Pixel>
uint64_t MeanOfFour(const Pixel* pixel, int pitch, uint64_t mask) {
    const uint64_t sum = (pixel[0] & mask) + (pixel[1] & mask) + (pixel[pitch] & mask) + (pixel[pitch + 1] & mask);
    return sum >> 2 & mask;
}

template <class Pixel>
void FillLevels(CImage& image) {
    CImageLock lock(image, kImageRead | kImageWrite);
    const CPixelFormat& format = image.format;
    int width = image.width;
    int height = image.height;
    auto* from = image.RowAs<Pixel>(0);
    size_t pixelCount = static_cast<size_t>(width) * static_cast<size_t>(height);
    for (int level = 1; level < image.levelCount; ++level) {
        Pixel* to = from + pixelCount;
        for (int y = 0; y < height / 2; ++y) {
            for (int x = 0; x < width / 2; ++x) {
                const Pixel* four = from + 2 * (y * width + x);
                to[y * (width / 2) + x] = static_cast<Pixel>(MeanOfFour(four, width, format.redMask) |
                                                             MeanOfFour(four, width, format.greenMask) |
                                                             MeanOfFour(four, width, format.blueMask));
            }
        }
        from = to;
        pixelCount /= 4;
        width /= 2;
        height /= 2;
    }
}

}  // namespace

void BuildMipmaps(CImage& image) {
    if (image.format.bitsPerPixel == 16) {
        FillLevels<uint16_t>(image);
    } else if (image.format.bitsPerPixel == 32) {
        BuildMipmaps32(image);
    }
}

void BuildMipmaps32(CImage& image) {
    FillLevels<uint32_t>(image);
}
