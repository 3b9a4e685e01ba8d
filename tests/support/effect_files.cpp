#include "support/effect_files.h"

#include "base/str.h"
#include "platform/testing.h"

std::string EffectSection() {
    std::string section = "SECTION EFFET\n";
    for (int id = 1; id <= 9; ++id) {
        section += FormatText("[%d, \"fx%d\"]\nFlags 0\n", id, id == 9 ? 1 : id);
    }
    return section + "SECTION END\n";
}

void WriteGlowScript(const plat::test::Sandbox& sandbox, int32_t id, const std::string& type, const std::string& main) {
    sandbox.Write("Objets/Effets/fxauto.cfg",
                  "SCRIPT_ENTITE\nSECTION CONFIG\n[0, \"Config\"]\nMesh \"..\\Mesh\\\"\nTexture "
                  "\"..\\Texture\\\"\nSECTION END\n");
    sandbox.Write(FormatText("Objets/Effets/fx%d.ses", id),
                  "TRANSPARENCY : anim glow { Type = " + type +
                      " NbKeys = 2 Degree0 = 128,128,128 Degree30 = 128,128,128 }\n" + main);
}

void WriteFreeEffect(const plat::test::Sandbox& sandbox, int32_t id, const std::string& statements,
                     const std::string& type) {
    sandbox.Write(FormatText("Objets/Effets/fx%d.eff", id), FormatText("EFFET : AUTONOME\ncrate box fx%d\n", id));
    WriteGlowScript(sandbox, id, type, "main : parts _REPERE, planks { " + statements + " }");
}
