// When a sound that nobody starts by hand is heard: for ever, or now and then.
#pragma once

#include <cstdint>

class CSndInstance;

struct CSndRule {
    int32_t probability = 100;  // percent
    int32_t interval = 0;       // seconds of silence before each try
    int32_t volume = 100;
    bool enabled = true;
    double elapsed = 0.0;

    bool IsPermanent() const { return probability == 100 && interval == 0; }

    // Lets some seconds pass, and starts the sound when it is silent and due.
    void Step(CSndInstance& instance, double seconds);
};
