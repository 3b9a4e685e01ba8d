#include "fx/script/fx_script.h"

#include <gtest/gtest.h>

#include <cmath>

#include "fx/script/fx_definition.h"
#include "fx/script/fx_lexer.h"
#include "platform/testing.h"
#include "support/damage.h"

namespace {

const std::string kSheet =
    "MAPPING : anim sheet { NumberOfTextures = 3 SizeX = 256 SizeY = 256 SizeTextureX = 128 SizeTextureY = 64 Duree = "
    "10 ";
const std::string kGlow =
    "TRANSPARENCY : anim glow { Type = additive_variable NbKeys = 3 Degree0 = 255,0,0 Degree30 = 0,255,0 Degree60 = "
    "0,0,255 ";

std::optional<CFXProgram> Read(const std::string& text, FXScriptKind kind = FXScriptKind::kObject) {
    CFXLexer lexer(text);
    std::vector<FXMain> mains = ReadFXScript(lexer, kind, "test");
    return mains.empty() ? std::nullopt : std::move(mains[0].program);
}

// Runs a program frame by frame, 30 a second.
struct Runner {
    explicit Runner(const std::string& text, bool onCharacter = false)
        : program(Read(text).value()), onCharacter(onCharacter) {}

    bool Step() {
        const double seconds = time == 0 ? 0.001 : 1.0 / 30;  // well inside each frame
        return program.Run(time++, {.seconds = seconds, .onCharacter = onCharacter, .material = &material});
    }
    // The frame in which it finishes, or -1.
    int RunUntil(int frame) {
        while (time <= frame) {
            if (Step()) {
                return time - 1;
            }
        }
        return -1;
    }
    // The sheet has two columns.
    std::string Cells(int frames) {
        std::string cells;
        while (time < frames && !Step()) {
            const TexCoord offset = program.TextureOffset().value();
            cells += static_cast<char>('0' + offset.u * 2 + offset.v * 8);
        }
        return cells;
    }

    CFXProgram program;
    bool onCharacter;
    PartMaterial material;
    int time = 0;
};

}  // namespace

TEST(FXDefinitions, HaveOneElementALine) {
    CFXLexer lexer(
        "EFFET : autonome ! two objects\n'big fire' x-1 burn NoZBuffer SOCLE crackle 80 1\nsmoke s rise\nMECHE");
    const FXDefinition definition = ReadFXDefinition(lexer);
    ASSERT_EQ(definition.elements.size(), 3u) << "an option on the next line begins an element";
    const FXElement& fire = definition.elements[0];
    EXPECT_EQ(fire.model + "|" + fire.instance + "|" + fire.script + "|" + fire.frame + "|" + fire.sound.name,
              "big fire|x-1|burn|SOCLE|crackle");
    EXPECT_TRUE(!fire.depthTest && fire.sound.volume == 80 && fire.sound.loops);
    EXPECT_TRUE(definition.elements[1].depthTest && definition.elements[1].frame.empty());
}

TEST(FXDefinitions, OfACharacterKeepTheirLastLine) {
    CFXLexer lexer("EFFET : PERSO\npale\nblush gasp 40");
    const FXCharacterLine line = ReadFXDefinition(lexer).character.value();
    EXPECT_EQ(line.script + "|" + line.sound.name, "blush|gasp");
    EXPECT_TRUE(line.sound.volume == 40 && !line.sound.loops);
}

TEST(FXTextures, StepThroughTheCellsOfTheirSheet) {
    const struct {
        const char* keys;
        const char* program;
        bool onCharacter;
        const char* cells;
    } cases[] = {{"", "sheet(30);", false, "0001112222"},
                 {"", "sheet(30);", true, "00011122220001"},
                 {"", "sheet(99, 60);", false, "00122"},
                 {"", "loop() sheet(normal);", false, "000111222200"},
                 {"Duree = 1", "loop() sheet(30);", false, "222222222222"},
                 {"Start = 2", "sheet(30);", false, "2220001111"},
                 {"NumberOfSequences = 1 SequenceEnd0 = 1 SequenceEnd7 = 2 RandomAnim = true", "sheet(30);", false,
                  "0001110000"},
                 {"NumberOfSequences = 1 SequenceEnd0 = 1 RandomAnim = TRUE", "sheet(30);", false, "0001112222"}};
    for (const auto& c : cases) {
        Runner runner(kSheet + c.keys + "} main : parts a {" + c.program + "}", c.onCharacter);
        const std::string expected = c.cells;
        EXPECT_EQ(runner.Cells(expected.size() > 10 ? static_cast<int>(expected.size()) : 14), expected)
            << c.keys << c.program;
    }
}

TEST(FXColours, FollowTheirKeysOrSwing) {
    const struct {
        const char* keys;
        int frame;
        CVector3 colour;
    } cases[] = {{"", 0, {1, 0, 0}},
                 {"", 15, {0.5f, 0.5f, 0}},
                 {"", 45, {0, 0.5f, 0.5f}},
                 {"VariationType = SINUS Variation = 0,255,51", 1, {1, std::sin(1.0f), 0}},
                 {"VariationType = SINUS Variation = 0,255,51", 4, {1, 0, 0.2f * std::sin(20.0f)}}};
    for (const auto& c : cases) {
        Runner runner(kGlow + c.keys + "} main : parts a { glow(30); }");
        runner.RunUntil(c.frame);
        const CVector4 shown = runner.material.colour;
        EXPECT_NEAR((CVector3(shown.x, shown.y, shown.z) - c.colour).LengthSquared(), 0, 1e-8) << c.keys << c.frame;
        EXPECT_NEAR(shown.w, (c.colour.x + c.colour.y + c.colour.z) / 3, 1e-4);
    }
}

