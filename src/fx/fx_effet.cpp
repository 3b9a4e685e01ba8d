#include "fx/fx_effet.h"

#include <algorithm>
#include <utility>

#include "base/errors.h"
#include "base/save_archive.h"
#include "decor/dec_man.h"
#include "fx/fx_autonome.h"
#include "fx/fx_perso.h"
#include "fx/script/fx_lexer.h"

namespace {

std::string ObjectName(const std::string& instanceName, int32_t id) {
    return instanceName + '_' + std::to_string(id);
}

// `later` holds the objects of the elements from the caller's own on: those that its script may start.
void RemplaceObjets(CFXProgram& program, std::span<CFXAutonome* const> later, int32_t id) {
    for (CFXProgram::ObjectCall& call : program.objects) {
        const auto found = std::ranges::find_if(later, [&](CFXAutonome* object) {
            return EqualIgnoringCase(object->Entity()->name, ObjectName(call.name, id));
        });
        if (found == later.end()) {
            WarnAndRaise("CFXAutonome::RemplaceObjets()\n : Objet %s inconnu !!", call.name.c_str());
        }
        call.object = *found;
    }
}

}  // namespace

CFXEffet::CFXEffet(CDecMan& decMan, CSndBank* soundBank, const FXFolders& folders, std::string name,
                   FXDefinition definition)
    : decMan(decMan),
      soundBank(soundBank),
      folders(folders),
      name(std::move(name)),
      definition(std::move(definition)) {}

CFXEffet::~CFXEffet() = default;

// ---- Instances ----

void CFXEffet::CreateAtBox(int32_t id, const CDecorBox* box, int32_t area, int32_t size) {
    if (definition.character) {
        return;
    }
    CreateObjects(id, size, [&](CFXAutonome& object, const FXElement&) {
        if (box) {
            object.PlaceAtFrame(box->GetFrame(), area, box->module);
        }
    });
}

void CFXEffet::CreateOnEntity(int32_t id, CEntite& entity, const char* frameName, bool link, int32_t size) {
    if (!definition.character) {
        CreateObjects(id, size, [&](CFXAutonome& object, const FXElement& element) {
            object.Entity()->area = entity.area;
            object.Entity()->SetModule(entity.module);
            object.MoveToFrame(entity, frameName && *frameName ? frameName : element.frame, link);
        });
        return;
    }
    auto effect = std::make_unique<CFXPerso>(entity, folders.base, definition.character->script);
    if (soundBank) {
        effect->SetSound(*soundBank, decMan, definition.character->sound);
    }
    instances.emplace_back(std::make_unique<CFXInstance>(id))->players.push_back(std::move(effect));
}

// From the last element to the first, so that each finds those that it may start.
template <class Place>
void CFXEffet::CreateObjects(int32_t id, int32_t size, Place place) {
    auto instance = std::make_unique<CFXInstance>(id);
    for (auto element = definition.elements.rbegin(); element != definition.elements.rend(); ++element) {
        const CModeleObjet* model = FindModel(element->model);
        if (!model) {
            continue;
        }
        auto object = std::make_unique<CFXAutonome>(
            decMan, *model,
            EntityDef{.name = ObjectName(element->instance, id), .id = id, .area = kNoArea, .scale = size});
        object->Entity()->depthTest = element->depthTest;
        place(*object, *element);
        if (soundBank) {
            object->SetSound(*soundBank, decMan, element->sound);
        }
        instance->objects.insert(instance->objects.begin(), object.get());
        std::vector<CFXProgram> programs = object->MatchFrames(FindScript(element->script), element->script);
        for (CFXProgram& program : programs) {
            RemplaceObjets(program, instance->objects, id);
        }
        object->AttachPrograms(std::move(programs));
        instance->players.insert(instance->players.begin(), std::move(object));
    }
    instances.push_back(std::move(instance));
}

void CFXEffet::RemoveInstance(int32_t id) {
    std::erase_if(instances, [id](const auto& instance) { return instance->id == id; });
}

CFXInstance* CFXEffet::FindInstance(int32_t id) const {
    const auto found = std::ranges::find_if(instances, [id](const auto& instance) { return instance->id == id; });
    return found == instances.end() ? nullptr : found->get();
}

// ---- What they share ----

const CModeleObjet* CFXEffet::FindModel(const std::string& modelName) {
    const auto [place, isNew] = models.try_emplace(modelName);
    if (isNew) {
        auto model = std::make_unique<CModeleObjet>(ModelDef{.name = modelName, .animFolder = folders.animations});
        if (model->LoadAnimated(folders.meshes, folders.textures)) {
            place->second = std::move(model);
        }
    }
    return place->second.get();
}

const std::vector<FXMain>& CFXEffet::FindScript(const std::string& scriptName) {
    const auto [place, isNew] = scripts.try_emplace(scriptName);
    if (isNew) {
        const std::string path = folders.base + scriptName + ".ses";
        if (std::optional<CFXLexer> lexer = CFXLexer::Load(path)) {
            place->second = ReadFXScript(*lexer, FXScriptKind::kObject, scriptName);
        } else {
            RaiseWarning("CFXEffet() :\n %s Fichier script introuvable !!\n", path.c_str());
        }
    }
    return place->second;
}

// ---- Saves ----

bool CFXEffet::Save() const {
    std::vector<std::pair<const CFXPlayer*, int32_t>> saved;
    for (const auto& instance : instances) {
        for (const auto& player : instance->players) {
            if (!player->IsEndless()) {
                saved.emplace_back(player.get(), instance->id);
            }
        }
    }
    if (saved.empty()) {
        return true;
    }
    CSaveArchive::BeginBlock();
    CSaveArchive::WriteString("Class", "CFXEffet");
    CSaveArchive::WriteString("Name", name.c_str());
    for (const auto& [player, id] : saved) {
        player->Save(id);
    }
    return CSaveArchive::EndBlock();
}

// The blocks of one id stand in the order of its players that are not endless.
bool CFXEffet::Restore() {
    std::map<int32_t, size_t> nextPlayer;
    return CSaveArchive::ForEachBlock([&](const CStr& className) {
        int32_t id = -1;
        CSaveArchive::ReadInt("ID", id);
        if (className != "CFXPerso" && className != "CFXAutonome") {
            RaiseDamagedSave("CFXEffet::Restore(): instance de type inconnue (%s;%d)\n", className.text, id);
        }
        const CFXInstance* instance = FindInstance(id);
        for (size_t& next = nextPlayer[id]; instance && next < instance->players.size();) {
            if (CFXPlayer& player = *instance->players[next++]; !player.IsEndless()) {
                player.Load();
                break;
            }
        }
        return true;
    });
}
