#include "sample/generator/pictures/cast.h"

#include "sample/generator/paint/noise.h"

namespace {

constexpr int kFine = 3;  // dots for each pixel, both ways

CField Heights(const CField& distances, float bevel) {
    return MakeField(distances.width, distances.height, [&](float x, float y) {
        const float inside = Clamp01(-distances.At(static_cast<int>(x), static_cast<int>(y)) / bevel);
        const float round = std::sqrt(1.0f - (1.0f - inside) * (1.0f - inside));
        return bevel * kFine * 0.8f * round + 0.5f * Noise(x * 0.35f, y * 0.35f);
    });
}

}  // namespace

CCasting::CCasting(const Piece& piece, int width, int height)
    : distances(MakeField(width * kFine, height * kFine,
                          [&](float x, float y) {
                              return piece.shape({x / kFine, y / kFine});
                          })),
      relief(Heights(distances, piece.bevel)),
      material(piece.material),
      outline(piece.outline) {}

void CCasting::LayOn(CCanvas& picture, float glint) const {
    CCanvas fine(distances.width, distances.height);
    fine.Paint([&](float x, float y, Texel& texel) {
        const int column = static_cast<int>(x);
        const int row = static_cast<int>(y);
        const float distance = distances.At(column, row) * kFine;
        if (distance > (outline + 1.0f) * kFine) {
            return;
        }
        texel.Lay({0.02f, 0.02f, 0.035f}, 0.88f * Coverage(distance - outline * kFine));
        const float streak = (x / static_cast<float>(fine.width) + y / static_cast<float>(fine.height)) * 0.5f - glint;
        const CVector3 light = material.glint * (1.1f * std::exp(-streak * streak * 160.0f));
        texel.Lay(relief.Lit(column, row, material) + light, Coverage(distance));
    });
    picture.Lay(fine.Scaled(picture.width, picture.height), 0, 0);
}

float PolygonDistance(Point2 p, std::span<const Point2> corners) {
    float nearest = 1e9f;
    bool isInside = false;
    Point2 from = corners.back();
    for (const Point2 to : corners) {
        nearest = std::min(nearest, LineDistance(p, from, to));
        if ((from.y > p.y) != (to.y > p.y) && p.x < from.x + (to.x - from.x) * (p.y - from.y) / (to.y - from.y)) {
            isInside = !isInside;
        }
        from = to;
    }
    return isInside ? -nearest : nearest;
}

float ArcDistance(Point2 p, Point2 centre, float radius, float from, float to) {
    const auto at = [&](float turn) {
        return centre + Point2{std::cos(turn * 2.0f * kPi), std::sin(turn * 2.0f * kPi)} * radius;
    };
    const Point2 way = p - centre;
    const float turn = Fraction(std::atan2(way.y, way.x) / (2.0f * kPi) - from);
    return turn <= to - from ? std::abs(Length(way) - radius) : std::min(Length(p - at(from)), Length(p - at(to)));
}
