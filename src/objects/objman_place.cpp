// How entities come into the world and leave it.
#include <algorithm>

#include "base/errors.h"
#include "decor/dec_man.h"
#include "entities/entite.h"
#include "objects/auto_prog.h"
#include "objects/entity_factory.h"
#include "objects/objman.h"
#include "objects/porte.h"
#include "objects/prog_auto_script.h"

namespace {

constexpr int32_t kNoBox = -1;
constexpr int32_t kDefaultDoorAngle = 40;  // degrees

// Passes a failure to load on.
bool Stand(CEntite* entity, const CDecorBox& box) {
    if (entity) {
        entity->SetPlacement(box.GetFrame(), true);
        entity->SetModule(box.module);
    }
    return entity != nullptr;
}

// All that makes `next` the same person in the same place.
void HandOver(CEntite& previous, CEntite& next) {
    next.area = previous.area;
    next.locks = previous.locks;
    next.SetPlacement(previous.GetPlacement(), true);
    next.SetModule(previous.module);
    next.SetEnabled(previous.enabled);
    for (const Hand hand : kHands) {
        if (CEntite* held = previous.cargo.InHand(hand)) {
            next.cargo.PutInHand(*held, hand);
        }
    }
    previous.SetEnabled(false);
}

}  // namespace

// Of the database's entry with that id. Null after a warning.
CEntite* CObjMan::LoadEntity(EntityList list, int32_t id, int32_t area, int32_t module) {
    const EntityScript* entry = factory->FindEntry(id);
    if (!entry) {
        RaiseWarning("ObjMan: entité #%u\npas définie dans la base...", static_cast<unsigned>(id));
        return nullptr;
    }
    return LoadEntity(list, *entry, id, area, module);
}

CEntite* CObjMan::LoadEntity(EntityList list, const EntityScript& entry, int32_t id, int32_t area, int32_t module) {
    std::unique_ptr<CEntite> entity = factory->Make(entry, id, area, module);
    return entity ? &entities.Add(list, std::move(entity)) : nullptr;
}

// ---- Characters and objects ----

bool CObjMan::PlaceCharacter(int32_t id, int32_t boxId, int32_t area, int32_t module) {
    if (entities.FindIn(EntityList::kCharacters, id)) {
        return true;
    }
    // A restore asks for the hero on the box of the area in which the chapter began.
    for (const CDecorBox* box :
         {decMan.FindPositionBox(boxId, module), decMan.GetFirstPositionBox(), decMan.GetFirstEntryBox()}) {
        if (box) {
            return Stand(LoadEntity(EntityList::kCharacters, id, area, box->module), *box);
        }
    }
    RaiseWarning("Perso #%u :\nboite de position #%u inexistante\net aucune autre boite valide trouvée...",
                 static_cast<unsigned>(id), static_cast<unsigned>(boxId));
    return false;
}

bool CObjMan::PlaceObject(int32_t id, int32_t boxId, int32_t module) {
    if (entities.FindIn(EntityList::kObjects, id)) {
        return true;
    }
    if (boxId == kNoBox) {
        return LoadEntity(EntityList::kObjects, id, decMan.CurrentAreaId(), kNoModule) != nullptr;
    }
    const CDecorBox* box = decMan.FindPositionBox(boxId, module);
    if (!box) {
        RaiseWarning("Objet #%u :\nboite de position #%u inexistante...", static_cast<unsigned>(id),
                     static_cast<unsigned>(boxId));
        return false;
    }
    return Stand(LoadEntity(EntityList::kObjects, id, decMan.CurrentAreaId(), box->module), *box);
}

bool CObjMan::SetPlayerEntity(int32_t id) {
    const CEntite* character = entities.FindIn(EntityList::kCharacters, id);
    if (!character) {
        return false;
    }
    entities.MakePlayer(*character);
    if (IsInCurrentArea(*character)) {
        FollowIntoModule(character);
    }
    return true;
}

