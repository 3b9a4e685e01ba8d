#include "fx/fx_man.h"

#include <algorithm>
#include <utility>

#include "base/save_archive.h"
#include "decor/dec_man.h"
#include "entities/entity_script.h"
#include "framework/callback_node.h"
#include "fx/fx_autonome.h"
#include "fx/fx_effet.h"
#include "fx/script/fx_lexer.h"
#include "sound/game_sound.h"
#include "sound/snd_bank.h"

namespace {

FXFolders ReadConfig(const std::string& base) {
    CEntityScript config(base + "fxauto.cfg");
    if (!config.Parse()) {
        return {base, base, base, base};
    }
    return {base, base + config.Folder(EntityKeyword::kMesh), base + config.Folder(EntityKeyword::kTexture),
            base + config.Folder(EntityKeyword::kAnim)};
}

}  // namespace

CFXMan::CFXMan(CDecMan& decMan, const std::string& baseFolder)
    : decMan(decMan),
      folders(ReadConfig(baseFolder)),
      soundBank(g_SoundEnabled ? std::make_unique<CSndBank>((baseFolder + "Sound\\").c_str()) : nullptr) {}

CFXMan::~CFXMan() = default;

void CFXMan::Declare(int32_t id, std::string name, int32_t size) {
    declarations.try_emplace(id, Declaration{std::move(name), size});
}

CFXEffet* CFXMan::FindByName(const std::string& name) const {
    const auto found =
        std::ranges::find_if(definitions, [&](const auto& loaded) { return EqualIgnoringCase(loaded->Name(), name); });
    return found == definitions.end() ? nullptr : found->get();
}

CFXEffet* CFXMan::FindById(int32_t id) const {
    const auto declared = declarations.find(id);
    return declared == declarations.end() ? nullptr : FindByName(declared->second.name);
}

CFXInstance* CFXMan::FindInstance(int32_t id) const {
    const CFXEffet* definition = FindById(id);
    return definition ? definition->FindInstance(id) : nullptr;
}

// ---- Launching ----

// The definition that is to make the id's instance, or null.
CFXEffet* CFXMan::PrepareLaunch(int32_t id) {
    if (!declarations.contains(id) || HasInstance(id)) {
        return nullptr;
    }
    if (CFXEffet* loaded = FindById(id)) {
        return loaded;
    }
    const std::string& name = declarations.at(id).name;
    std::optional<CFXLexer> lexer = CFXLexer::Load(folders.base + name + ".eff");
    if (!lexer) {
        return nullptr;
    }
    definitions.push_back(std::make_unique<CFXEffet>(decMan, soundBank.get(), folders, name, ReadFXDefinition(*lexer)));
    return definitions.back().get();
}

bool CFXMan::LaunchEffect(int32_t id, const CDecorBox* box, int32_t area) {
    CFXEffet* definition = PrepareLaunch(id);
    if (definition) {
        definition->CreateAtBox(id, box, area, declarations.at(id).size);
    }
    return definition != nullptr;
}

bool CFXMan::LaunchOnEntityFrame(int32_t id, CEntite& entity, const char* frameName, bool link) {
    CFXEffet* definition = PrepareLaunch(id);
    if (definition) {
        definition->CreateOnEntity(id, entity, frameName, link, declarations.at(id).size);
    }
    return definition != nullptr;
}

bool CFXMan::Unload(int32_t id) {
    CFXEffet* definition = FindById(id);
    if (!definition) {
        return false;
    }
    definition->RemoveInstance(id);
    if (definition->Instances().empty()) {
        std::erase_if(definitions, [definition](const auto& loaded) { return loaded.get() == definition; });
    }
    return true;
}

// ---- One instance ----

bool CFXMan::Tell(int32_t id, void (CFXInstance::*operation)()) {
    CFXInstance* instance = FindInstance(id);
    if (instance) {
        (instance->*operation)();
    }
    return instance != nullptr;
}

bool CFXMan::Start(int32_t id) {
    return Tell(id, &CFXInstance::Start);
}

bool CFXMan::Stop(int32_t id) {
    return Tell(id, &CFXInstance::Stop);
}

bool CFXMan::Pause(int32_t id) {
    return Tell(id, &CFXInstance::Pause);
}

bool CFXMan::Resume(int32_t id) {
    return Tell(id, &CFXInstance::Resume);
}

bool CFXMan::Unlink(int32_t id) {
    return Tell(id, &CFXInstance::Unlink);
}

bool CFXMan::IsFinished(int32_t id) const {
    const CFXInstance* instance = FindInstance(id);
    return instance ? instance->IsFinished() : FindById(id) != nullptr;
}

bool CFXMan::GetArea(int32_t id, int32_t& area) const {
    const CFXInstance* instance = FindInstance(id);
    return instance && instance->GetArea(area);
}

bool CFXMan::Link(int32_t id, CEntite& entity, const char* frameName, bool link) {
    if (CFXInstance* instance = FindInstance(id)) {
        instance->Link(entity, frameName, link);
    }
    return FindById(id) != nullptr;
}

bool CFXMan::AddWaiter(std::unique_ptr<CFXWaiter> waiter) {
    CFXInstance* instance = FindInstance(waiter->effect);
    if (instance) {
        instance->AddWaiter(std::move(waiter));
    }
    return instance != nullptr;
}

bool CFXMan::RemoveWaiter(int32_t waiterId, int32_t id) {
    CFXInstance* instance = FindInstance(id);
    return instance && instance->RemoveWaiter(waiterId);
}

// ---- All of them ----

void CFXMan::Update(double seconds) {
    std::vector<std::shared_ptr<CFXWaiter>> due;
    for (const auto& definition : definitions) {
        for (const auto& instance : definition->Instances()) {
            instance->Update(seconds);
            instance->TakeDueWaiters(due);
        }
    }
    for (const auto& waiter : due) {
        waiter->Call(waiter->effect, nullptr);
    }
}

std::vector<CEntite*> CFXMan::VisibleObjects(int32_t module) const {
    std::vector<CEntite*> visible;
    for (const auto& definition : definitions) {
        for (const auto& instance : definition->Instances()) {
            for (CFXAutonome* object : instance->objects) {
                CEntite* entity = object->Entity();
                if (object->IsRunning() && entity->area != kNoArea && entity->area == decMan.CurrentAreaId() &&
                    decMan.IsModuleVisibleFrom(entity->module, module)) {
                    visible.push_back(entity);
                }
            }
        }
    }
    return visible;
}

bool CFXMan::Save() const {
    CSaveArchive::BeginBlock();
    CSaveArchive::WriteString("Class      ", "CFXMan");
    std::ranges::for_each(definitions, &CFXEffet::Save);
    return CSaveArchive::EndBlock();
}

bool CFXMan::Load() {
    return CSaveArchive::ForEachBlock([this](const CStr&) {
        CStr name;
        CSaveArchive::ReadString("Name", name);
        CFXEffet* definition = FindByName(name.text);
        return !definition || definition->Restore();
    });
}
