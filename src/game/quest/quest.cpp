// One frame of the quest task.
#include "game/quest/quest.h"

#include <utility>

#include "adventure/player_lock.h"
#include "base/errors.h"
#include "framework/display.h"
#include "framework/keys.h"
#include "game/quest/databases.h"
#include "game/quest/hud.h"
#include "game/quest/scenes/ending.h"
#include "game/quest/scenes/finale_flash.h"
#include "game/quest/scenes/opening.h"
#include "game/quest/scenes/replay.h"
#include "imaging/image_ops.h"
#include "screens/play/menu_jeu.h"
#include "shell/input_router.h"
#include "shell/mouse_task.h"
#include "shell/play_movie.h"
#include "shell/settings.h"

namespace {

constexpr int32_t kFilmVolume = 100;
constexpr float kWorldValueStep = 0.01f;

// Asked of the keyboard: the news of a release is lost during a fade, a film or a menu.
bool IsShiftHeld() {
    return (GetModifiers() & (kLeftShift | kRightShift)) != 0;
}

}  // namespace

// ---- Running ----

int32_t IQuest::Run() {
    if (!initialised) {
        return kTaskQuit;
    }
    if (phase == QuestPhase::kLeaving) {
        return transitions.IsFadingToColor() ? kTaskContinue : kTaskFinished;
    }
    const bool inDatabase = phase == QuestPhase::kDiary || phase == QuestPhase::kReplay;
    const bool stepped = inDatabase ? StepDatabase() : StepPlay();
    if (discRefused) {
        return kTaskFinished;
    }
    if (!stepped) {
        return kTaskQuit;
    }
    ServeSaves();
    return kTaskContinue;
}

bool IQuest::IsInTransition() const {
    return transitions.IsCrossFading() || transitions.IsIrisOpening() || transitions.IsFadingToColor();
}

bool IQuest::StepPlay() {
    if (stage.IsPausedBy(PauseCause::kKey) || transitions.IsCrossFading()) {
        return true;
    }
    if (transitions.IsIrisOpening()) {
        // The engine is not there to follow the player, should he walk out of the area unseen.
        CPlayerLock lock;
        lock.Take(stage.world.ObjMan());
        stage.world.Step();
        return true;
    }
    if (phase == QuestPhase::kPlaying && hud->bars.TakeBaseRequest()) {
        OpenGameDatabase();
        return true;
    }
    if (phase == QuestPhase::kPlaying && hud->bars.TakeMenuRequest()) {
        RunGameMenu();
        return true;
    }
    hud->PassClicks();
    if (stage.interp && stage.interp->IsWaiting()) {
        stage.engine.input.selection = kNoSelection;  // from the bar that is still sliding out
    }
    stage.world.run = IsShiftHeld();
    stage.engine.Update();
    hud->ApplyInterfaceRequests();
    UpdateDatabases();
    return transitions.IsIrisOpening() || StepGame();
}

void IQuest::UpdateDatabases() {
    if (databases && databases->UpdateDocDatabase(stage.engine)) {
        sounds.Play(CQuestSounds::kNewDocument);
    }
    if (databases && databases->UpdateGameDatabase(stage.engine)) {
        hud->bars.MarkBaseButton();
        sounds.Play(CQuestSounds::kNewDiaryEntry);
    }
}

bool IQuest::StepGame() {
    if (opening) {
        return StepOpening();
    }
    if (flash) {
        StepFlash();
    } else if (ending) {
        StepEnding();
    } else {
        return StepScripts();
    }
    return true;
}

bool IQuest::StepOpening() {
    opening->StepOpeningScene(clicked);
    if (opening->CurrentPart() == COpening::Part::kFarewell) {
        hud->Withdraw();
    }
    if (opening->CurrentPart() != COpening::Part::kOver) {
        return true;
    }
    start.paladin = opening->IsPaladinChosen();
    opening.reset();
    PlayFilm({WithSeparator(GetLocalePath() + g_Settings.folders[kFolderMovies])}, "intro");
    return BeginScripts();
}

