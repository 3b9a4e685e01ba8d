// What a redrawn interface costs: its sprites and its captions.
#include <cstring>
#include <vector>

#include "benchmarks/ratio.h"
#include "imaging/sprite.h"
#include "imaging/text_draw.h"
#include "platform/testing.h"
#include "platform/text/gdi_dc.h"
#include "sample/writers/spr_writer.h"

namespace {

constexpr int kWidth = 800;
constexpr int kHeight = 600;
constexpr int kCaptions = 200;
constexpr double kFrame = 1.0 / 60;

SprFrame SoftPicture() {
    SprFrame frame = {.width = kWidth, .height = kHeight, .argb = {}};
    for (uint32_t i = 0; i < kWidth * kHeight; ++i) {
        frame.argb.push_back(i * 2654435761u);
    }
    return frame;
}

}  // namespace

int main() {
    plat::test::Sandbox sandbox;
    sandbox.Write("soft.spr", WriteSpr({SoftPicture()}));

    const CPixelFormat format = CPixelFormat().SetFromCode(kFormatR5G6B5);
    CImage screen;
    screen.Create(kWidth, kHeight, format);
    CImage copy;
    copy.Create(kWidth, kHeight, format);
    CSpriteManager sprites("", format);
    CSprite* sprite = sprites.CreateSprite("soft", 1);

    PlatDc target;
    target.pixels = screen.pixels;
    target.pitch = screen.RowStride();
    target.width = kWidth;
    target.height = kHeight;
    const HDC dc = plat::CreateDc(target);
    const TextDrawParams caption = {
        .text = u"Nouvelle partie", .position = {100, 100}, .face = "arial", .fontHeight = 18, .antialiased = true};

    CRatioBench bench;
    bench.Add(
        "sprite of 800x600, soft all over", 0, [&] { sprite->Draw(screen, 0); }, "memcpy",
        [&] { std::memcpy(copy.pixels, screen.pixels, size_t{kWidth} * kHeight * 2); });
    bench.Add(
        "200 captions built, measured and drawn", 1,
        [&] {
            for (int i = 0; i < kCaptions; ++i) {
                CTextDraw text(caption);
                SIZE size;
                text.Measure(size);
                text.shadow = true;
                text.Draw(dc);
            }
        },
        "frame", kFrame);
    const int result = bench.Run();
    plat::DeleteDc(dc);
    return result;
}
