// The home screen: how soon the program shows its first picture, and what a frame costs in which nothing happens.
#include <chrono>
#include <cstdlib>
#include <cstring>
#include <fstream>
#include <string>
#include <thread>
#include <vector>

#include "benchmarks/ratio.h"
#include "framework/display.h"
#include "screens/home/int_accueil.h"
#include "shell/bulle_task.h"
#include "shell/mouse_task.h"
#include "shell/task_list.h"
#include "widgets/toolkit.h"

namespace {

constexpr const char* kInterfaces = INSTALLATION "/Interface/";

// Both programs open a window on a display that shows nothing, and end. The game accepts such a display only headless:
// it makes its pictures, but does not hand them to the window.
void Start(const char* program) {
    const std::string command = std::string("cd '" INSTALLATION
                                            "' && PLAT_HEADLESS=1 SDL_VIDEODRIVER=dummy "
                                            "SDL_AUDIODRIVER=dummy PLAT_SCRIPT=\"$PLAT_HOME/first_picture.script\" '") +
                                program + "'";
    if (std::system(command.c_str()) != 0) {
        std::exit(1);
    }
}

// The three pictures before the game's cover are black.
void WriteScript() {
    std::ofstream(std::string(std::getenv("PLAT_HOME")) + "/first_picture.script") << "frame 4 close\n";
}

}  // namespace

int main() {
    WriteScript();
    if (!ListDisplayDrivers() || !OpenDisplay("display", 800, 600, false, "Brennock", kDisplaySoftware)) {
        return 1;
    }
    InitWidgetToolkit(kInterfaces, ".txt", kInterfaces, INSTALLATION "/Locale/english/Catalogs/tarvish.cat",
                      "Times New Roman", 18);
    g_TasksActive = true;
    AddVitalGameTask(std::make_unique<CMouseTask>(), UnderModal::kKeepsRunning);
    AddVitalGameTask(std::make_unique<CBulleTask>(), UnderModal::kKeepsRunning);
    AddVitalGameTask(std::make_unique<CIntAccueil>("Acce8", 1));
    std::vector<uint16_t> from(800 * 600);
    std::vector<uint16_t> to(from.size());

    CRatioBench bench;
    bench.Add(
        "idle frame of the home screen", 10, [] { GameFrameTick(g_FrameTask); }, "memcpy",
        [&] { std::memcpy(to.data(), from.data(), from.size() * sizeof from[0]); });
    bench.Add(
        "first picture, and the program's end", 1, [] { Start(INSTALLATION "/Brennock"); }, "SDL window+0.5s",
        [] {
            Start(SDL_WINDOW);
            std::this_thread::sleep_for(std::chrono::milliseconds(500));
        });
    const int result = bench.Run();
    DeleteGameTasks();
    return result;
}
