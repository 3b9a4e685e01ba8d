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

bool CGameTask::KeyUp(uint32_t, char, uint32_t) {
    return false;
}

bool CGameTask::KeyDown(uint32_t, char, uint32_t) {
    return false;
}

bool CGameTask::LButtonDown(int32_t, int32_t, uint32_t) {
    return false;
}

bool CGameTask::MButtonDown(int32_t, int32_t, uint32_t) {
    return false;
}

bool CGameTask::RButtonDown(int32_t, int32_t, uint32_t) {
    return false;
}

bool CGameTask::LButtonUp(int32_t, int32_t, uint32_t) {
    return false;
}

bool CGameTask::MButtonUp(int32_t, int32_t, uint32_t) {
    return false;
}

bool CGameTask::RButtonUp(int32_t, int32_t, uint32_t) {
    return false;
}

bool CGameTask::MouseMove(int32_t, int32_t, uint32_t) {
    return false;
}

bool CGameTask::Activate(bool) {
    return false;
}
