#include "shell/game_task.h"

#include "shell/input_router.h"
#include "shell/task_lists.h"

namespace {

int32_t NextTaskId() {
    static int32_t counter = 20;
    do {
        counter++;
    } while (GetTaskLists().tasks.FindById(counter));
    return counter;
}

}  // namespace

CGameTask::CGameTask(const char* name, int32_t id, int32_t priority, int32_t layer)
    : CNode(name, id == -1 ? NextTaskId() : id, priority), input(this, name, this->id, priority, layer) {}

CGameTask::~CGameTask() {
    GetTaskLists().Forget(this);
}
