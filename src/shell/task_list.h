// The game's tasks: who runs, who draws above whom, who holds the program while a menu is open.
#pragma once

#include <functional>
#include <memory>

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

// Stops the frame task and ends the program.
[[noreturn]] void QuitGame(int code);

// What a task does while a modal one runs.
enum class UnderModal { kWaits, kKeepsRunning };

// Adds the task by its priority and initialises it. It stays the caller's: the list never deletes it. False when its
// Init fails; then, as after an exception, it is not in the list.
bool LendGameTask(CGameTask& task, UnderModal underModal = UnderModal::kWaits);

// The same, but the list owns the task, until it finishes or somebody deletes it. Null when its Init fails.
template <class Task>
Task* AddGameTask(std::unique_ptr<Task> task, UnderModal underModal = UnderModal::kWaits) {
    if (!LendGameTask(*task, underModal)) {
        return nullptr;
    }
    task->ownedByList = true;
    return task.release();
}

// For a task that the program cannot do without: when its Init fails, the program ends with code 1.
template <class Task>
Task& AddVitalGameTask(std::unique_ptr<Task> task, UnderModal underModal = UnderModal::kWaits) {
    Task* added = AddGameTask(std::move(task), underModal);
    if (!added) {
        QuitGame(1);
    }
    return *added;
}

// Initialises the task and runs it, while the others wait, until it has set modalDone. False when its Init fails. The
// task stays the caller's and may live anywhere.
bool RunModal(CGameTask& task);

// Gives the task back to the caller; it hears no more input. One that is deleted leaves by itself.
void RemoveGameTask(CGameTask* task);
CGameTask* FindGameTask(const char* name, const CGameTask* after = nullptr);
// Tasks of a higher layer draw later. Returns the old layer.
int32_t SetTaskDisplayLayer(CGameTask* task, int32_t layer);
bool IsModalTaskRunning();
// Deletes the tasks that the list owns and forgets the others. For the end of the program.
void DeleteGameTasks();

void GameFrameTick(CTask& task);
