#include "framework/scheduler.h"

#include <algorithm>

#include "base/clock.h"

namespace {

// By due time, then priority, then order of arrival. Static tasks leave it when the program ends, so it is never freed.
std::list<CTask*>& TaskQueue() {
    static auto& queue = *new std::list<CTask*>;
    return queue;
}

constexpr uint32_t kRunMask = 0xFFFFFFFF;  // the categories that run

bool g_SchedulerRunning = false;
double g_SchedulerStart = 0;  // by the clock
double g_SchedulerNow = 0;    // of the current pass, since the start

}  // namespace

CTask::~CTask() {
    Stop();
}

void CTask::Start() {
    StartAfter(0);
}

void CTask::StartAfter(double delay) {
    started = false;
    dueTime = g_SchedulerNow + delay;
    endTime = lifetime == DBL_MAX ? DBL_MAX : dueTime + lifetime;
    Enqueue();
}

void CTask::Stop() {
    if (scheduled) {
        TaskQueue().erase(position);
    }
    scheduled = false;
    started = false;
}

void CTask::Enqueue() {
    std::list<CTask*>& queue = TaskQueue();
    if (scheduled) {
        queue.erase(position);
    }
    const auto next = std::find_if(queue.begin(), queue.end(), [this](const CTask* other) {
        return dueTime < other->dueTime || (dueTime == other->dueTime && priority > other->priority);
    });
    position = queue.insert(next, this);
    scheduled = true;
}

void SchedulerRun() {
    if (g_SchedulerRunning) {
        return;
    }
    g_SchedulerRunning = true;
    g_SchedulerStart = CClock::Seconds();
    while (!TaskQueue().empty()) {
        SchedulerTick();
    }
}

void SchedulerTick() {
    const double now = g_SchedulerNow = CClock::Seconds() - g_SchedulerStart;
    std::list<CTask*>& queue = TaskQueue();
    while (!queue.empty() && queue.front()->dueTime < now) {
        CTask& task = *queue.front();
        if (!(task.categoryMask & kRunMask)) {
            task.dueTime = now;
            task.Enqueue();
            continue;
        }
        if (!task.started) {
            task.started = true;
            task.onStart.Call(task);
            task.lastRunTime = now;
        }
        if (now >= task.endTime) {
            task.Stop();
            task.onEnd.Call(task);
            task.lastRunTime = now;
            continue;
        }
        if (!task.scheduled) {
            continue;
        }
        task.dueTime = now;
        task.onTick.Call(task);
        if (task.scheduled) {
            task.lastRunTime = now;
            task.dueTime = std::min(now + task.period, task.endTime);
            task.Enqueue();
        }
    }
}
