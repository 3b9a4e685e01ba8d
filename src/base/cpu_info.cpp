#include "base/cpu_info.h"

#include <cstdlib>
#include <cstring>
#include <iterator>

#include "platform/crt.h"
#include "platform/kernel.h"

uint32_t g_CpuFeatures = 0;
uint32_t g_CpuCode = 0;

namespace {

enum Vendor : int32_t { kIntel = 0, kCyrix = 1, kAmd = 2 };

// Codes of Intel processors by family, with the type bits above it: without MMX, and with MMX but without SSE.
constexpr uint8_t kIntelPlain[] = {1, 1, 2, 3, 4, 5, 7, 11};
constexpr uint8_t kIntelMmx[] = {1, 1, 2, 3, 4, 6, 8, 9, 10};
constexpr uint32_t kIntelNoSse = 8;
constexpr uint32_t kIntelSse = 9;
constexpr uint32_t kIntelSse2 = 10;

struct ModelCode {
    uint16_t model;  // family and model bits of the signature
    uint8_t code;
};
constexpr ModelCode kCyrixModels[] = {{0x520, 22}, {0x440, 23}, {0x600, 24}, {0x540, 25}};
constexpr ModelCode kAmdModels[] = {{0x400, 12}, {0x500, 13}, {0x510, 14}, {0x520, 15}, {0x530, 16},
                                    {0x560, 17}, {0x570, 18}, {0x580, 19}, {0x590, 20}, {0x610, 21}};

template <size_t N>
uint32_t CodeOfFamily(const uint8_t (&codes)[N], uint32_t family) {
    return family < N ? codes[family] : 0;
}

template <size_t N>
uint32_t CodeOfModel(const ModelCode (&models)[N], uint16_t signature) {
    for (const ModelCode& entry : models) {
        if (entry.model == (signature & 0xFF0)) {
            return entry.code;
        }
    }
    return 0;
}

CpuIdentity IdentifyIntel() {
    const uint16_t signature = GetCpuSignature();
    const uint32_t family = signature >> 8;
    const uint32_t features = GetCpuFeatures();
    if (!(features & kCpuMmx)) {
        return {features, CodeOfFamily(kIntelPlain, family)};
    }
    if (!(features & kCpuSse)) {
        return {features, CodeOfFamily(kIntelMmx, family)};
    }
    if ((signature & 0xFF0) == 0x670 && (signature & 0xF) < 2) {  // early steppings whose SSE is not to be used
        return {features & ~(kCpuMmxExtensions | kCpuSse), kIntelNoSse};
    }
    if (!plat::SseProbe()) {
        return {features & ~(kCpuMmxExtensions | kCpuSse | kCpuSse2), kIntelNoSse};
    }
    return {features, features & kCpuSse2 ? kIntelSse2 : kIntelSse};
}

int64_t Counter() {
    LARGE_INTEGER now;
    QueryPerformanceCounter(&now);
    return now.QuadPart;
}

// Runs the calling thread at the highest priority while it lives.
class TimeCritical {
public:
    TimeCritical() : thread(GetCurrentThread()), before(GetThreadPriority(thread)) {
        if (before != THREAD_PRIORITY_ERROR_RETURN) {
            SetThreadPriority(thread, THREAD_PRIORITY_TIME_CRITICAL);
        }
    }
    ~TimeCritical() {
        if (before != THREAD_PRIORITY_ERROR_RETURN) {
            SetThreadPriority(thread, before);
        }
    }
    TimeCritical(const TimeCritical&) = delete;
    TimeCritical& operator=(const TimeCritical&) = delete;

private:
    HANDLE thread;
    int before;
};

struct Sample {
    uint64_t cycles;
    uint64_t ticks;
};

// The processor's cycles during about a thousand ticks of the performance counter.
Sample CountCycles() {
    const TimeCritical priority;
    const int64_t begin = Counter();
    int64_t from;
    uint64_t firstStamp;
    do {
        from = Counter();
        firstStamp = plat::ReadTsc();
    } while (from - begin < 50);
    int64_t to;
    uint64_t lastStamp;
    do {
        to = Counter();
        lastStamp = plat::ReadTsc();
    } while (to - from < 1000);
    return {lastStamp - firstStamp, static_cast<uint64_t>(to - from)};
}

// Whether each of the three lies within 1 MHz of their mean.
bool HasSettled(const int64_t (&last)[3]) {
    const int64_t sum = last[0] + last[1] + last[2];
    for (const int64_t value : last) {
        if (std::llabs(3 * value - sum) > 3) {
            return false;
        }
    }
    return true;
}

}  // namespace

