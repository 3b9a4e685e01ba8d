// Holds what is mixed against the clock: a sound is heard when it is due, whatever the device does meanwhile.
#pragma once

#include <chrono>
#include <mutex>

#include "platform/audio/mixer.h"

namespace plat {

// Mixed at a time.
constexpr int kFramesPerPass = 512;
constexpr std::chrono::nanoseconds kPassTime{int64_t{1'000'000'000} * kFramesPerPass / kMixRate};
// So much of what was mixed waits in the device: on a busy machine the next pass comes late.
constexpr std::chrono::milliseconds kCushion{100};

class SoundPace {
public:
    using Time = std::chrono::steady_clock::time_point;

    void Start(Time now);

    // The device gets the next pass. True after a standstill: what it still holds is out of date.
    bool GiveToDevice(Time now);
    // Until the device may have another; mostly below 0. A device that takes everything at once has to be held back.
    std::chrono::nanoseconds TimeToWait(Time now) const;
    // True, and the next pass is for nobody, when the device has run dry.
    bool GiveToNobody(Time now);

private:
    mutable std::mutex mutex;
    Time due;                             // of the next pass
    std::chrono::nanoseconds unheard{0};  // went to nobody since the device got a pass
};

}  // namespace plat
