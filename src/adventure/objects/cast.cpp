#include "adventure/objects/cast.h"

#include <algorithm>
#include <tuple>
#include <utility>

#include "adventure/current_area.h"
#include "adventure/fights/fight_zone.h"
#include "adventure/save_records.h"
#include "base/save_archive.h"
#include "entities/entite.h"

// --- Finding

std::vector<CPerso*> CCast::FindAll(int32_t id) const {
    std::vector<CPerso*> all = persos.All();
    std::erase_if(all, [id](const CPerso* perso) { return perso->id != id; });
    const auto closeness = [this](const CPerso* perso) {
        return IsCurrentArea(world, perso->area) ? 2 : perso->area != CFightZone::kArea ? 1 : 0;
    };
    if (const auto closest = std::ranges::max_element(all, {}, closeness); closest != all.end()) {
        std::erase_if(all, [area = (*closest)->area](const CPerso* perso) { return perso->area != area; });
    }
    return all;
}

CPerso* CCast::Find(int32_t id) const {
    const std::vector<CPerso*> all = FindAll(id);
    return all.empty() ? nullptr : all.front();
}

// The record that says how he looks in that area. Null when he is not there.
CPerso* CCast::FindSeen(int32_t id, int32_t area) const {
    CPerso* seen = nullptr;
    for (CPerso& perso : persos.In(area)) {
        if (perso.id == id) {
            seen = &perso;
        }
    }
    return seen;
}

// --- Coming and going

CPerso& CCast::Add(const PersoDesc& desc) {
    CPersona& persona = people.try_emplace(desc.id, world.ObjMan(), desc.id).first->second;
    CPerso& added = *persos.Add(std::make_unique<CPerso>(desc, persona, world, reservations), position);
    added.arrival = ++arrivals;
    return added;
}

bool CCast::Load(const PersoDesc& desc) {
    if (!persos.Accepts(desc.scope, desc.id, desc.area, position)) {
        return false;
    }
    const CPerso* known = FindSeen(desc.id, desc.area);
    CPerso& perso = Add(desc);
    if (known) {
        perso.StayAs(*known);
    }
    if (IsCurrentArea(world, desc.area)) {
        Show(perso);
    }
    return true;
}

void CCast::Show(CPerso& perso) {
    const bool comes = !perso.persona.IsHere();
    if (comes && !perso.Enter()) {
        return;
    }
    for (const PersoLook::HeldObject& hand : perso.Look().hands) {
        if (hand.IsHeld()) {
            TakeFromHolder(hand.object, perso.id);
        }
    }
    perso.Reapply();
    if (comes) {
        perso.persona.effects.Load();
    }
    perso.FaceTarget();
}

bool CCast::Unload(int32_t id) {
    const std::vector<CPerso*> all = FindAll(id);
    std::ranges::for_each(all, [this](const CPerso* perso) { persos.Unload(*perso); });
    Settle(id);
    return !all.empty();
}

// Some of his records may have gone. He looks as the others say, and keeps what their scripts have given him.
void CCast::Settle(int32_t id) {
    const auto person = people.find(id);
    if (person == people.end()) {
        return;
    }
    for (const Scope giver : kScopes) {
        if (!persos.Find(giver, id)) {
            person->second.TakeBack(giver);
        }
    }
    if (CPerso* seen = FindSeen(id, world.DecMan().CurrentAreaId())) {
        seen->Reapply();
    } else if (persos.Find(id)) {
        person->second.Leave();
    } else {
        people.erase(person);
    }
}

void CCast::ChangeArea(int32_t from, int32_t to) {
    std::vector<CPerso*> followers;
    std::vector<CPerso*> others;
    for (CPerso& perso : persos.In(from)) {
        int32_t area = 0;
        (world.ObjMan().GetEntityArea(perso.id, area) && area == to ? followers : others).push_back(&perso);
    }
    std::ranges::for_each(others, &CPerso::StayBehind);
    std::ranges::for_each(others, [](const CPerso* perso) { perso->persona.Leave(); });
    // Another quest has other places: whoever has stayed in one that it lacks is back at home.
    if (std::exchange(quest, position.quest) != position.quest) {
        for (CPerso* perso : persos.All()) {
            perso->ForgetPlace();
            if (world.DecMan().LacksArea(perso->area)) {
                MoveToArea(*perso, perso->home);
            }
        }
    }
    // A follower is one person with whom a script has put there, and looks as he comes. What an inner script says of
    // him ends with it: an outer one's record only learns that he is on.
    for (CPerso& there : persos.In(to)) {
        const CPerso* same = nullptr;
        for (const CPerso* perso : followers) {
            if (perso->id == there.id && (!same || perso->scope < there.scope)) {
                same = perso;
            }
        }
        if (same && same->scope > there.scope) {
            there.SetActive(same->IsActive());
        } else if (same) {
            there.TakeLook(*same);
        }
    }
    for (CPerso* perso : followers) {
        if (!MoveToArea(*perso, to)) {
            persos.Delete(*persos.FindInArea(perso->scope, perso->id, to));
            MoveToArea(*perso, to);
        }
    }
    for (CPerso& perso : persos.In(to)) {
        for (const PersoLook::HeldObject& hand : perso.Look().hands) {
            if (!perso.persona.IsHere() && world.ObjMan().IsObjectHeld(hand.object)) {  // a follower has it by now
                perso.LoseObject(hand.object);
            }
        }
    }
    for (const CPerso& perso : persos.In(to)) {
        if (perso.persona.IsHere()) {
            perso.persona.effects.Regain();
        } else {
            Show(*FindSeen(perso.id, to));
        }
    }
}

