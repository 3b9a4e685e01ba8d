#include "imaging/sprite.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <stdexcept>
#include <string>
#include <vector>

#include "base/cpu_info.h"
#include "platform/kernel.h"
#include "platform/testing.h"
#include "sample/writers/spr_writer.h"
#include "support/damage.h"

namespace {

constexpr uint32_t kRed = 0xFFFF0000;
constexpr uint16_t kRed565 = 0xF800;
constexpr uint16_t kMagenta565 = 0xF81F;

SprFrame SolidFrame(int width, int height, uint32_t argb, int x = 0, int y = 0) {
    return {width, height, std::vector<uint32_t>(static_cast<size_t>(width) * height, argb), x, y};
}

// A folder with sprite files, a manager that reads them, and a black picture of 8 x 6 pixels.
class Sprites : public testing::Test {
protected:
    explicit Sprites(int format = kFormatR5G6B5) : manager("", CPixelFormat().SetFromCode(format)) {
        image.Create(8, 6, CPixelFormat().SetFromCode(format));
        image.LockAccess(kImageRead | kImageWrite, 0);
    }

    CSprite* Make(const std::vector<SprFrame>& frames, const char* name = "hand") {
        sandbox.Write(std::string(name) + ".spr", WriteSpr(frames));
        return manager.CreateSprite(name, 1);
    }

    void Fill(uint16_t pixel) { std::fill_n(image.RowAs<uint16_t>(0), 8 * 6, pixel); }

    // The picture as text: '.' for a pixel left as `background`, '#' for a drawn one.
    std::string Shape(uint16_t background = 0) {
        std::string shape;
        for (int y = 0; y < image.height; ++y) {
            for (int x = 0; x < image.width; ++x) {
                shape += image.RowAs<uint16_t>(y)[x] == background ? '.' : '#';
            }
            shape += '\n';
        }
        return shape;
    }

    plat::test::Sandbox sandbox;
    CImage image;
    CSpriteManager manager;
};

void UseProcessor(uint32_t signature, uint32_t features = 0, bool hasCpuid = true) {
    plat::test::CpuDescription cpu;
    cpu.signature = signature;
    cpu.features = features;
    cpu.cpuid = hasCpuid;
    plat::test::SetCpu(cpu);
}

class SpritesOn32Bits : public Sprites {
protected:
    SpritesOn32Bits() : Sprites(kFormatX8R8G8B8) {}
};

}  // namespace

TEST_F(Sprites, AreClippedToTheirRectangleAndToTheImage) {
    CSprite* sprite = Make({SolidFrame(4, 3, kRed, 1, 1)});
    ASSERT_TRUE(sprite);
    const struct {
        bool noPosition;
        int x, y;
        CRect clip;
        const char* shape;
    } cases[] = {
        {true, 5, 5, {}, "........\n.####...\n.####...\n.####...\n........\n........\n"},
        {false, 5, 3, {}, "........\n........\n........\n........\n......##\n......##\n"},
        {false, -3, -2, {}, "##......\n##......\n........\n........\n........\n........\n"},
        {false, 0, 0, {2, 0, 3, 2}, "........\n..##....\n..##....\n........\n........\n........\n"},
        {false, 5, 3, {0, 0, 799, 599}, "........\n........\n........\n........\n......##\n......##\n"},
        {false, 0, 0, {20, 0, 30, 2}, "........\n........\n........\n........\n........\n........\n"},
        {false, INT32_MAX, INT32_MIN + 1, {}, "........\n........\n........\n........\n........\n........\n"},
    };
    for (const auto& c : cases) {
        Fill(0);
        sprite->noPosition = c.noPosition;
        sprite->x = c.x;
        sprite->y = c.y;
        sprite->clip = c.clip;
        sprite->Draw(image, kCurrentFrame);
        EXPECT_EQ(Shape(), c.shape) << c.x << ", " << c.y;
    }
    CRect zone;
    sprite->x = 10;
    sprite->y = 20;
    sprite->GetZone(zone, image, 0);
    EXPECT_EQ(zone, CRect(11, 21, 14, 23));
}

