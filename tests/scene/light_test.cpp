#include "scene/light.h"

#include "scene/scene_database.h"
#include "support/near.h"

namespace {

TEST(Light, TranslatesTheStoredFlags) {
    const struct {
        uint32_t stored, flags;
    } cases[] = {{0x208, 0x3008}, {0x601, 0x7001}, {0x40, 0x100}, {0x10000010, 0x20000010}, {0x1880, 0}};
    for (const auto& c : cases) {
        CLightDef definition;
        definition.flags = c.stored;
        CLight light;
        MakeLight(definition, light);
        EXPECT_EQ(light.Flags, c.flags) << std::hex << c.stored;
    }
}

TEST(Light, ScalesOnlyTheDiffuseColour) {
    CLightDef definition;
    std::fill_n(definition.colours, 3, 0xFF8040C0);
    definition.intensity = 2;
    CLight light;
    MakeLight(definition, light);
    const CVector4 stored(128 / 255.0f, 64 / 255.0f, 192 / 255.0f, 1);
    EXPECT_EQ(light.Ambient, stored);
    EXPECT_EQ(light.Specular, stored);
    EXPECT_EQ(light.Diffuse, stored.Add(stored));
}

TEST(Light, KeepsItsRangeWhereTheStoredOneMakesNoSense) {
    CLightDef definition;
    definition.range = 0;
    definition.attenuation[0] = -1;
    definition.attenuation[1] = 0;
    CLight light;
    light.L2 = 7;
    light.L3 = 8;
    MakeLight(definition, light);
    EXPECT_EQ(light.L1, 1);
    EXPECT_EQ(light.L2, 7);
    EXPECT_EQ(light.L3, 0);
    EXPECT_EQ(light.ConeCosine, 1);
    EXPECT_EQ(light.FalloffExponent, 4);
}

TEST(Light, EndsAtItsStoredPlaceInTheWorld) {
    CFrame parent(g_RootFrame, {5, 5, 5}, CQuaternion({0, 1, 0}, 1), 3);
    CLight light;
    light.Frame.SetParent(&parent, false);
    CLightDef definition;
    definition.position = {1, 2, 3};
    MakeLight(definition, light);
    EXPECT_EQ(light.Frame.Parent(), &parent);
    EXPECT_TRUE(IsNear(light.Frame.GetPosition(g_RootFrame), {1, 2, 3}));
    EXPECT_TRUE(IsNear(light.Frame.GetOrientation(g_RootFrame), CQuaternion()));
}

}  // namespace
