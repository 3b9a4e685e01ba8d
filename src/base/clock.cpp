#include "base/clock.h"

#include "base/cpu_info.h"
#include "base/orvex.h"
#include "platform/crt.h"
#include "platform/kernel.h"

CClock::CClock() {
    if (CpuidSupported() && (GetCpuFeatures() & kCpuTimeStamp)) {
        frequency = 1e6 * MeasureCpuClock().rawMegahertz;
        useTimeStamp = frequency > 0;
    }
    if (useTimeStamp) {
        return;
    }
    LARGE_INTEGER ticks;
    if (!QueryPerformanceFrequency(&ticks)) {
        throw Orvex::CException("Win32 clock initialization failed.");
    }
    frequency = static_cast<double>(ticks.QuadPart);
}

double CClock::Read() const {
    if (useTimeStamp) {
        return static_cast<double>(plat::ReadTsc()) / frequency;
    }
    LARGE_INTEGER count = {};
    QueryPerformanceCounter(&count);
    return static_cast<double>(count.QuadPart) / frequency;
}

double CClock::Seconds() {
    static const CClock clock;
    return clock.Read();
}
