#include "framework/scheduler.h"

#include <gtest/gtest.h>

#include <memory>
#include <string>

#include "platform/testing.h"

// Each task writes its letter when it ticks, "(" and the letter when it starts, the letter and ")" when it ends.
class Scheduler : public testing::Test {
protected:
    void SetUp() override {
        plat::test::UseManualClock();
        SchedulerTick();  // delays count from the last pass
    }

    void Trace(CTask& task, char letter) {
        task.onStart = [this, letter](CTask&) { log += {'(', letter, ' '}; };
        task.onTick = [this, letter](CTask&) { log += {letter, ' '}; };
        task.onEnd = [this, letter](CTask&) { log += {letter, ')', ' '}; };
    }

    std::string Pass(double seconds) {
        log.clear();
        plat::test::Advance(seconds);
        SchedulerTick();
        return log;
    }

    std::string log;
};

TEST_F(Scheduler, RunsByDueTimeThenPriorityThenArrival) {
    CTask a, b, c, d, later;
    const struct {
        CTask& task;
        char letter;
        double delay;
        int priority;
    } cases[] = {{a, 'a', 0.2, 0}, {b, 'b', 0.1, -5}, {c, 'c', 0.2, 7}, {d, 'd', 0.2, 0}, {later, 'l', 9, 100}};
    for (const auto& each : cases) {
        Trace(each.task, each.letter);
        each.task.priority = each.priority;
        each.task.StartAfter(each.delay);
    }
    EXPECT_EQ(Pass(1), "(b b (c c (a a (d d ");
    EXPECT_EQ(Pass(0), "") << "nothing runs twice while the clock stands";
    EXPECT_EQ(Pass(1), "c a d b ") << "since the last pass all are due at the same time";
}

TEST_F(Scheduler, ALateTaskDoesNotCatchUp) {
    CTask task;
    Trace(task, 't');
    task.period = 0.5;
    task.Start();
    EXPECT_EQ(Pass(10.2), "(t t ");
    EXPECT_EQ(Pass(0.4), "");
    EXPECT_EQ(Pass(0.2), "t ");
}

TEST_F(Scheduler, EndsATaskInsteadOfItsLastTickAndStartsItAgain) {
    CTask task;
    Trace(task, 't');
    task.lifetime = 3;
    task.Start();
    EXPECT_EQ(Pass(1), "(t t ");
    EXPECT_EQ(Pass(1), "t ");
    EXPECT_EQ(Pass(1.5), "t) ");
    EXPECT_FALSE(task.IsScheduled());
    EXPECT_EQ(Pass(1), "");
    task.Start();
    EXPECT_EQ(Pass(1), "(t t ");
}

TEST_F(Scheduler, ATaskMayStopOrRestartItselfAndDestroyOthers) {
    CTask stops, restarts;
    auto victim = std::make_unique<CTask>();
    Trace(stops, 's');
    Trace(restarts, 'r');
    Trace(*victim, 'v');
    stops.onTick = [&](CTask& self) {
        self.Stop();
        victim.reset();
    };
    restarts.onTick = [](CTask& self) { self.StartAfter(5); };
    stops.Start();
    restarts.Start();
    victim->Start();
    EXPECT_EQ(Pass(1), "(s (r ");
    EXPECT_EQ(Pass(1), "(r ") << "a period of 0 brings it back in the next pass, started anew";
}

// By the real clock: the main loop has to see it move.
TEST(SchedulerLoop, RunsUntilNoTaskIsLeft) {
    CTask task;
    int ticks = 0;
    task.onTick = [&](CTask& self) {
        SchedulerRun();  // already running: returns at once
        if (++ticks == 3) {
            self.Stop();
        }
    };
    task.Start();
    SchedulerRun();
    EXPECT_EQ(ticks, 3);
}
