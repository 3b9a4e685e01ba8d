// Draws the tooltip, just below the mouse cursor.
#pragma once

#include "shell/game_task.h"

class CBulleTask : public CGameTask {
public:
    CBulleTask();

    bool Init() override { return true; }
    int32_t Run() override { return kTaskContinue; }
    bool Draw() override;
};
