#include "game/devices.h"

#include <algorithm>

#include "base/system.h"
#include "framework/app.h"
#include "framework/display.h"
#include "game/game_main.h"
#include "shell/settings.h"
#include "sound/game_sound.h"
#include "sound/snd_stream.h"

namespace {

constexpr const char* kNoDevice = "_none_";

// The first device stands in for one that is gone.
void SelectDevice(const CStr& name) {
    if (SelectSoundDevice(g_Screen.Window(), std::max(FindSoundDevice(name), 0), true)) {
        InitSndStreams();
    }
}

}  // namespace

void OpenScreen(const char* driver, int32_t width, int32_t height, uint32_t mode) {
    if (!ListDisplayDrivers() || !OpenDisplay(driver, width, height, g_Settings.fullscreen, "Brennock", mode)) {
        FatalExit(1, "Could not initialize display:\nApplication aborted...");
    }
    SetWindowIcon(g_hInstance, g_Screen.Window());
}

void OpenSound() {
    InitSound(static_cast<float>(ReadSettingInt("Sound", "MinDist", 300, false)) / 100.0f,
              static_cast<float>(ReadSettingInt("Sound", "MaxDist", 3000, false)) / 100.0f,
              static_cast<float>(ReadSettingInt("Sound", "Rolloff", 10, false)) / 10.0f);
    CStr device;
    ReadSettingString("Options", "sound drv", device, "", true);
    if (device != kNoDevice) {
        SelectDevice(device);
        SetReverseStereo(ReadSettingInt("Options", "sound invert", 0, true) == 1);
    }
}

void ChangeSoundDevice(const CStr& device, bool reverseStereo) {
    SetReverseStereo(reverseStereo);
    if (g_SoundEnabled && device == g_SoundDeviceName) {
        return;
    }
    ReleaseSoundDevice();
    if (device.length) {
        SelectDevice(device);
    }
}

void StoreSoundDevice(const CStr& device) {
    WriteSetting("Options", "sound drv", device.length ? device.text : kNoDevice, true);
}
