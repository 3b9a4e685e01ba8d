#include "objects/entity_factory.h"

#include "base/errors.h"
#include "entities/animation/anim_family.h"
#include "entities/entite.h"
#include "sound/game_sound.h"
#include "sound/snd_bank.h"

namespace {

TurnSpeeds TurnSpeedsOf(const EntityScript& entry) {
    return {entry.Number(EntityKeyword::kRotation, 0).value_or(0),
            entry.Number(EntityKeyword::kRotation, 1).value_or(0)};
}

// Where the entry has the line.
void Take(const EntityScript& entry, EntityKeyword keyword, int32_t& value) {
    value = entry.Number(keyword).value_or(value);
}

ModelDef DefOfModel(const EntityScript& entry, std::string animFolder) {
    ModelDef def{.name = entry.name, .animFolder = std::move(animFolder), .turnSpeeds = TurnSpeedsOf(entry)};
    Take(entry, EntityKeyword::kHauteur, def.height);
    Take(entry, EntityKeyword::kFlags, def.flags);
    Take(entry, EntityKeyword::kOmbre, def.shadow);
    def.hasSprites = entry.Number(EntityKeyword::kSprite).value_or(0) != 0;
    return def;
}

EntityDef DefOfEntity(const EntityScript& entry, int32_t id, int32_t area, int32_t module) {
    EntityDef def{.name = entry.name, .id = id, .area = area, .module = module, .turnSpeeds = TurnSpeedsOf(entry)};
    Take(entry, EntityKeyword::kTaille, def.scale);
    Take(entry, EntityKeyword::kRayon, def.radius);
    Take(entry, EntityKeyword::kOmbre, def.shadow);
    Take(entry, EntityKeyword::kMode, def.transformMode);
    return def;
}

}  // namespace

CEntityFactory::CEntityFactory(std::string folder, CDecMan& decMan, const CNodeList& eventNames)
    : objectsFolder(std::move(folder)),
      decMan(decMan),
      eventNames(eventNames),
      database(objectsFolder + "Entite.cfg") {}

CEntityFactory::~CEntityFactory() = default;

bool CEntityFactory::LoadDatabase() {
    if (!database.Parse()) {
        return false;
    }
    if (g_SoundEnabled && !soundBank) {
        soundBank = std::make_unique<CSndBank>((objectsFolder + "Sound\\").c_str());
    }
    return true;
}

// ---- Entries ----

const EntityScript* CEntityFactory::FindEntry(int32_t id) const {
    const EntityScript* character = database.GetEntry(EntitySection::kPerso, id);
    return character ? character : database.GetEntry(EntitySection::kObjet, id);
}

const EntityScript* CEntityFactory::FindEntry(std::string_view name) const {
    const EntityScript* character = database.FindEntry(EntitySection::kPerso, name);
    return character ? character : database.FindEntry(EntitySection::kObjet, name);
}

// The entry whose id stands in that line of another.
const EntityScript* CEntityFactory::Named(const EntityScript* entry, EntityKeyword keyword,
                                          EntitySection section) const {
    const std::optional<int32_t> id = entry ? entry->Number(keyword) : std::nullopt;
    return id ? database.GetEntry(section, *id) : nullptr;
}

const EntityScript* CEntityFactory::FindAlterEgo(int32_t character) const {
    return Named(FindEntry(character), EntityKeyword::kAlter, EntitySection::kPerso);
}

std::string CEntityFactory::TypeOf(const CEntite& entity) const {
    // Alter egos and what the decor places have their entry's name, but not its id.
    const std::string_view name = entity.name ? entity.name : "";
    const EntityScript* entry = FindEntry(entity.id);
    if (!entry || entry->name != name) {
        entry = FindEntry(name);
    }
    const std::string type = entry ? entry->Text(EntityKeyword::kType) : std::string();
    return type.empty() ? entity.Model().Def().name : type;
}

AutomateSource CEntityFactory::AutomatonOf(const EntityScript& entry) const {
    return {entry.Text(EntityKeyword::kAuto), Folder(EntityKeyword::kAuto), &eventNames};
}

// ---- Entities ----