uint16_t CpuidSupported() {
    return plat::HasCpuid() ? 1 : 0;
}

int32_t GetCpuVendor() {
    uint32_t registers[4];
    plat::Cpuid(0, registers);
    const uint32_t text[] = {registers[1], registers[3], registers[2]};
    const char* const vendors[] = {"GenuineIntel", "CyrixInstead", "AuthenticAMD"};
    for (int32_t vendor = 0; vendor < static_cast<int32_t>(std::size(vendors)); ++vendor) {
        if (std::memcmp(text, vendors[vendor], sizeof text) == 0) {
            return vendor;
        }
    }
    return -1;
}

uint16_t GetCpuSignature() {
    uint32_t registers[4];
    plat::Cpuid(1, registers);
    return static_cast<uint16_t>(registers[0]);
}

uint32_t GetCpuFeatures() {
    const bool amd = GetCpuVendor() == kAmd;
    uint32_t registers[4];
    plat::Cpuid(amd ? 0x80000001 : 1, registers);
    uint32_t features = registers[3];
    if (features & kCpuSse) {
        features |= kCpuMmxExtensions;
    }
    if (!amd) {  // elsewhere the two bits have other meanings, and recent processors set them
        features &= ~(kCpu3DNow | kCpu3DNowExtensions);
    }
    return features;
}

CpuClock MeasureCpuClock() {
    LARGE_INTEGER frequency;
    if (!QueryPerformanceFrequency(&frequency) || frequency.QuadPart < 10) {
        return {};
    }
    const uint64_t ticksPerSecond = static_cast<uint64_t>(frequency.QuadPart);
    uint64_t cycles = 0;
    uint64_t microseconds = 0;
    int64_t last[3] = {};
    for (int attempt = 1; attempt <= 20; ++attempt) {
        const Sample sample = CountCycles();
        const uint64_t time = sample.ticks * 100000 / (ticksPerSecond / 10);
        if (time == 0) {
            continue;  // a counter too fast for its thousand ticks to last a microsecond
        }
        cycles += sample.cycles;
        microseconds += time;
        last[0] = last[1];
        last[1] = last[2];
        last[2] = static_cast<int64_t>((sample.cycles + time / 2) / time);
        if (attempt >= 3 && HasSettled(last)) {
            break;
        }
    }
    if (microseconds == 0) {
        return {};
    }
    const uint64_t raw = cycles / microseconds;
    uint64_t tenths = cycles * 10 / microseconds;
    if (cycles * 100 / microseconds - tenths * 10 >= 6) {
        ++tenths;
    }
    const uint64_t rounded = raw + (tenths - raw * 10 >= 6 ? 1 : 0);
    return {static_cast<uint32_t>(cycles), static_cast<uint32_t>(microseconds), static_cast<uint32_t>(raw),
            static_cast<uint32_t>(rounded)};
}

CpuIdentity IdentifyCpu() {
    if (!CpuidSupported()) {
        return {kCpuFpu, 0};
    }
    switch (GetCpuVendor()) {
        case kIntel:
            return IdentifyIntel();
        case kCyrix:
            return {GetCpuFeatures(), CodeOfModel(kCyrixModels, GetCpuSignature())};
        case kAmd:
            return {GetCpuFeatures(), CodeOfModel(kAmdModels, GetCpuSignature())};
        default:
            return {kCpuFpu, 0};
    }
}

CCpuInfo::CCpuInfo() {
    static const bool done = [] {
        const CpuIdentity identity = IdentifyCpu();
        g_CpuFeatures = identity.features;
        g_CpuCode = identity.code;
        return true;
    }();
    static_cast<void>(done);
}
