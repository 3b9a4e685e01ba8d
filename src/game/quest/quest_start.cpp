// The quest task's life: how a game begins, from nothing or from a save, and what is left of it at its end.
#include <stdexcept>
#include <utility>

#include "base/errors.h"
#include "base/win_file.h"
#include "decor/dec_man.h"
#include "game/quest/databases.h"
#include "game/quest/disc_check.h"
#include "game/quest/hud.h"
#include "game/quest/quest.h"
#include "game/quest/scenes/ending.h"
#include "game/quest/scenes/finale_flash.h"
#include "game/quest/scenes/opening.h"
#include "game/quest/scenes/replay.h"
#include "shell/settings.h"
#include "shell/task_list.h"
#include "sound/snd_stream.h"

namespace {

constexpr int32_t kTaskId = 1;
constexpr int32_t kPriority = 100;
constexpr int32_t kLayer = 100;
constexpr int32_t kFirstDisc = 1;  // with the opening and both sides' first quest

}  // namespace

IQuest::IQuest(const NewGame& game, const WorldOptions& options)
    : CGameTask(kQuestTaskName, kTaskId, kPriority, kLayer),
      start(game.position),
      phase(game.withOpening ? QuestPhase::kOpening : QuestPhase::kPlaying),
      stage(options) {}

IQuest::IQuest(const SaveSlot& slot, const WorldOptions& options)
    : CGameTask(kQuestTaskName, kTaskId, kPriority, kLayer), restored(slot), stage(options) {}

// What still speaks or plays would go on over the home screen.
IQuest::~IQuest() {
    replay.reset();
    databases.reset();
    for (std::unique_ptr<CSndStream>& stream : g_SndStreams) {
        stream.reset();
    }
}

IQuest* IQuest::Find() {
    return dynamic_cast<IQuest*>(FindGameTask(kQuestTaskName));
}

bool IQuest::Init() {
    if (!stage.Init()) {
        const CStr database = MakeDataPath(kFolderObjects, true) + "Entite.cfg";
        RaiseWarning("%s", FileExists(database.text)
                               ? UnknownFormMessage(database.text).c_str()
                               : FormatText("%s,\n\nfichier introuvable.", database.text).c_str());
        return false;
    }
    const bool begun = restored ? Restore() : phase == QuestPhase::kOpening ? BeginOpening() : BeginScripts();
    if (!begun) {
        return false;
    }
    sounds.Load();
    CEng& world = stage.world;
    world.CreateCapture1();
    world.CreateCapture2();
    world.CreateCapture3();
    world.captureRequested = true;
    ListenToWorld();
    world.DecMan().FireEntryCallbacks();
    initialised = true;
    return true;
}

bool IQuest::BeginOpening() {
    if (!RequireDisc(kFirstDisc, DiscBackdrop::kCover)) {
        return false;
    }
    opening = std::make_unique<COpening>(stage.engine);
    if (!opening->SetUpOpeningScene() || !CreateHud()) {
        return false;
    }
    hud->EnableButtons(false);
    return true;
}

bool IQuest::BeginScripts() {
    phase = QuestPhase::kPlaying;
    stage.CreateInterp(start);
    ListenToScripts();
    if (!stage.interp->LoadScripts()) {
        return false;
    }
    databases = std::make_unique<CDatabases>(start.paladin, start.quest);
    return CreateHud();
}

// A damaged save is no reason to end the program: the player may have a better one.
bool IQuest::Restore() {
    try {
        return RestoreFrom(*restored);
    } catch (const CDamagedSave& damage) {
        Report(damage);
    } catch (const std::domain_error& error) {
        RaiseWarning("%s", error.what());  // of a script or another file that the save needs
    }
    return false;
}

void IQuest::Report(const CDamagedSave& damage) const {
    RaiseWarning("%s,\n\n%s", restored ? restored->Path().text : "", damage.what());
}

bool IQuest::RestoreFrom(const SaveSlot& slot) {
    const CSaveReader reader(slot);
    stage.CreateInterpFromSave();
    int32_t area = 0;
    stage.interp->GetRestoredPosition(start, area);
    ListenToScripts();
    if (!reader.RestoreEngines(stage)) {
        return false;
    }
    databases = std::make_unique<CDatabases>(start.paladin, start.quest);
    databases->Restore();
    if (!CreateHud()) {
        return false;
    }
    // The INIT sections have run once more, and what they unlock is no news to the player.
    databases->UpdateDocDatabase(stage.engine);
    databases->UpdateGameDatabase(stage.engine);
    return true;
}

bool IQuest::CreateHud() {
    hud.reset();
    hud = std::make_unique<CHud>(stage.engine, sounds, start.paladin);
    return hud->Init();
}

void IQuest::ListenToScripts() {
    stage.interp->AddQuestCallback({.call = [this](const QuestInfo& quest) { return OnQuestHeader(quest); }});
}

void IQuest::ListenToWorld() {
    CDecMan& decor = stage.world.DecMan();
    decor.AddZoneExitCallback({.call = [this](int32_t destination, bool) {
        hud->Withdraw(BarMode::kExploration);
        travel.OnAreaLeft(destination);
    }});
    decor.AddEntryCallback({.call = [this](int32_t area, int32_t) {
        hud->ShowPlace(area);
        travel.OnAreaEntered(area, !initialised);  // whoever starts the game fades the screen out
    }});
    decor.AddAreaEntryCallback({.call = [this](int32_t entryBox) { travel.OnMountPoint(entryBox); }});
}

bool IQuest::OnQuestHeader(const QuestInfo& quest) {
    const bool isFirst = std::exchange(firstQuest, false);
    if (!RequireDisc(quest.volume, isFirst ? DiscBackdrop::kCover : DiscBackdrop::kGame)) {
        discRefused = true;
        return false;
    }
    if (databases) {
        databases->diary.SelectPlayerFiche(quest.quest);
    }
    if (isFirst && !restored) {
        travel.RequestIris();
    }
    return true;
}
