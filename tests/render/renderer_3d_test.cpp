// Whole frames of a grey stage, on which everything that moves is red.
#include <sstream>

#include "entities/entite.h"
#include "framework/display.h"
#include "framework/input.h"
#include "imaging/blit.h"
#include "imaging/image_ops.h"
#include "imaging/tga.h"
#include "render/renderer_3d.h"
#include "sample/writers/smc_writer.h"
#include "support/compass_room.h"
#include "support/decor_files.h"
#include "support/effect_files.h"
#include "support/test_image.h"
#include "support/test_world.h"

namespace {

constexpr int32_t kStage = 9;
constexpr uint16_t kGrey = 0x4210;
constexpr CVector3 kEye(0, -1.6f, -5);
// The camera looks along +z, so +x is to the right. The light comes from the left.
enum Box : int32_t { kInTheOpen = 1, kHalfBehindTheScreen, kBehindTheScreen, kInTheNearPlane, kInTheShade, kFarLeft };

constexpr const char* kStageSection = R"(SECTION ZINTER
ID 9
[def, 1]
NAME "Stage"
[mod, 1]
FILE "STAGE"
LIGHT 1 1 0
IN 1 1 0
PBOX 1 1 0
PBOX 2 2 0
PBOX 3 3 0
PBOX 4 4 0
PBOX 5 5 0
PBOX 6 6 0
OBJF 1 "crate" 6 0
SECTION END
)";

// Level ground, and half-way to the boxes a screen from x = 1 to 2.
Sight LookAtStage(const CVector3& direction, uint16_t colour) {
    const float toScreen = direction.z / 2.5f;
    const bool hitsScreen = direction.x >= toScreen && direction.x <= 2 * toScreen;
    return {colour, std::max({0.01f, direction.y / -kEye.y, hitsScreen ? toScreen : 0.0f})};
}

struct Colour {
    int red, green, blue;

    bool IsRed() const { return red > 2 * green + 16; }
    bool operator==(const Colour&) const = default;
};

struct Picture {
    int width;
    std::vector<Colour> pixels;

    const Colour& At(int x, int y) const { return pixels[static_cast<size_t>(y * width + x)]; }
    // Of a point of the world.
    const Colour& At(const CVector3& point) const {
        const CVector3 seen = point - kEye;
        const float focal = static_cast<float>(width) / 2 / std::tan(CCamera().FieldOfView() / 2);
        return At(width / 2 + static_cast<int>(focal * seen.x / seen.z),
                  width * 3 / 8 + static_cast<int>(focal * seen.y / seen.z));
    }
    int CountRed() const { return static_cast<int>(std::ranges::count_if(pixels, &Colour::IsRed)); }
};

class Stage : public WorldTest {
protected:
    Stage() {
        extras.decorSections = kStageSection;
        extras.entitySections = EffectSection();
        WriteFiles();
        CModuleScene stage;
        stage.Floor({-8, -8}, {8, 8}).Camera(1, kEye).Zone(1, {-8, -8}, {8, 8});
        stage.Box(kInTheOpen, {0, 0}).Box(kHalfBehindTheScreen, {2, 0}).Box(kBehindTheScreen, {3, 0});
        stage.Box(kInTheNearPlane, {0.2f, -3.5f}, 40).Box(kInTheShade, {0, 5}).Box(kFarLeft, {-2.5f, 0});
        stage.Lamp(1, {-3, -3, -6}).ShadowLight({-10, -10, 0}, CVector3(1, 1, 0).Normalized());
        sandbox.Write("Decor/Modules/STAGE.db", stage.File());
        PaintStage(kGrey);
        CTestImage grey(8, 8, kFormatR5G5B5, std::vector<uint32_t>(64, kGrey));
        std::ostringstream file;
        WriteTga(file, grey);
        sandbox.Write("Objets/Texture/ombre.tga", file.str());
    }

    void PaintStage(uint16_t colour) {
        const PaintedPanorama panorama =
            PaintByDirection(kEye, [colour](const CVector3& direction) { return LookAtStage(direction, colour); });
        for (size_t face = 0; face < panorama.faces.size(); ++face) {
            const std::string name = std::string("Warps/STAGE01") + kPanoramaEndings[face];
            sandbox.Write(name + ".tga", WriteFaceTga(panorama.faces[face]));
            sandbox.Write(name + ".zbf", WriteFaceZbf(panorama.faces[face], kEye));
        }
    }

