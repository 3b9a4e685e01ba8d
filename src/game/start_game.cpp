#include "game/start_game.h"

#include <memory>

#include "base/debug_trace.h"
#include "game/home_step.h"
#include "game/installation.h"
#include "shell/picture_task.h"
#include "shell/screen_picture.h"
#include "shell/task_list.h"

namespace {

// It shows already when the home screen is left, so a click does not fade it into itself.
class CCover : public CPictureTask {
public:
    CCover() : CPictureTask(GetScreensFolder().text, "Couv") {}
    bool LButtonUp(int32_t, int32_t, uint32_t) override {
        modalResult = modalDone = true;
        return false;
    }
};

// There is no quest to play yet: the game's cover shows until a click. Without a home screen to return to, the program
// ends then.
void ShowCoverUntilClick(const StartRequest& request) {
    DebugTrace << "Start: " << (request.restore ? "save " : "new game ") << request.slot << ", side " << request.side
               << '\n';
    g_GameStarted = true;
    CCover cover;
    const bool shown = RunModal(cover);
    if (shown) {
        FadeScreenOut();
    }
    if (HasHomeScreen()) {
        return;
    }
    if (!shown) {
        ReportMissingInstallation();
    }
    QuitGame(0);
}

}  // namespace

std::function<void(const StartRequest&)> g_StartQuest = ShowCoverUntilClick;

void StartGame() {
    g_StartQuest(RunHomeScreen());
}
