#include <gtest/gtest.h>

#include <random>
#include <string>

#include "raster/span_modes.h"
#include "support/raster_target.h"

namespace {

std::string spans;

// Notes "row:first-last" in place of drawing.
void NoteSpan(int32_t first, int32_t end, const EdgeRecord&) {
    const auto row = (g_Raster.DestRow - g_Raster.DestPixels) / g_Raster.DestPitch;
    spans +=
        (spans.empty() ? "" : " ") + std::to_string(row) + ":" + std::to_string(first) + "-" + std::to_string(end - 1);
}

struct Point {
    float x, y;
};

std::string SpansOf(uint32_t cpu, const std::vector<Point>& fan) {
    RasterTarget target(100, 100, cpu);
    CImage texture;
    CreateLocked(texture, 8, 8, kFormatR5G6B5);
    target.raster.SetTexture(&texture);
    target.raster.SetViewport({2, 97, 95, 3});
    target.raster.SelectMode(kZi32Texture16.linear);
    g_Raster.SpanFillerPtr = NoteSpan;
    spans.clear();
    g_Raster.VertexEnd = g_Raster.VertexArray;
    for (const Point& point : fan) {
        *g_Raster.VertexEnd++ = Vertex(point.x, point.y);
    }
    g_Raster.ScanConverterPtr();
    return spans;
}

}  // namespace

TEST(Setup, CoversThePixelsWhoseCentresLieInside) {
    const struct {
        const char* what;
        std::vector<Point> fan;
        const char* portable;
        const char* processors;  // null: as the portable build
    } cases[] = {
        {"flat top",
         {{5, 10}, {25, 10}, {15, 20}},
         "10:6-24 11:7-23 12:8-22 13:9-21 14:10-20 15:11-19 16:12-18 17:13-17 18:14-16 19:15-15",
         nullptr},
        {"centres on the corners", {{10, 4.5f}, {10, 7.5f}, {14, 7.5f}}, "5:10-10 6:10-12 7:10-13", nullptr},
        {"centres on the sides",
         {{10.5f, 10}, {14.5f, 10}, {14.5f, 14}, {10.5f, 14}},
         "10:11-14 11:12-14 12:13-14 13:14-14 11:11-11 12:11-12 13:11-13",
         nullptr},
        {"within one row", {{10, 20.6f}, {40, 20.7f}, {20, 21.4f}}, "", nullptr},
        {"two parts", {{10, 10}, {16, 13}, {8, 16}}, "10:10-10 11:10-12 12:9-14 13:9-14 14:9-11 15:8-8", nullptr},
        {"top above the viewport", {{10, -8}, {30, 0}, {10, 6}}, "2:10-21 3:10-17 4:10-14 5:10-11", nullptr},
        {"bottom below the viewport", {{10, 95}, {14, 100}, {6, 100}}, "96:9-10 97:8-11", nullptr},
        {"sides outside", {{-50, 20}, {300, 20}, {-50, 23}}, "20:3-95 21:3-95 22:3-7", nullptr},
        {"no area", {{10, 10}, {20, 20}, {30, 30}}, "", nullptr},
        {"far outside", {{1e9f, -1e9f}, {1e9f, 1e9f}, {1e10f, 0}}, "", nullptr},
        {"a sliver whose bottom vertices lie in one row",
         {{0, 0}, {10, 10.45f}, {9.9f, 9.55f}},
         "3:3-3 4:4-4 5:5-5 6:6-6 7:7-7 8:8-8 9:9-9",
         ""},
        {"a sliver with equal bottom x",
         {{10, 9.6f}, {0, 0}, {10, 10.4f}},
         "3:3-3 4:4-4 5:5-5 6:6-6 7:7-7 8:8-8 9:9-9",
         nullptr},
        {"the same in the other order",
         {{10, 10.4f}, {0, 0}, {10, 9.6f}},
         "3:3-3 4:4-4 5:5-5 6:6-6 7:7-7 8:8-8 9:9-9",
         ""},
        {"bottom vertices against the order of their edges",
         {{0, 0}, {99, 10.5f}, {100, 10.9f}},
         "2:23-23 3:32-32 4:41-41 5:50-51 6:60-60 7:69-70 8:78-79 9:87-89",
         ""},
    };
    for (const auto& c : cases) {
        for (const uint32_t cpu : kBuilds) {
            const char* expected = cpu == kPortableCpu || !c.processors ? c.portable : c.processors;
            EXPECT_EQ(SpansOf(cpu, c.fan), expected) << c.what << " on " << std::hex << cpu;
        }
    }
}

// A crumpled sheet of triangles that adds 1 to each pixel: no gap, and nothing drawn twice.
TEST(Setup, MeetsWithoutGapsAndOverlaps) {
    constexpr int kSide = 96;
    constexpr int kCells = 8;
    std::mt19937 random(3);
    std::uniform_real_distribution<float> jitter(-2.9f, 2.9f);  // the quadrilaterals stay convex
    RasterVertex corners[kCells + 1][kCells + 1];
    for (int row = 0; row <= kCells; row++) {
        for (int column = 0; column <= kCells; column++) {
            const auto place = [&](int index) {
                const bool border = index == 0 || index == kCells;
                return static_cast<float>(index * kSide / kCells) + (border ? 0 : jitter(random));
            };
            corners[row][column] = Vertex(place(column), place(row));
        }
    }
    CImage texture;
    FillTexture(texture, 8, 8, kFormatR5G6B5, [](int, int) { return 1; });
    for (const uint32_t cpu : kBuilds) {
        RasterTarget target(kSide, kSide, cpu);
        target.raster.SetTexture(&texture);
        target.raster.SelectMode(kTexture16.linear | kKindAdd);
        for (int row = 0; row < kCells; row++) {
            for (int column = 0; column < kCells; column++) {
                DrawPolygon({corners[row][column], corners[row][column + 1], corners[row + 1][column + 1],
                             corners[row + 1][column]});
            }
        }
        for (int y = 0; y < kSide; y++) {
            for (int x = 0; x < kSide; x++) {
                ASSERT_EQ(target.Pixel(x, y), 1) << x << ", " << y << " on " << std::hex << cpu;
            }
        }
    }
}