void CCast::Close(Scope scope) {
    std::set<int32_t> changing;
    for (const CPerso* perso : persos.All()) {
        if (perso->scope >= scope) {
            changing.insert(perso->id);
        }
    }
    persos.Close(scope, position);
    std::ranges::for_each(changing, [this](int32_t id) { Settle(id); });
    for (const Scope closed : ScopesWithin(scope)) {
        accessories[closed].clear();
    }
}

// --- Things

bool CCast::PutInHand(int32_t id, int32_t hand, int32_t object) {
    const std::vector<CPerso*> takers = FindAll(id);
    if (takers.empty()) {
        return false;
    }
    if (IsCurrentArea(world, takers.front()->area)) {
        TakeFromHolder(object, id);
    }
    return std::ranges::all_of(takers, [=](CPerso* perso) { return perso->PutInHand(hand, object); });
}

void CCast::ShowHands() const {
    for (const auto& [id, persona] : people) {
        if (persona.IsHere()) {
            FindAll(id).back()->ShowHands();  // he may just be leaving his area
        }
    }
}

void CCast::TakeFromHolder(int32_t object, int32_t taker) {
    const CEntite* thing = world.ObjMan().FindEntity(object);
    const CEntite* holder = thing ? thing->cargo.Holder() : nullptr;
    if (holder && holder->id != taker) {
        std::ranges::for_each(FindAll(holder->id), [object](CPerso* loser) { loser->LoseObject(object); });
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
    const Reservation last = reservations.Reserve(id);
    for (auto level = static_cast<int32_t>(scope); level >= 0; --level) {
        if (accessories[static_cast<Scope>(level)].erase(id) > 0) {
            return;
        }
    }
}

// --- The player

void CCast::NotePlayed(int32_t id) {
    if (const auto named = people.find(id); named != people.end()) {
        named->second.lastPlayed = ++timesPlayed;
    }
}

bool CCast::IsLastPlayed(int32_t id) const {
    const auto person = people.find(id);
    return person != people.end() && person->second.lastPlayed == timesPlayed &&
           (timesPlayed > 0 || world.ObjMan().IsCharacter(id));
}

CPerso* CCast::FindPlayed() const {
    const auto rank = [](const CPerso* perso) {
        const CPersona& persona = perso->persona;
        return std::tuple(perso->area != CFightZone::kArea, persona.lastPlayed > 0, persona.IsHere(),
                          persona.lastPlayed, -perso->arrival);
    };
    std::vector<CPerso*> all = persos.All();
    std::erase_if(all, [this](const CPerso* perso) { return !world.ObjMan().IsCharacter(perso->id); });
    const auto best = std::ranges::max_element(all, {}, rank);
    return best == all.end() ? nullptr : Find((*best)->id);
}

// --- Saves

void CCast::Save() const {
    WriteBlock("PLinker", [this] {
        WriteAreas(persos);
        for (const CPerso* perso : persos.All()) {
            perso->Save(perso == Find(perso->id));
        }
        WriteUnloaded(persos);
    });
}

// The scripts have begun the chapter once more. First comes everybody whom the save names, then the others go: what
// they share is not loaded anew.
bool CCast::Restore(int32_t player) {
    SavedPeople saved;
    const bool isRead = ReadRecords(
        "PLinker", "Perso", [&](int32_t id) { return RestorePerso(id, player, saved); }, &persos, &saved.ids);
    for (const CPerso* perso : persos.All()) {
        if (saved.ids.contains(perso->id) && !saved.records.contains(perso)) {
            persos.Unload(*perso);
        }
    }
    std::erase_if(people, [this](const auto& person) { return !persos.Find(person.first); });
    for (auto& [id, persona] : people) {
        CPerso* seen = FindSeen(id, world.DecMan().CurrentAreaId());
        if (!seen) {
            persona.Leave();
        } else if (persona.IsHere() || seen->Enter()) {  // the world will give him his look, and fill his hands
            persona.effects.Load();
        }
        timesPlayed = std::max(timesPlayed, persona.lastPlayed);
    }
    return isRead;
}

bool CCast::RestorePerso(int32_t id, int32_t player, SavedPeople& saved) {
    int32_t area = 0;
    int32_t level = 0;
    if (!CSaveArchive::ReadUInt("Area", area) || !CSaveArchive::ReadUInt("Scope", level)) {
        return false;
    }
    int32_t box = kNoBox;
    const CPerso* known = Find(id);
    const bool canMake = CSaveArchive::ReadUInt("Box", box) || known || id == player;
    if (!IsScope(level) || !canMake || !world.ObjMan().IsInDatabase(id)) {
        return true;
    }
    const Scope scope = static_cast<Scope>(level);
    CPerso* perso = persos.FindInArea(scope, id, area);
    if (!perso) {
        perso = &Add({.scope = scope,
                      .id = id,
                      .area = area,
                      .box = known ? known->Look().box : box,
                      .home = known ? known->home : area});
    }
    if (saved.ids.insert(id).second) {
        std::ranges::for_each(kScopes, [perso](Scope giver) { perso->persona.TakeBack(giver); });
    }
    saved.records.insert(perso);
    return perso->Restore();
}

void CCast::RebuildAfterRestore() {
    // The player first, who has come to the others: of an effect that both have, the last keeps it.
    for (const bool isPlayer : {true, false}) {
        for (auto& [id, persona] : people) {
            if (!persona.IsHere() || (id == world.GetPlayerId()) != isPlayer) {
                continue;
            }
            persona.effects.Load();
            // A gesture that was under way is over, and what it needs is in nobody's hand.
            if (world.ObjMan().HasInHand(id, kRightHand)) {
                FindAll(id).back()->ShowHand(kRightHand);
            }
        }
    }
}
