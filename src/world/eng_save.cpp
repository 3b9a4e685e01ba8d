// The section "Eng" of a saved game.
#include "base/save_archive.h"
#include "decor/dec_man.h"
#include "world/eng.h"
#include "world/tracker.h"

bool CEng::Save() {
    return CSaveArchive::WriteSection("Eng") && CSaveArchive::WriteInt("Player", GetPlayerId()) &&
           CSaveArchive::WriteInt("Target", tracker ? tracker->target : kNoTarget) && decMan->Save() &&
           objMan->Save() && (!tracker || tracker->Save()) && timers.Save();
}

bool CEng::Restore() {
    const CScopedPause loading(*objMan);
    int32_t player = 0;
    int32_t target = 0;
    if (!tracker || !CSaveArchive::SeekSection("Eng", false) || !CSaveArchive::ReadInt("Player", player) ||
        !CSaveArchive::ReadInt("Target", target) ||
        !CSaveArchive::ReadBlock("DecMan", [this] { return decMan->Restore(); }) ||
        !CSaveArchive::ReadBlock("ObjMan", [this] { return objMan->Restore(); })) {
        return false;
    }
    RestorePlayer(player);
    // When the saved player is unknown, the first character stands in: of no use unless he is here.
    int32_t area = kNoArea;
    if (GetPlayerId() != player && (!objMan->GetEntityArea(kPlayerEntity, area) || area != decMan->CurrentAreaId())) {
        return false;
    }
    if (!CSaveArchive::ReadBlock("Tracker", [this] { return tracker->Restore(); })) {
        return false;
    }
    if (target == kNoTarget) {
        tracker->target = kNoTarget;
    } else if (!SetTrackerTarget(target)) {
        SetTrackerTarget(kPlayerEntity);
    }
    // Older saves end here.
    return CSaveArchive::ForEachBlock(
        [this](const CStr& className) { return className != "Timers" || timers.Restore(); });
}

// The saved module stays the current one: it need not be the player's, when the cameras followed somebody else.
void CEng::RestorePlayer(int32_t id) {
    int32_t module = kAnyModule;
    decMan->GetZoneEntry(module);
    objMan->SetPlayerEntity(id);
    decMan->SetCurrentModule(module);
    EnterCurrentModule();
}
