// A game in progress on the sample adventure: a whole frame, a save, and the way from a save to its first picture.
#include <chrono>
#include <cstdio>
#include <filesystem>
#include <string>
#include <thread>

#include "adventure/events/event_server.h"
#include "benchmarks/ratio.h"
#include "framework/display.h"
#include "framework/input.h"
#include "game/devices.h"
#include "game/game_main.h"
#include "game/quest/hud.h"
#include "game/quest/quest.h"
#include "platform/testing.h"
#include "shell/settings.h"
#include "shell/task_list.h"

namespace {

constexpr double kFrame = 1.0 / 60;
constexpr WorldOptions kOptions = {.shadowMode = ShadowMode::kShadowMaps, .warpCache = true};
constexpr int32_t kSlot = 1;
constexpr int32_t kLine = 1;
constexpr const char* kSaveFolder = "BenchSaves";  // the player's own are left alone

void Frame() {
    GameFrameTick(g_FrameTask);
}

template <class Start>
IQuest& Begin(const Start& start) {
    DeleteQuestTask();
    return AddVitalGameTask(std::make_unique<IQuest>(start, kOptions));
}

void Load() {
    Begin(SaveSlot{kSlot});
    Frame();
}

// The first chapter, once its first lines are over, with the bars up and a line that stays.
IQuest& BeginPlaying() {
    IQuest& quest = Begin(NewGame{.position = {.chapter = 1}, .withOpening = false});
    plat::test::AdvancePerFrame(0.1);
    int calmFrames = 0;
    while (calmFrames < 20) {
        Frame();
        // Voices take their time, whatever the game's clock says.
        std::this_thread::sleep_for(std::chrono::milliseconds(quest.Engine().CurrentLine() == kNone ? 0 : 50));
        const bool isCalm = !quest.IsInTransition() && !quest.Interp()->IsWaiting() && !quest.Hud().IsBusy() &&
                            quest.World().ObjMan().TestEntityState(kPlayerEntity);
        calmFrames = isCalm ? calmFrames + 1 : 0;
    }
    quest.Hud().Toggle();
    quest.Engine().Events().requests.push_back(request::SpeakLine{.line = kLine});
    Frame();
    plat::test::Advance(0.3);
    // The game's time hardly moves while it is measured, so that the story does not go on.
    plat::test::AdvancePerFrame(kFrame / 10);
    Frame();
    if (!quest.Hud().bars.IsBarAtRest() || quest.Engine().CurrentLine() != kLine) {
        std::fputs("The game does not show its bars and a line.\n", stderr);
        QuitGame(1);
    }
    return quest;
}

// One after the other: each changes the state in which the next is measured.
void Measure(const std::string& name, double wanted, CRatioBench::Work work, const char* peer, double peerSeconds) {
    CRatioBench bench;
    bench.Add(name, wanted, std::move(work), peer, peerSeconds);
    bench.Run();
    benchmark::ClearRegisteredBenchmarks();
}

}  // namespace

int main() {
    std::filesystem::current_path(INSTALLATION);
    CApplication app;
    if (!GameMain(app)) {
        return 1;
    }
    g_Settings.folders[kFolderArchive] = kSaveFolder;
    plat::test::UseManualClock();
    plat::test::WaitForDisk(false);  // that time is the disk's own

    const struct {
        const char* name;
        DisplayMode mode;
    } ways[] = {{", device", kDisplayDirect3D}, {", software", kDisplaySoftware}};
    for (const auto& way : ways) {
        DeleteQuestTask();
        CloseDisplayFlag();
        OpenScreen(g_Settings.displayDriver.text, 800, 600, way.mode);
        DXDispatch();
        IQuest& quest = BeginPlaying();
        Measure(std::string("frame with bars and subtitle") + way.name, 0.25, Frame, "frame at 60 Hz", kFrame);
        Measure(
            std::string("save without the wait for the disk") + way.name, 3, [&] { quest.SaveGame(kSlot); },
            "frame at 60 Hz", kFrame);
        Measure(std::string("from a save to its first picture") + way.name, 1, Load, "half a second", 0.5);
    }
    std::filesystem::remove_all(kSaveFolder);
    QuitGame(0);
}
