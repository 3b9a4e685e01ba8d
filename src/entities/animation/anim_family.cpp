#include "entities/animation/anim_family.h"

#include "base/data_file.h"
#include "entities/animation/automate.h"
#include "entities/animation/state_anim.h"
#include "scene/scene_database.h"

CAnimFamily::CAnimFamily(std::string folder) : folder(std::move(folder)) {}

CAnimFamily::~CAnimFamily() = default;

const CStateAnim* CAnimFamily::LoadStateAnim(const std::string& file, NodeKind kind) {
    const std::pair key(file.find('.') == std::string::npos ? file + ".db" : file, kind);
    if (const auto found = animations.find(key); found != animations.end()) {
        return found->second.get();
    }
    std::ifstream stream = OpenDataInput((folder + key.first).c_str());
    if (!stream) {
        return nullptr;
    }
    CSceneDatabase scene;
    scene.Load(stream);
    auto animation = std::make_unique<CStateAnim>(scene, kind);
    return animation->IsUsable() ? (animations[key] = std::move(animation)).get() : nullptr;
}

bool CAnimFamily::SetAutomaton(const AutomateSource& source, NodeKind kind) {
    automaton = CAutomate::Load(source, *this, kind);
    return automaton != nullptr;
}
