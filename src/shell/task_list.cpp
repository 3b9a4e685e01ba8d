#include "shell/task_list.h"

#include <algorithm>
#include <utility>

#include "framework/display.h"
#include "framework/input.h"
#include "platform/kernel.h"
#include "shell/task_lists.h"

CTask g_FrameTask;
CApplication g_GameApp;
bool g_TasksActive = false;
bool g_InputSuspended = false;
bool g_GameStarted = false;
std::function<void()> g_StartGame;

namespace {

constexpr int32_t kFirstModalLayer = 1000;
constexpr DWORD kInactivePause = 10;  // milliseconds of sleep in each pass while nothing is drawn

void Dismiss(CGameTask* task) {
    if (task->ownedByList) {
        delete task;
    } else {
        RemoveGameTask(task);
    }
}

// Calls visit(task) for each task that takes part while `modal` runs, or for every task without one.
template <class Visit>
void ForEachTask(const CGameTask* modal, Visit visit) {
    for (CGameTask& task : GetTaskLists().tasks) {
        if (!modal || task.runsUnderModal) {
            visit(&task);
        }
    }
}

void SetActive(CGameTask* modal, bool active) {
    g_TasksActive = active;
    g_InputSuspended = !active;
    ForEachTask(modal, [active](CGameTask* task) { task->Activate(active); });
    if (modal) {
        modal->Activate(active);
    }
}

// Tells the tasks that the window has come to the front or left it; false while nothing may run or draw.
bool FollowWindow(CGameTask* modal) {
    const bool ready = g_Screen.IsReady();
    if (ready != g_TasksActive) {
        SetActive(modal, ready);
    }
    if (!ready) {
        Sleep(kInactivePause);
    }
    return ready;
}

// The frame's run pass without a modal task. While a task runs it may add and remove any other.
void RunTasks() {
    auto& tasks = GetTaskLists().tasks;
    CGameTask* task = tasks.First();
    while (task) {
        const int32_t result = task->suspended ? kTaskContinue : task->Run();
        if (result == kTaskEndsPass) {
            return;
        }
        if (result == kTaskQuit) {
            QuitGame(1);
        }
        auto* before = static_cast<CGameTask*>(task->prev);
        if (result == kTaskFinished) {
            Dismiss(task);
            task = before ? tasks.Next(*before) : tasks.First();
        } else {
            task = tasks.Next(*task);
        }
    }
}

// The same while a modal task runs: nobody is removed.
void RunTasksUnder(CGameTask* modal) {
    auto& tasks = GetTaskLists().tasks;
    for (CGameTask* task = tasks.First(); task; task = tasks.Next(*task)) {
        if (!task->runsUnderModal || task->suspended) {
            continue;
        }
        const int32_t result = task->Run();
        if (result == kTaskEndsPass) {
            break;
        }
        if (result == kTaskQuit) {
            QuitGame(1);
        }
    }
    if (modal->Run() == kTaskQuit) {
        QuitGame(1);
    }
}

CGameTask* FindDrawnTask(int32_t id) {
    const TaskLists& lists = GetTaskLists();
    const auto modal = std::find_if(lists.modals.rbegin(), lists.modals.rend(),
                                    [id](const CGameTask* task) { return task->id == id; });
    return modal != lists.modals.rend() ? *modal : lists.tasks.FindById(id);
}

// From the lowest layer up.
void DrawTasks() {
    CNode* before = nullptr;
    for (CNode* record = GetTaskLists().display.tail; record; record = before) {
        before = record->prev;
        CGameTask* task = FindDrawnTask(record->id);
        if (task && !task->hidden && !task->Draw()) {
            return;
        }
    }
}

void RunModalLoop(CGameTask* modal) {
    while (!modal->modalDone) {
        if (FollowWindow(modal)) {
            RunTasksUnder(modal);
            DrawTasks();
            g_Screen.Flip();
        }
        // The scheduler stands still meanwhile, so input and window messages are read here.
        DXDispatch();
    }
}

// Takes the front from the modal task in charge, or from the ordinary tasks, or gives it back to them.
void ActivateBelow(bool active) {
    if (CGameTask* modal = GetTaskLists().CurrentModal()) {
        modal->currentModal = active;
        modal->Activate(active);
        return;
    }
    ForEachTask(nullptr, [active](CGameTask* task) {
        if (!task->runsUnderModal) {
            task->Activate(active);
        }
    });
}

void DeleteDisplayRecord(int32_t id) {
    CNodeList& display = GetTaskLists().display;
    if (CNode* record = display.FindById(id)) {
        display.Remove(record);
        delete record;
    }
}

void AddDisplayRecord(const CGameTask* task, int32_t layer) {
    CNodeList& display = GetTaskLists().display;
    display.Insert(new CNode(task->name, task->id, layer), display.FindFirstBelow(layer));
}

void RunModally(CGameTask* task) {
    TaskLists& lists = GetTaskLists();
    int32_t layer = kFirstModalLayer;
    if (const CGameTask* below = lists.CurrentModal()) {
        const CNode* record = lists.display.FindById(below->id);
        layer = record ? record->key + 1 : kFirstModalLayer;
    }
    ActivateBelow(false);

    AddDisplayRecord(task, layer);
    task->currentModal = true;
    task->modalDone = false;
    task->inModalLoop = true;
    task->input.enabled = true;
    lists.modals.push_back(task);

    RunModalLoop(task);

    task->inModalLoop = false;
    task->input.enabled = false;
    task->currentModal = false;
    lists.modals.pop_back();
    DeleteDisplayRecord(task->id);
    ActivateBelow(true);
}

// A task stands in the list while it is initialised, so that the tasks which it adds can find it.
bool InsertAndInit(CGameTask& task) {
    auto& tasks = GetTaskLists().tasks;
    tasks.Insert(&task, tasks.FindFirstBelow(task.key));
    try {
        if (task.Init()) {
            return true;
        }
    } catch (...) {
        tasks.Remove(&task);
        throw;
    }
    tasks.Remove(&task);
    return false;
}

}  // namespace

