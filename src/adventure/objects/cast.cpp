#include "adventure/objects/cast.h"

#include <algorithm>

#include "adventure/current_area.h"
#include "adventure/objects/free_effects.h"
#include "adventure/save_records.h"
#include "base/save_archive.h"

namespace {

// The scripts have just linked effects as they did when the chapter began. All come off; those that the save names go
// on again, from wherever they are, and the others float.
void RelinkAsSaved(CPersoEffects& worn, CFreeEffects& freeEffects, const CObjMan& objects) {
    std::vector<FXLink> takenOff = worn.Links();
    for (const FXLink& link : takenOff) {
        worn.DetachFX(link.effect);
    }
    for (const FXLink& saved : worn.TakeSavedLinks()) {
        const auto wasWorn = std::ranges::find(takenOff, saved.effect, &FXLink::effect);
        if (wasWorn != takenOff.end()) {
            takenOff.erase(wasWorn);
        } else if (!freeEffects.TakeFloating(saved.scope, saved.effect)) {
            continue;
        }
        if (worn.RelinkFX(saved.scope, saved.effect, saved.frame) && saved.started) {
            worn.StartFX(saved.effect);
        }
    }
    for (const FXLink& link : takenOff) {
        if (freeEffects.IsFloating(link.scope, link.effect)) {
            continue;
        }
        if (objects.HasFXInstance(link.effect)) {
            freeEffects.AddFloating(link.scope, link.effect);
        } else {
            freeEffects.LoadFloating(link.scope, link.effect);
        }
    }
}

}  // namespace

bool CCast::Load(const PersoDesc& desc) {
    // Asked first: a refused twin would take the entity of the one that is there with it.
    if (!persos.Accepts(desc.scope, desc.id, desc.area, position)) {
        return false;
    }
    CPerso* perso = persos.Add(std::make_unique<CPerso>(desc, world), position);
    if (IsCurrentArea(world, desc.area) && perso->Place()) {
        perso->Reapply();
    }
    return true;
}

bool CCast::Unload(int32_t id) {
    const CPerso* perso = persos.Find(id);
    if (perso) {
        persos.Delete(*perso);
    }
    return perso != nullptr;
}

bool CCast::LoadAccessory(Scope scope, int32_t id, bool active) {
    if (!world.ObjMan().PlaceObject(id, kNoBox)) {
        return false;
    }
    if (!active) {
        world.ObjMan().SetEntityActive(id, false);
    }
    accessories[scope].push_back(id);
    return true;
}

void CCast::UnloadAccessory(Scope scope, int32_t id) {
    std::erase(accessories[scope], id);
    world.ObjMan().RemoveEntity(EntityList::kObjects, id);
}

void CCast::ChangeArea(int32_t from, int32_t to) {
    std::vector<CPerso*> followers;
    for (CPerso& perso : persos.In(from)) {
        if (int32_t area = 0; world.ObjMan().GetEntityArea(perso.id, area) && area == to) {
            followers.push_back(&perso);
        } else {
            perso.Leave();
        }
    }
    for (CPerso& perso : persos.In(to)) {
        if (perso.Place()) {
            perso.Reapply();
            perso.effects.Load();
        }
    }
    for (CPerso* perso : followers) {
        MoveToArea(*perso, to);
    }
}

void CCast::Close(Scope scope) {
    persos.Close(scope, position);
    for (const Scope closed : ScopesWithin(scope)) {
        for (const int32_t id : std::exchange(accessories[closed], {})) {
            world.ObjMan().RemoveEntity(EntityList::kObjects, id);
        }
    }
}

void CCast::Save() const {
    WriteRecords("PLinker", persos);
}

bool CCast::Restore() {
    return ReadRecords("PLinker", "Perso", [this](int32_t id) { return RestorePerso(id); });
}

bool CCast::RestorePerso(int32_t id) {
    int32_t area = 0;
    int32_t level = 0;
    if (!CSaveArchive::ReadUInt("Area", area) || !CSaveArchive::ReadUInt("Scope", level)) {
        return false;
    }
    // One id may stand in several areas: the record is for the one that is in its area, when there is such a one.
    CPerso* perso = persos.FindInArea(id, area);
    if (!perso) {
        perso = persos.Find(id);
    }
    if (!perso) {
        return true;
    }
    if (!perso->Restore()) {
        return false;
    }
    if (perso->area != area && MoveToArea(*perso, area)) {
        perso->Leave();
        if (IsCurrentArea(world, area)) {
            perso->PlaceRestored();
        }
    }
    return true;
}

void CCast::RebuildAfterRestore(int32_t area, CFreeEffects& freeEffects) {
    for (CPerso& perso : persos.In(area)) {
        if (perso.Reapply()) {
            perso.effects.LoadMissing();
            RelinkAsSaved(perso.effects, freeEffects, world.ObjMan());
        }
    }
}
