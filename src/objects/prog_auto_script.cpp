#include "objects/prog_auto_script.h"

#include "base/errors.h"
#include "base/text_file.h"
#include "objects/auto_prog.h"

namespace {

constexpr KeywordRow kInstructions[] = {
    {"PULSE", "u"},    {"SYNCPULSE", "u"},  {"SYNCSTATE", "s"},  {"SYNCTIME", "u"},
    {"SYNCGOTO", ""},  {"SYNCTARGET", ""},  {"EVENT", "s"},      {"GOTOOBJ", "uu"},
    {"GOTOBOX", "uu"}, {"MOVETOBOX", "uu"}, {"TARGETBOX", "uu"}, {"TARGETOBJ", "uu"},
    {"LABEL", "s"},    {"LOOP", "su"},      {"TRACE", "u"},      {"END", ""},
};
static_assert(std::size(kInstructions) == static_cast<size_t>(ProgOp::kEnd) + 1);

// False at a line that is no instruction, and at the file's end.
bool ReadInstructions(CTextFile& file, CAutoProg& program) {
    for (std::string line; file.ReadLine(line);) {
        const std::optional<KeywordMatch> match = CTextFile::MatchKeyword(kInstructions, line.c_str());
        if (!match) {
            return false;
        }
        const auto op = static_cast<ProgOp>(match->row);
        if (op == ProgOp::kEnd) {
            return true;
        }
        program.Create(op, match->values);
    }
    return false;
}

}  // namespace

std::unique_ptr<CAutoProg> ProgAutoScript::Parse(CObjMan& objMan, CEntite& entity) const {
    const std::string label = FormatText("Prog automate '%s'", name.c_str());
    CTextFile file(path.c_str());
    if (!file.Open()) {
        RaiseWarning("%s:\nfichier %s introuvable...", label.c_str(), path.c_str());
        return nullptr;
    }
    auto program = std::make_unique<CAutoProg>(objMan, entity);
    std::string kind;
    if (!file.ReadLine(kind) || !EqualIgnoringCase(kind, "SCRIPT_PROG_AUTO")) {
        RaiseError(1, "%s:\n%s", label.c_str(), UnknownFormMessage(path.c_str()).c_str());
    }
    if (!ReadInstructions(file, *program)) {
        RaiseScriptError(label.c_str(), file.lineCounter, "Erreur de syntaxe\nou\nfin de fichier inattendue...");
    }
    return program;
}
