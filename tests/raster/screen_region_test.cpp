#include "raster/screen_region.h"

#include <gtest/gtest.h>

#include <string>

namespace {

// The cells of a row from the left, '#' where marked.
std::string Cells(const CScreenRegion& region, size_t row, int count) {
    std::string text;
    for (int cell = 0; cell < count; cell++) {
        text += region.Rows[row] >> (63 - cell) & 1 ? '#' : '.';
    }
    return text;
}

}  // namespace

TEST(ScreenRegion, DividesTheWidthIntoCells) {
    const struct { uint32_t width, cell; } cases[] = {{640, 16}, {800, 16}, {512, 8}, {128, 2}, {40, 1}};
    for (const auto& c : cases) {
        CScreenRegion region;
        region.Resize(c.width, 4);
        EXPECT_EQ(region.CellWidth, c.cell) << c.width;
    }
}

TEST(ScreenRegion, MarksRectanglesAndClearsTheirRows) {
    CScreenRegion region;
    region.Resize(640, 480);
    region.AddRect({10, 20, 15, 0});
    EXPECT_EQ(region.Rows[10], 0x8000000000000000u);
    region.AddRect({20, 20, 639, 0});
    EXPECT_EQ(region.Rows[20], 0xFFFFFFFFFF000000u);
    EXPECT_EQ(region.TopRow, 10);
    EXPECT_EQ(region.BottomRow, 20);
    EXPECT_EQ(region.RightX, 639);
    region.Clear();
    EXPECT_EQ(region.Rows, std::vector<uint64_t>(480));
    EXPECT_GT(region.TopRow, region.BottomRow);
}

TEST(ScreenRegion, MarksPolygons) {
    const struct {
        const char* what;
        std::vector<ScreenPoint> points;
        std::vector<const char*> rows;  // the rest stay empty
    } cases[] = {
        {"box", {{2, 1}, {5, 1}, {5, 3}, {2, 3}}, {"........", "..####..", "..####..", "..####.."}},
        {"the other way round", {{2, 1}, {2, 3}, {5, 3}, {5, 1}}, {"........", "..####..", "..####..", "..####.."}},
        {"triangle", {{0, 0}, {4, 4}, {0, 4}}, {"#.......", "##......", "###.....", "####....", "#####..."}},
        {"far above", {{0, -1000000000}, {7, -1000000000}, {7, 2}, {0, 2}}, {"########", "########", "########"}},
        {"far to both sides",
         {{-2000000000, 2}, {2000000000, 2}, {2000000000, 3}},
         {"........", "........", "########"}},
        {"left of it", {{-9, 0}, {0, 0}, {0, 5}}, {"........"}},
        {"a line", {{1, 2}, {5, 2}, {3, 2}}, {"........", "........", ".#####.."}},
    };
    for (const auto& c : cases) {
        CScreenRegion region;
        region.Resize(8, 6);
        region.AddPolygon(c.points.data(), static_cast<uint32_t>(c.points.size()));
        for (size_t row = 0; row < 6; row++) {
            EXPECT_EQ(Cells(region, row, 8), row < c.rows.size() ? c.rows[row] : "........")
                << c.what << ", row " << row;
        }
        region.Clear();
        EXPECT_EQ(region.Rows, std::vector<uint64_t>(6)) << c.what;
    }
}

TEST(ScreenRegion, AddsAFoldedPolygonAsItsFan) {
    const ScreenPoint points[] = {{0, 0}, {6, 4}, {6, 0}, {3, 2}, {0, 4}};
    CScreenRegion whole, fan;
    whole.Resize(8, 6);
    fan.Resize(8, 6);
    whole.AddPolygon(points, 5);
    for (int k = 1; k < 4; k++) {
        const ScreenPoint triangle[] = {points[0], points[k], points[k + 1]};
        fan.AddPolygon(triangle, 3);
    }
    EXPECT_EQ(whole.Rows, fan.Rows);
    EXPECT_TRUE(whole.Dirty);
}
