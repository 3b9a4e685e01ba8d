// The game as the framework sees it: three hooks, registered before the program's entry.

#include "framework/app.h"
#include "game/game_main.h"

static void OnStart(CApplication& app) {
    if (!GameMain(app)) {
        app.AppExit(1);
    }
}

static void OnExit(CApplication&) {
    GameShutdown();
}

static void OnError(const std::exception& error) {
    ShowRuntimeException(error.what());
}

static bool RegisterAppCallbacks() {
    SetAppStartCallback(OnStart);
    SetAppExitCallback(OnExit);
    SetAppErrorCallback(OnError);
    return true;
}
[[maybe_unused]] static const bool g_AreCallbacksRegistered = RegisterAppCallbacks();
