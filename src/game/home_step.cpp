#include "game/home_step.h"

#include <memory>
#include <optional>

#include "framework/display.h"
#include "game/devices.h"
#include "render/shadow_mode.h"
#include "screens/home/accueil.h"
#include "screens/home/int_load.h"
#include "screens/player.h"
#include "shell/input_router.h"
#include "shell/mouse_task.h"
#include "shell/screen_picture.h"
#include "shell/settings.h"
#include "shell/task_list.h"
#include "widgets/toolkit.h"

namespace {

constexpr struct {
    const char* key;
    bool HomeOptions::*option;
} kOptions[] = {{"display size", &HomeOptions::displaySize},
                {"display accel", &HomeOptions::displayAccel},
                {"display shadow", &HomeOptions::displayShadow},
                {"warp cache", &HomeOptions::warpCache},
                {"sound invert", &HomeOptions::soundInvert}};

HomeOptions ReadOptions() {
    HomeOptions options;
    for (const auto& line : kOptions) {
        options.*line.option = ReadSettingInt("Options", line.key, options.*line.option, true) == 1;
    }
    return options;
}

void SaveProfileOptions(const CAccueil& home) {
    g_User = home.player;
    WriteSetting("Current profile", "user", g_User, true);
    WriteSetting(FormatText("Profile%02u", static_cast<unsigned>(home.player)).c_str(), "Side", home.side, true);
    for (const auto& line : kOptions) {
        WriteSetting("Options", line.key, home.options.*line.option, true);
    }
    WriteSetting("Options", "display drv", home.GetGraphicsCardName().text, true);
    StoreSoundDevice(home.GetSoundCardName());
}

// The home screen while it runs, for the end of the program to find.
class COpenHome : public CAccueil {
public:
    static inline COpenHome* current = nullptr;

    explicit COpenHome(const HomeOptions& options) : CAccueil(g_User, options, g_GameStarted) { current = this; }
    ~COpenHome() override { current = nullptr; }
};

// The cursor is made for one resolution, so the new screen gets a new one.
void ReplaceMouse(bool visible) {
    delete FindMouseTask();
    auto mouse = std::make_unique<CMouseTask>();
    mouse->visible = visible;
    const POINT place = GetMousePosition();
    mouse->MouseMove(place.x, place.y, 0);
    AddVitalGameTask(std::move(mouse), UnderModal::kKeepsRunning);
}

void ReopenScreen(const char* driver, int32_t width, int32_t height, bool accelerated, bool showMouse) {
    CloseDisplayFlag();
    OpenScreen(driver, width, height, accelerated ? kDisplayDirect3D : kDisplaySoftware);
    SetInterfaceResolution(-1);
    ReplaceMouse(showMouse);
}

void OpenHomeDisplay(bool accelerated) {
    constexpr int32_t kHomeWidth = 800;
    constexpr int32_t kHomeHeight = 600;
    if (g_ScreenWidth == kHomeWidth) {
        SetMouseVisible(true);
        return;
    }
    CStr driver;
    ReadSettingString("Options", "display drv", driver, "display", true);
    ReopenScreen(driver.text, kHomeWidth, kHomeHeight, accelerated, true);
}

void ApplyDisplayChoice(const CAccueil& home) {
    const HomeOptions& chosen = home.options;
    const int32_t width = chosen.displaySize ? 800 : 640;
    const int32_t height = chosen.displaySize ? 600 : 480;
    const CStr driver = home.GetGraphicsCardName();
    const uint32_t mode = chosen.displayAccel ? kDisplayDirect3D : kDisplaySoftware;
    if (driver != g_DisplayDriverName || g_ScreenWidth != width || g_DisplayMode != mode) {
        ReopenScreen(driver.text, width, height, chosen.displayAccel, false);
    }
}

// Quitting ends the program here.
void AskPlayer(StartRequest& request) {
    const HomeOptions options = ReadOptions();
    OpenHomeDisplay(options.displayAccel);
    const auto home = std::make_unique<COpenHome>(options);
    const int32_t exit = home->DoModal();
    SaveProfileOptions(*home);
    switch (exit) {
        case CAccueil::kExitNewGame:
            break;
        case CAccueil::kExitContinue:
            request.restore = true;
            break;
        case CAccueil::kExitRestore:
            request.restore = true;
            request.slot = home->saveSlot;
            request.side = home->side;
            break;
        default:
            QuitGame(0);
    }
    SetMouseVisible(false);
    ApplyDisplayChoice(*home);
    ChangeSoundDevice(home->GetSoundCardName(), home->options.soundInvert);
    request.warpCache = home->options.warpCache;
    g_ShadowMode =
        static_cast<int32_t>(home->options.displayShadow ? ShadowMode::kShadowMaps : ShadowMode::kGroundShade);
    ShowCoverPicture();
}

int32_t FindNewestAutomaticSide() {
    const std::optional<SaveHeader> celte = ReadSave(g_User, 0, kCelte);
    const std::optional<SaveHeader> paladin = ReadSave(g_User, 0, kPaladin);
    return celte && (!paladin || CIntLoad::IsSaveNewer(*celte, *paladin)) ? kCelte : kPaladin;
}

}  // namespace

void KeepHomeChoices() {
    if (COpenHome* home = COpenHome::current) {
        home->CollectOptions();
        SaveProfileOptions(*home);
    }
}

bool HasHomeScreen() {
    return ReadSettingInt("Debug", "Accueil", 0, false) == 1;
}

StartRequest RunHomeScreen() {
    StartRequest request;
    CStr side;
    ReadSettingString("Debug", "Side", side, "celte", false);
    request.side = side == "paladin" ? kPaladin : kCelte;
    if (HasHomeScreen()) {
        AskPlayer(request);
    }
    if (request.restore && request.slot == 0) {
        request.side = FindNewestAutomaticSide();
    }
    request.softBilinear = ReadSettingInt("Display", "Soft Bilinear", 0, false) == 1;
    return request;
}
