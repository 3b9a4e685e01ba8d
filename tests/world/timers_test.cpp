#include "world/timers.h"

#include <gtest/gtest.h>

#include <string>

#include "platform/testing.h"

namespace {

// A letter a command: Start, sTop, Pause, Continue; the world's pause in brackets; a digit lets seconds pass.
TEST(Timers, CountOnlyWhileTheyRunAndNobodyPausesThem) {
    const std::pair<std::string, int32_t> cases[] = {
        {"3", 0},         {"S2", 2000},       {"S2P3", 2000},     {"S2P3C1", 3000},   {"S2T3", 2000},
        {"S2T3S1", 1000}, {"S2T3T", 2000},    {"S2P3P", 2000},    {"S2C1", 3000},     {"PS2", 0},
        {"S2(3)1", 3000}, {"S2T1(3)1", 2000}, {"S2P1(3)1", 2000}, {"S2P(3)C1", 3000}, {"1(3)1", 0},
    };
    plat::test::UseManualClock();
    for (const auto& [commands, milliseconds] : cases) {
        CTimers timers;
        timers.Add(1);
        for (const char command : commands) {
            switch (command) {
                // clang-format off
                case 'S': timers.Start(1); break;
                case 'T': timers.Stop(1); break;
                case 'P': timers.Pause(1); break;
                case 'C': timers.Continue(1); break;
                case '(': timers.PauseAll(); break;
                case ')': timers.ResumeAll(); break;
                default: plat::test::Advance(command - '0');
                    // clang-format on
            }
        }
        EXPECT_NEAR(timers.Milliseconds(1), milliseconds, 1) << commands;
    }
}

TEST(Timers, GoByNumber) {
    CTimers timers;
    EXPECT_FALSE(timers.Start(1) || timers.Delete(1));
    EXPECT_TRUE(timers.Add(1) && timers.Add(2) && timers.Start(1) && timers.Pause(2));
    EXPECT_FALSE(timers.Add(1));
    EXPECT_TRUE(timers.IsRunning(1) && !timers.IsPaused(1) && !timers.IsRunning(2) && timers.IsPaused(2));
    EXPECT_TRUE(timers.Delete(1));
    EXPECT_FALSE(timers.IsRunning(1));
}

}  // namespace
