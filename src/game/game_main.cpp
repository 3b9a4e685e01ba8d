#include "game/game_main.h"

#include <cstdarg>
#include <string>
#include <utility>

#include "base/errors.h"
#include "base/save_archive.h"
#include "base/system.h"
#include "framework/display.h"
#include "game/devices.h"
#include "game/home_step.h"
#include "game/installation.h"
#include "game/start_game.h"
#include "shell/bulle_task.h"
#include "shell/input_router.h"
#include "shell/mouse_task.h"
#include "shell/play_movie.h"
#include "shell/screen_picture.h"
#include "shell/settings.h"
#include "shell/task_list.h"
#include "sound/game_sound.h"
#include "widgets/toolkit.h"

namespace {

constexpr const char* kRunningMarker = "_BRENNOCK_";
constexpr float kMouseSpeed = 2.0f;

// Hears what no other task has taken, and takes nothing itself.
class CMasterInputTask : public CGameTask {
public:
    CMasterInputTask() : CGameTask("Master Input", 2, 500, 100) {}
    bool Init() override { return true; }
    int32_t Run() override { return kTaskContinue; }
    bool Draw() override { return true; }
};

void OpenToolkit() {
    const CStr folder = MakeDataPath(kFolderInterface, true);
    InitWidgetToolkit(folder.text, ".txt", folder.text, (GetCatalogPath() + "tarvish.cat").text,
                      g_Settings.interfaceFont.name.text, g_Settings.interfaceFont.size640);
}

void CreatePermanentTasks() {
    AddVitalGameTask(std::make_unique<CMasterInputTask>());
    AddVitalGameTask(std::make_unique<CMouseTask>(), UnderModal::kKeepsRunning).visible = false;
    AddVitalGameTask(std::make_unique<CBulleTask>(), UnderModal::kKeepsRunning);
}

void ShowLogos() {
    for (const char* name : {"LogoC", "LogoD"}) {
        if (!PlayMovie(MakeDataPath(kFolderMovies, true).text, name, 100)) {
            PlayMovie(MakeDataPath(kFolderMovies, false).text, name, 100);
        }
    }
}

}  // namespace

bool GameMain(CApplication& app) {
    g_GameApp = app;
    if (CheckSingleInstance(kRunningMarker)) {
        app.AppExit(0);
    }
    InstallInputCallbacks(kMouseSpeed);
    g_FrameTask.onTick = GameFrameTick;
    g_StartGame = StartGame;
    if (!OpenInstallation()) {
        return false;
    }
    OpenScreen(g_Settings.displayDriver.text, g_Settings.width, g_Settings.height, kDisplayDirect3D);
    ShowCoverPicture();
    OpenSound();
    OpenToolkit();
    CreatePermanentTasks();
    g_TasksActive = true;
    g_FrameTask.Start();
    ShowLogos();
    return true;
}

void GameShutdown() {
    // An exception on the way, or the program's end from inside it, brings us here again.
    static bool begun = false;
    if (std::exchange(begun, true)) {
        return;
    }
    KeepHomeChoices();
    DeleteQuestTask();
    CSaveArchive::CloseIfOpen();
    ShutdownSound();
    DeleteGameTasks();
    ShutdownWidgetToolkit();
    ReleaseSingleInstance();
}

void ShowRuntimeException(const char* text) {
    ErrorBox("Run-Time Exception:\n\n%s", text);
    GameShutdown();
}

void FatalExit(int code, const char* format, ...) {
    va_list values;
    va_start(values, format);
    const std::string text = FormatTextV(format, values);
    va_end(values);
    ErrorBox("%s", text.c_str());
    QuitGame(code);
}

void FatalExitW(int code, const char16_t* format, ...) {
    va_list values;
    va_start(values, format);
    const std::u16string text = FormatTextWV(format, values);
    va_end(values);
    ErrorBoxW(u"%s", text.c_str());
    QuitGame(code);
}

void DeleteQuestTask() {
    delete FindGameTask(kQuestTaskName);
}
