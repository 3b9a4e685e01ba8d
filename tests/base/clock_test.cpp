#include "base/clock.h"

#include <gtest/gtest.h>

#include "base/cpu_info.h"
#include "base/orvex.h"
#include "platform/testing.h"

namespace {

TEST(Clock, CountsTimeStampsWhereTheProcessorHasThem) {
    plat::test::CpuDescription cpu;
    cpu.vendor = "GenuineIntel";
    cpu.features = kCpuTimeStamp;
    plat::test::SetCpu(cpu);
    const CClock clock;
    EXPECT_TRUE(clock.UsesTimeStamp());
    // The measured frequency is that of the real counter, in whole megahertz.
    const double start = clock.Read();
    EXPECT_GE(clock.Frequency(), 1e6);
    EXPECT_GT(clock.Read(), start);
}

TEST(Clock, SaysWhenThereIsNoCounter) {
    plat::test::FailNext("QueryPerformanceFrequency", 0);
    EXPECT_THROW(CClock(), Orvex::CException);
}

TEST(Clock, FollowsThePerformanceCounter) {
    plat::test::UseManualClock();
    const double start = CClock::Seconds();
    plat::test::Advance(1.5);
    EXPECT_DOUBLE_EQ(CClock::Seconds() - start, 1.5);
    EXPECT_FALSE(CClock().UsesTimeStamp());
}

}  // namespace