bool CObjMan::SwitchToAlterEgo(int32_t id, bool on) {
    CEntite* present = entities.FindIn(EntityList::kCharacters, id);
    if (!present) {
        return false;
    }
    CEntite* other = entities.FindIn(EntityList::kAlterEgos, present->id);
    if (!other && on) {
        const EntityScript* entry = factory->FindAlterEgo(present->id);
        other = entry ? LoadEntity(EntityList::kAlterEgos, *entry, present->id, present->area, kNoModule) : nullptr;
    }
    if (!other) {
        return false;
    }
    if (on != inSecondForm.contains(present->id)) {
        HandOver(*present, *other);
        entities.SwapForms(*present, *other);
        if (inSecondForm.erase(present->id) == 0) {
            inSecondForm.insert(present->id);
        }
    }
    return true;
}

// ---- Removing ----

bool CObjMan::RemoveEntity(EntityList list, int32_t id) {
    const CEntite* entity = entities.FindIn(list, id);
    if (entity) {
        DeleteEntity(list, *entity);
    }
    return entity != nullptr;
}

void CObjMan::DeleteEntity(EntityList list, const CEntite& entity) {
    std::erase_if(programs, [&](const auto& program) { return &program->Entity() == &entity; });
    std::erase_if(doors, [&](const auto& door) { return &door->leaf == &entity; });
    if (list == EntityList::kCharacters) {
        inSecondForm.erase(entity.id);
        RemoveEntity(EntityList::kAlterEgos, entity.id);
    }
    NoteLookChanged(entity);
    entities.Delete(list, entity);
}

void CObjMan::EmptyList(EntityList list) {
    while (!entities[list].empty()) {
        DeleteEntity(list, *entities[list].back());
    }
}

// ---- What the decor script places ----

// `kind` is what the warnings call it. Null after one of them.
CEntite* CObjMan::PlaceRecord(EntityList list, const DecorRecord& record, const char* kind) {
    const CDecorBox* box = decMan.FindPositionBox(record.box, record.module);
    if (!box) {
        RaiseWarning("ObjMan: box #%u (%s #%u)\npas définie dans script décor...", static_cast<unsigned>(record.box),
                     kind, static_cast<unsigned>(record.id));
        return nullptr;
    }
    const EntityScript* entry = factory->FindEntry(record.name);
    if (!entry) {
        RaiseWarning("ObjMan: entité '%s' (%s #%u)\npas définie dans la base...", record.name.c_str(), kind,
                     static_cast<unsigned>(record.id));
        return nullptr;
    }
    CEntite* entity = LoadEntity(list, *entry, DecorEntityId(list, record.id), decMan.CurrentAreaId(), box->module);
    Stand(entity, *box);
    return entity;
}

void CObjMan::PlaceDecorObjects() {
    const auto place = [this](EntityList list, std::span<const DecorObjectRecord> records, const char* kind) {
        EmptyList(list);
        for (const DecorObjectRecord& record : records) {
            if (CEntite* object = PlaceRecord(list, record, kind)) {
                object->SetEnabled(record.enabled);
            }
        }
    };
    place(EntityList::kFixedDecorObjects, decMan.GetAreaFixedDecorObjects(), "objet décor fixe");
    place(EntityList::kDecorObjects, decMan.GetAreaDecorObjects(), "objet décor");
    fixedDecorDirty = true;
}

void CObjMan::PlaceLayerObjects() {
    EmptyList(EntityList::kLayerObjects);
    for (const LayerObjectRecord& record : decMan.GetAreaLayerObjects()) {
        CEntite* object = PlaceRecord(EntityList::kLayerObjects, record, "objet couche active");
        if (!object || record.program.empty()) {
            continue;
        }
        if (auto program =
                ProgAutoScript(factory->Folder(EntityKeyword::kProgram), record.program).Parse(*this, *object)) {
            programs.push_back(std::move(program));
        }
    }
}

void CObjMan::PlaceDoors() {
    EmptyList(EntityList::kDoorLeaves);
    for (const DoorRecord& record : decMan.GetAreaDoors()) {
        if (CEntite* leaf = PlaceRecord(EntityList::kDoorLeaves, record, "porte")) {
            int32_t angle = kDefaultDoorAngle;
            decMan.GetDoorAngle(record.module, angle);
            doors.push_back(std::make_unique<CPorte>(record, *leaf, angle));
        }
    }
}
