// The object manager's life and its frame, with the exits.
#include "objects/objman.h"

#include <utility>

#include "decor/dec_man.h"
#include "entities/entite.h"
#include "fx/fx_man.h"
#include "objects/auto_prog.h"
#include "objects/entity_factory.h"
#include "objects/event_names.h"
#include "objects/porte.h"

CObjMan::CObjMan(const char* folder, CDecMan& decMan, const char* eventFile)
    : decMan(decMan), factory(std::make_unique<CEntityFactory>(folder, decMan, eventNames)) {
    ReadEventNames((CStr(folder) + eventFile).text, eventNames);
}

CObjMan::~CObjMan() = default;

bool CObjMan::LoadEntityDatabase() {
    if (!factory->LoadDatabase()) {
        return false;
    }
    const CEntityScript& database = factory->Database();
    interfaceFolder = database.Folder(EntityKeyword::kInterface).c_str();
    if (const EntityScript* config = database.GetEntry(EntitySection::kConfig, 0)) {
        distanceScale = static_cast<float>(config->Number(EntityKeyword::kEchelle).value_or(100)) / 100;
    }
    DeclareEffects();
    return true;
}

CStr CObjMan::TextureFolder() const {
    return factory->Folder(EntityKeyword::kTexture).c_str();
}

bool CObjMan::IsInDatabase(int32_t id) const {
    return factory->FindEntry(id) != nullptr;
}

bool CObjMan::IsCharacter(int32_t id) const {
    return factory->Database().GetEntry(EntitySection::kPerso, id) != nullptr;
}

bool CObjMan::IsInCurrentArea(const CEntite& entity) const {
    return entity.area != kNoArea && entity.area == decMan.CurrentAreaId();
}

bool CObjMan::IsPresent(const CEntite& entity) const {
    return entity.enabled && IsInCurrentArea(entity);
}

const CEntite* CObjMan::FindTracked(int32_t target) const {
    const CEntite* found = FindEntity(target);
    const CEntite* tracked = found ? found : Player();
    return tracked && IsInCurrentArea(*tracked) ? tracked : nullptr;
}

// ---- The frame ----

WorldStep CObjMan::Step(int32_t target) {
    moduleChanged = false;
    const double seconds = clock.TakeFrame();
    decMan.ClearColliders();
    for (const auto& program : programs) {
        program->Run(seconds);
    }
    MoveEntities(seconds);

    WorldStep result = WorldStep::kAreaChanged;
    if (!TakeAreaExit()) {
        for (const EntityList list : {EntityList::kCharacters, EntityList::kLayerObjects}) {
            for (const auto& entity : entities[list]) {
                TakeModuleExit(*entity);
            }
        }
        result = FollowIntoModule(FindTracked(target)) ? WorldStep::kModuleChanged : WorldStep::kStayed;
    }
    effects->Update(seconds);
    return result;
}

// In two passes, so that every obstacle stands before the first move.
void CObjMan::MoveEntities(double seconds) {
    const std::vector<CEntite*> placed = entities.BeginWalk();
    for (CEntite* entity : placed) {
        if (!IsInCurrentArea(*entity)) {
            entity->ClearEvents();
            entity->StopSounds();
        } else if (entity->enabled) {
            entity->Update(seconds);
        }
    }
    for (CEntite* entity : placed) {
        if (IsPresent(*entity) && entity->MovesAgainstDecor()) {
            entity->MoveWithCollisions();
            entity->CatchUpSounds(seconds);
        }
    }
    entities.EndWalk();
}

// ---- Exits ----

void CObjMan::RequestExitToZI(int32_t zone, int32_t entryBox, bool toSavedPlace) {
    zoneExit = {zone, entryBox, toSavedPlace};
}

bool CObjMan::RequestExitToLand(int32_t landscape, int32_t entryBox) {
    landExit = {landscape, entryBox};
    return true;
}

bool CObjMan::RequestExitByRecord(int32_t destination) {
    const CExitTrigger* exit = decMan.FindVirtualTrigger(destination);
    return exit && RequestExitToLand(exit->destination.area, exit->destination.entryBox);
}

void CObjMan::DropExits() {
    zoneExit.reset();
    landExit.reset();
}

// A lock on the player does not stop him here: scripts walk him through exits.
bool CObjMan::TakeAreaExit() {
    if (const std::optional<PendingExit> exit = std::exchange(landExit, std::nullopt)) {
        EnterArea(decMan.ExitToLand(exit->area, exit->entryBox), false);
        return true;
    }
    if (const std::optional<PendingExit> exit = std::exchange(zoneExit, std::nullopt)) {
        const int32_t entryBox = decMan.ExitToZI(exit->area, exit->entryBox);
        if (int32_t parent = 0; decMan.GetParentLand(parent)) {
            decMan.SetParentLand(parent);
        }
        EnterArea(entryBox, exit->toSavedPlace);
        return true;
    }
    const CEntite* player = Player();
    if (!player || !IsPresent(*player)) {
        return false;
    }
    if (const CExitTrigger* exit = decMan.FindZoneExitHit(*player)) {
        EnterArea(decMan.ExitToZIByTrigger(*exit), false);
        return true;
    }
    if (const CExitTrigger* exit = decMan.FindLandscapeExitHit(*player)) {
        EnterArea(decMan.ReturnToLand(*exit), false);
        return true;
    }
    return false;
}

// The decor has changed. The player follows, with what he carries.
void CObjMan::EnterArea(int32_t entryBox, bool toSavedPlace) {
    CEntite* player = Player();
    const CDecorBox* box = decMan.FindEntryBox(entryBox);
    if (!player || !box) {
        return;
    }
    SavedPlacement arrival{box->GetFrame().World(), box->module};
    if (toSavedPlace && !player->savedPlacements.empty()) {
        arrival = player->savedPlacements.back();
        player->savedPlacements.pop_back();
        decMan.SetCurrentModule(arrival.module);
    }
    const bool wasWalking = player->StopMove();
    player->walk.CancelTurn();
    player->area = decMan.CurrentAreaId();
    player->SetPlacement(arrival.placement, true);
    player->SetModule(arrival.module);
    if (wasWalking) {
        player->FireGotoWaiters();  // his goal has stayed behind, and they would wait for ever
    }
}

// A walk goes on through these: the modules of an area share one space.
void CObjMan::TakeModuleExit(CEntite& entity) {
    if (!IsPresent(entity) || entity.cargo.Holder()) {
        return;
    }
    const CExitTrigger* passage = decMan.FindModuleExitHit(entity);
    const CExitTrigger* exit = passage ? passage : decMan.FindTeleportHit(entity);
    const CDecorBox* box = exit ? decMan.FindEntryBox(exit->destination.entryBox) : nullptr;
    if (!box) {
        return;
    }
    if (!passage && &entity == Player()) {
        decMan.FireTeleportCallbacks(*exit);
        moduleChanged = true;
    }
    if (!exit->destination.openPassage) {
        entity.SetPlacement(box->GetFrame(), true);
    }
    entity.SetModule(box->module);
}

// However he got there. False when the current module stays.
bool CObjMan::FollowIntoModule(const CEntite* tracked) {
    int32_t current = 0;
    if (!tracked || tracked->module < 0 || !decMan.GetZoneEntry(current) || tracked->module == current) {
        return false;
    }
    decMan.SetCurrentModule(tracked->module);
    return decMan.GetZoneEntry(current) && tracked->module == current;
}
