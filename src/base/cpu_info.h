// What the processor can do. Every routine choice of the engine reads g_CpuFeatures.
#pragma once

#include <cstdint>

constexpr uint32_t kCpuFpu = 1u << 0;
constexpr uint32_t kCpuTimeStamp = 1u << 4;
constexpr uint32_t kCpuConditionalMove = 1u << 15;
constexpr uint32_t kCpuMmxExtensions = 1u << 22;  // set with SSE
constexpr uint32_t kCpuMmx = 1u << 23;
constexpr uint32_t kCpuSse = 1u << 25;
constexpr uint32_t kCpuSse2 = 1u << 26;
constexpr uint32_t kCpu3DNowExtensions = 1u << 30;
constexpr uint32_t kCpu3DNow = 1u << 31;

extern uint32_t g_CpuFeatures;
extern uint32_t g_CpuCode;  // vendor and family, 0 to 25; 0 when not classified

// 1 when the processor answers the identification instruction.
uint16_t CpuidSupported();
// 0 Intel, 1 Cyrix, 2 AMD, -1 any other.
int32_t GetCpuVendor();
// Stepping, model, family and type, four bits each but the last.
uint16_t GetCpuSignature();
uint32_t GetCpuFeatures();

struct CpuClock {
    uint32_t cycles;
    uint32_t microseconds;
    uint32_t rawMegahertz;
    uint32_t megahertz;  // rounded to the nominal frequency
};
// Compares the time-stamp counter with the performance counter; takes some milliseconds.
CpuClock MeasureCpuClock();

struct CpuIdentity {
    uint32_t features;
    uint32_t code;
};
CpuIdentity IdentifyCpu();

// Fills the two globals once, in whichever source file comes first.
class CCpuInfo {
public:
    CCpuInfo();
};
static const CCpuInfo s_cpuInfo;
