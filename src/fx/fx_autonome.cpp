#include "fx/fx_autonome.h"

#include <algorithm>

#include "base/debug_trace.h"
#include "base/errors.h"

namespace {

const FXMain* FindMainOf(std::span<const FXMain> mains, const std::string& part) {
    const auto found = std::ranges::find_if(mains, [&](const FXMain& main) {
        return main.program && main.parts && std::ranges::find(*main.parts, part) != main.parts->end();
    });
    return found == mains.end() ? nullptr : &*found;
}

}  // namespace

CFXAutonome::CFXAutonome(CDecMan& decMan, const CModeleBase& model, const EntityDef& def)
    : entity(decMan, model, nullptr, def) {
    entity.Setup();  // only an automaton of its own could fail
}

std::vector<CFXProgram> CFXAutonome::MatchFrames(std::span<const FXMain> mains, const std::string& scriptName) {
    for (const FXMain& main : mains) {
        for (const std::string& frame : main.parts.value_or(std::vector<std::string>())) {
            if (!entity.body.FindFrame(frame)) {
                WarnAndRaise("CObjetEffets : La frame %s n'existe pas dans l'objet %s !!", frame.c_str(), entity.name);
            }
        }
    }
    std::vector<CFXProgram> list;
    for (const ModelNode& node : entity.body.Nodes()) {
        if (const FXMain* main = node.mesh ? FindMainOf(mains, node.name) : nullptr) {
            list.push_back(*main->program);
        } else if (node.mesh) {
            DebugTrace << "Warning!!!! la frame '" << node.name << "' de l'objet '" << entity.name
                       << "'\n n'est pas référencée dans le script '" << scriptName << ".ses'\n";
        }
    }
    return list;
}

void CFXAutonome::PlaceAtFrame(const CFrame& frame, int32_t area, int32_t module) {
    Unlink();
    entity.SetPlacement(frame, true);
    entity.area = area;
    entity.SetModule(module);
}

void CFXAutonome::MoveToFrame(CEntite& carrier, const std::string& frameName, bool link) {
    if (link) {
        carrier.cargo.AttachToFrame(entity, frameName);
    } else if (const CFrame* frame = carrier.body.FindFrame(frameName)) {
        PlaceAtFrame(*frame, carrier.area, carrier.module);
    }
}

void CFXAutonome::Unlink() {
    if (CEntite* carrier = entity.cargo.Holder()) {
        carrier->cargo.Detach(entity);
    }
}

void CFXAutonome::OnStart() {
    entity.animator.Restart();
}

void CFXAutonome::Update(double seconds) {
    if (!IsRunning()) {
        return;
    }
    entity.Update(seconds);
    FXStep step{seconds};
    // A still pose is no clock.
    if (const int32_t length = entity.animator.LastFrame(); length > 0) {
        step.animation = {entity.animator.FramesPlayed(), length};
    }
    RunPrograms(step.animation ? step.animation->played : 0, step);
}
