// The task that plays one game, from the home screen's choice until the player is back there.
//
//     opening -> playing -> duel, or flash -> finale -> leaving
//                  ^  |
//                  |  +-> diary <-> replay
//                  +--------+
//
// A frame: the bars' clicks go to the engine, the engine steps events and world, the bars and databases show what it
// has to tell, then the scripts or the fixed scene take their step, and last the game is saved if anybody asked.
#pragma once

#include <cstdint>
#include <memory>
#include <optional>

#include "game/quest/quest_sounds.h"
#include "game/quest/saved_game.h"
#include "game/quest/stage.h"
#include "game/quest/subtitles.h"
#include "game/quest/transitions.h"
#include "game/quest/travel.h"
#include "shell/game_task.h"

class CDatabases;
class CEnding;
class CFinaleFlash;
class CHud;
class COpening;
class CReplay;
struct CDamagedSave;
struct EndingScript;

enum class QuestPhase {
    kOpening,
    kPlaying,
    kDiary,  // the game database is open
    kReplay,
    kDuel,
    kFlash,  // before the finale
    kFinale,
    kLeaving,  // the screen fades to black, then the task ends
};

struct NewGame {
    ScriptPosition position;
    bool withOpening = true;  // which chooses the side anew
};

class IQuest : public CGameTask {
public:
    IQuest(const NewGame& game, const WorldOptions& options);
    IQuest(const SaveSlot& slot, const WorldOptions& options);
    ~IQuest() override;

    // The game that is being played, or null.
    static IQuest* Find();

    // When it fails the player has been told why, or has refused a disc himself.
    bool Init() override;
    int32_t Run() override;
    bool Draw() override;
    bool KeyUp(uint32_t key, char character, uint32_t modifiers) override;
    bool LButtonUp(int32_t x, int32_t y, uint32_t modifiers) override;
    bool RButtonUp(int32_t x, int32_t y, uint32_t modifiers) override;
    bool Activate(bool active) override;

    // Does nothing unless the scripts are being played, or on a volatile installation.
    void SaveGame(int32_t slot);
    // While playing; and from the open database, false when the entry's chapter does not load. An entry that
    // a damaged save has brought is refused with a warning, and the game goes on.
    void OpenGameDatabase();
    bool StartReplay(const CBJInfo& entry);

    // --- For whoever watches the game

    QuestPhase Phase() const { return phase; }
    CEng& World() { return stage.world; }
    CAEngine& Engine() { return stage.engine; }
    CInterp* Interp() const { return stage.interp.get(); }     // null in the opening and the endings
    CHud& Hud() const { return *hud; }                         // another one after the opening
    CDatabases* Databases() const { return databases.get(); }  // null in the opening
    const COpening* Opening() const { return opening.get(); }
    // A fade or the iris is under way, and the story waits for it.
    bool IsInTransition() const;

private:
    // quest_start.cpp
    bool BeginOpening();
    bool BeginScripts();
    bool Restore();
    bool RestoreFrom(const SaveSlot& slot);
    void Report(const CDamagedSave& damage) const;
    bool CreateHud();
    void ListenToScripts();
    void ListenToWorld();
    bool OnQuestHeader(const QuestInfo& quest);

    // quest.cpp. A step that answers false ends the program.
    bool StepDatabase();
    bool StepPlay();
    bool StepGame();
    bool StepOpening();
    bool StepScripts();
    void StepFlash();
    void StepEnding();
    void BeginEnding(QuestPhase which, EndingScript script);
    void UpdateDatabases();
    void RunGameMenu();
    void CloseGameDatabase();
    void EndReplay();
    void ServeSaves();
    void Leave();
    void PlayFilm(std::initializer_list<CStr> folders, const char* name);

    ScriptPosition start;                    // the side holds for the whole game
    const std::optional<SaveSlot> restored;  // the save that the game began from
    QuestPhase phase = QuestPhase::kPlaying;
    bool initialised = false;
    bool firstQuest = true;  // no header has been loaded yet
    bool discRefused = false;
    bool clicked = false;  // since the scene or replay began that a click skips
    bool autoSaveDue = false;
    bool hasView = false;  // in the last picture

    // Each of these points into those before it, and so has to go first.
    CStage stage;
    CQuestSounds sounds;
    CSubtitles subtitles;
    CTransitions transitions{stage};
    CTravel travel{stage, transitions};
    std::unique_ptr<CHud> hud;
    std::unique_ptr<CDatabases> databases;

    // Each in its own phase only.
    std::unique_ptr<COpening> opening;
    std::unique_ptr<CFinaleFlash> flash;
    std::unique_ptr<CEnding> ending;
    std::unique_ptr<CReplay> replay;
};