TEST(FXColours, BlendByTheirTypeAndGiveACharacterHisLookBack) {
    const std::pair<const char*, uint32_t> cases[] = {{"additive", 0x1000002},
                                                      {"additive_variable", 0x3000002},
                                                      {"variable", 0x3000000},
                                                      {"substractive", 0x1000004},
                                                      {"substractive_variable", 0x3000004}};
    for (const auto& [type, flags] : cases) {
        Runner runner(kGlow + "Type = " + type + "} main : parts a { glow(30); }", true);
        runner.RunUntil(59);
        EXPECT_EQ(runner.material.flags, flags) << type;
        EXPECT_TRUE(runner.Step());
        EXPECT_EQ(runner.material.flags, kMaterialNeutral);
        EXPECT_EQ(runner.material.colour, CVector4(1, 1, 1, 0));
    }
}

TEST(FXPrograms, EndWhenTheirSlowestPathHas) {
    const struct {
        const char* program;
        int earliest, latest;  // a parameter that starts in mid-run loses or gains a frame
    } cases[] = {{"", 0, 0},
                 {"sheet(30);", 10, 10},
                 {"sheet(30); glow(60);", 39, 40},
                 {"loop(3) sheet(30);", 28, 30},
                 {"loop(0) sheet(30);", 0, 0},
                 {"loop(2) loop(2) sheet(30);", 37, 40},
                 {"parallelEffects { Frame 0 : { glow(30); } Frame 70 : { sheet(30); } };", 79, 80},
                 {"loop() sheet(30);", -1, -1},
                 {"loop() loop(0) sheet(30);", -1, -1},
                 {"still(30);", 1, 1},
                 {"flash(30);", 1, 1},
                 {"loop() flash(30);", -1, -1}};
    const std::string oneFrame = "MAPPING : anim still" + kSheet.substr(kSheet.find(" {")) + "Duree = 1 }" +
                                 "TRANSPARENCY : anim flash { NbKeys = 1 Degree1 = 9,9,9 }";
    for (const auto& c : cases) {
        const int end =
            Runner(kSheet + "}" + kGlow + "}" + oneFrame + "MAIN : parts a {" + c.program + "}").RunUntil(200);
        EXPECT_TRUE(end >= c.earliest && end <= c.latest) << c.program << " ends in frame " << end;
    }
}

TEST(FXPrograms, AllRunAParameterAtTheRateThatWasReadLast) {
    const std::string first = kSheet + "}" + kGlow + "} main : parts a { sheet(30); glow(30); } main : parts b, c {";
    EXPECT_NEAR(Runner(first + "glow(15); }").RunUntil(200), 10 + 120, 1);
    EXPECT_NEAR(Runner(first + "sheet(15); }").RunUntil(200), 20 + 60, 1);
}

TEST(FXPrograms, ThatDoNotParseAreNone) {
    std::string deep;
    for (int i = 0; i < 100'000; ++i) {
        deep += "loop(2) ";
    }
    for (const std::string& program : {std::string("sheet(30) }"),
                                       {"Sheet(30); }"},
                                       {"sheet(fast); }"},
                                       {"x_smoke; }"},
                                       {"parallelEffects { Frame : { } }; }"},
                                       {"sheet(30);"},
                                       deep + "sheet(30); }",
                                       deep.substr(0, 40 * std::size("loop(2)")) + "parallelEffects { }; }"}) {
        EXPECT_FALSE(Read(kSheet + "} main {" + program, FXScriptKind::kCharacter)) << program.substr(0, 40);
    }
}

TEST(FXScripts, LeaveOutABlockThatWouldDivideByZero) {
    for (const std::string& block :
         {kSheet + "SizeTextureX = 0", kSheet + "SizeTextureX = 300", kSheet + "Duree = 0",
          kSheet + "NumberOfTextures = 0", kGlow + "NbKeys = 1 Degree0 = 1,2,3", kGlow + "NbKeys = 2"}) {
        plat::test::Boxes().clear();
        const char* name = block[0] == 'M' ? "sheet" : "glow";
        EXPECT_FALSE(Read(block + "} main : parts a {" + name + "(30); }")) << block;
        EXPECT_EQ(plat::test::Boxes().size(), 1u) << block;
    }
}

TEST(FXScripts, ThatAreDamagedStillGiveNumbers) {
    const std::string good = kSheet + "Start = Random }" + kGlow + "Variation = 9,0,3 VariationType = SINUS }" +
                             "main : parts a, b { parallelEffects { Frame 2 : { glow(900); } }; loop() sheet(30); }";
    ForEachDamage(std::vector<uint8_t>(good.begin(), good.end()), [](const std::vector<uint8_t>& bytes) {
        std::optional<CFXProgram> program = Read({bytes.begin(), bytes.end()});
        PartMaterial material;
        for (uint16_t time = 0; program && program->objects.empty() && time < 20; ++time) {
            program->Run(time, {.seconds = 0.04, .material = &material});
            const TexCoord offset = program->TextureOffset().value_or(TexCoord());
            ASSERT_TRUE(std::isfinite(material.colour.w + offset.u + offset.v));
        }
    });
}
