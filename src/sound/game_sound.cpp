#include "sound/game_sound.h"

#include <algorithm>

#include "sound/snd_stream.h"

std::unique_ptr<SoundManager> g_SoundManager;
std::vector<SoundDeviceEntry> g_SoundDeviceTable;
bool g_SoundEnabled = false;
bool g_Sound3DEnabled = false;
bool g_SoundEmulated3D = false;
CStr g_SoundDeviceName;
CStr g_SoundErrorText;
SndDistances g_DefaultSndDistances;
float g_DefaultSndRolloff = 1.0f;

namespace {

bool isReversed = false;

SoundDeviceEntry EntryOf(const SmDeviceInfo& info) {
    return {.description = info.description.c_str(),
            .driver = info.driver.c_str(),
            .hardware3D = info.caps.dwMaxHw3DAllBuffers > 0,
            .certified = (info.caps.dwFlags & DSCAPS_CERTIFIED) != 0,
            .pcm16Bit = (info.caps.dwFlags & DSCAPS_PRIMARY16BIT) != 0,
            .stereo = (info.caps.dwFlags & DSCAPS_PRIMARYSTEREO) != 0};
}

}  // namespace

bool InitSound(float minDistance, float maxDistance, float rolloff) {
    g_DefaultSndDistances = {minDistance, maxDistance};
    g_DefaultSndRolloff = rolloff;
    if (g_SoundEnabled) {
        return true;
    }
    ShutdownSound();
    g_SoundManager = std::make_unique<SoundManager>();
    if (!g_SoundManager->Open(kSoundLibraryVersion, true)) {
        g_SoundErrorText = g_SoundManager->GetLastErrorText();
        return false;
    }
    for (int32_t i = 0; i < g_SoundManager->GetDeviceCount(); ++i) {
        g_SoundDeviceTable.push_back(EntryOf(*g_SoundManager->GetDevice(i)));
    }
    return true;
}

void ShutdownSound() {
    CloseSndStreams();
    g_SoundManager.reset();
    g_SoundDeviceTable.clear();
    g_SoundDeviceName = "";
    g_SoundEnabled = false;
}

int32_t FindSoundDevice(const CStr& description) {
    const auto found = std::find_if(g_SoundDeviceTable.begin(), g_SoundDeviceTable.end(),
                                    [&](const SoundDeviceEntry& device) { return device.description == description; });
    return found != g_SoundDeviceTable.end() ? static_cast<int32_t>(found - g_SoundDeviceTable.begin()) : -1;
}

bool SelectSoundDevice(HWND window, int32_t index, bool want3D) {
    const SmDeviceInfo* info = g_SoundManager ? g_SoundManager->GetDevice(index) : nullptr;
    if (!info) {
        return false;
    }
    const bool hasHardware3D = info->caps.dwMaxHw3DAllBuffers > 0;
    uint32_t mode = kMode2D;
    if (want3D) {
        mode = hasHardware3D ? kMode3D : kMode3D | kModeSoftware3D;
    }
    const bool isSelected = g_SoundManager->SelectDevice(window, info, mode);
    g_SoundEmulated3D = !hasHardware3D;
    if (!isSelected) {
        return false;
    }
    g_SoundEnabled = true;
    g_Sound3DEnabled = want3D;
    g_SoundDeviceName = info->description.c_str();
    // A new device starts the right way round.
    g_SoundManager->SetReverseStereo(isReversed);
    if (want3D) {
        g_SoundManager->SetPrimaryFormat(22050, 16, 2);
        g_SoundManager->SetCoordinateMode(kCoordinatesFlipY);
        g_SoundManager->SetDistanceFactor(1.0f);
        g_SoundManager->SetRolloffFactor(g_DefaultSndRolloff);
        g_SoundManager->CommitListener();
    }
    return true;
}

bool ReleaseSoundDevice() {
    CloseSndStreams();
    g_SoundEnabled = false;
    return g_SoundManager && g_SoundManager->ReleaseDevice();
}

void SetReverseStereo(bool on) {
    isReversed = on;
    if (g_SoundManager) {
        g_SoundManager->SetReverseStereo(on);
    }
}

bool SetSoundRolloff(float rolloff, bool commit) {
    if (!g_Sound3DEnabled || !g_SoundEnabled) {
        return false;
    }
    g_SoundManager->SetRolloffFactor(rolloff == -1.0f ? g_DefaultSndRolloff : rolloff);
    return !commit || g_SoundManager->CommitListener();
}

bool CommitSoundListener() {
    return g_Sound3DEnabled && g_SoundEnabled && g_SoundManager->CommitListener();
}
