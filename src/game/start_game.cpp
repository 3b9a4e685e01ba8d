#include "game/start_game.h"

#include <memory>

#include "base/debug_trace.h"
#include "game/home_step.h"
#include "game/installation.h"
#include "game/quest/quest.h"
#include "shell/screen_picture.h"
#include "shell/settings.h"
#include "shell/task_list.h"

namespace {

std::unique_ptr<IQuest> MakeQuest(const StartRequest& request) {
    const WorldOptions options = {static_cast<ShadowMode>(g_ShadowMode), request.warpCache, request.softBilinear};
    const bool paladin = request.side == kPaladin;
    if (request.restore) {
        return std::make_unique<IQuest>(SaveSlot{request.slot, paladin}, options);
    }
    return std::make_unique<IQuest>(NewGame{{paladin, request.quest, request.chapter}}, options);
}

}  // namespace

void StartGame() {
    const StartRequest request = RunHomeScreen();
    // Without its settings, the game would ask for each of its files in vain.
    if (g_Settings.automatonScript.length == 0) {
        ReportMissingInstallation();
    }
    DebugTrace << "Start: " << (request.restore ? "save " : "new game ") << request.slot << ", side " << request.side
               << '\n';
    IQuest* quest = AddGameTask(MakeQuest(request));
    if (!quest) {
        // Without a home screen, the next frame would only try the same again.
        if (!HasHomeScreen()) {
            QuitGame(1);
        }
        return;
    }
    g_GameStarted = true;
    quest->Activate(false);
    FadeScreenOut();
    quest->Activate(g_TasksActive);
}
