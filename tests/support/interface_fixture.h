// An open display with the widget toolkit over a folder of its own, for tests of interfaces and screens.
#pragma once

#include <gtest/gtest.h>

#include <string>
#include <vector>

#include "framework/display.h"
#include "framework/input.h"
#include "platform/testing.h"
#include "sample/writers/spr_writer.h"
#include "shell/input_router.h"
#include "shell/mouse_task.h"
#include "shell/task_list.h"
#include "widgets/toolkit.h"
#include "widgets/widget_interface.h"

class InterfaceTest : public testing::Test {
protected:
    static constexpr int kWidth = 800;
    static constexpr int kHeight = 600;

    void SetUp() override {
        ASSERT_TRUE(ListDisplayDrivers());
        ASSERT_TRUE(OpenDisplay("display", kWidth, kHeight, false, "Brennock", kDisplaySoftware));
        DXDispatch();
        g_TasksActive = true;
        plat::test::Boxes().clear();
        sandbox.Write("texts.cat", "VASK_CATALOG\n1 \"First\"\n2 \"Second\"\n3 \"Third\"\n");
        WriteSprite("fond", kWidth, kHeight, 0xFF202020);
        WriteSprite("pouce", 20, 10, 0xFFFF0000);
        WriteSprite("leve", 40, 20, 0xFF00FF00);
        WriteSprite("appuye", 40, 20, 0xFFFFFF00);
        WriteSprite("eteint", 40, 20, 0xFF00FFFF);
        WriteSprite("tuile", 32, 32, 0xFF0000FF);
        plat::test::UseManualClock();
        InitWidgetToolkit("", ".txt", "", "texts.cat", "arial", 12);
    }

    void TearDown() override {
        DeleteGameTasks();
        ShutdownWidgetToolkit();
    }

    // A picture of one colour, 0xAARRGGBB, for interfaces of this resolution.
    void WriteSprite(const std::string& name, int width, int height, uint32_t colour) const {
        const std::vector<uint32_t> pixels(static_cast<size_t>(width) * static_cast<size_t>(height), colour);
        sandbox.Write("800X600/" + name + ".spr", WriteSpr({{width, height, pixels}}));
    }
    void WriteTemplate(const std::string& name, const std::string& content) const {
        sandbox.Write("Int" + name + ".txt", content);
    }

    // The mouse and the keyboard as the tasks hear them.
    static void MoveMouse(int x, int y) { DispatchInput(kInputMouseMove, 0, x, y, 0); }
    static void Press(int x, int y) {
        MoveMouse(x, y);
        DispatchInput(kInputLeftButton, kInputPress, x, y, 0);
    }
    static void Release(int x, int y) { DispatchInput(kInputLeftButton, kInputRelease, x, y, 0); }
    static void Click(int x, int y) {
        Press(x, y);
        Release(x, y);
    }
    static void ClickOn(const CWidgetObjet& widget) { Click(widget.GetCenter().x, widget.GetCenter().y); }
    static void TapKey(uint32_t key, char character = 0) {
        for (const uint32_t sub : {kInputPress, kInputRelease}) {
            DispatchInput(kInputKey, sub, static_cast<int32_t>(key), character, 0);
        }
    }
    static void Frame(double seconds = 0.02) {
        plat::test::Advance(seconds);
        GameFrameTick(g_FrameTask);
    }

    // 0xRRGGBB, as the player sees it.
    static uint32_t ShownAt(int x, int y) {
        const plat::test::Picture picture = plat::test::Shown();
        return picture.rgb[static_cast<size_t>(y) * picture.w + x];
    }

    plat::test::Sandbox sandbox;
};

// Writes down what its widgets report: "id type param extra".
class CTracedInterface : public CWidgetInterface {
public:
    explicit CTracedInterface(const char* name) : CWidgetInterface(name) { Show(); }
    ~CTracedInterface() override = default;

    bool OnEvent(CWidgetObjet* source, int32_t type, int32_t param, int32_t extra) override {
        std::string event;
        for (const int32_t value : {source->GetId(), type, param, extra}) {
            event += (event.empty() ? "" : " ") + std::to_string(value);
        }
        events.push_back(event);
        return answer;
    }

    std::vector<std::string> TakeEvents() { return std::exchange(events, {}); }

    bool answer = true;

private:
    std::vector<std::string> events;
};

using Events = std::vector<std::string>;
