#include "imaging/screen_fader.h"

#include <algorithm>

#include "base/clock.h"
#include "imaging/pixel_access.h"

namespace {

constexpr int kHighestWeight = 31;

// The layout of the pictures, for the whole program.
bool g_FadesAre565 = true;

int HighestLevel(bool use64Levels) {
    return use64Levels ? 63 : kHighestWeight;
}

int LevelOf(float fraction, bool use64Levels) {
    return static_cast<int>(fraction * static_cast<float>(HighestLevel(use64Levels)));
}

// Every channel times weight / 32, rounded down. Each product is put where it needs no more than 16 bits.
template <bool Is565, class Lane>
Lane Scale(Lane pixel, uint16_t weight) {
    constexpr int kRedShift = Is565 ? 11 : 10;
    constexpr uint16_t kRed = Is565 ? 0xF800 : 0x7C00;
    constexpr uint16_t kGreen = Is565 ? 0x7E0 : 0x3E0;
    constexpr uint16_t kGreenLevels = kGreen >> 5;
    constexpr uint16_t kBlue = 0x1F;
    const Lane red = ((pixel >> kRedShift & kBlue) * weight << (kRedShift - 5)) & kRed;
    const Lane green = (pixel >> 5 & kGreenLevels) * weight & kGreen;
    const Lane blue = (pixel & kBlue) * weight >> 5;
    return red | green | blue;
}

enum Cells { kAllPixels, kEvenPixels, kOddPixels };

// Keeps what the destination had on the other colour of the checkerboard. Vectors begin at even columns.
template <Cells Drawn, class Lane>
void StoreCells(uint16_t* row, int x, int y, Lane value) {
    if constexpr (Drawn != kAllPixels) {
        const bool drawsEvenColumns = (y % 2 == 0) == (Drawn == kEvenPixels);
        if constexpr (sizeof(Lane) == sizeof(uint16_t)) {
            if ((x % 2 == 0) != drawsEvenColumns) {
                return;
            }
        } else {
            constexpr PixelLanes kEvenColumns = {0xFFFF, 0, 0xFFFF, 0, 0xFFFF, 0, 0xFFFF, 0};
            const PixelLanes drawn = drawsEvenColumns ? kEvenColumns : ~kEvenColumns;
            value = (value & drawn) | (LoadPixels<Lane>(row + x) & ~drawn);
        }
    }
    StorePixels<Lane>(row + x, value);
}

struct ConstPicture16 {
    const uint16_t* pixels;
    int pitch;
};

template <Cells Drawn, bool Is565>
void CrossFadeRows(uint16_t* destination, int pitch, ConstPicture16 first, ConstPicture16 second, int width, int height,
                   int weight) {
    const auto secondWeight = static_cast<uint16_t>(weight);
    const auto firstWeight = static_cast<uint16_t>(kHighestWeight - weight);
    for (ptrdiff_t y = 0; y < height; ++y) {
        uint16_t* to = destination + y * pitch;
        const uint16_t* a = first.pixels + y * first.pitch;
        const uint16_t* b = second.pixels + y * second.pitch;
        ForRow16(width, [=](int x, auto lane) {
            using Lane = decltype(lane);
            const Lane mixed = Scale<Is565, Lane>(LoadPixels<Lane>(a + x), firstWeight) +
                               Scale<Is565, Lane>(LoadPixels<Lane>(b + x), secondWeight);
            StoreCells<Drawn, Lane>(to, x, static_cast<int>(y), mixed);
        });
    }
}

template <Cells Drawn, bool Is565>
void FadeRows(uint16_t* destination, int pitch, ConstPicture16 source, uint16_t colour, int width, int height,
              int weight) {
    const auto sourceWeight = static_cast<uint16_t>(kHighestWeight - weight);
    const uint16_t share = Scale<Is565, uint16_t>(colour, static_cast<uint16_t>(weight));
    for (ptrdiff_t y = 0; y < height; ++y) {
        uint16_t* to = destination + y * pitch;
        const uint16_t* from = source.pixels + y * source.pitch;
        ForRow16(width, [=](int x, auto lane) {
            using Lane = decltype(lane);
            const Lane mixed = Scale<Is565, Lane>(LoadPixels<Lane>(from + x), sourceWeight) + share;
            StoreCells<Drawn, Lane>(to, x, static_cast<int>(y), mixed);
        });
    }
}

template <Cells Drawn>
void CrossFade(uint16_t* destination, int pitch, ConstPicture16 first, ConstPicture16 second, int width, int height,
               int weight) {
    const auto rows = g_FadesAre565 ? CrossFadeRows<Drawn, true> : CrossFadeRows<Drawn, false>;
    rows(destination, pitch, first, second, width, height, weight);
}

template <Cells Drawn>
void Fade(uint16_t* destination, int pitch, ConstPicture16 source, uint16_t colour, int width, int height, int weight) {
    const auto rows = g_FadesAre565 ? FadeRows<Drawn, true> : FadeRows<Drawn, false>;
    rows(destination, pitch, source, colour, width, height, weight);
}

// With 64 levels, two successive levels bring the two halves of the checkerboard to the same weight.
template <class Loop>
Loop LoopOfLevel(int level, bool use64Levels, Loop all, Loop even, Loop odd) {
    return !use64Levels ? all : level % 2 == 0 ? even : odd;
}

int WeightOfLevel(int level, bool use64Levels) {
    return use64Levels ? level / 2 : level;
}

}  // namespace

