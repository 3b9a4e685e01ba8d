#include "sample/generator/paint/noise.h"
#include "sample/generator/paint/ornaments.h"
#include "sample/generator/paint/relief.h"
#include "sample/generator/pictures/pictures.h"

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
        texel.Lay(Times(relief.Lit(column, row, kGold), tint), mask.At(column, row));
    });
    return fine.Scaled(width / kFine, height / kFine);
}
