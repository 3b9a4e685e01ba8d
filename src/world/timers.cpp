#include "world/timers.h"

#include <algorithm>
#include <limits>

#include "base/clock.h"

void CTimers::Timer::Settle() {
    const double now = CClock::Seconds();
    banked = Seconds(now);
    since = now;
}

const CTimers::Timer* CTimers::Find(int32_t id) const {
    const auto timer = std::ranges::find(timers, id, &Timer::id);
    return timer != timers.end() ? &*timer : nullptr;
}

template <class Change>
bool CTimers::Switch(int32_t id, Change change) {
    const auto timer = std::ranges::find(timers, id, &Timer::id);
    if (timer == timers.end()) {
        return false;
    }
    timer->Settle();
    change(*timer);
    return true;
}

bool CTimers::Add(int32_t id) {
    if (Find(id)) {
        return false;
    }
    timers.push_back({id});
    return true;
}

bool CTimers::Delete(int32_t id) {
    return std::erase_if(timers, [id](const Timer& timer) { return timer.id == id; }) != 0;
}

bool CTimers::Start(int32_t id) {
    return Switch(id, [](Timer& timer) {
        timer.banked = 0.0;
        timer.running = true;
    });
}

bool CTimers::Stop(int32_t id) {
    return Switch(id, [](Timer& timer) { timer.running = false; });
}

bool CTimers::Pause(int32_t id) {
    return Switch(id, [](Timer& timer) { timer.paused = true; });
}

bool CTimers::Continue(int32_t id) {
    return Switch(id, [](Timer& timer) { timer.paused = false; });
}

int32_t CTimers::Milliseconds(int32_t id) const {
    constexpr double kLongest = std::numeric_limits<int32_t>::max();
    const Timer* timer = Find(id);
    return timer ? static_cast<int32_t>(std::min(timer->Seconds(CClock::Seconds()) * 1000.0, kLongest)) : 0;
}

bool CTimers::IsRunning(int32_t id) const {
    const Timer* timer = Find(id);
    return timer && timer->running;
}

bool CTimers::IsPaused(int32_t id) const {
    const Timer* timer = Find(id);
    return timer && timer->paused;
}

void CTimers::PauseAll() {
    for (Timer& timer : timers) {
        timer.Settle();
        timer.held = timer.running && !timer.paused;
    }
}

void CTimers::ResumeAll() {
    for (Timer& timer : timers) {
        timer.Settle();
        timer.held = false;
    }
}
