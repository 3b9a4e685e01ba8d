// Adds the time until its end to a stage of the vertex pipeline.
#pragma once

#include "base/clock.h"
#include "scene/vertex_pipeline.h"

class StageTimer {
public:
    explicit StageTimer(StageTime& time) : time(time) { time.start = CClock::Seconds(); }
    ~StageTimer() { time.total += CClock::Seconds() - time.start; }
    StageTimer(const StageTimer&) = delete;
    StageTimer& operator=(const StageTimer&) = delete;

private:
    StageTime& time;
};
