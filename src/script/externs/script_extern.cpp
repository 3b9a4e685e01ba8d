#include "script/externs/script_extern.h"

#include "platform/ascii.h"
#include "script/externs/extern_tables.h"

namespace {

std::vector<ExternDomain> BuildScriptExterns() {
    using namespace externs;
    return {
        {"SYS", System()},    {"NAR", Narration()},   {"OBJ", Characters()},  {"EVT", Events()},
        {"DLG", Dialogues()}, {"INV", Inventories()}, {"BDC", DocDatabase()}, {"BJE", GameDatabase()},
        {"INT", Player()},    {"CAM", Cameras()},     {"DOO", Doors()},       {"COL", Collisions()},
        {"VFX", Effects()},   {"TRG", Exits()},       {"TIM", Timers()},      {"SND", Sounds()},
        {"FIG", Fights()},    {"DEC", Decor()},
    };
}

}  // namespace

const CScriptExtern* ExternDomain::Find(std::string_view name, ExternKind kind) const {
    for (const CScriptExtern& candidate : externs) {
        if (candidate.kind == kind && plat::EqualNoCase(candidate.name, name)) {
            return &candidate;
        }
    }
    return nullptr;
}

std::span<const ExternDomain> ScriptExterns() {
    static const std::vector<ExternDomain> domains = BuildScriptExterns();
    return domains;
}

const ExternDomain* FindDomain(std::string_view call) {
    for (const ExternDomain& domain : ScriptExterns()) {
        if (plat::EqualNoCase(call.substr(0, domain.code.size()), domain.code)) {
            return &domain;
        }
    }
    return nullptr;
}
