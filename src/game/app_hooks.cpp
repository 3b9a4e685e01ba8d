// The game as the framework sees it: three hooks, registered before the program's entry.

#include "framework/app.h"
#include "game/game_main.h"

namespace {

void OnStart(CApplication& app) {
    if (!GameMain(app)) {
        app.AppExit(1);
    }
}

void OnExit(CApplication&) {
    GameShutdown();
}

void OnError(const std::exception& error) {
    ShowRuntimeException(error.what());
}

bool RegisterAppCallbacks() {
    SetAppStartCallback(OnStart);
    SetAppExitCallback(OnExit);
    SetAppErrorCallback(OnError);
    return true;
}

[[maybe_unused]] const bool g_AreCallbacksRegistered = RegisterAppCallbacks();

}  // namespace
