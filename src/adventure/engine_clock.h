// The time from one update of the engine, or one run step of the scripts, to the next.
#pragma once

#include "base/clock.h"

// Pauses do not count, and do not nest.
class CEngineClock {
public:
    // In seconds, since the last Restart.
    double Elapsed() const { return paused ? frozen : frozen + (CClock::Seconds() - start); }

    void Restart() {
        frozen = 0.0;
        start = CClock::Seconds();
    }
    void Pause() {
        frozen = Elapsed();
        paused = true;
    }
    void Resume() {
        if (paused) {
            start = CClock::Seconds();
            paused = false;
        }
    }

private:
    double frozen = 0.0;  // measured before a pause
    double start = CClock::Seconds();
    bool paused = false;
};