TEST_F(Sprites, SoftEdgesBlendButNotWithTheKeyColour) {
    const uint8_t alphas[] = {0, 60, 200, 255};
    SprFrame frame = SolidFrame(4, 1, 0);
    for (int i = 0; i < 4; ++i) {
        frame.argb[i] = uint32_t{alphas[i]} << 24 | (kRed & 0xFFFFFF);
    }
    CSprite* sprite = Make({frame});
    const struct {
        uint16_t under;
        uint16_t pixels[4];
    } cases[] = {
        {0x0000, {0x0000, 0x3800, 0xC000, kRed565}},
        {0x001F, {0x001F, 0x3817, 0xC006, kRed565}},
        {kMagenta565, {kMagenta565, kMagenta565, kRed565, kRed565}},
    };
    for (const auto& c : cases) {
        Fill(c.under);
        sprite->Draw(image, 0);
        for (int i = 0; i < 4; ++i) {
            EXPECT_EQ(image.RowAs<uint16_t>(0)[i], c.pixels[i]) << std::hex << c.under << " alpha " << +alphas[i];
        }
    }
}

TEST_F(SpritesOn32Bits, AreDrawnInFullColour) {
    CSprite* sprite = Make({SolidFrame(1, 1, 0x80204060), SolidFrame(1, 1, 0xFF123456)});
    auto* pixel = image.RowAs<uint32_t>(0);
    *pixel = 0xFFFFFF;
    sprite->Draw(image, 0);
    EXPECT_EQ(*pixel, 0x8E9EAEu);
    sprite->Draw(image, 1);
    EXPECT_EQ(*pixel, 0x123456u);
}

TEST_F(Sprites, StepThroughTheirFrames) {
    const struct {
        int frames, start, step;
        bool pingPong;
        std::vector<int> shown;
    } cases[] = {
        {3, 0, 1, true, {0, 1, 2, 1, 0, 1}}, {3, 0, 1, false, {0, 1, 2, 0, 1}}, {3, 0, -1, false, {0, 2, 1, 0}},
        {3, 2, 0, false, {2, 2, 2}},         {1, 0, 1, true, {0, 0, 0}},        {0, 0, 1, true, {0, 0}},
    };
    for (const auto& c : cases) {
        CSprite* sprite = Make(std::vector<SprFrame>(c.frames, SolidFrame(1, 1, kRed)));
        ASSERT_TRUE(sprite);
        sprite->frame = c.start;
        sprite->step = c.step;
        sprite->pingPong = c.pingPong;
        for (const int frame : c.shown) {
            EXPECT_EQ(sprite->frame, frame) << c.frames << " frames, step " << c.step;
            sprite->Draw(image, kCurrentFrame);
        }
        manager.DeleteSprite(sprite);
    }
}

TEST_F(Sprites, PlayByTheClock) {
    plat::test::UseManualClock();
    CSprite* sprite = Make(std::vector<SprFrame>(8, SolidFrame(1, 1, kRed)));
    sprite->framesPerSecond = 30;
    sprite->Animate();
    const struct {
        double seconds;
        int frame;
    } cases[] = {{0.11, 3}, {0.1, 6}, {0.1, 1}, {1e9, 1}};
    double elapsed = 0;
    for (const auto& c : cases) {
        plat::test::Advance(c.seconds);
        elapsed += c.seconds;
        sprite->Animate();
        if (elapsed < 1e6) {
            EXPECT_EQ(sprite->frame, c.frame) << elapsed;
        }
        EXPECT_TRUE(sprite->frame >= 0 && sprite->frame < 8);
    }
}

TEST_F(Sprites, OfOneNameShareAFile) {
    CSprite* first = Make({SolidFrame(2, 3, kRed)});
    manager.SetClipRect({0, 0, 3, 3});
    CSprite* second = manager.CreateSprite("HAND", 2);
    ASSERT_TRUE(second);
    EXPECT_EQ(first->file, second->file);
    EXPECT_EQ(second->clip, CRect(0, 0, 3, 3));
    EXPECT_EQ(second->file->GetFrameCount(), 1);
    EXPECT_EQ(second->file->GetFrameSize(0).cy, 3);
    EXPECT_EQ(second->file->GetFrameSize(1).cy, 0);

    EXPECT_EQ(manager.FirstSprite(), first);
    EXPECT_EQ(manager.NextSprite(), second);
    EXPECT_EQ(manager.NextSprite(), nullptr);
    EXPECT_TRUE(manager.RemoveSprite(1));
    EXPECT_FALSE(manager.RemoveSprite(1));
    EXPECT_EQ(manager.files.count, 1);
    manager.DeleteSprite(second);
    EXPECT_EQ(manager.files.count, 0);
    EXPECT_EQ(manager.CreateSprite("missing", 3), nullptr);
    EXPECT_EQ(manager.files.count, 0);
}

TEST_F(Sprites, AFrameMayBeEmpty) {
    EXPECT_TRUE(Make({SolidFrame(0, 0, 0), SolidFrame(1, 1, 0xFFFFFFFF)}));
}