bool IQuest::StepScripts() {
    const RunResult result = stage.interp->Run();
    hud->EnableButtons(!hud->IsBusy() && stage.interp->CanBeSaved());
    if (stage.interp->IsWaiting()) {
        hud->Withdraw();
    }
    if (result == RunResult::kStopped) {
        phase = QuestPhase::kFlash;
        travel.End();
        flash = std::make_unique<CFinaleFlash>(stage.world, transitions);
    } else if (result == RunResult::kGameEnded) {
        travel.End();
        PlayFilm({MakeDataPath(kFolderMovies, true), MakeDataPath(kFolderMovies, false)},
                 start.paladin ? "Duel_P" : "Duel_C");
        BeginEnding(QuestPhase::kDuel, DuelScript(start.paladin));
    }
    return result != RunResult::kFailed;
}

// From the first of the folders that has it.
void IQuest::PlayFilm(std::initializer_list<CStr> folders, const char* name) {
    const CStagePause pause(stage, PauseCause::kInterlude);
    for (const CStr& folder : folders) {
        if (PlayMovie(folder.text, name, kFilmVolume)) {
            ClearImage(g_BackBuffer, CTransitions::kBlack);  // or the next fade would bring back the view before it
            return;
        }
    }
}

// ---- The endings ----

void IQuest::StepFlash() {
    if (!flash->Step()) {
        return;
    }
    flash.reset();
    hud->bars.Pause();
    transitions.ShowViewAgain();
    BeginEnding(QuestPhase::kFinale, FinaleScript(stage.interp->StopValue()));
}

void IQuest::BeginEnding(QuestPhase which, EndingScript script) {
    phase = which;
    clicked = false;
    stage.interp.reset();
    hud->Withdraw();
    ending = std::make_unique<CEnding>(stage.engine, std::move(script));
    if (!ending->SetUp()) {
        ending.reset();
        Leave();
    }
}

void IQuest::StepEnding() {
    if (clicked || ending->Step()) {
        ending.reset();
        stage.engine.StopLine();  // the two stay for the fade: their chapter ends with the task
        Leave();
    }
}

void IQuest::Leave() {
    phase = QuestPhase::kLeaving;
    transitions.FadeToColor(CTransitions::kBlack);
}

// ---- The menu and the saves ----

void IQuest::RunGameMenu() {
    const CStagePause pause(stage, PauseCause::kMenu);
    hud->bars.Pause();
    hidden = true;
    CMenuJeu menu(g_User, start.paladin);
    const CMenuJeu::Exit exit = menu.Run();
    if (exit == CMenuJeu::Exit::kDocuments) {
        databases->documents.DoModal();
    }
    hidden = false;
    if (exit == CMenuJeu::Exit::kLeave) {
        SaveGame(SaveSlot::kAutomatic);
        Leave();
        return;
    }
    if (exit == CMenuJeu::Exit::kSave) {
        SaveGame(menu.GetSaveSlot());
    }
    hud->bars.Resume();
}

void IQuest::ServeSaves() {
    autoSaveDue = std::exchange(stage.engine.notifications.frame.saveRequested, false) || autoSaveDue;
    // A script may just have entered an area, of which there is no picture before the next step.
    const bool isGoodMoment = stage.interp && stage.interp->CanBeSaved() && stage.world.HasView();
    if (isGoodMoment && std::exchange(autoSaveDue, false)) {
        SaveGame(SaveSlot::kAutomatic);
    }
}

void IQuest::SaveGame(int32_t slot) {
    if (phase != QuestPhase::kPlaying || g_InstallType == kInstallVolatile) {
        return;
    }
    travel.PrepareSave();
    UpdateDatabases();  // with what the scripts have unlocked since the engine's update
    WriteSavedGame({slot, start.paladin}, stage, *databases);
}

