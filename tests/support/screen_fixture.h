// The sample adventure's screens, with a player who clicks: for tests of what comes out of them.
#pragma once

#include <string>
#include <vector>

#include "framework/input.h"
#include "framework/keys.h"
#include "shell/settings.h"
#include "shell/task_lists.h"
#include "support/interface_fixture.h"
#include "support/sample_folder.h"
#include "support/saved_game.h"

// What the player does, one after the other: a click on the widget with that id, or a key.
constexpr int32_t kPressReturn = -28;
constexpr int32_t kPressEscape = -1;
constexpr int32_t kPressUp = -200;
constexpr int32_t kPressDown = -208;

class ScreenTest : public InterfaceTest {
protected:
    void SetUp() override {
        InterfaceTest::SetUp();
        ShutdownWidgetToolkit();
        const std::string interfaces = SampleFolder() + "/Interface/";
        InitWidgetToolkit(interfaces.c_str(), ".txt", interfaces.c_str(),
                          (SampleFolder() + "/Locale/english/Catalogs/tarvish.cat").c_str(), "Times New Roman", 18);
        g_InstallRoot = (sandbox.Folder() + "/").c_str();
        g_Settings.folders[kFolderArchive] = "Archive";
        plat::test::SetUtc(2001, 5, 17, 12, 0, 0);
        plat::test::AdvancePerFrame(0.02);
        InstallInputCallbacks(1.0f);
        AddVitalGameTask(std::make_unique<CMouseTask>(), UnderModal::kKeepsRunning);
    }

    void TearDown() override {
        plat::test::OnFrame(nullptr);
        InterfaceTest::TearDown();
    }

    bool Lay(const SavedGame& game) const { return ::Lay(game, (sandbox.Folder() + "/Archive/").c_str()); }

    // From the next picture on. A screen that waits in vain after the last step is closed.
    void Play(std::vector<int32_t> newSteps) {
        steps = std::move(newSteps);
        frame = 0;
        plat::test::OnFrame([this](int) { NextFrame(); });
    }

    static CWidgetInterface* TopScreen() { return dynamic_cast<CWidgetInterface*>(GetTaskLists().CurrentModal()); }

private:
    static constexpr size_t kFramesPerStep = 4;
    static constexpr size_t kPatience = 200;

    void NextFrame() {
        const size_t step = frame / kFramesPerStep;
        const size_t part = frame % kFramesPerStep;
        if (step < steps.size() && (part == 1 || part == 2)) {
            Do(steps[step], part == 1);
        }
        if (++frame == steps.size() * kFramesPerStep + kPatience) {
            ADD_FAILURE() << "The screen is still open.";
            GetTaskLists().CurrentModal()->modalDone = true;
            frame -= kPatience;
        }
    }

    static void Do(int32_t step, bool press) {
        if (step < 0) {
            plat::test::Key(-step, press);
            return;
        }
        if (!press) {
            plat::test::Button(0, false);
            return;
        }
        CWidgetObjet* widget = TopScreen() ? TopScreen()->FindWidget(step) : nullptr;
        ASSERT_TRUE(widget) << "There is no widget " << step << ".";
        g_MouseX = widget->GetCenter().x;
        g_MouseY = widget->GetCenter().y;
        plat::test::Mouse(0, 0, 1);  // the wheel, so that the place is reported
        plat::test::Button(0, true);
    }

    std::vector<int32_t> steps;
    size_t frame = 0;
};