TEST_F(Sprites, HiddenOnesAreLeftOut) {
    CSprite* hidden = Make({SolidFrame(2, 2, kRed)}, "below");
    CSprite* shown = Make({SolidFrame(1, 1, kRed)}, "above");
    hidden->flags = 0;
    shown->x = 4;
    shown->noPosition = false;
    manager.DrawAll(image);
    EXPECT_EQ(Shape(), "....#...\n........\n........\n........\n........\n........\n");
}

// A file from outside is refused or drawn within its own bytes and the image.
TEST_F(Sprites, SurviveDamagedFiles) {
    const std::string good = WriteSpr({SolidFrame(3, 2, kRed), SolidFrame(2, 2, 0x80FFFFFF, 1, 1)});
    ForEachDamage(good, [&](const std::string& bytes) {
        sandbox.Write("damaged.spr", bytes);
        CSprite* sprite = manager.CreateSprite("damaged", 1);
        EXPECT_TRUE(bytes.size() == good.size() || !sprite);
        if (sprite) {
            sprite->step = 1;
            for (int i = 0; i < 3; ++i) {
                sprite->Draw(image, kCurrentFrame);
            }
            manager.DeleteSprite(sprite);
        }
    });
}

TEST(SpriteLib, ReportsWhatIsWrongWithTheModule) {
    const CPixelFormat screen = CPixelFormat().SetFromCode(kFormatR5G6B5);
    const auto messageOf = [&](const CPixelFormat& format) -> std::string {
        try {
            SprLib lib("a", format, 0);
            return "";
        } catch (const std::domain_error& error) {
            return error.what();
        }
    };
    EXPECT_EQ(messageOf(CPixelFormat().SetFromCode(kFormatR8G8B8)), "SprLib: invalid screen pixel size...");
    EXPECT_EQ(messageOf(screen), "");
    plat::test::AddModule("spr_p5.dll", {{"SprDll_Init", nullptr}});
    UseProcessor(0xF00);
    EXPECT_EQ(messageOf(screen), "SprLib: function not found...");
    plat::test::FailNext("LoadLibraryA", 126);
    EXPECT_EQ(messageOf(screen), "SprLib: DLL not found...");
    UseProcessor(0x600);  // takes the other module, which is whole
    EXPECT_EQ(messageOf(screen), "");
    EXPECT_EQ(SprDllOpen(11901, {}, 0), kSpriteBadVersion);
}

TEST(SpriteLib, KnowsTheProcessorsByFamily) {
    const struct {
        bool cpuid;
        uint32_t signature, features;
        int level;
    } cases[] = {{false, 0, 0, 1},    {true, 0x400, 0, 1},       {true, 0x500, 0, 2},       {true, 0x500, kCpuMmx, 3},
                 {true, 0x600, 0, 4}, {true, 0x600, kCpuMmx, 5}, {true, 0xF00, kCpuMmx, -1}};
    for (const auto& c : cases) {
        UseProcessor(c.signature, c.features, c.cpuid);
        EXPECT_EQ(GetCpuLevel(), c.level) << std::hex << c.signature;
    }
}

// Without callbacks the standard functions read the file.
TEST(SpriteLib, TellsUnreadableFilesFromForeignOnes) {
    plat::test::Sandbox sandbox;
    FreeSpriteDll();
    const std::string body(1600, '\0');
    const auto load = [&](const std::string& content) {
        sandbox.Write("a.spr", content);
        std::vector<uint8_t> buffer(content.size());
        return LoadSpriteFile("a.spr", buffer.data());
    };
    const auto flagged = [](char flags, size_t size) {
        return "SPRVASK1" + std::string(1, flags) + std::string(size, '\0');
    };
    EXPECT_EQ(load("SPRVASK1" + body), kSpriteOk);
    EXPECT_EQ(load("SPRVASK2" + body), kSpriteBadMagic);
    EXPECT_EQ(load("SPRVASK"), kSpriteUnreadable);
    EXPECT_EQ(load("SPRVASK abc"), kSpriteUnreadable);
    // The conversions step through the body, so it must be as long as their steps.
    EXPECT_EQ(load(flagged(0x0C, 1535)), kSpriteOk);
    EXPECT_EQ(load(flagged(0x0C, 1534)), kSpriteUnreadable);
    EXPECT_EQ(load(flagged(0x04, 510)), kSpriteUnreadable);
    std::filesystem::remove("a.spr");
    char unused;
    EXPECT_EQ(LoadSpriteFile("a.spr", &unused), kSpriteUnreadable);
}
