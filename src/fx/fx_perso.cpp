#include "fx/fx_perso.h"

#include "base/errors.h"
#include "entities/entite.h"
#include "fx/script/fx_lexer.h"
#include "fx/script/fx_script.h"

CFXPerso::CFXPerso(CEntite& character, const std::string& folder, const std::string& scriptName)
    : character(character.Watch()) {
    const std::string path = folder + scriptName + ".ses";
    std::optional<CFXLexer> lexer = CFXLexer::Load(path);
    if (!lexer) {
        RaiseWarning("CFXPerso() :\n %s Fichier script introuvable !!\n", path.c_str());
        return;
    }
    std::vector<CFXProgram> list;
    for (const FXMain& main : ReadFXScript(*lexer, FXScriptKind::kCharacter, scriptName)) {
        if (!main.program) {
            WarnAndRaise("CFXPerso()\nScript : %s invalide !!", scriptName.c_str());
        }
        // The names only count the parts, from the model's first on.
        list.insert(list.end(), main.parts ? main.parts->size() : character.effect.materials.size(), *main.program);
    }
    AttachPrograms(std::move(list));
}

void CFXPerso::Update(double seconds) {
    if (IsRunning() && !Entity()) {
        Finish();
    }
    if (!IsRunning() || paused) {
        return;
    }
    // The program's time moves once a second; its parameters move smoothly.
    const auto frames = static_cast<int64_t>(Elapsed() + seconds) * static_cast<int>(CEntityAnimator::kFramesPerSecond);
    RunPrograms(frames, {.seconds = seconds, .onCharacter = true});
}
