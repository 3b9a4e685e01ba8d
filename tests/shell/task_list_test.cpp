#include "shell/task_list.h"

#include <gtest/gtest.h>

#include <memory>
#include <stdexcept>
#include <string>
#include <vector>

#include "framework/display.h"
#include "framework/input.h"
#include "platform/testing.h"
#include "shell/input_router.h"

namespace {

std::vector<std::string> calls;

// Writes down what it is told, and answers as it was told.
class CTracedTask : public CGameTask {
public:
    CTracedTask(const char* name, int32_t priority, int32_t layer) : CGameTask(name, -1, priority, layer) {}
    ~CTracedTask() override { Note("end"); }

    bool Init() override { return onInit(); }
    int32_t Run() override {
        Note("run");
        if (onRun) {
            onRun();
        }
        return runResult;
    }
    bool Draw() override {
        Note("draw");
        return true;
    }
    bool KeyDown(uint32_t, char, uint32_t) override {
        Note("key");
        return takesKeys;
    }
    bool Activate(bool active) override {
        Note(active ? "on" : "off");
        return true;
    }

    std::function<bool()> onInit = [] { return true; };
    bool takesKeys = false;
    int32_t runResult = kTaskContinue;
    std::function<void()> onRun;

private:
    void Note(const char* what) { calls.push_back(std::string(name) + " " + what); }
};

using Calls = std::vector<std::string>;

class TaskList : public testing::Test {
protected:
    void SetUp() override {
        ASSERT_TRUE(ListDisplayDrivers());
        ASSERT_TRUE(OpenDisplay("display", 640, 480, false, "Brennock", kDisplaySoftware));
        InstallInputCallbacks(1);
        DXDispatch();
        g_TasksActive = true;
        calls.clear();
    }

    void TearDown() override { DeleteGameTasks(); }

    static CTracedTask* Add(const char* name, int32_t priority, int32_t layer,
                            UnderModal underModal = UnderModal::kWaits) {
        return AddGameTask(std::make_unique<CTracedTask>(name, priority, layer), underModal);
    }

    static Calls Frame() {
        calls.clear();
        GameFrameTick(g_FrameTask);
        return calls;
    }

    static Calls PressKey() {
        calls.clear();
        DispatchInput(kInputKey, kInputPress, Key::a, 'a', 0);
        return calls;
    }
};

}  // namespace

TEST_F(TaskList, RunsByPriorityAndDrawsByLayer) {
    Add("low", 100, 30);
    Add("high", 500, 20);
    Add("late", 100, 10);
    EXPECT_EQ(Frame(), (Calls{"high run", "low run", "late run", "late draw", "high draw", "low draw"}));
}

TEST_F(TaskList, ATaskEndsThePassOrItself) {
    Add("first", 300, 1);
    CTracedTask* middle = Add("middle", 200, 2);
    Add("last", 100, 3);
    middle->runResult = kTaskEndsPass;
    EXPECT_EQ(Frame(), (Calls{"first run", "middle run", "first draw", "middle draw", "last draw"}));
    middle->runResult = kTaskFinished;
    EXPECT_EQ(Frame(), (Calls{"first run", "middle run", "middle end", "last run", "first draw", "last draw"}));
    EXPECT_FALSE(FindGameTask("middle"));
}

TEST_F(TaskList, ATaskThatCannotBeginLeavesNothing) {
    CTracedTask failing("failing", 1, 1);
    failing.onInit = [] { return false; };
    EXPECT_FALSE(LendGameTask(failing));
    EXPECT_FALSE(FindGameTask("FAILING"));
    failing.onInit = []() -> bool { throw std::runtime_error("no template"); };
    EXPECT_THROW(LendGameTask(failing), std::runtime_error);
    EXPECT_THROW(RunModal(failing), std::runtime_error);
    EXPECT_EQ(Frame(), Calls());
}

TEST_F(TaskList, ALentTaskLeavesAliveAndHearsNoMore) {
    CTracedTask lent("lent", 1, 1);
    ASSERT_TRUE(LendGameTask(lent));
    EXPECT_EQ(PressKey(), (Calls{"lent key"}));
    lent.runResult = kTaskFinished;
    EXPECT_EQ(Frame(), (Calls{"lent run"}));
    EXPECT_EQ(PressKey(), Calls());
}

TEST_F(TaskList, InputGoesToTheHighestThatTakesIt) {
    Add("low", 100, 1);
    CTracedTask* high = Add("high", 500, 2);
    EXPECT_EQ(PressKey(), (Calls{"high key", "low key"}));
    high->takesKeys = true;
    EXPECT_EQ(PressKey(), (Calls{"high key"}));
    high->input.lockCount++;
    EXPECT_EQ(PressKey(), (Calls{"low key"}));
}

// A box over a menu over the game: each holds those below it, and drawing goes from the game up.
TEST_F(TaskList, ModalTasksHoldThoseBelow) {
    Add("game", 500, 5);
    Add("mouse", 100, 30200, UnderModal::kKeepsRunning);
    auto menu = std::make_unique<CTracedTask>("menu", 1, 1);
    auto box = std::make_unique<CTracedTask>("box", 1, 1);
    Calls inBox;
    Calls keys;
    menu->onRun = [&] {
        EXPECT_TRUE(RunModal(*box));
        menu->onRun = nullptr;
        menu->modalDone = true;
        calls.clear();
    };
    int frames = 0;
    box->onRun = [&] {
        if (++frames == 2) {
            inBox = calls;
            keys = PressKey();
            box->modalDone = true;
            EXPECT_EQ(PressKey(), (Calls{"mouse key"}));
        }
        calls.clear();
    };
    EXPECT_TRUE(RunModal(*menu));
    EXPECT_EQ(inBox, (Calls{"game draw", "menu draw", "box draw", "mouse draw", "mouse run", "box run"}));
    EXPECT_EQ(keys, (Calls{"mouse key", "box key"}));
    EXPECT_EQ(calls, (Calls{"game draw", "menu draw", "mouse draw", "game on"}));
    EXPECT_FALSE(IsModalTaskRunning());
}

TEST_F(TaskList, TellsTheTasksOnceThatTheWindowLeftTheFront) {
    Add("game", 500, 5);
    plat::test::Activate(false);
    DXDispatch();
    EXPECT_EQ(Frame(), (Calls{"game off"}));
    EXPECT_EQ(Frame(), Calls());
    EXPECT_EQ(PressKey(), Calls());
    plat::test::Activate(true);
    DXDispatch();
    EXPECT_EQ(Frame(), (Calls{"game on", "game run", "game draw"}));
}

// The window is closed while two modal tasks wait on the stack.
TEST_F(TaskList, TheProgramEndsFromInsideAModalTask) {
    EXPECT_EXIT(
        {
            SetAppExitCallback([](CApplication&) { DeleteGameTasks(); });
            CTracedTask menu("menu", 1, 1);
            CTracedTask box("box", 1, 1);
            menu.onRun = [&] { RunModal(box); };
            box.onRun = [] { plat::test::CloseWindow(); };
            RunModal(menu);
        },
        testing::ExitedWithCode(0), "");
}
