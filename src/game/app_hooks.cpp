// The game as the framework sees it: three hooks, registered before the program's entry.

#include "framework/app.h"
#include "platform/kernel.h"

static void OnStart(CApplication&) {
    OutputDebugStringA("Brennock starts\n");
}

static void OnExit(CApplication&) {
    OutputDebugStringA("Brennock ends\n");
}

static void OnError(const std::exception& error) {
    OutputDebugStringA("Brennock fails: ");
    OutputDebugStringA(error.what());
    OutputDebugStringA("\n");
}

static const struct AppCallbacksRegistration {
    AppCallbacksRegistration() {
        SetAppStartCallback(OnStart);
        SetAppExitCallback(OnExit);
        SetAppErrorCallback(OnError);
    }
} g_RegisterAppCallbacks;
