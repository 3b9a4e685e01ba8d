// The block "ObjMan" of a saved game.
//
// By the time of a restore the scripts and the adventure engine have placed most entities again; it brings back their
// state. Programs are not saved and begin anew. Door leaves follow from their doors.
#include <algorithm>

#include "base/save_archive.h"
#include "decor/decor_callbacks.h"
#include "decor/decor_objects.h"
#include "entities/entite.h"
#include "fx/fx_man.h"
#include "objects/objman.h"
#include "objects/porte.h"

namespace {

constexpr EntityList kSavedLists[] = {EntityList::kCharacters, EntityList::kDecorObjects, EntityList::kLayerObjects,
                                      EntityList::kFixedDecorObjects, EntityList::kObjects};

void ReadSwitches(CEntite& entity) {
    if (bool active = false; CSaveArchive::ReadBool("Active", active)) {
        entity.SetEnabled(active);
    }
    CSaveArchive::ReadBool("Visible", entity.visible);
    CSaveArchive::ReadBool("ColDec", entity.collisions.withDecor);
    CSaveArchive::ReadBool("ColEnt", entity.collisions.withEntities);
    CSaveArchive::ReadBool("ColBox", entity.collisions.isBox);
    CSaveArchive::ReadUInt("Lock", entity.locks.byScripts);
}

}  // namespace

// Hands are filled last, when every holder has his place and pose.
struct CObjMan::SavedHold {
    CEntite* held;
    int32_t holder;
    int32_t hand;
};

bool CObjMan::Save() {
    CSaveArchive::BeginBlock();
    CSaveArchive::WriteString("Class", "ObjMan");
    const bool isWritten = std::ranges::all_of(kSavedLists, [this](EntityList list) { return SaveList(list); }) &&
                           std::ranges::all_of(doors, &CPorte::Save);
    return isWritten && effects->Save() && CSaveArchive::EndBlock();
}

// By id, so that the text does not depend on who came first.
bool CObjMan::SaveList(EntityList list) const {
    std::vector<CEntite*> sorted;
    for (const auto& entity : entities[list]) {
        sorted.push_back(entity.get());
    }
    if (sorted.empty()) {
        return true;
    }
    std::ranges::sort(sorted, {}, &CEntite::id);
    CSaveArchive::BeginBlock();
    CSaveArchive::WriteString("Class", "List");
    CSaveArchive::WriteInt("ID", static_cast<int32_t>(list));
    return std::ranges::all_of(sorted, &CEntite::Save) && CSaveArchive::EndBlock();
}

bool CObjMan::Restore() {
    // What stayed in a hand would keep its distance from where the hand was at the time of the save.
    for (const EntityList list : kPlacedLists) {
        for (const auto& entity : entities[list]) {
            for (const Hand hand : kHands) {
                entity->cargo.ReleaseHand(hand);
            }
        }
    }
    std::vector<SavedHold> holds;
    const bool isRead = CSaveArchive::ForEachBlock([&](const CStr& className) {
        if (className == "Porte") {
            RestoreDoor();
        } else if (className == "Entite") {
            RestoreEntity(std::nullopt, holds);
        } else if (className == "CFXMan") {
            return effects->Load();
        }
        return className != "List" || RestoreList(holds);
    });
    for (const SavedHold& hold : holds) {
        const bool active = hold.held->enabled;
        PutInHand(hold.holder, hold.held->id, hold.hand);
        hold.held->SetEnabled(active);
    }
    fixedDecorDirty = true;
    return isRead;
}

bool CObjMan::RestoreList(std::vector<SavedHold>& holds) {
    int32_t number = -1;
    CSaveArchive::ReadInt("ID", number);
    const auto list = static_cast<EntityList>(number);
    if (std::ranges::count(kSavedLists, list) == 0) {
        return true;
    }
    return CSaveArchive::ForEachBlock([&](const CStr& className) {
        if (className == "Entite") {
            RestoreEntity(list, holds);
        }
        return true;
    });
}

// A record outside any list is for whoever has its id, or else for an object when it names a holder.
void CObjMan::RestoreEntity(std::optional<EntityList> list, std::vector<SavedHold>& holds) {
    int32_t id = 0;
    if (!CSaveArchive::ReadUInt("ID", id)) {
        return;
    }
    const std::optional<CValues> parent = CSaveArchive::ReadKey("Parent", "uu");
    CEntite* entity = list ? entities.FindIn(*list, id) : entities.Find(id);
    // Objects may have been taken in hand since the chapter began. Characters are not made here: one of whom the
    // adventure engine knows nothing would stay for ever.
    if (!entity && (list ? list == EntityList::kObjects : parent.has_value())) {
        entity = LoadEntity(EntityList::kObjects, id, kNoArea, kNoModule);
    }
    if (!entity) {
        return;
    }
    ReadSwitches(*entity);
    entity->Restore();
    entity->SetModule(entity->module);
    if (parent) {
        holds.push_back({entity, parent->Int(0), parent->Int(1)});
    }
}

void CObjMan::RestoreDoor() {
    int32_t id = 0;
    DoorState state;
    if (CSaveArchive::ReadInt("ID", id) && CSaveArchive::ReadBool("Open", state.open) &&
        CSaveArchive::ReadBool("Locked", state.locked)) {
        ResetDoor(id, state);
    }
}
