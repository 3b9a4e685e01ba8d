// Music of the screens outside the 3D world.
#pragma once

#include "base/str.h"
#include "shell/game_task.h"

// Plays one file on one of the two stream channels, from the task's start until Stop. Its owner removes it once
// IsFinished.
class CMusicTask : public CGameTask {
public:
    // `folder` ends with its separator; the file is folder + name + ".APC".
    CMusicTask(const char* folder, const char* name, int32_t volume);

    // Raises an error when no channel is free.
    bool Init() override;
    int32_t Run() override;
    bool Draw() override { return true; }

    // Lets the music fade out.
    void Stop();
    bool IsFinished() const { return finished; }

private:
    int32_t channel = -1;
    int32_t volume;
    CStr path;
    bool stopRequested = false;
    bool finished = false;
};
