// The program's one time base.
#pragma once

class CClock {
public:
    // Picks the counter: the processor's time stamp where there is one, else the system's performance counter.
    CClock();

    // Seconds since the counter's origin, by the program's clock. Take differences.
    static double Seconds();

    double Read() const;  // the same by this clock
    double Frequency() const { return frequency; }
    bool UsesTimeStamp() const { return useTimeStamp; }

private:
    bool useTimeStamp = false;
    double frequency;  // ticks a second
};
