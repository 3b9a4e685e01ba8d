// Drives the program without display or sound card, as a player would. Always compiled in.
//
// The environment: PLAT_HOME (registry file, locks), PLAT_CDROM (the folder in drive D:), PLAT_HEADLESS=1 (no window,
// no sound card), PLAT_MSGBOX (ok, cancel, yes or no: the answer to every box), PLAT_DEBUG (debug output on stderr),
// PLAT_SCRIPT (a file of keys, clicks and screen shots by frame). Each test process needs a PLAT_HOME of its own, or
// it takes the others for a running game.
#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <string>
#include <vector>

#include "platform/dsound.h"

namespace plat::test {

// Whether a file that replaces another is first brought to the disk. Gives what held before.
bool WaitForDisk(bool on);

// A temporary folder that is home and current folder, and an empty disc drive. Nothing waits for the disk while it
// lives. Puts everything back at its end.
class Sandbox {
public:
    Sandbox();
    ~Sandbox();
    Sandbox(const Sandbox&) = delete;
    Sandbox& operator=(const Sandbox&) = delete;

    const std::string& Folder() const { return folder; }  // on this machine, without a separator at its end
    // Writes a file below the folder, with the folders above it.
    void Write(const std::string& name, const std::string& content) const;
    // The whole content; empty for a missing file.
    std::string Read(const std::string& name) const;

private:
    std::string folder, oldFolder, oldHome, oldDisc;
    bool hadHome;
    bool waitedForDisk = WaitForDisk(false);
};

// The folder in drive D:. Its name is the volume label; null takes the disc out.
void SetDisc(const char* hostFolder);
// Drive D: holds what a player's would: PLAT_CDROM, or the disc mounted last by the mount table and the volumes' labels
// below this folder, in "proc" and "dev".
void SetSystemRoot(const char* hostFolder);

// ---- Time ----
void UseManualClock();
void Advance(double seconds);
void AdvancePerFrame(double seconds);  // with each picture shown
void SetUtc(int year, int month, int day, int hour, int minute, int second);

// ---- Input, as if from the host ----
void Key(int dikCode, bool down, char character = 0);
void Mouse(int dx, int dy, int wheel = 0);
void Button(int index, bool down);
void Activate(bool on);
void CloseWindow();

// ---- Picture ----
struct Picture {
    int w = 0, h = 0;
    std::vector<uint32_t> rgb;  // 0x00RRGGBB
};
Picture Shown();
bool SavePng(const char* file);
void OnFrame(std::function<void(int frame)> callback);  // on the main thread, after each picture shown

// ---- Boxes, faults, traces ----
struct Box {
    std::u16string title, text;
    uint32_t style;
    int answer;
};
std::vector<Box>& Boxes();
void Answer(int button);  // to the next box; several answers queue up

// Makes a call fail, once `after` more calls have succeeded. `call` is the function ("WriteFile") or class and method
// ("IDirectDrawSurface::Flip"); `result` is what it returns, or GetLastError when the call has no code to return.
void FailNext(const char* call, int32_t result, int times = 1, int after = 0);

std::vector<std::string>& DebugLines();
std::vector<std::string>& Started();  // the programs that CreateProcessA was asked for

// ---- Sound ----

// Switches the real output off for good and mixes that many frames (left, right; 44100 a second) on the caller's
// thread. Call it with 0 before the first sound, or the output plays the beginning.
std::vector<int16_t> PullSound(int frames);

// What the layer knows of each secondary buffer that lives, the oldest first.
struct SoundBuffer {
    uint32_t bytes, position;
    bool playing, looping;
    int volume, pan;  // hundredths of a decibel
    uint32_t frequency;
    DS3DBUFFER source;
};
std::vector<SoundBuffer> SoundBuffers();
DS3DLISTENER Listener();

struct PropertyCall {
    GUID set;
    uint32_t id;
    std::vector<uint8_t> data;
};
std::vector<PropertyCall>& PropertyCalls();  // IKsPropertySet::Set

void SetSoundCaps(const DSCAPS& caps, bool propertySets);
void SetFileVersion(const char* text);  // of "dsound.dll"; null takes it away

// ---- Machine ----
void AddModule(const char* name, std::map<std::string, void*> entries);

struct CpuDescription {
    bool cpuid = true;                    // the instruction exists
    std::string vendor;                   // 12 characters
    uint32_t signature = 0;               // leaf 1, EAX
    uint32_t features = 0;                // leaf 1, EDX
    uint32_t extendedFeatures = 0;        // leaf 0x80000001, EDX
    bool sse = true;                      // the system supports SSE
    std::function<uint64_t()> timeStamp;  // the real counter when empty
};
void SetCpu(CpuDescription cpu);

void SetCommandLine(const char* line);
void SetSystemVersion(uint32_t platform, uint32_t major);
void SetDirectXLevel(int level);
void SetScreen555(bool on);

}  // namespace plat::test
