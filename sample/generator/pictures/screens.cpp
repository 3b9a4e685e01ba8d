// The full pictures: the village at dusk with the game's name in gold over it.
#include "sample/generator/paint/noise.h"
#include "sample/generator/paint/ornaments.h"
#include "sample/generator/paint/relief.h"
#include "sample/generator/pictures/pictures.h"
#include "sample/generator/village/dressing.h"

namespace {

constexpr int kWidth = 800;
constexpr int kHeight = 600;

CCanvas Village(const Eye& eye) {
    View view = PaintVillage(eye, kWidth, kHeight);
    DressVillage(view, eye);
    return view.picture;
}

// Letters of hammered gold with a dark edge, and the shade that they throw on the sky.
CCanvas GoldenLetters(std::string_view text, float size) {
    constexpr int kFine = 2;
    constexpr int kMargin = 14;
    const CField letters = Lettering(text, size * kFine);
    const int width = letters.width + 2 * kMargin * kFine;
    const int height = letters.height + 2 * kMargin * kFine;
    const CField mask = MakeField(width, height, [&](float x, float y) {
        const int column = static_cast<int>(x) - kMargin * kFine;
        const int row = static_cast<int>(y) - kMargin * kFine;
        return column < 0 || row < 0 || column >= letters.width || row >= letters.height ? 0.0f
                                                                                         : letters.At(column, row);
    });
    const CField depth = DepthInside(mask);
    const float slope = size * 0.10f * kFine;
    const CRelief relief(MakeField(width, height, [&](float x, float y) {
        const float inside = std::min(1.0f, depth.At(static_cast<int>(x), static_cast<int>(y)) / slope);
        return slope * 0.85f * std::sqrt(inside * (2.0f - inside)) + 1.1f * Noise(x * 0.12f, y * 0.12f);
    }));
    const CField shade = Blurred(mask, 5.0f * kFine);
    const CField edge = Blurred(mask, 1.3f * kFine);
    CCanvas fine(width, height);
    fine.Paint([&](float x, float y, Texel& texel) {
        const int column = static_cast<int>(x);
        const int row = static_cast<int>(y);
        texel.Lay({0.035f, 0.02f, 0.09f}, 0.62f * Clamp01(1.5f * shade.Near(column - 2 * kFine, row - 3 * kFine)));
        texel.Lay({0.07f, 0.025f, 0.03f}, Smooth(0.06f, 0.34f, edge.At(column, row)));
        // The sky above and the warm land below mirror in the gold.
        const float down = y / static_cast<float>(height);
        const CVector3 tint =
            Lerp(CVector3(1.12f, 1.08f, 1.02f), CVector3(1.05f, 0.76f, 0.55f), Smooth(0.35f, 0.8f, down));
        const CVector3 gold = relief.Lit(column, row, kGold);
        texel.Lay({gold.x * tint.x, gold.y * tint.y, gold.z * tint.z}, mask.At(column, row));
    });
    return fine.Scaled(width / kFine, height / kFine);
}

void LayCentred(CCanvas& picture, const CCanvas& letters, int x, int y) {
    picture.Lay(letters, x - letters.width / 2, y - letters.height / 2);
}

}  // namespace

Screens PaintScreens() {
    const CCanvas village = Village({{0.0f, 2.4f, 0.0f}});
    CCanvas title = village;
    LayCentred(title, GoldenLetters("brennock", 50.0f), kWidth / 2, 72);

    // As if seen with the eyes half closed.
    CCanvas background = village.Blurred(5.0f);
    background.Paint([](float, float y, Texel& texel) {
        const float grey = 0.30f * texel.colour.x + 0.55f * texel.colour.y + 0.15f * texel.colour.z;
        const CVector3 night = Lerp(texel.colour, CVector3(0.75f, 0.85f, 1.25f) * grey, 0.45f);
        texel.colour = night * Lerp(0.58f, 0.42f, y / kHeight);
    });

    CCanvas cover = Village({{0.25f, 1.9f, 0.9f}, 0.0f, 1.25f, -0.19f});
    LayCentred(cover, GoldenLetters("brennock", 70.0f), kWidth / 2, 104);
    return {title, background, cover};
}
