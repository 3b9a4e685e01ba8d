// The section "Eng" of a saved game.
#include "base/save_archive.h"
#include "decor/dec_man.h"
#include "world/eng.h"
#include "world/tracker.h"

namespace {

// Has `read` read the next block, which must be of that class, and goes behind it.
template <class Read>
bool ReadBlock(const char* wanted, Read read) {
    CStr className;
    uint32_t noId = 0;
    if (!CSaveArchive::NextBlock(false, className, noId) || className != wanted) {
        return false;
    }
    CSaveArchive::PushPosition();
    const bool wasRead = read();
    CSaveArchive::PopPosition();
    return wasRead && CSaveArchive::SkipBlock();
}

}  // namespace

bool CEng::Save() {
    return CSaveArchive::WriteSection("Eng") && CSaveArchive::WriteInt("Player", GetPlayerId()) &&
           CSaveArchive::WriteInt("Target", tracker ? tracker->target : kNoTarget) && decMan->Save() &&
           objMan->Save() && (!tracker || tracker->Save());
}

bool CEng::Restore() {
    const CScopedPause loading(*objMan);
    int32_t player = 0;
    int32_t target = 0;
    if (!tracker || !CSaveArchive::SeekSection("Eng", false) || !CSaveArchive::ReadInt("Player", player) ||
        !CSaveArchive::ReadInt("Target", target) || !ReadBlock("DecMan", [this] { return decMan->Restore(); }) ||
        !ReadBlock("ObjMan", [this] { return objMan->Restore(); })) {
        return false;
    }
    RestorePlayer(player);
    // When the saved player is unknown, the first character stands in: of no use unless he is here.
    int32_t area = kNoArea;
    if (GetPlayerId() != player && (!objMan->GetEntityArea(kPlayerEntity, area) || area != decMan->CurrentAreaId())) {
        return false;
    }
    if (!ReadBlock("Tracker", [this] { return tracker->Restore(); })) {
        return false;
    }
    if (target == kNoTarget) {
        tracker->target = kNoTarget;
    } else if (!SetTrackerTarget(target)) {
        SetTrackerTarget(kPlayerEntity);
    }
    return true;
}

// The saved module stays the current one: it need not be the player's, when the cameras followed somebody else.
void CEng::RestorePlayer(int32_t id) {
    int32_t module = kAnyModule;
    decMan->GetZoneEntry(module);
    objMan->SetPlayerEntity(id);
    decMan->SetCurrentModule(module);
    EnterCurrentModule();
}
