#include "framework/vertex_batch.h"

#include <gtest/gtest.h>

#include <vector>

#include "framework/display.h"
#include "platform/testing.h"

namespace {

// A polygon whose corners are told apart by x.
void AddPolygon(CD3DVertexBatch& batch, int corners) {
    batch.BeginPolygon();
    for (int i = 0; i < corners; ++i) {
        batch.SetTexCoord0(static_cast<float>(i) / 8, 0);
        batch.AddVertex(static_cast<float>(i), 0, 0.5f, 1);
    }
}

TEST(VertexBatch, FansBecomeTriangleLists) {
    CD3DVertexBatch batch;
    AddPolygon(batch, 3);
    AddPolygon(batch, 5);
    const std::vector<float> wanted = {0, 1, 2, 0, 1, 2, 2, 0, 3, 3, 0, 4};
    ASSERT_EQ(batch.Count(), wanted.size());
    for (size_t i = 0; i < wanted.size(); ++i) {
        EXPECT_EQ(batch.Slots()[i].x, wanted[i]) << i;
        EXPECT_EQ(batch.Slots()[i].u0, wanted[i] / 8) << i;
    }
}

TEST(VertexBatch, OverridesReplaceColoursOrTheirAlpha) {
    CD3DVertexBatch batch;
    batch.SetColorOverride(0x80112233);
    const struct {
        bool color, alpha;
        uint32_t wanted;
    } kCases[] = {{false, false, 0xFF007FFF}, {false, true, 0x80007FFF}, {true, true, 0x80112233}};
    for (const auto& c : kCases) {
        batch.Clear();
        batch.OverridesColor = c.color;
        batch.OverridesAlpha = c.alpha;
        batch.BeginPolygon();
        batch.SetDiffuse({0, 0.5f, 3, 1});
        batch.SetSpecular({1, 0, 0, 0});
        batch.AddVertex(0, 0, 0, 1);
        EXPECT_EQ(batch.Slots()[0].diffuse, c.wanted);
        EXPECT_EQ(batch.Slots()[0].specular, 0x00FF0000u);
    }
}

TEST(VertexBatch, DrawsInTimeBeforeItIsFull) {
    const plat::test::Sandbox sandbox;
    ASSERT_TRUE(ListDisplayDrivers());
    ASSERT_TRUE(OpenDisplay("display", 640, 480, false, "", kDisplayDirect3D));
    CD3DVertexBatch batch;
    for (int i = 0; i < 30000; ++i) {
        AddPolygon(batch, 4);
        ASSERT_LE(batch.Count(), CD3DVertexBatch::kCapacity);
    }
    EXPECT_GT(batch.Count(), 0u);
    batch.Flush();
    EXPECT_EQ(batch.Count(), 0u);
}

}  // namespace
