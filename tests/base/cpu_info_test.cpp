#include "base/cpu_info.h"

#include <gtest/gtest.h>

#include "platform/kernel.h"
#include "platform/testing.h"

namespace {

using plat::test::CpuDescription;

constexpr uint32_t kSseWord = kCpuFpu | kCpuConditionalMove | kCpuMmx | kCpuSse;

CpuDescription Cpu(const char* vendor, uint32_t signature, uint32_t features, uint32_t extendedFeatures = 0) {
    CpuDescription cpu;
    cpu.vendor = vendor;
    cpu.signature = signature;
    cpu.features = features;
    cpu.extendedFeatures = extendedFeatures;
    return cpu;
}

CpuDescription WithoutCpuid(CpuDescription cpu) {
    cpu.cpuid = false;
    return cpu;
}

CpuDescription WithoutSystemSse(CpuDescription cpu) {
    cpu.sse = false;
    return cpu;
}

}  // namespace

TEST(CpuInfo, ClassifiesByVendorFamilyAndFeatures) {
    constexpr uint32_t kSse2Word = kSseWord | kCpuSse2;
    constexpr uint32_t kTopBits = kCpu3DNow | kCpu3DNowExtensions;
    const struct {
        const char* what;
        CpuDescription cpu;
        uint32_t features;
        uint32_t code;
    } cases[] = {
        {"no identification", WithoutCpuid(Cpu("GenuineIntel", 0x686, kSseWord)), kCpuFpu, 0},
        {"unknown maker", Cpu("SomebodyElse", 0x686, kSseWord), kCpuFpu, 0},
        {"Intel family 5", Cpu("GenuineIntel", 0x52C, kCpuFpu), kCpuFpu, 5},
        {"Intel with MMX", Cpu("GenuineIntel", 0x652, kCpuFpu | kCpuMmx), kCpuFpu | kCpuMmx, 8},
        {"beyond the tables", Cpu("GenuineIntel", 0xF12, kCpuFpu | kCpuMmx), kCpuFpu | kCpuMmx, 0},
        {"Intel with SSE", Cpu("GenuineIntel", 0x686, kSseWord), kSseWord | kCpuMmxExtensions, 9},
        {"early stepping", Cpu("GenuineIntel", 0x671, kSseWord), kSseWord & ~kCpuSse, 8},
        {"system without SSE", WithoutSystemSse(Cpu("GenuineIntel", 0x672, kSse2Word)), kSseWord & ~kCpuSse, 8},
        {"the top bits mean 3DNow! on AMD alone", Cpu("GenuineIntel", 0x906EA, kSse2Word | kTopBits),
         kSse2Word | kCpuMmxExtensions, 10},
        {"AMD reads the extended word", Cpu("AuthenticAMD", 0x58C, kCpuFpu, kCpuMmx | kCpu3DNow), kCpuMmx | kCpu3DNow,
         19},
        {"Cyrix", Cpu("CyrixInstead", 0x524, kCpuFpu), kCpuFpu, 22},
    };
    for (const auto& c : cases) {
        plat::test::SetCpu(c.cpu);
        const CpuIdentity identity = IdentifyCpu();
        EXPECT_EQ(identity.features, c.features) << c.what;
        EXPECT_EQ(identity.code, c.code) << c.what;
    }
}

TEST(CpuInfo, MeasuresTheClockAgainstThePerformanceCounter) {
    CpuDescription cpu = Cpu("GenuineIntel", 0x686, kSseWord | kCpuTimeStamp);
    // On the real clock, whatever interrupts the test between its two readings would spoil the result.
    plat::test::UseManualClock();
    cpu.timeStamp = [] {
        plat::test::Advance(1e-6);
        LARGE_INTEGER now;
        QueryPerformanceCounter(&now);
        return static_cast<uint64_t>(now.QuadPart) * 449;
    };
    plat::test::SetCpu(cpu);
    const CpuClock clock = MeasureCpuClock();
    EXPECT_EQ(clock.megahertz, 449u);
    EXPECT_GE(clock.microseconds, 3000u);
}
