// The home screen: choosing a player, the options, a saved game, and what to play.
#pragma once

#include <cstdint>
#include <memory>

#include "base/str.h"
#include "imaging/image.h"
#include "imaging/screen_fader.h"
#include "screens/home/home_options.h"
#include "screens/player.h"
#include "shell/game_task.h"

class CIntOptions;
class CMusicTask;
class CWidgetInterface;

class CAccueil : public CGameTask {
public:
    // What the player wants in the end.
    enum Exit : int32_t { kExitQuit = 1, kExitNewGame, kExitContinue, kExitRestore };

    // The devices of the options are those in use. Once a game has started, the player is known.
    CAccueil(int32_t player, const HomeOptions& options, bool gameStarted);
    ~CAccueil() override;

    // Shows the screens until the player leaves them; returns an Exit.
    int32_t DoModal();

    bool Init() override;
    int32_t Run() override;
    bool Draw() override;

    // Takes over what has been chosen on an options screen that is still open.
    void CollectOptions();

    // The names of the devices chosen; empty for none.
    CStr GetSoundCardName() const;
    CStr GetGraphicsCardName() const;

    int32_t player;           // 1 to 5
    int32_t side = kPaladin;  // of the chosen save
    int32_t saveSlot = -1;    // the chosen save
    HomeOptions options;

private:
    enum Ecran : int32_t { kUp = 0, kLogin, kHome, kOptions, kLoad, kLeave = 6 };

    void SetEcran(int32_t newScreen, int32_t value);
    void RunScreen();
    void RunLogin();
    void RunHome();
    void RunOptions();
    void RunLoad();
    void Leave(CWidgetInterface& last, Exit value);
    void RunLeave();

    int32_t exitValue = 0;
    int32_t screen;
    const int32_t entryPlayer;                   // the login screen highlights this one
    CMusicTask* music = nullptr;                 // the task list owns it
    std::unique_ptr<CIntOptions> optionsScreen;  // while it shows
    CScreenFader fader;
    std::unique_ptr<CImage> lastPicture;  // while it fades
    bool fadeDone = false;
};
