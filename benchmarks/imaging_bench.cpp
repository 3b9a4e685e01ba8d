// The pixel loops that run over the whole screen, beside a memcpy of the same bytes.
#include <cstring>

#include "benchmarks/ratio.h"
#include "imaging/blit.h"
#include "imaging/pixels16.h"
#include "imaging/screen_fader.h"

namespace {

constexpr int kWidth = 800;
constexpr int kHeight = 600;
constexpr size_t kScreenBytes = kWidth * kHeight * 2;
constexpr CRect kScreen(0, 0, kWidth - 1, kHeight - 1);

struct ScreenPicture : CImage {
    explicit ScreenPicture(int formatCode) {
        Create(kWidth, kHeight, CPixelFormat().SetFromCode(formatCode));
        // Noise: every fourth pixel or so has the key colour 0.
        uint32_t value = 1;
        for (int i = 0; i < kWidth * kHeight; ++i) {
            value = value * 1664525 + 1013904223;
            RowAs<uint16_t>(0)[i] = value >> 30 ? static_cast<uint16_t>(value >> 14) : 0;
        }
    }
};

}  // namespace

int main() {
    ScreenPicture screen(kFormatR5G6B5);
    ScreenPicture picture(kFormatR5G6B5);
    ScreenPicture other(kFormatR5G6B5);
    ScreenPicture picture555(kFormatR5G5B5);
    g_ScreenPixelFormat = screen.format;
    CScreenFader().BuildTables(true);

    CRatioBench bench;
    const auto add = [&](const char* name, double wanted, CRatioBench::Work ours) {
        bench.Add(name, wanted, std::move(ours), "memcpy",
                  [&] { std::memcpy(screen.pixels, picture.pixels, kScreenBytes); });
    };
    add("copy a picture of the screen's format", 1.5, [&] { CopyImage(screen, picture); });
    add("convert 5-5-5 to 5-6-5", 4, [&] { CopyImage(screen, picture555); });
    add("convert 5-6-5 to 5-5-5", 4, [&] { CopyImage(picture555, picture); });
    add("copy around a key colour", 0, [&] { BlitTransparent16(screen, kScreen, picture, kScreen, 0); });
    add("fade to a colour, one step", 8, [&] { CScreenFader::DrawFadeToColour(screen, picture, 0x1234, 9, false); });
    add("fade to a colour, half a step of 64", 8,
        [&] { CScreenFader::DrawFadeToColour(screen, picture, 0x1234, 9, true); });
    add("cross-fade, one step", 12, [&] { CScreenFader::DrawCrossFade(screen, picture, other, 9, false); });
    add("darken the screen to half", 0,
        [&] { BlendRect16(screen.RowAs<uint16_t>(0), screen.pitch, kWidth, kHeight, HalfMask16()); });
    return bench.Run();
}
