#include "imaging/screen_fader.h"

#include <gtest/gtest.h>

#include "platform/testing.h"
#include "support/test_image.h"

namespace {

using Pixels = std::vector<uint32_t>;

// What a fade is by definition: for each channel of a pixel and each weight, the channel's share in the upper half of
// an entry. The three entries of a pixel add up.
class CFadeTables {
public:
    explicit CFadeTables(bool is565) {
        for (uint32_t i = 0; i < 32; ++i) {
            for (uint32_t j = 0; j < 256; ++j) {
                blue[i][j] = (i * (j & 31) >> 5) << 16;
                green[i][j] = (i * (j & (is565 ? 63 : 31)) >> 5) << 21;
                red[i][j] = is565 ? (i * (j >> 3) >> 5) << 27 : (i * (j >> 2 & 31) >> 5) << 26;
            }
        }
    }

    uint32_t Scale(uint32_t pixel, int weight) const {
        return (blue[weight][pixel & 0xFF] + green[weight][pixel >> 5 & 0xFF] + red[weight][pixel >> 8]) >> 16;
    }

private:
    uint32_t blue[32][256];
    uint32_t green[32][256];
    uint32_t red[32][256];
};

// Every 16-bit pixel, in rows of an odd width.
struct CAllPixels : CTestImage {
    explicit CAllPixels(uint32_t step) : CTestImage(257, 256, kFormatR5G6B5) {
        for (int i = 0; i < width * height; ++i) {
            Set(i % width, i / width, static_cast<uint32_t>(i) * step);
        }
    }
};

TEST(ScreenFader, BlendsAsTheTablesSay) {
    constexpr uint16_t kColour = 0xB5A7;
    constexpr uint16_t kOld = 0x1234;
    CAllPixels a(1);
    CAllPixels b(40503);
    CTestImage target(257, 256, kFormatR5G6B5);
    for (const bool is565 : {true, false}) {
        CScreenFader().BuildTables(is565);
        const CFadeTables tables(is565);
        for (const int weight : {0, 1, 16, 30, 31}) {
            const struct {
                decltype(&BlendCrossFade16) crossFade;
                decltype(&BlendToColour16) toColour;
                bool even, odd;
            } loops[] = {{BlendCrossFade16, BlendToColour16, true, true},
                         {BlendCrossFade16Even, BlendToColour16Even, true, false},
                         {BlendCrossFade16Odd, BlendToColour16Odd, false, true}};
            for (const auto& loop : loops) {
                for (const bool toColour : {false, true}) {
                    std::fill_n(target.RowAs<uint16_t>(0), 257 * 256, kOld);
                    if (toColour) {
                        loop.toColour(target.RowAs<uint16_t>(0), 257, a.RowAs<uint16_t>(0), 257, kColour, 257, 256,
                                      weight);
                    } else {
                        loop.crossFade(target.RowAs<uint16_t>(0), 257, a.RowAs<uint16_t>(0), 257, b.RowAs<uint16_t>(0),
                                       257, 257, 256, weight);
                    }
                    int wrong = 0;
                    for (int i = 0; i < 257 * 256; ++i) {
                        const int x = i % 257;
                        const int y = i / 257;
                        const uint32_t second = toColour ? kColour : b.RowAs<uint16_t>(y)[x];
                        const uint32_t mixed =
                            tables.Scale(a.RowAs<uint16_t>(y)[x], 31 - weight) + tables.Scale(second, weight);
                        const bool drawn = (x + y) % 2 == 0 ? loop.even : loop.odd;
                        wrong += target.RowAs<uint16_t>(y)[x] != (drawn ? mixed : kOld);
                    }
                    EXPECT_EQ(wrong, 0) << "weight " << weight << (is565 ? " 5-6-5" : " 5-5-5")
                                        << (toColour ? " to a colour" : " cross-fade") << loop.even << loop.odd;
                }
            }
        }
    }
}

TEST(ScreenFader, StepsWithTheClock) {
    plat::test::UseManualClock();
    CScreenFader fader;
    fader.BuildTables(true);
    CTestImage white(1, 1, kFormatR5G6B5, {0xFFFF});
    CTestImage target(1, 1, kFormatR5G6B5);
    fader.StartFadeOut(1000, false, 0);
    const struct {
        double seconds;  // since the step before
        bool runs;
        uint32_t pixel;
    } steps[] = {{7, true, 0xF7BE}, {0.5, true, 0x7BEF}, {0.51, true, 0}, {0.1, false, 0}, {9, false, 0}};
    for (const auto& step : steps) {
        plat::test::Advance(step.seconds);
        EXPECT_EQ(fader.Step(target, white, nullptr), step.runs) << step.seconds;
        EXPECT_EQ(target.At(0, 0), step.pixel) << step.seconds;
    }
}

TEST(ScreenFader, StepsOneLevelACall) {
    CScreenFader fader;
    fader.BuildTables(true);
    CTestImage white(2, 1, kFormatR5G6B5, {0xFFFF, 0xFFFF});
    CTestImage target(2, 1, kFormatR5G6B5);
    fader.StartFadeIn(CScreenFader::kOneLevelPerStep, true, 0);
    int steps = 1;
    while (fader.Step(target, white, nullptr)) {
        ++steps;
    }
    EXPECT_EQ(steps, 65);
    EXPECT_EQ(target.Pixels(), (std::vector<uint32_t>{0xF7BE, 0xF7BE}));
}

TEST(ScreenFader, WithoutADurationItShowsTheEndAtOnce) {
    CScreenFader fader;
    fader.BuildTables(true);
    CTestImage black(2, 2, kFormatR5G6B5);
    CTestImage white(3, 1, kFormatR5G6B5, {0xFFFF, 0xFFFF, 0xFFFF});
    CTestImage target(4, 4, kFormatR5G6B5);
    fader.StartCrossFade(0, false);
    EXPECT_FALSE(fader.Step(target, black, &white));
    // The pictures differ in size: what all have is drawn.
    EXPECT_EQ(target.At(1, 0), 0xF7BEu);
    EXPECT_EQ(target.At(2, 0), 0u);
    EXPECT_EQ(target.At(1, 1), 0u);
}

}  // namespace
