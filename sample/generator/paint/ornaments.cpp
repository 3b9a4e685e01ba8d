#include "sample/generator/paint/ornaments.h"

#include <array>

namespace {

struct Band {
    float distance;  // from the band's middle
    float level;     // the higher one passes over the others
};

// The band that lies on top shows its round back; beside it a narrow gap cuts off those below.
template <size_t N>
float TopBand(std::array<Band, N> bands, float halfWidth) {
    constexpr float kGap = 1.35f;
    std::sort(bands.begin(), bands.end(), [](const Band& a, const Band& b) { return a.level > b.level; });
    for (const Band& band : bands) {
        const float way = band.distance / halfWidth;
        if (way < 1.0f) {
            return std::sqrt(1.0f - way * way);
        }
        if (way < kGap) {
            return 0.0f;
        }
    }
    return 0.0f;
}

// A band that swings from side to side; `phase` in turns.
Band Swing(Point2 p, float reach, float turn, float phase, float levelsPerTurn) {
    const float angle = 2.0f * kPi * (p.y / turn + phase);
    const float slope = reach * std::cos(angle) * 2.0f * kPi / turn;
    return {std::abs(p.x - reach * std::sin(angle)) / std::sqrt(1.0f + slope * slope), std::sin(angle * levelsPerTurn)};
}

}  // namespace

float Braid(Point2 p, float width, float turn) {
    const float halfBand = width * 0.115f;
    const float reach = width * 0.5f - halfBand;
    return TopBand(std::array{Swing(p, reach, turn, 0.0f, 2.0f), Swing(p, reach, turn, 1.0f / 3.0f, 2.0f),
                              Swing(p, reach, turn, 2.0f / 3.0f, 2.0f)},
                   halfBand);
}

float Rope(Point2 p, float width, float turn) {
    const float halfBand = width * 0.19f;
    const float reach = width * 0.5f - halfBand;
    std::array bands{Swing(p, reach, turn, 0.0f, 1.0f), Swing(p, reach, turn, 0.5f, 1.0f)};
    // They cross twice a turn, each time the other one on top.
    const float side = std::cos(2.0f * kPi * p.y / turn);
    bands[0].level = side;
    bands[1].level = -side;
    return TopBand(bands, halfBand);
}

float Triskele(Point2 p, float radius) {
    constexpr float kTurns = 2.25f;
    const float arm = radius * 0.49f;
    const float pitch = arm / kTurns;
    float height = 0.0f;
    for (int i = 0; i < 3; ++i) {
        const float angle = kPi * (0.5f + 2.0f / 3.0f * static_cast<float>(i));
        const Point2 centre = Point2{std::cos(angle), -std::sin(angle)} * (radius * 0.52f);
        const Point2 q = Rotated(p - centre, angle);
        const float r = Length(q);
        if (r > arm) {
            continue;
        }
        const float turn = r / pitch - std::atan2(q.y, q.x) / (2.0f * kPi);
        const float off = std::abs(Fraction(turn) - 0.5f) * 2.0f;  // 0 on the ridge, 1 in the groove
        height = std::max(height, std::sqrt(std::max(0.0f, 1.0f - off * off * 2.2f)) * Smooth(arm, arm * 0.96f, r));
    }
    return height;
}

CField DepthInside(const CField& mask) {
    // Two sweeps carry the nearest place outside from neighbour to neighbour.
    struct Way {
        int x = 0;
        int y = 0;
    };
    constexpr Way kFar{10000, 10000};
    const int stride = mask.width + 2;
    std::vector<Way> ways(static_cast<size_t>(stride) * (mask.height + 2));
    const auto at = [&](int x, int y) -> Way& { return ways[static_cast<size_t>(y + 1) * stride + x + 1]; };
    const auto length = [](const Way& w) { return w.x * w.x + w.y * w.y; };
    const auto compare = [&](int x, int y, int dx, int dy) {
        const Way& near = at(x + dx, y + dy);
        const Way through{near.x + dx, near.y + dy};
        if (length(through) < length(at(x, y))) {
            at(x, y) = through;
        }
    };
    for (int y = 0; y < mask.height; ++y) {
        for (int x = 0; x < mask.width; ++x) {
            at(x, y) = mask.At(x, y) > 0.5f ? kFar : Way{};
        }
    }
    for (int y = 0; y < mask.height; ++y) {
        for (int x = 0; x < mask.width; ++x) {
            compare(x, y, -1, 0);
            compare(x, y, 0, -1);
            compare(x, y, -1, -1);
            compare(x, y, 1, -1);
        }
        for (int x = mask.width - 1; x >= 0; --x) {
            compare(x, y, 1, 0);
        }
    }
    for (int y = mask.height - 1; y >= 0; --y) {
        for (int x = mask.width - 1; x >= 0; --x) {
            compare(x, y, 1, 0);
            compare(x, y, 0, 1);
            compare(x, y, 1, 1);
            compare(x, y, -1, 1);
        }
        for (int x = 0; x < mask.width; ++x) {
            compare(x, y, -1, 0);
        }
    }
    return MakeField(mask.width, mask.height, [&](float x, float y) {
        const int squared = length(at(static_cast<int>(x), static_cast<int>(y)));
        return std::max(0.0f, std::sqrt(static_cast<float>(squared)) - 0.5f);
    });
}
