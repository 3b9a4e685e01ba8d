#include "base/rect.h"

#include <gtest/gtest.h>

#include "base/color.h"

namespace {

TEST(Rect, IntersectsWithItsEdgesInclusive) {
    const CRect square(0, 0, 10, 10);
    const CRect untouched(1, 2, 3, 4);
    const struct {
        CRect a, b, common;
        bool overlap;
    } cases[] = {
        {square, {5, 5, 20, 20}, {5, 5, 10, 10}, true},     {square, {-5, -5, 20, 5}, {0, 0, 10, 5}, true},
        {{0, 4, 10, 6}, {4, 0, 6, 10}, {4, 4, 6, 6}, true}, {square, {10, 10, 20, 20}, {10, 10, 10, 10}, true},
        {square, {11, 0, 20, 10}, untouched, false},        {square, {0, -9, 10, -1}, untouched, false},
    };
    for (const auto& c : cases) {
        CRect result = untouched;
        EXPECT_EQ(result.Intersect(c.a, c.b), c.overlap);
        EXPECT_EQ(result, c.common);
    }
}

TEST(Color, PacksChannelsUpTo255) {
    EXPECT_EQ(CColor(300, 0, 128, 255).value, 0xFFFF0080u);
    EXPECT_EQ(CColor(16, 32, 48, 0).value, 0x00102030u);
}

}  // namespace
