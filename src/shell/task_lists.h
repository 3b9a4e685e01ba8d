// Where the tasks stand. For the files that run them and route their input; everybody else calls task_list.h.
#pragma once

#include <vector>

#include "shell/game_task.h"

struct TaskLists {
    CNodeListOf<CGameTask> tasks;  // by priority, highest first
    CNodeList display;             // a record for each added task, with its name and id, by layer, highest first

    // The modal tasks, oldest first: the last one is in charge. They belong to whoever opened them.
    std::vector<CGameTask*> modals;

    CGameTask* CurrentModal() const { return modals.empty() ? nullptr : modals.back(); }
    bool Holds(const CGameTask* task) const;
    void Forget(CGameTask* task);
};

// Made on first use and never freed: tasks are built before main and deleted during exit.
TaskLists& GetTaskLists();
