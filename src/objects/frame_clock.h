// The time from one frame of the world to the next.
#pragma once

class CFrameClock {
public:
    // Loads, fades and films run between frames: the world does not catch up on them.
    static constexpr double kLongestFrame = 0.1;

    CFrameClock() { Restart(); }

    // Pauses nest. Time that passed before a pause still counts after it.
    void Pause();
    void Resume();
    // The frame begins now. Pauses stay.
    void Restart();
    // Ends the frame and gives its seconds: 0 during a pause.
    double TakeFrame();

private:
    double since = 0.0;   // when it last began to run
    double banked = 0.0;  // of this frame, before that
    int pauses = 0;
};

// Keeps what takes long out of the world's time: for anything with Pause and Resume that nest.
template <class Clock>
class CScopedPause {
public:
    explicit CScopedPause(Clock& clock) : clock(clock) { clock.Pause(); }
    CScopedPause(const CScopedPause&) = delete;
    CScopedPause& operator=(const CScopedPause&) = delete;
    ~CScopedPause() { clock.Resume(); }

private:
    Clock& clock;
};
