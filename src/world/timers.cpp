#include "world/timers.h"

#include <algorithm>
#include <limits>

#include "base/clock.h"
#include "base/save_archive.h"
#include "base/str.h"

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

bool CTimers::Save() const {
    CSaveArchive::BeginBlock();
    CSaveArchive::WriteString("Class", "Timers");
    for (const Timer& timer : timers) {
        CSaveArchive::BeginBlock();
        CSaveArchive::WriteString("Class", "Timer");
        CSaveArchive::WriteUInt("ID", timer.id);
        CSaveArchive::WriteUInt("Value", Milliseconds(timer.id));
        CSaveArchive::WriteBool("Running", timer.running);
        CSaveArchive::WriteBool("Paused", timer.paused);
        CSaveArchive::EndBlock();
    }
    return CSaveArchive::EndBlock();
}

bool CTimers::Restore() {
    timers.clear();
    return CSaveArchive::ForEachBlock([this](const CStr& className) {
        uint32_t milliseconds = 0;
        Timer timer{.id = 0, .since = CClock::Seconds()};
        if (className != "Timer") {
            return true;
        }
        if (!CSaveArchive::ReadUInt("ID", timer.id) || !CSaveArchive::ReadUInt("Value", milliseconds) ||
            !CSaveArchive::ReadBool("Running", timer.running) || !CSaveArchive::ReadBool("Paused", timer.paused)) {
            return false;
        }
        timer.banked = milliseconds / 1000.0;
        if (!Find(timer.id)) {
            timers.push_back(timer);
        }
        return true;
    });
}
