#include "shell/iris.h"

#include <algorithm>
#include <cmath>

#include "base/clock.h"
#include "imaging/image_ops.h"
#include "imaging/pixels16.h"

namespace {

// The part of a row inside the disc, its two ends softened.
void DrawRow(CImageBase& target, CImageBase& picture, int y, int first, int last, uint16_t colour, uint16_t mask) {
    if (y < 0 || y >= picture.height) {
        return;
    }
    uint16_t* row = target.RowAs<uint16_t>(y);
    const uint16_t* source = picture.RowAs<uint16_t>(y);
    std::copy(source + first, source + last + 1, row + first);
    BlendPixel16Raw(row + first, colour, mask);
    BlendPixel16Raw(row + last, colour, mask);
}

}  // namespace

void CIris::Start(int durationMs, const CColor& newColour) {
    progress = -1.0f;
    duration = durationMs;
    colour = newColour;
}

bool CIris::Step(CImageBase& target, CImageBase& picture) {
    const double now = CClock::Seconds();
    if (progress < 0) {
        startTime = now;
        progress = 0;
    } else {
        progress = duration > 0 ? static_cast<float>((now - startTime) * 1000.0 / duration) : 2.0f;
    }
    const bool running = progress <= 1.0f;
    DrawIris(target, picture, colour, running ? progress : 1.0f);
    return running;
}

void DrawIris(CImageBase& target, CImageBase& picture, const CColor& colour, float progress) {
    const int diagonal = static_cast<int>(std::hypot(picture.width, picture.height));
    const float radius = static_cast<float>(diagonal / 2) * progress + 1.0f;
    const uint16_t packed = static_cast<uint16_t>(g_ScreenPixelFormat.PackColor(colour.value));
    const uint16_t mask = HalfMask16();
    const int centreX = picture.width / 2;
    const int centreY = picture.height / 2;

    ClearImage(target, colour.value & 0xFFFFFF);
    for (int k = static_cast<int>(radius); k >= 0; --k) {
        const float half = std::sqrt(std::max(0.0f, radius * radius - static_cast<float>(k) * static_cast<float>(k)));
        const int first = std::max(0, static_cast<int>(static_cast<float>(centreX) - half));
        const int last = std::min(picture.width - 1, static_cast<int>(static_cast<float>(centreX) + half));
        DrawRow(target, picture, centreY - k, first, last, packed, mask);
        DrawRow(target, picture, centreY + k, first, last, packed, mask);
    }
}