    void Open(DisplayMode mode, ShadowMode shadows = ShadowMode::kNone, int width = 640) {
        world.reset();
        CloseDisplayFlag();
        ASSERT_TRUE(OpenDisplay("display", width, width * 3 / 4, false, "Stage", mode));
        DXDispatch();
        setup.shadowMode = shadows;
        NewWorld();
        ASSERT_TRUE(world->GotoArea(0, false) && world->GotoAreaEntry(kStage));
        ASSERT_TRUE(Objects().PlaceCharacter(figure::kHero, kInTheOpen, kStage));
        ASSERT_TRUE(world->ForceCamera(1, -1, false) && world->FixCamera());
        Run(2.0);  // his shadow fades in
    }

    Picture Draw() {
        world->DrawView(g_BackBuffer, g_Software3D ? nullptr : &g_ZBuffer);
        CTestImage copy(g_ScreenWidth, g_ScreenHeight, kFormatX8R8G8B8);
        CopyImage(copy, g_BackBuffer);
        Picture picture{copy.width, {}};
        for (const uint32_t pixel : std::span(copy.RowAs<uint32_t>(0), static_cast<size_t>(copy.width * copy.height))) {
            picture.pixels.push_back({static_cast<int>(pixel >> 16 & 0xFF), static_cast<int>(pixel >> 8 & 0xFF),
                                      static_cast<int>(pixel & 0xFF)});
        }
        return picture;
    }

    Picture DrawWithHeroOn(Box box) {
        Objects().PutEntityOnBox(figure::kHero, box, true);
        Frame();
        return Draw();
    }
};

class StageDrawn : public Stage, public testing::WithParamInterface<DisplayMode> {};

constexpr int kGround = 128;  // each channel of the panorama
constexpr int kRounding = 9;

}  // namespace

INSTANTIATE_TEST_SUITE_P(Both, StageDrawn, testing::Values(kDisplaySoftware, kDisplayDirect3D), [](const auto& mode) {
    return mode.param == kDisplaySoftware ? "BySoftware" : "ByTheDevice";
});

TEST_P(StageDrawn, TheDecorHidesWhatStandsBehindIt) {
    Open(GetParam());
    const int whole = DrawWithHeroOn(kInTheOpen).CountRed();
    EXPECT_NEAR(whole, 6400, 400) << "0.5 m by 1.8, from 4.85 m";
    const Picture half = DrawWithHeroOn(kHalfBehindTheScreen);
    EXPECT_TRUE(half.At({1.85f, -1, -0.15f}).IsRed());
    EXPECT_FALSE(half.At({2.15f, -1, -0.15f}).IsRed());
    EXPECT_EQ(DrawWithHeroOn(kBehindTheScreen).CountRed(), 0);
}

TEST_P(StageDrawn, ShadowsBeginAtTheFeetAndDoNotLieOnTheirCaster) {
    Open(GetParam());
    const Colour unshaded = Draw().At({0, -0.2f, -0.15f});
    for (const auto& [mode, reach] : {std::pair(ShadowMode::kGroundShade, 0.32f), {ShadowMode::kShadowMaps, 1.8f}}) {
        Open(GetParam(), mode);
        const Picture picture = Draw();
        EXPECT_LT(picture.At({0.3f, 0, 0}).green, kGround - 30);
        EXPECT_LT(picture.At({reach, 0, 0}).green, kGround - 30);
        EXPECT_NEAR(picture.At({-0.6f, 0, 0}).green, kGround, kRounding);
        EXPECT_NEAR(picture.At({0.6f, 0, -0.8f}).green, kGround, kRounding);
        EXPECT_EQ(picture.At({0, -0.2f, -0.15f}), unshaded);
    }
}

TEST_P(StageDrawn, ShadowsOfBothKindsFadeIn) {
    for (const ShadowMode mode : {ShadowMode::kGroundShade, ShadowMode::kShadowMaps}) {
        Open(GetParam(), mode);
        const auto shadeAfter = [this](double seconds) {
            Objects().FindEntity(figure::kHero)->shade.Reset(false);
            Run(seconds);
            return kGround - Draw().At({0.3f, 0, 0}).green;
        };
        const int whole = shadeAfter(2.5);
        EXPECT_NEAR(shadeAfter(0.1), 0, kRounding);
        EXPECT_NEAR(shadeAfter(1.0), whole / 2, kRounding);
    }
}

TEST_P(StageDrawn, AGroundShadeKeepsTheHueOfTheGround) {
    constexpr uint16_t kBrown = 24 << 10 | 12 << 5 | 6;
    PaintStage(kBrown);
    Open(GetParam(), ShadowMode::kGroundShade);
    const Picture picture = Draw();
    const Colour lit = picture.At({-0.6f, 0, 0}), shaded = picture.At({0.3f, 0, 0});
    EXPECT_NEAR(shaded.red, lit.red / 4, 2 * kRounding);
    EXPECT_NEAR(shaded.green, lit.green / 4, kRounding);
}

