// The stopwatches that scripts keep by number. A number without a timer gives false, or 0.
#pragma once

#include <cstdint>
#include <vector>

class CTimers {
public:
    bool Add(int32_t id);  // false when it exists
    bool Delete(int32_t id);
    bool Start(int32_t id);  // from 0; a paused one stays paused
    bool Stop(int32_t id);
    bool Pause(int32_t id);
    bool Continue(int32_t id);

    int32_t Milliseconds(int32_t id) const;
    bool IsRunning(int32_t id) const;
    bool IsPaused(int32_t id) const;

    // The world's pause. It holds those that count just then, and wakes no timer that a script has paused.
    void PauseAll();
    void ResumeAll();

    // The block "Timers". Restore begins inside it, and lets none go on that the scripts have made meanwhile.
    bool Save() const;
    bool Restore();

private:
    struct Timer {
        int32_t id;
        double since = 0.0;   // while it counts: when it last began to
        double banked = 0.0;  // seconds before that
        bool running = false;
        bool paused = false;
        bool held = false;  // by the world's pause

        double Seconds(double now) const { return running && !paused && !held ? banked + (now - since) : banked; }
        // Before any switch changes.
        void Settle();
    };

    const Timer* Find(int32_t id) const;
    template <class Change>
    bool Switch(int32_t id, Change change);

    std::vector<Timer> timers;
};
