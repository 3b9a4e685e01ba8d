#include "screens/home/accueil.h"

#include <utility>

#include "base/errors.h"
#include "framework/display.h"
#include "screens/home/int_accueil.h"
#include "screens/home/int_cartes.h"
#include "screens/home/int_load.h"
#include "screens/home/int_login.h"
#include "screens/home/int_options.h"
#include "shell/mouse_task.h"
#include "shell/music_task.h"
#include "shell/screen_picture.h"
#include "shell/task_list.h"
#include "sound/game_sound.h"
#include "sound/snd_stream.h"
#include "widgets/toolkit.h"

namespace {

constexpr int kFadeDuration = 2000;  // milliseconds

int32_t FindDisplayDriver() {
    int32_t index = 0;
    const DisplayDriverEntry* driver = GetDisplayDriver(index);
    while (driver && g_DisplayDriverName != driver->name) {
        driver = GetDisplayDriver(++index);
    }
    return driver ? index : -1;
}

}  // namespace

CAccueil::CAccueil(int32_t player, const HomeOptions& options, bool gameStarted)
    : CGameTask("Accueil", -1, 1, 100),
      player(player),
      options(options),
      screen(gameStarted ? kHome : kLogin),
      entryPlayer(player) {
    this->options.displayDriver = FindDisplayDriver();
    this->options.soundDevice = g_SoundEnabled ? FindSoundDevice(g_SoundDeviceName) : -1;
}

CAccueil::~CAccueil() = default;

void CAccueil::CollectOptions() {
    if (optionsScreen) {
        options = optionsScreen->options;
    }
}

int32_t CAccueil::DoModal() {
    RunModal(*this);
    return exitValue;
}

CStr CAccueil::GetSoundCardName() const {
    return options.soundDevice == -1 ? CStr()
                                     : g_SoundDeviceTable[static_cast<size_t>(options.soundDevice)].description;
}

CStr CAccueil::GetGraphicsCardName() const {
    const DisplayDriverEntry* driver = GetDisplayDriver(options.displayDriver);
    return driver ? driver->name : "";
}

bool CAccueil::Init() {
    if (options.soundDevice != -1 && g_SoundEnabled && g_SndStreamsEnabled) {
        music = AddGameTask(std::make_unique<CMusicTask>((g_InterfaceRoot + "Sounds\\").text, "ACCUEIL1", 100),
                            UnderModal::kKeepsRunning);
    }
    return true;
}

int32_t CAccueil::Run() {
    // One screen follows the other at once: a picture between them would show the old one with a second cursor.
    while (screen != kLeave) {
        RunScreen();
    }
    RunLeave();
    return kTaskContinue;
}

void CAccueil::RunScreen() {
    switch (screen) {
        case kLogin:
            RunLogin();
            break;
        case kHome:
            RunHome();
            break;
        case kOptions:
            RunOptions();
            break;
        case kLoad:
            RunLoad();
            break;
        default:
            WarnAndRaise("CAccueil::Run - Ecran inconnu : %d", screen);
    }
}

void CAccueil::SetEcran(int32_t newScreen, int32_t value) {
    exitValue = value;
    if (newScreen != kUp) {
        screen = newScreen;
    } else if (screen == kLogin) {
        WarnAndRaise("CAccueil::SetEcran - impossible de retourner à un niveau supérieur !");
    } else {
        screen = screen == kHome ? kLogin : kHome;
    }
}

// ---- The screens, each run to its end ----

void CAccueil::RunLogin() {
    if (g_InterfaceWidth != 800) {
        RaiseError(1, "Résolution inconnue !");
    }
    const auto login = std::make_unique<CIntLogin>("Logi8", entryPlayer);
    const bool quits = login->DoModal() == CIntLogin::kQuit;
    player = login->player;
    if (quits) {
        Leave(*login, kExitQuit);
    } else {
        SetEcran(kHome, 0);
    }
}

void CAccueil::RunHome() {
    const auto home = std::make_unique<CIntAccueil>(CScreenInterface::TemplateName("Acce").text, player);
    if (home->DoModal() == CIntAccueil::kQuit) {
        Leave(*home, kExitQuit);
        return;
    }
    switch (home->choice) {
        case CIntAccueil::kNewGame:
            Leave(*home, kExitNewGame);
            break;
        case CIntAccueil::kContinue:
            Leave(*home, kExitContinue);
            break;
        case CIntAccueil::kLoad:
            SetEcran(kLoad, 0);
            break;
        case CIntAccueil::kOptions:
            SetEcran(kOptions, 0);
            break;
        case CIntAccueil::kChangePlayer:
            SetEcran(kUp, 0);
            break;
        case CIntAccueil::kNone:
            break;
    }
}

void CAccueil::RunOptions() {
    optionsScreen = std::make_unique<CIntOptions>(CScreenInterface::TemplateName("Opti").text, options);
    optionsScreen->DoModal();
    CollectOptions();
    optionsScreen.reset();
    SetEcran(kUp, 0);
}

void CAccueil::RunLoad() {
    const auto load = std::make_unique<CIntLoad>(CScreenInterface::TemplateName("Load").text, player);
    const bool cancelled = load->DoModal() == CIntLoad::kCancelled;
    side = load->side;
    saveSlot = load->GetSlot(side);
    if (cancelled) {
        SetEcran(kUp, 0);
    } else {
        Leave(*load, kExitRestore);
    }
}

// ---- The end: the last screen fades to black, and the music with it ----

void CAccueil::Leave(CWidgetInterface& last, Exit value) {
    SetEcran(kLeave, value);
    SetMouseVisible(false);
    if (music) {
        music->Stop();
    }
    // The back buffer holds the cursor, too: it is drawn afresh.
    last.DrawTo(&g_BackBuffer);
    lastPicture = std::make_unique<CImage>();
    CopyScreen(*lastPicture);
    fader = MakeScreenFader();
    fader.StartFadeOut(kFadeDuration, false, 0);
}

void CAccueil::RunLeave() {
    if (music && music->IsFinished()) {
        delete std::exchange(music, nullptr);
    }
    if (!music && fadeDone) {
        lastPicture.reset();
        modalResult = 1;
        modalDone = true;
    }
}

bool CAccueil::Draw() {
    if (lastPicture && !fader.Step(g_BackBuffer, *lastPicture, nullptr)) {
        fadeDone = true;
    }
    return true;
}
