#include "panorama/occlusion_map.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <random>

#include "base/cpu_info.h"

namespace {

constexpr int kSide = 512;
constexpr uint32_t kFormFeatures[] = {0, kCpuSse2};  // the plain and the vector form

// A face with all decor at one distance, to be changed and built anew.
struct Decor {
    explicit Decor(float distance) {
        face.Create(kSide, kSide, CPixelFormat().SetFromCode(kFormatZ32));
        Put(0, 0, kSide, kSide, distance);
        map.Init(128);
        map.SetScale(kSide, kSide);
    }

    void Put(int left, int top, int right, int bottom, float distance) {
        for (int y = top; y < bottom; ++y) {
            std::fill(face.RowAs<uint32_t>(y) + left, face.RowAs<uint32_t>(y) + right,
                      static_cast<uint32_t>(2147483648.0 / distance));
        }
    }

    void Build() {
        map.Build(face);
        map.BuildLevel();
    }

    bool Shows(int left, int top, int right, int bottom, float distance) const {
        return map.IsVisible(static_cast<float>(left), static_cast<float>(top), static_cast<float>(right),
                             static_cast<float>(bottom), 1 / distance);
    }

    CImage face;
    COcclusionMap map;
};

TEST(OcclusionMap, HidesWhatStandsBehindTheDecorAndNothingElse) {
    for (const uint32_t features : kFormFeatures) {
        g_CpuFeatures = features;
        Decor room(20);
        room.Put(100, 40, 260, 480, 5);  // a pillar
        room.Build();
        const struct {
            int left, top, right, bottom;
            float distance;
            bool isVisible;
        } kCases[] = {{120, 60, 240, 460, 8, false},                                    // wholly behind the pillar
                      {120, 60, 240, 460, 4, true},                                     // before it
                      {90, 60, 240, 460, 8, true},                                      // looks out on the left
                      {120, 60, 270, 460, 8, true},                                     // and on the right
                      {150, 200, 151, 201, 8, false},   {150, 200, 151, 201, 5, true},  // at the same distance
                      {300, 10, 500, 500, 19, true},    {300, 10, 500, 500, 25, false},
                      {-900, -900, 900, 900, 19, true}, {-50, -50, 2, 2, 25, false}};
        for (const auto& c : kCases) {
            EXPECT_EQ(room.Shows(c.left, c.top, c.right, c.bottom, c.distance), c.isVisible)
                << features << ": " << c.left << ' ' << c.top << " at " << c.distance;
        }
    }
}

// Against every pixel of the rectangle. The map may show too much, never too little.
TEST(OcclusionMap, NeverHidesWhatCanBeSeen) {
    std::mt19937 random(3);
    const auto within = [&random](int from, int to) { return std::uniform_int_distribution(from, to)(random); };
    int hidden = 0;
    for (int decor = 0; decor < 6; ++decor) {
        Decor room(40);
        for (int i = 0; i < 60; ++i) {
            const int left = within(0, kSide - 2);
            const int top = within(0, kSide - 2);
            room.Put(left, top, within(left + 1, kSide), within(top + 1, kSide), static_cast<float>(within(2, 39)));
        }
        room.Build();
        for (int i = 0; i < 400; ++i) {
            const int left = within(0, kSide - 2), top = within(0, kSide - 2);
            const int right = std::min(left + within(0, 90), kSide - 1),
                      bottom = std::min(top + within(0, 90), kSide - 1);
            const float distance = static_cast<float>(within(2, 60)) + 0.5f;
            bool canBeSeen = false;
            for (int y = top; y <= bottom && !canBeSeen; ++y) {
                const auto* row = room.face.RowAs<uint32_t>(y);
                canBeSeen = std::any_of(row + left, row + right + 1, [distance](uint32_t depth) {
                    return static_cast<double>(depth) < 2147483648.0 / distance;
                });
            }
            g_CpuFeatures = 0;
            const bool shown = room.Shows(left, top, right, bottom, distance);
            EXPECT_TRUE(shown || !canBeSeen);
            hidden += !shown;
            g_CpuFeatures = kCpuSse2;
            EXPECT_EQ(room.Shows(left, top, right, bottom, distance), shown);
        }
    }
    EXPECT_GT(hidden, 200);
}

TEST(OcclusionMap, BothFormsBuildTheSameMap) {
    std::mt19937 random(5);
    Decor rooms[] = {Decor(10), Decor(10)};
    for (int y = 0; y < kSide; ++y) {
        std::generate_n(rooms[0].face.RowAs<uint32_t>(y), kSide, [&random] { return random() >> 1; });
        std::copy_n(rooms[0].face.RowAs<uint32_t>(y), kSide, rooms[1].face.RowAs<uint32_t>(y));
    }
    for (int form = 0; form < 2; ++form) {
        g_CpuFeatures = kFormFeatures[form];
        rooms[form].Build();
    }
    const auto* cells = rooms[0].map.Map().RowAs<uint16_t>(0);
    EXPECT_TRUE(std::equal(cells, cells + 128 * 128, rooms[1].map.Map().RowAs<uint16_t>(0)));
    for (int step = 1; step < 60; ++step) {  // the levels show in the answers
        const float distance = 1.0f + 0.2f * static_cast<float>(step);
        for (int side = 5; side < kSide; side = side * 3 / 2) {
            EXPECT_EQ(rooms[0].Shows(step, step, side, side, distance),
                      rooms[1].Shows(step, step, side, side, distance));
        }
    }
}

TEST(OcclusionMap, ReadsFloatDepthsToo) {
    CImage face;
    face.Create(kSide, kSide, CPixelFormat().SetFromCode(kFormatD32));
    std::fill_n(face.RowAs<float>(0), kSide * kSide, 0.25f);
    face.RowAs<float>(6)[9] = 0.125f;
    COcclusionMap map;
    map.Init(128);
    map.Build(face);
    EXPECT_EQ(map.Map().RowAs<uint16_t>(0)[0], 8192);
    EXPECT_EQ(map.Map().RowAs<uint16_t>(1)[2], 4096);
}

}  // namespace
