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
    lastFrame = 0;
    framesPlayed = 0;
    entity.animator.Restart();
}

void CFXAutonome::Update(double seconds) {
    if (!IsRunning()) {
        return;
    }
    entity.Update(seconds);
    FXStep step{seconds};
    if (entity.animator.HasAnimation()) {
        const int32_t frame = std::max(0, static_cast<int32_t>(entity.animator.Time()));
        const int32_t wrapped = frame < lastFrame ? entity.animator.LastFrame() : 0;
        framesPlayed = static_cast<uint16_t>(framesPlayed + frame - lastFrame + wrapped);
        step.animationFrame = lastFrame = frame;
    }
    RunPrograms(framesPlayed, step);
}
