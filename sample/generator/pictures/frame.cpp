// The frame of the boxes: a rope of gold between two rims, in tiles that fit together to any size.
#include "sample/generator/paint/ornaments.h"
#include "sample/generator/paint/relief.h"
#include "sample/generator/pictures/pictures.h"

namespace {

constexpr int kTile = 16;
constexpr int kSide = 5 * kTile;

// The frame of the boxes is painted in one piece, five tiles wide, and cut up. Its rope repeats with each tile.
CCanvas PaintWholeFrame() {
    constexpr int kFine = 2;
    constexpr float kMiddle = kSide * 0.5f;
    const auto edge = [](Point2 p) { return kMiddle - std::max(std::abs(p.x - kMiddle), std::abs(p.y - kMiddle)); };
    const auto isCorner = [](Point2 p) {
        return std::min(std::abs(p.x - kMiddle), std::abs(p.y - kMiddle)) > kMiddle - kTile;
    };
    const auto ornament = [&](Point2 p) {
        const float inside = edge(p);
        if (inside > kTile) {
            return 0.0f;
        }
        if (isCorner(p)) {
            const Point2 q{std::abs(std::abs(p.x - kMiddle) - kMiddle + 8.0f),
                           std::abs(std::abs(p.y - kMiddle) - kMiddle + 8.0f)};
            const float lozenge = 5.6f - q.x - q.y;
            return lozenge > 0.0f ? std::min(1.0f, lozenge / 2.2f) : 0.0f;
        }
        const float along = std::abs(p.x - kMiddle) > std::abs(p.y - kMiddle) ? p.y : p.x;
        return Rope({inside - 8.0f, along}, 8.0f, kTile);
    };
    const CRelief relief(MakeField(kSide * kFine, kSide * kFine, [&](float x, float y) {
        const Point2 p{x / kFine, y / kFine};
        const float inside = edge(p);
        const float rims = Smooth(0.0f, 1.8f, inside) - Smooth(2.0f, 3.4f, inside) + Smooth(12.6f, 14.0f, inside) -
                           Smooth(14.4f, 15.8f, inside);
        return kFine * (1.7f * rims + 1.5f * ornament(p));
    }));
    CCanvas fine(kSide * kFine, kSide * kFine);
    fine.Paint([&](float x, float y, Texel& texel) {
        const Point2 p{x / kFine, y / kFine};
        const float inside = edge(p);
        const int column = static_cast<int>(x);
        const int row = static_cast<int>(y);
        const float rim = Smooth(1.8f, 1.2f, std::abs(inside - 1.7f)) + Smooth(1.4f, 0.8f, std::abs(inside - 14.2f));
        const CVector3 slate = relief.Lit(column, row, kSlate) * 0.55f;
        const CVector3 frame = Lerp(slate, relief.Lit(column, row, kGold) * 0.85f,
                                    Clamp01(0.75f * rim + Smooth(0.08f, 0.35f, ornament(p))));
        const CVector3 ground(0.065f, 0.075f, 0.110f);
        texel.Lay(Lerp(frame, ground, Smooth(15.2f, 16.0f, inside)), 1.0f);
    });
    return fine.Scaled(kSide, kSide);
}

CCanvas TileAt(int column, int row) {
    static const CCanvas frame = PaintWholeFrame();
    return frame.Cut(column * kTile, row * kTile, kTile, kTile);
}

}  // namespace

std::vector<Frames> PaintFrame() {
    const struct {
        const char* name;
        int column, row;
    } tiles[] = {{"coin1", 0, 0}, {"coin2", 4, 0}, {"coin3", 4, 4}, {"coin4", 0, 4}, {"bord1", 0, 2},
                 {"bord2", 2, 0}, {"bord3", 4, 2}, {"bord4", 2, 4}, {"tuile", 2, 2}};
    std::vector<Frames> result;
    for (const auto& tile : tiles) {
        result.push_back({tile.name, {TileAt(tile.column, tile.row)}});
    }
    return result;
}

void LayPanel(CCanvas& picture, int x, int y, int columns, int rows) {
    constexpr float kShade = 0.55f;  // the picture behind still shows through the middle
    const auto tileOf = [](int i, int count) { return i == 0 ? 0 : i == count - 1 ? 4 : 2; };
    for (int row = 0; row < rows; ++row) {
        for (int column = 0; column < columns; ++column) {
            const bool isMiddle = tileOf(column, columns) == 2 && tileOf(row, rows) == 2;
            picture.Lay(TileAt(tileOf(column, columns), tileOf(row, rows)), x + column * kTile, y + row * kTile,
                        isMiddle ? kShade : 1.0f);
        }
    }
}
