// The program's entry and its life: start callback, main loop, exit callback.
#pragma once

#include <exception>
#include <string>
#include <string_view>
#include <vector>

#include "framework/callback.h"
#include "platform/types.h"

// The running program. It holds nothing: any CApplication can end the process.
class CApplication {
public:
    // Start callback, main loop until no task is left, exit callback, end with code 0. A standard exception from any
    // of them goes to the error callback instead, which does its own shutdown; the code is 1 then.
    [[noreturn]] void AppRun(int argCount, const char* const* argList);

    // The way to end the program early: the exit callback, then the process.
    [[noreturn]] void AppExit(int code);
};

using AppCallback = CallbackSlot<CApplication&>;
using AppErrorCallback = CallbackSlot<const std::exception&>;

void SetAppStartCallback(AppCallback callback);
void SetAppExitCallback(AppCallback callback);
void SetAppErrorCallback(AppErrorCallback callback);

// What the process was started with.
extern HINSTANCE g_hInstance;
extern int g_nCmdShow;
extern int g_ArgCount;
extern const char* const* g_ArgList;

// The arguments of a command line, the program's path first. Blanks and tabs separate; double quotes around a whole
// argument keep them. A quote inside an argument is dropped and groups nothing.
std::vector<std::string> SplitCommandLine(std::string_view line);
