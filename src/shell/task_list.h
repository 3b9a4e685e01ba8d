// The game's tasks: who runs, who draws above whom, who holds the program while a menu is open.
#pragma once

#include <functional>

#include "framework/app.h"
#include "framework/scheduler.h"
#include "shell/game_task.h"

extern CTask g_FrameTask;       // runs GameFrameTick in every pass of the main loop
extern CApplication g_GameApp;  // every way out of the game calls AppExit on it
extern bool g_TasksActive;      // the tasks were last told that the window is active
extern bool g_InputSuspended;   // events are dropped while the window is inactive
extern bool g_GameStarted;      // a game has begun since the program started

// The task that plays a quest has this name. Whenever there is no such task, the frame tick calls g_StartGame, which
// shows the home screen and adds one.
constexpr const char* kQuestTaskName = "Game";
extern std::function<void()> g_StartGame;

// Adds the task by its priority and initialises it. When that fails, the program ends with code 1 (quitOnFailure), or
// the result is false and the task stays the caller's. The list owns its tasks, but a modal task stays the caller's:
// the call returns its modal result once it has set modalDone, while the others wait.
bool AddGameTask(CGameTask* task, bool runsUnderModal, bool modal, bool quitOnFailure);
// Gives the task back to the caller. One that is deleted leaves by itself.
void RemoveGameTask(CGameTask* task);
CGameTask* FindGameTask(const char* name, const CGameTask* after = nullptr);
// Tasks of a higher layer draw later. Returns the old layer.
int32_t SetTaskDisplayLayer(CGameTask* task, int32_t layer);
bool IsModalTaskRunning();
// Deletes every task, the waiting modal ones too. For the end of the program.
void DeleteGameTasks();

void GameFrameTick(CTask& task);
// Stops the frame task and ends the program.
[[noreturn]] void QuitGame(int code);