TaskLists& GetTaskLists() {
    static TaskLists& lists = *new TaskLists;
    return lists;
}

bool TaskLists::Holds(const CGameTask* task) const {
    return tasks.FindIf([task](const CGameTask& held) { return &held == task; }) != nullptr;
}

void TaskLists::Forget(CGameTask* task) {
    const auto modal = std::find(modals.begin(), modals.end(), task);
    if (modal != modals.end()) {
        modals.erase(modal);
        DeleteDisplayRecord(task->id);
    } else {
        RemoveGameTask(task);
    }
}

bool LendGameTask(CGameTask& task, UnderModal underModal) {
    if (!InsertAndInit(task)) {
        return false;
    }
    task.runsUnderModal = underModal == UnderModal::kKeepsRunning;
    AddDisplayRecord(&task, task.input.layer);
    task.input.enabled = true;
    return true;
}

bool RunModal(CGameTask& task) {
    if (!InsertAndInit(task)) {
        return false;
    }
    GetTaskLists().tasks.Remove(&task);
    RunModally(&task);
    return true;
}

void RemoveGameTask(CGameTask* task) {
    if (!GetTaskLists().Holds(task)) {
        return;
    }
    GetTaskLists().tasks.Remove(task);
    DeleteDisplayRecord(task->id);
    task->input.enabled = false;
    task->ownedByList = false;
}

CGameTask* FindGameTask(const char* name, const CGameTask* after) {
    return GetTaskLists().tasks.FindByName(name, after, true);
}

int32_t SetTaskDisplayLayer(CGameTask* task, int32_t layer) {
    CNodeList& display = GetTaskLists().display;
    CNode* record = display.FindById(task->id);
    return record ? display.SetKey(record, layer) : std::exchange(task->input.layer, layer);
}

bool IsModalTaskRunning() {
    return GetTaskLists().CurrentModal() != nullptr;
}

void DeleteGameTasks() {
    TaskLists& lists = GetTaskLists();
    while (!lists.tasks.IsEmpty()) {
        Dismiss(lists.tasks.First());
    }
    while (!lists.modals.empty()) {
        lists.Forget(lists.modals.back());
    }
}

void GameFrameTick(CTask&) {
    if (!g_Screen.IsReady()) {
        FollowWindow(nullptr);
        return;
    }
    if (!FindGameTask(kQuestTaskName) && g_StartGame) {
        g_StartGame();
    }
    if (!FollowWindow(nullptr)) {
        return;
    }
    RunTasks();
    DrawTasks();
    g_Screen.Flip();
}

void QuitGame(int code) {
    g_FrameTask.Stop();
    g_GameApp.AppExit(code);
}
