#include "platform/audio/sound_pace.h"

#include <algorithm>
#include <utility>

namespace {

using std::chrono::milliseconds;

constexpr milliseconds kGrace{50};              // for a device that is about to go on
constexpr milliseconds kMostAhead{500};         // no device needs more in advance
constexpr std::chrono::seconds kMostBehind{1};  // after the machine has slept, its time is not made up for

// The device's own clock is a little faster or slower. Within so many passes, two minutes, the difference is forgotten.
constexpr int kMemory = 10'000;

}  // namespace

void plat::SoundPace::Start(Time now) {
    const std::lock_guard lock(mutex);
    due = now;
    unheard = {};
}

bool plat::SoundPace::GiveToDevice(Time now) {
    const std::lock_guard lock(mutex);
    due += kPassTime;
    due += (now + kCushion - due) / kMemory;
    return std::exchange(unheard, {}) > kCushion;
}

std::chrono::nanoseconds plat::SoundPace::TimeToWait(Time now) const {
    const std::lock_guard lock(mutex);
    return due - now - kMostAhead;
}

bool plat::SoundPace::GiveToNobody(Time now) {
    const std::lock_guard lock(mutex);
    const bool standsStill = unheard.count() > 0;
    if (now <= due + (standsStill ? milliseconds(0) : kGrace)) {
        return false;
    }
    due = std::max(due, now - kMostBehind) + kPassTime;
    unheard += kPassTime;
    return true;
}