TEST_P(StageDrawn, MaterialsBlendByTheirKind) {
    const struct {
        const char* type;
        int red, green;
    } cases[] = {{"additive", 248, kGround}, {"substractive", 0, kGround}, {"variable", 188, 64}};
    int32_t effect = 0;
    for (const auto& c : cases) {
        WriteFreeEffect(sandbox, ++effect, "loop() glow(30);", c.type);
    }
    Open(GetParam());
    effect = 0;
    for (const auto& c : cases) {
        ASSERT_TRUE(Objects().LoadFXOnBox(++effect, kFarLeft, kStage) && Objects().StartFX(effect));
        const Colour shown = Draw().At({-2.5f, -0.5f, -0.5f});
        EXPECT_NEAR(shown.red, c.red, 2 * kRounding) << c.type;
        EXPECT_NEAR(shown.green, c.green, kRounding) << c.type;
        Objects().UnloadFX(effect);
    }
}

TEST_P(StageDrawn, AFixedObjectComesAndGoesAndHidesWhatIsBehindIt) {
    WriteFreeEffect(sandbox, 1, "loop() glow(30);", "substractive");
    Open(GetParam());
    constexpr CVector3 kOnTheCrate(-2.5f, -0.5f, -0.5f);
    Objects().SetEntityVisible(figure::kHero, false);
    for (const bool on : {false, true, false, true}) {
        ASSERT_TRUE(Objects().TestEntityType(1, on));
        EXPECT_EQ(Draw().At(kOnTheCrate).IsRed(), on);
    }
    const Colour crate = Draw().At(kOnTheCrate);
    ASSERT_TRUE(Objects().LoadFXOnBox(1, kFarLeft, kStage) && Objects().StartFX(1));
    CEntite& dark = *Objects().VisibleFXObjects(kAnyModule).at(0);
    dark.SetPlacement({dark.GetPlacement().orientation, {-3, 0, 1}}, false);
    EXPECT_EQ(Draw().At(kOnTheCrate), crate);
}

TEST_P(StageDrawn, ACharacterDarkensInTheShade) {
    sandbox.Write("Decor/Modules/STAGE.smc", WriteSmc(8, 8, [](uint32_t, uint32_t) { return true; }));
    Open(GetParam());
    const int shaded = Draw().At({0, -1, -0.15f}).red;
    sandbox.Write("Decor/Modules/STAGE.smc", "");
    Open(GetParam());
    EXPECT_NEAR(Draw().At({0, -1, -0.15f}).red, 2 * shaded, 2 * kRounding);
}

TEST_P(StageDrawn, ASmallViewportShowsTheWholeViewAndNothingOutsideItself) {
    Open(GetParam(), ShadowMode::kShadowMaps);
    const int whole = DrawWithHeroOn(kInTheNearPlane).CountRed();
    const CRect rect(300, 200, 459, 319);
    world->SetViewport(rect.left, rect.top, 160, 120);
    world->AddScreenPlate(1, {0, 300, 639, 479}, 128);
    ClearImage(g_BackBuffer, 0x0000FF);
    const Picture picture = Draw();
    EXPECT_NEAR(picture.CountRed(), whole / 16, whole / 100);
    EXPECT_NEAR(picture.At(305, 310).green, kGround / 2, kRounding) << "under the plate";
    EXPECT_NEAR(picture.At(305, 290).green, kGround, kRounding);
    const auto untouched = std::ranges::count(picture.pixels, picture.At(0, 0));
    EXPECT_EQ(untouched, 640 * 480 - 160 * 120);
}

TEST_F(Stage, BothWaysOfDrawingShowTheSame) {
    for (const Box box : {kHalfBehindTheScreen, kInTheNearPlane}) {
        Open(kDisplaySoftware, ShadowMode::kShadowMaps, 800);
        const Picture ours = DrawWithHeroOn(box);
        Open(kDisplayDirect3D, ShadowMode::kShadowMaps, 800);
        const Picture theirs = DrawWithHeroOn(box);
        int strays = 0;
        int difference = 0;
        for (int y = 1; y < 599; ++y) {
            for (int x = 1; x < 799; ++x) {
                const bool red = ours.At(x, y).IsRed();
                const auto agrees = [&](int dx, int dy) { return theirs.At(x + dx, y + dy).IsRed() == red; };
                strays += !(agrees(0, 0) || agrees(-1, 0) || agrees(1, 0) || agrees(0, -1) || agrees(0, 1));
                difference += red ? std::abs(ours.At(x, y).red - theirs.At(x, y).red) : 0;
            }
        }
        ASSERT_GT(ours.CountRed(), 3000);
        EXPECT_LE(strays, 4) << "corners aside, the outlines lie within a pixel";
        EXPECT_LE(difference / ours.CountRed(), 8);
    }
}
