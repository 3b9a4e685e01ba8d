#pragma once

#include "base/clock.h"

// The seconds since the last run step, without those in which the game was paused.
class CRunClock {
public:
    double Elapsed() const { return paused ? frozen : frozen + (CClock::Seconds() - start); }

    void Reset() {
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
    double frozen = 0.0;
    double start = CClock::Seconds();
    bool paused = false;
};