// ---- The game database ----

void IQuest::OpenGameDatabase() {
    stage.SetPaused(PauseCause::kDatabase, true);
    hud->bars.Pause();
    hidden = true;
    databases->diary.Open();
    phase = QuestPhase::kDiary;
}

void IQuest::CloseGameDatabase() {
    databases->diary.Suspend();
    hud->bars.Resume();
    hidden = false;
    stage.SetPaused(PauseCause::kDatabase, false);
    phase = QuestPhase::kPlaying;
}

bool IQuest::StepDatabase() {
    if (replay) {
        if (!clicked && !replay->Step()) {
            return true;
        }
        EndReplay();
    }
    if (databases->diary.TakeClosed()) {
        CloseGameDatabase();
    } else if (const CBJInfo* entry = databases->diary.GetReplayRequest()) {
        return StartReplay(*entry);
    }
    return true;
}

bool IQuest::StartReplay(const CBJInfo& entry) {
    auto next = std::make_unique<CReplay>(entry);
    try {
        if (!next->Start(databases->diary.GetReplayRect())) {
            return false;
        }
    } catch (const CDamagedSave& damage) {
        Report(damage);
        EndReplay();
        return true;
    }
    replay = std::move(next);
    replay->Step();  // which finds its camera
    phase = QuestPhase::kReplay;
    hidden = false;
    clicked = false;
    return true;
}

void IQuest::EndReplay() {
    replay.reset();
    databases->diary.ClearReplayRequest();
    hidden = true;
    phase = QuestPhase::kDiary;
}

// ---- Drawing ----

bool IQuest::Draw() {
    // Where a script has put the player, the world's next step finds a camera. Until then the old picture stays.
    const bool hadView = std::exchange(hasView, stage.world.HasView());
    if (replay) {
        replay->stage.DrawView();
    } else if (transitions.PlainColor() || (!hasView && !hadView)) {
        ClearImage(g_BackBuffer, transitions.PlainColor().value_or(CTransitions::kBlack));
    } else if (hasView) {
        subtitles.Update(stage.engine, hud->bars.IsBarAtRest() || hud->bars.IsBarSliding());
        transitions.BeforeView();
        stage.DrawView();
        transitions.DrawOverView();
        subtitles.Draw(stage.world);
        if (stage.IsPausedBy(PauseCause::kKey)) {
            DrawPauseText();
        }
    }
    transitions.DrawOverAll();
    return true;
}

// ---- Input. None of it is kept from the other tasks. ----

bool IQuest::KeyUp(uint32_t key, char character, uint32_t) {
    CEng& world = stage.world;
    if (character == ')' || character == '=') {
        world.SetWorldValue(world.GetWorldValue() + (character == '=' ? kWorldValueStep : -kWorldValueStep));
    }
    if (key == Key::erase) {
        stage.SetPaused(PauseCause::kKey, !stage.IsPausedBy(PauseCause::kKey));
    } else if (key == Key::enter && !world.IsPaused()) {
        stage.engine.input.returnKey = true;
    } else if (key == Key::space && !world.IsPaused()) {
        stage.engine.input.actionKey = true;
    }
    return false;
}

bool IQuest::LButtonUp(int32_t, int32_t, uint32_t) {
    clicked = true;
    return false;
}

bool IQuest::RButtonUp(int32_t, int32_t, uint32_t) {
    clicked = true;
    const bool isFree = opening ? !opening->IsBusy() : phase == QuestPhase::kPlaying && !stage.interp->IsWaiting();
    if (isFree && !hud->IsBusy()) {
        hud->Toggle();
    }
    return false;
}

bool IQuest::Activate(bool active) {
    stage.SetPaused(PauseCause::kWindow, !active);
    if (replay) {
        replay->stage.SetPaused(PauseCause::kWindow, !active);
        replay->stage.engine.HoldVoice(!active);
    }
    stage.engine.HoldVoice(!active);
    return false;
}
