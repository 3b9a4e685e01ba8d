// The game's start and end, as the framework's hooks call them.
#pragma once

#include "base/str.h"
#include "framework/app.h"

// Finds the installation, opens display and sound, adds the tasks that live as long as the program and starts the frame
// task. False when the player gives up; every other failure shows its message and ends the program.
bool GameMain(CApplication& app);

// Takes the game down, once.
void GameShutdown();

// For an exception that reached the program's end.
void ShowRuntimeException(const char* text);

// Shows the message and ends the program.
[[noreturn]] void FatalExit(int code, const char* format, ...) PRINTF_FORMAT(2, 3);
[[noreturn]] void FatalExitW(int code, const char16_t* format, ...);

void DeleteQuestTask();
