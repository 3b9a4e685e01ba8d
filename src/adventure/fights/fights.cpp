#include "adventure/fights/fights.h"

#include <algorithm>
#include <utility>

#include "adventure/events/event_server.h"
#include "adventure/fights/combat.h"
#include "adventure/objects/cast.h"
#include "adventure/save_records.h"
#include "adventure/talk/dial_event.h"
#include "base/save_archive.h"
#include "decor/dec_man.h"
#include "world/eng.h"

namespace {

// Time for the dialogue that was stopped to let go of the fighters.
constexpr int kFramesBeforeCombat = 2;

}  // namespace

CFights::CFights(CEng& world, const StoryPosition& position, const SoundFolders& folders, CReservations& reservations,
                 CCast& cast, CSrvEvt& events)
    : world(world), position(position), folders(folders), reservations(reservations), cast(cast), events(events) {}

CFights::~CFights() = default;

bool CFights::AddList(Scope scope, int32_t id, int32_t area, std::vector<CFightChoice> choices) {
    return lists.Add(std::make_unique<CAdvFightList>(scope, id, area, std::move(choices), reservations), position);
}

bool CFights::AddCombat(CombatDesc desc) {
    return combats.Add(std::make_unique<CCombat>(std::move(desc), world, reservations, folders), position);
}

CCombat* CFights::FindCombat(int32_t id) const {
    return combats.Find(id);
}

const CFightChoice* CFights::FindChoice(int32_t list, int32_t combat) const {
    const CAdvFightList* found = FindList(list);
    return found ? found->FindByCombat(combat) : nullptr;
}

bool CFights::Choose(const CFightChoice& choice) {
    CCombat* combat = FindCombat(choice.combat);
    if (!combat) {
        return false;
    }
    if (current && current->IsRunning()) {
        // The dialogue waits for the new combat.
        const int32_t waiting = std::exchange(dialogue, kNone);
        EndCombat();
        dialogue = waiting;
    }
    if (CEvtDial* talk = events.FindDialogue(dialogue, world.DecMan().CurrentAreaId())) {
        talk->Stop();
    }
    openList = nullptr;
    current = combat;
    weapon = choice.weapon;
    countdown = kFramesBeforeCombat;
    return true;
}

void CFights::Step() {
    if (!current) {
        return;
    }
    if (countdown > 0) {
        if (--countdown == 0) {
            current->Begin(weapon);
        }
    } else if (!current->IsAnyoneFighting()) {
        EndCombat();
    }
}

void CFights::CallOff() {
    if (countdown > 0) {
        current = nullptr;
        countdown = 0;
    }
}

void CFights::LeaveArea() {
    openList = nullptr;
    if (current && current->IsRunning()) {
        EndCombat();
    }
}

void CFights::Close(Scope scope) {
    if (current && current->scope >= scope) {
        EndCombat();
    }
    if (openList && openList->scope >= scope) {
        openList = nullptr;
    }
    lists.Close(scope, position);
    combats.Close(scope, position);
    if (!FindList(offeredList)) {
        offeredList = kNone;
    }
}

void CFights::Save() const {
    WriteBlock("Fights", [this] {
        CSaveArchive::WriteUInt3("Current", current ? current->id : kNone, weapon, dialogue);
        for (const CCombat* combat : combats.All()) {
            combat->Save();
        }
    });
}

bool CFights::Restore() {
    return CSaveArchive::ForEachBlock(
        [this](const CStr& className) { return className != "Fights" || RestoreBlock(); });
}

bool CFights::RestoreBlock() {
    const std::optional<CValues> underWay = CSaveArchive::ReadKey("Current", "uuu");
    if (CCombat* combat = underWay ? FindCombat(underWay->Int(0)) : nullptr) {
        current = combat;
        weapon = underWay->Int(1);
        dialogue = underWay->Int(2);
        countdown = kFramesBeforeCombat;
    }
    return ForEachRecord("Combat", [this](int32_t id) {
        int32_t area = kNone;
        CCombat* combat = CSaveArchive::ReadUInt("Area", area) ? combats.FindInArea(id, area) : FindCombat(id);
        return !combat || combat->Restore();
    });
}

void CFights::EndCombat() {
    CCombat& combat = *std::exchange(current, nullptr);
    countdown = 0;
    combat.End();
    const std::vector<int32_t> dead = combat.DeadFighters();
    for (const int32_t id : dead) {
        std::ranges::for_each(cast.FindAll(id), &CPerso::Kill);
    }
    cast.ShowHands();  // its weapons may have been taken from anybody who is here
    CEvtDial* talk = events.FindNearestDialogue(std::exchange(dialogue, kNone));
    if (talk && std::ranges::find(dead, talk->Partner()) == dead.end()) {
        talk->SetActive(true);
    }
}
