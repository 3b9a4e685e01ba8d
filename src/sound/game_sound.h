// The game's sound: its one library object, the devices that the options offer, and the listener.
#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "base/str.h"
#include "sound/sound_manager.h"

struct SoundDeviceEntry {
    CStr description;  // as the settings show and store it
    CStr driver;
    bool hardware3D;
    bool certified;
    bool pcm16Bit;  // of the primary format
    bool stereo;
};

struct SndDistances {
    float min = 3.0f;
    float max = 30.0f;
};

extern std::unique_ptr<SoundManager> g_SoundManager;  // from InitSound to ShutdownSound
extern std::vector<SoundDeviceEntry> g_SoundDeviceTable;
extern bool g_SoundEnabled;     // a device is selected
extern bool g_Sound3DEnabled;   // and sounds have places in space
extern bool g_SoundEmulated3D;  // the device has no 3D of its own
extern CStr g_SoundDeviceName;  // of the selected device
extern CStr g_SoundErrorText;   // why InitSound failed
extern SndDistances g_DefaultSndDistances;
extern float g_DefaultSndRolloff;

// Opens the library and lists the devices. With a device selected, only the defaults change.
bool InitSound(float minDistance, float maxDistance, float rolloff);
// Also closes the streams. Does nothing when there is nothing to shut down.
void ShutdownSound();

// In the table; -1 for a name that no device has.
int32_t FindSoundDevice(const CStr& description);
bool SelectSoundDevice(HWND window, int32_t index, bool want3D);
// Also closes the streams.
bool ReleaseSoundDevice();

void SetReverseStereo(bool on);

// Both need 3D sound, or they answer false.
bool SetSoundRolloff(float rolloff, bool commit);  // -1 is the default
bool CommitSoundListener();
