// The engine's life: quests, chapters, areas and saves.
#include "adventure/aengine.h"

#include "adventure/events/event_server.h"
#include "adventure/save_records.h"
#include "base/catalog.h"
#include "base/errors.h"
#include "base/save_archive.h"
#include "decor/dec_man.h"
#include "world/eng.h"

namespace {

CStr ChapterFileName(StoryPosition position, bool paladin, const char* extension) {
    CStr name;
    name.Format("Q%02uC%02u_%c.%s", static_cast<uint32_t>(position.quest), static_cast<uint32_t>(position.chapter),
                paladin ? 'p' : 'c', extension);
    return name;
}

}  // namespace

CAEngine::CAEngine(CEng& world, const AdventureSetup& setup)
    : world(world),
      setup(setup),
      line(setup.voicesFolder),
      events(std::make_unique<CSrvEvt>(world)),
      reservations(world.ObjMan()),
      cast(world, position, reservations),
      decor(world, position),
      effects(world, position),
      sounds(world, position, setup.soundFolders),
      fights(world, position, setup.soundFolders, reservations, cast, *events),
      fightZone(world, *events) {}

CAEngine::~CAEngine() {
    CloseScope(Scope::kGame);
}

void CAEngine::SetEventContext(const EventContext& inventories) {
    context = inventories;
    events->context = inventories;
}

// --- Quests and chapters

bool CAEngine::OpenQuest(int32_t quest, bool paladinSide, FightZone zone) {
    CloseQuest();
    if (!world.GotoArea(quest, false)) {
        return false;
    }
    position = {.quest = quest};  // what its header records learns the chapter when that opens
    paladin = paladinSide;
    events->position = position;
    return zone == FightZone::kLeaveOut || fightZone.Prepare(cast, paladin);
}

void CAEngine::CloseQuest() {
    fightZone.GiveUp();
    CloseScope(Scope::kQuest);
}

void CAEngine::OpenChapter(int32_t chapter) {
    position.chapter = chapter;
    events->position = position;

    catalog.reset();
    if (setup.loadCatalogs) {
        const CStr name = ChapterFileName(position, paladin, "cat");
        catalog = std::make_unique<CCatalog>();
        if (!catalog->Load((setup.catalogFolder + name).text)) {
            RaiseWarning("CAEngine::OpenChapter() :\nimpossible de charger le catalogue '%s'", name.text);
        }
    }
    const CStr name = ChapterFileName(position, paladin, "din");
    if (!dialInfos.Load((setup.scenarioFolder + name).text)) {
        RaiseWarning("CAEngine::OpenChapter() :\nimpossible de charger le script dialogue '%s'", name.text);
    }
}

void CAEngine::CloseChapter() {
    CloseScope(Scope::kChapter);
    isPlayerDue = true;
}

// Combats and events go before the characters: they give back the player's lock, and his entity may be the next to go.
void CAEngine::CloseScope(Scope scope) {
    line.Stop();
    if (position.chapter != kNone) {
        line.DropAsked();  // the next chapter has other texts
    }
    fights.Close(scope);
    events->Close(scope);
    cast.Close(scope);
    effects.Close(scope);
    decor.Close(scope);
    sounds.Close(scope);
}

// --- Areas

bool CAEngine::GotoArea(int32_t newArea) {
    if (!world.GotoAreaEntry(newArea)) {
        return false;
    }
    ChangeArea();
    return true;
}

int32_t CAEngine::GetCurrentArea() const {
    int32_t current = 0;
    world.DecMan().GetCurrentArea(current);
    return current;
}

void CAEngine::ChangeArea() {
    int32_t entered = 0;
    if (!world.DecMan().GetCurrentArea(entered)) {
        return;
    }
    events->SetArea(entered);
    if (entered != area) {
        line.Stop();
        fights.LeaveArea();
        effects.LeaveArea(area);
        cast.ChangeArea(area, entered);
        effects.EnterArea(entered);
        sounds.ChangeArea(area, entered);
        area = entered;
    }
    // Even when the area is the same, the world may have built its decor anew.
    decor.Reapply(area);
    RefreshDestinations();
    world.captureRequested = true;
    world.DecMan().FireEntryCallbacks();
    fightZone.Arrive(area);
}

// --- Saves

bool CAEngine::Save() const {
    CSaveArchive::WriteSection("Adv");
    CSaveArchive::WriteUInt("Quest", position.quest);
    CSaveArchive::WriteUInt("Chapt", position.chapter);
    CSaveArchive::WriteUInt("Area", area);
    CSaveArchive::WriteBool("Paladin", paladin);
    if (!events->Save()) {
        return false;
    }
    line.Save();
    effects.SaveFloating();
    cast.Save();
    decor.Save();
    effects.SaveOnBoxes();
    fights.Save();
    return true;
}

// The scripts have opened the saved quest and chapter, and entered the saved area.
bool CAEngine::Restore() {
    TakeBackBeginnings();
    int32_t savedArea = kNone;
    int32_t player = -1;
    if (!CSaveArchive::SeekSection("Eng", false) || !CSaveArchive::ReadInt("Player", player) ||
        !CSaveArchive::SeekSection("Adv", false) || !CSaveArchive::ReadUInt("Area", savedArea) || savedArea != area) {
        return false;
    }
    if (!CSaveArchive::ReadBlock("SrvEvt", [this] { return events->Restore(); })) {
        return false;
    }
    CSpokenLine::Restore(events->requests);  // behind an event's words, whose place it has taken
    return effects.RestoreFloating() && cast.Restore(player) && decor.Restore() && effects.RestoreOnBoxes() &&
           fights.Restore();
}

// What the INIT sections have made stays. What they have begun is either over by now, or in the save.
void CAEngine::TakeBackBeginnings() {
    line.DropAsked();
    fights.CallOff();
    sounds.StopPassing();
}

bool CAEngine::RebuildAfterRestore() {
    cast.RebuildAfterRestore();
    if (!cast.IsLastPlayed(GetPlayerId())) {  // in an older save
        cast.NotePlayed(GetPlayerId());
    }
    notifications.newItems.clear();  // what the scripts gave on the way here is no news
    notifications.itemStates.clear();
    RefreshDestinations();
    return true;
}