std::unique_ptr<CEntite> CEntityFactory::Make(const EntityScript& entry, int32_t id, int32_t area, int32_t module) {
    const EntityScript* modelEntry = Named(&entry, EntityKeyword::kModele, EntitySection::kModele);
    if (!modelEntry) {
        RaiseWarning("ObjMan: modèle de l'entité '%s'\npas défini dans la base...", entry.name.c_str());
        return nullptr;
    }
    const bool isCharacter = database.GetEntry(EntitySection::kPerso, entry.id) == &entry;
    const CModeleBase* model = GetModel(*modelEntry, isCharacter);
    if (!model) {
        return nullptr;
    }
    auto entity = std::make_unique<CEntite>(decMan, *model, soundBank.get(), DefOfEntity(entry, id, area, module));
    return entity->Setup(SetupOf(entry, *modelEntry, isCharacter)) ? std::move(entity) : nullptr;
}

EntitySetup CEntityFactory::SetupOf(const EntityScript& entry, const EntityScript& model, bool isCharacter) const {
    EntitySetup setup{.automaton = AutomatonOf(entry), .animationFile = entry.Text(EntityKeyword::kAnim)};
    const EntityScript* family = Named(&model, EntityKeyword::kFamille, EntitySection::kFamille);
    for (const EntityScript* source : {family, &model, &entry}) {
        if (source) {
            const std::vector<EntitySoundDef> sounds = source->Sounds();
            setup.sounds.insert(setup.sounds.end(), sounds.begin(), sounds.end());
        }
    }
    // The model of an object has no automaton to share: the object makes the nearest one its own.
    for (const EntityScript* source : {&model, family}) {
        if (!isCharacter && source && setup.automaton.name.empty() && setup.animationFile.empty()) {
            setup.automaton = AutomatonOf(*source);
        }
    }
    return setup;
}

// ---- What they share ----

const CModeleBase* CEntityFactory::GetModel(const EntityScript& entry, bool isCharacter) {
    std::unique_ptr<CModeleBase>& cached = models[{entry.id, isCharacter}];
    if (cached) {
        return cached.get();
    }
    ModelDef def = DefOfModel(entry, Folder(EntityKeyword::kAnim));
    if (isCharacter) {
        auto model = std::make_unique<CModele>(std::move(def));
        const AutomateSource automaton = AutomatonOf(entry);
        if (LoadModel(*model, entry) && (automaton.name.empty() || model->SetAutomaton(automaton))) {
            cached = std::move(model);
        }
    } else if (auto model = std::make_unique<CModeleObjet>(std::move(def)); LoadModel(*model, entry)) {
        cached = std::move(model);
    }
    return cached.get();
}

// The family comes second: the mesh file tells whether its animations move bones.
bool CEntityFactory::LoadModel(CModeleBase& model, const EntityScript& entry) {
    if (!model.Load(Folder(EntityKeyword::kMesh), Folder(EntityKeyword::kTexture), entry.Text(EntityKeyword::kMesh))) {
        return false;
    }
    if (!entry.Number(EntityKeyword::kFamille)) {
        return true;
    }
    const EntityScript* familyEntry = Named(&entry, EntityKeyword::kFamille, EntitySection::kFamille);
    if (!familyEntry) {
        RaiseWarning("ObjMan: famille du modèle '%s'\npas définie dans la base...", entry.name.c_str());
        return false;
    }
    CAnimFamily* family = GetAnimFamily(*familyEntry, model.AnimatedKind());
    if (family) {
        model.ShareFamily(*family);
    }
    return family != nullptr;
}

CAnimFamily* CEntityFactory::GetAnimFamily(const EntityScript& entry, NodeKind kind) {
    std::unique_ptr<CAnimFamily>& cached = families[{entry.id, kind}];
    if (!cached) {
        auto family = std::make_unique<CAnimFamily>(Folder(EntityKeyword::kAnim));
        const AutomateSource automaton = AutomatonOf(entry);
        if (automaton.name.empty() || family->SetAutomaton(automaton, kind)) {
            cached = std::move(family);
        }
    }
    return cached.get();
}