void BlendCrossFade16(uint16_t* destination, int pitch, const uint16_t* first, int firstPitch, const uint16_t* second,
                      int secondPitch, int width, int height, int weight) {
    CrossFade<kAllPixels>(destination, pitch, {first, firstPitch}, {second, secondPitch}, width, height, weight);
}

void BlendCrossFade16Even(uint16_t* destination, int pitch, const uint16_t* first, int firstPitch,
                          const uint16_t* second, int secondPitch, int width, int height, int weight) {
    CrossFade<kEvenPixels>(destination, pitch, {first, firstPitch}, {second, secondPitch}, width, height, weight);
}

void BlendCrossFade16Odd(uint16_t* destination, int pitch, const uint16_t* first, int firstPitch,
                         const uint16_t* second, int secondPitch, int width, int height, int weight) {
    CrossFade<kOddPixels>(destination, pitch, {first, firstPitch}, {second, secondPitch}, width, height, weight);
}

void BlendToColour16(uint16_t* destination, int pitch, const uint16_t* source, int sourcePitch, uint16_t colour,
                     int width, int height, int weight) {
    Fade<kAllPixels>(destination, pitch, {source, sourcePitch}, colour, width, height, weight);
}

void BlendToColour16Even(uint16_t* destination, int pitch, const uint16_t* source, int sourcePitch, uint16_t colour,
                         int width, int height, int weight) {
    Fade<kEvenPixels>(destination, pitch, {source, sourcePitch}, colour, width, height, weight);
}

void BlendToColour16Odd(uint16_t* destination, int pitch, const uint16_t* source, int sourcePitch, uint16_t colour,
                        int width, int height, int weight) {
    Fade<kOddPixels>(destination, pitch, {source, sourcePitch}, colour, width, height, weight);
}

void CScreenFader::BuildTables(bool is565) {
    startTime = 0;
    level = -1;
    duration = 0;
    g_FadesAre565 = is565;
}

void CScreenFader::Start(Mode newMode, int newDuration, bool newUse64Levels, uint16_t newColour) {
    mode = newMode;
    level = -1;
    duration = newDuration;
    use64Levels = newUse64Levels;
    colour = newColour;
}

void CScreenFader::StartCrossFade(int newDuration, bool newUse64Levels) {
    Start(kCrossFade, newDuration, newUse64Levels, 0);
}

