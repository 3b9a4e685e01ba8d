#include "adventure/objects/cast.h"

#include <algorithm>
#include <tuple>

#include "adventure/current_area.h"
#include "adventure/fights/fight_zone.h"
#include "adventure/objects/free_effects.h"
#include "adventure/save_records.h"
#include "base/save_archive.h"
#include "entities/entite.h"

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

// The first of those with that id for whom `rank` gives the most. Null when there is none.
template <typename Rank>
CPerso* FindClosest(const CLinkerList<CPerso>& persos, int32_t id, Rank rank) {
    std::vector<CPerso*> named = persos.All();
    std::erase_if(named, [id](const CPerso* perso) { return perso->id != id; });
    const auto closest = std::ranges::max_element(named, {}, [&](const CPerso* perso) { return rank(*perso); });
    return closest == named.end() ? nullptr : *closest;
}

}  // namespace

bool CCast::Load(const PersoDesc& desc) {
    // Asked first: a refused twin would take with it what only he has reserved.
    if (!persos.Accepts(desc.scope, desc.id, desc.area, position)) {
        return false;
    }
    CPerso* perso = persos.Add(std::make_unique<CPerso>(desc, world, reservations), position);
    if (IsCurrentArea(world, desc.area) && perso->Place()) {
        for (const int32_t object : perso->HeldObjects()) {
            TakeFromHolder(object, desc.id);
        }
        perso->Reapply();
    }
    return true;
}

bool CCast::Unload(int32_t id) {
    const CPerso* found = Find(id);
    if (!found) {
        return false;
    }
    const int32_t area = found->area;
    while (const CPerso* perso = persos.FindInArea(id, area)) {
        persos.Delete(*perso);
    }
    return true;
}

CPerso* CCast::Find(int32_t id) const {
    int32_t current = kNone;
    world.DecMan().GetCurrentArea(current);
    if (CPerso* present = persos.FindInArea(id, current)) {
        return present;
    }
    return FindClosest(persos, id, [](const CPerso& perso) { return perso.area != CFightZone::kArea; });
}

std::vector<CPerso*> CCast::FindAll(int32_t id) const {
    std::vector<CPerso*> all;
    if (const CPerso* found = Find(id)) {
        for (CPerso& perso : persos.In(found->area)) {
            if (perso.id == id) {
                all.push_back(&perso);
            }
        }
    }
    return all;
}

// --- Things

bool CCast::PutInHand(int32_t id, int32_t object, bool (CPerso::*put)(int32_t)) {
    const std::vector<CPerso*> takers = FindAll(id);
    if (takers.empty()) {
        return false;
    }
    if (IsCurrentArea(world, takers.front()->area)) {
        TakeFromHolder(object, id);
    }
    return std::ranges::all_of(takers, [=](CPerso* perso) { return (perso->*put)(object); });
}

void CCast::TakeFromHolder(int32_t object, int32_t taker) {
    const CEntite* thing = world.ObjMan().FindEntity(object);
    const CEntite* holder = thing ? thing->cargo.Holder() : nullptr;
    if (holder && holder->id != taker) {
        for (CPerso* loser : FindAll(holder->id)) {
            loser->LoseObject(object);
        }
    }
}

bool CCast::LoadAccessory(Scope scope, int32_t id, bool active) {
    Reservation thing = reservations.LoadThing(id, active);
    if (!thing) {
        return false;
    }
    accessories[scope][id] = std::move(thing);
    return true;
}

void CCast::UnloadAccessory(Scope scope, int32_t id) {
    // After a restore nobody else may have it.
    const Reservation last = reservations.Reserve(EntityList::kObjects, id);
    for (auto level = static_cast<int32_t>(scope); level >= 0; --level) {
        if (accessories[static_cast<Scope>(level)].erase(id) > 0) {
            return;
        }
    }
}

// --- Areas and scopes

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
        for (const int32_t object : perso.HeldObjects()) {
            if (world.ObjMan().IsObjectHeld(object)) {  // a follower has it by now
                perso.LoseObject(object);
            }
        }
    }
    for (CPerso& perso : persos.In(to)) {
        const bool hasCome = std::ranges::find(followers, perso.id, &CPerso::id) != followers.end();
        if (perso.Place() && !hasCome) {
            perso.Reapply();
            perso.effects.Load();
        }
    }
    for (CPerso* perso : followers) {
        if (!MoveToArea(*perso, to)) {
            // The script that has loaded him has him here as well, but he is one person.
            persos.Delete(*persos.FindInArea(perso->scope, perso->id, to));
            MoveToArea(*perso, to);
        }
    }
}

void CCast::Close(Scope scope) {
    int32_t area = kNone;
    world.DecMan().GetCurrentArea(area);
    std::vector<int32_t> leaving;
    for (const CPerso& perso : persos.In(area)) {
        if (perso.scope >= scope) {
            leaving.push_back(perso.id);
        }
    }
    persos.Close(scope, position);
    // Whom a header has loaded into this area too stays, but as that one knows him.
    for (CPerso& perso : persos.In(area)) {
        if (std::ranges::find(leaving, perso.id) != leaving.end()) {
            perso.ShowAgain();
        }
    }
    for (const Scope closed : ScopesWithin(scope)) {
        accessories[closed].clear();
    }
}

void CCast::Save() const {
    WriteRecords("PLinker", persos);
}

bool CCast::Restore() {
    return ReadRecords("PLinker", "Perso", [this](int32_t id) { return RestorePerso(id); });
}

// Several may have that id. When none of them is just as the record says, one has moved since the chapter began. One
// whom another script has loaded elsewhere is somebody else.
CPerso* CCast::FindSaved(int32_t id, int32_t scope, int32_t area) const {
    const auto isOfScope = [scope](const CPerso& perso) { return static_cast<int32_t>(perso.scope) == scope; };
    CPerso* closest = FindClosest(persos, id, [&](const CPerso& perso) {
        return std::tuple(isOfScope(perso), perso.area == area, perso.area != CFightZone::kArea);
    });
    return closest && (isOfScope(*closest) || closest->area == area) ? closest : nullptr;
}

bool CCast::RestorePerso(int32_t id) {
    int32_t area = 0;
    int32_t level = 0;
    if (!CSaveArchive::ReadUInt("Area", area) || !CSaveArchive::ReadUInt("Scope", level)) {
        return false;
    }
    CPerso* perso = FindSaved(id, level, area);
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
        // Several scripts may have loaded him, each in another state. Only the world knows how he was seen.
        if (FindAll(perso.id).size() > 1) {
            perso.LeaveAsRestored();
        }
        if (perso.Reapply()) {
            perso.effects.LoadMissing();
            RelinkAsSaved(perso.effects, freeEffects, world.ObjMan());
        }
    }
}
