// The program's main loop: a queue of timed tasks, each run when its time has come.
#pragma once

#include <cfloat>
#include <cstdint>
#include <list>

#include "framework/callback.h"

// A task to run again and again until it is stopped or its lifetime is over. Times are seconds on the scheduler's
// clock, which stands at 0 until SchedulerRun. Set the public fields, then start it. A callback may stop, restart or
// destroy other tasks, and stop or restart its own.
class CTask {
public:
    using Callback = CallbackSlot<CTask&>;

    double lastRunTime = 0;     // when a callback last ran
    double lifetime = DBL_MAX;  // DBL_MAX is for ever
    double period = 0;          // from one run to the next; 0 runs in every pass
    Callback onStart;
    Callback onTick;
    Callback onEnd;  // called in place of onTick once the lifetime is over
    uint32_t categoryMask = 0xFFFFFFFF;
    int32_t priority = 0;  // among tasks due at the same time, the higher runs first

    CTask() = default;
    CTask(const CTask&) = delete;
    CTask& operator=(const CTask&) = delete;
    ~CTask();

    // A task that is already scheduled begins anew, start callback included.
    void Start();
    void StartAfter(double delay);
    // Calls no callback.
    void Stop();

    bool IsScheduled() const { return scheduled; }

private:
    friend void SchedulerTick();

    void Enqueue();

    double endTime = 0;
    double dueTime = 0;
    std::list<CTask*>::iterator position;  // in the queue, while scheduled
    bool scheduled = false;
    bool started = false;  // the start callback of this run has been called
};

// Runs the tasks until none is left. Called from a callback, it returns at once.
void SchedulerRun();

// One pass: every task that is due, all at the same moment.
void SchedulerTick();