void CScreenFader::StartFadeIn(int newDuration, bool newUse64Levels, uint16_t newColour) {
    Start(kFadeIn, newDuration, newUse64Levels, newColour);
}

void CScreenFader::StartFadeOut(int newDuration, bool newUse64Levels, uint16_t newColour) {
    Start(kFadeOut, newDuration, newUse64Levels, newColour);
}

void CScreenFader::Advance() {
    const int end = HighestLevel(use64Levels) + 1;
    if (duration == kOneLevelPerStep) {
        level = std::min(level + 1, end);
    } else if (duration <= 0) {
        level = end;
    } else if (level == -1) {
        startTime = CClock::Seconds();
        level = 0;
    } else {
        const double reached = (CClock::Seconds() - startTime) * HighestLevel(use64Levels) * 1000 / duration;
        level = static_cast<int>(std::clamp<double>(reached, 0, end));
    }
}

bool CScreenFader::Step(CImageBase& target, CImageBase& first, CImageBase* second) {
    Advance();
    const int highest = HighestLevel(use64Levels);
    const int shown = std::min(level, highest);
    switch (mode) {
        case kCrossFade:
            DrawCrossFade(target, first, *second, shown, use64Levels);
            break;
        case kFadeIn:
            DrawFadeIn(target, first, colour, shown, use64Levels);
            break;
        case kFadeOut:
            DrawFadeToColour(target, first, colour, shown, use64Levels);
            break;
    }
    return level <= highest;
}

void CScreenFader::DrawCrossFade(CImageBase& target, CImageBase& first, CImageBase& second, int level,
                                 bool use64Levels) {
    CImageLock to(target, kImageWrite);
    CImageLock a(first, kImageRead);
    CImageLock b(second, kImageRead);
    const auto blend = LoopOfLevel(level, use64Levels, BlendCrossFade16, BlendCrossFade16Even, BlendCrossFade16Odd);
    blend(target.RowAs<uint16_t>(0), target.pitch, first.RowAs<uint16_t>(0), first.pitch, second.RowAs<uint16_t>(0),
          second.pitch, std::min({target.width, first.width, second.width}),
          std::min({target.height, first.height, second.height}), WeightOfLevel(level, use64Levels));
}

void CScreenFader::DrawCrossFadeFraction(CImageBase& target, CImageBase& first, CImageBase& second, float fraction,
                                         bool use64Levels) {
    DrawCrossFade(target, first, second, LevelOf(fraction, use64Levels), use64Levels);
}

void CScreenFader::DrawFadeToColour(CImageBase& target, CImageBase& source, uint16_t colour, int level,
                                    bool use64Levels) {
    CImageLock to(target, kImageWrite);
    CImageLock from(source, kImageRead);
    const auto blend = LoopOfLevel(level, use64Levels, BlendToColour16, BlendToColour16Even, BlendToColour16Odd);
    blend(target.RowAs<uint16_t>(0), target.pitch, source.RowAs<uint16_t>(0), source.pitch, colour,
          std::min(target.width, source.width), std::min(target.height, source.height),
          WeightOfLevel(level, use64Levels));
}

void CScreenFader::DrawFadeToColourFraction(CImageBase& target, CImageBase& source, uint16_t colour, float fraction,
                                            bool use64Levels) {
    DrawFadeToColour(target, source, colour, LevelOf(fraction, use64Levels), use64Levels);
}

void CScreenFader::DrawFadeIn(CImageBase& target, CImageBase& source, uint16_t colour, int level, bool use64Levels) {
    DrawFadeToColour(target, source, colour, HighestLevel(use64Levels) - level, use64Levels);
}

void CScreenFader::DrawFadeInFraction(CImageBase& target, CImageBase& source, uint16_t colour, float fraction,
                                      bool use64Levels) {
    DrawFadeToColourFraction(target, source, colour, 1 - fraction, use64Levels);
}
