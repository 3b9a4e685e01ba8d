#include "framework/app.h"

#include <gtest/gtest.h>

#include <cstdio>
#include <stdexcept>

#include "framework/scheduler.h"
#include "platform/kernel.h"
#include "platform/testing.h"

using testing::ExitedWithCode;

TEST(CommandLine, SplitsIntoArguments) {
    const struct {
        const char* line;
        std::vector<std::string> arguments;
    } cases[] = {
        {"", {}},
        {" \t ", {}},
        {"  prog", {"prog"}},
        {R"(prog "a b"c  d)", {"prog", "a b", "c", "d"}},
        {R"(prog ab"cd ef")", {"prog", "abcd", "ef"}},
        {"prog\t\"open  to the end ", {"prog", "open  to the end "}},
        {R"(prog "")", {"prog", ""}},
        {R"(prog ")", {"prog", ""}},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(SplitCommandLine(c.line), c.arguments) << c.line;
    }
}

// What the hooks say goes to stderr: the process that runs them ends before a test could look at it.
class AppDeathTest : public testing::Test {
protected:
    void SetUp() override {
        SetAppStartCallback([](CApplication&) { fputs("start ", stderr); });
        SetAppExitCallback([](CApplication&) { fputs("exit ", stderr); });
        SetAppErrorCallback([](const std::exception& error) { fprintf(stderr, "error:%s ", error.what()); });
    }

    static void Run() { CApplication().AppRun(0, nullptr); }
};

TEST_F(AppDeathTest, RunsStartThenTasksThenExit) {
    static CTask task;
    task.onTick = [](CTask& self) {
        fputs("task ", stderr);
        self.Stop();
    };
    task.Start();
    EXPECT_EXIT(Run(), ExitedWithCode(0), "^start task exit $");
}

TEST_F(AppDeathTest, EndsEarlyWithACode) {
    SetAppStartCallback([](CApplication& app) { app.AppExit(3); });
    EXPECT_EXIT(Run(), ExitedWithCode(3), "^exit $");
}

TEST_F(AppDeathTest, AnExceptionReachesTheErrorCallback) {
    SetAppStartCallback([](CApplication&) { throw std::runtime_error("lost"); });
    EXPECT_EXIT(Run(), ExitedWithCode(1), "^error:lost $");

    SetUp();
    SetAppExitCallback([](CApplication&) { throw std::domain_error("late"); });
    EXPECT_EXIT(Run(), ExitedWithCode(1), "^start error:late $");
}

TEST_F(AppDeathTest, AnErrorCallbackThatFailsStillEndsTheProgram) {
    SetAppStartCallback([](CApplication&) { throw std::runtime_error("first"); });
    SetAppErrorCallback([](const std::exception&) { throw std::runtime_error("second"); });
    EXPECT_EXIT(Run(), ExitedWithCode(1), "");
}

TEST(EntryDeathTest, TheEntryHandsOverTheArguments) {
    SetAppStartCallback([](CApplication&) { fprintf(stderr, "%d %s|%s", g_ArgCount, g_ArgList[0], g_ArgList[1]); });
    SetAppExitCallback({});
    plat::test::SetCommandLine(R"("Z:\my games\brennock" -x)");
    EXPECT_EXIT(WinMain(&g_ArgCount, nullptr, nullptr, 1), ExitedWithCode(0), R"(^2 Z:.my games.brennock\|-x$)");
}
