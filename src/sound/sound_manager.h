// The sound library: one object that plays sounds and streams, flat or placed in space.
//
// Operations answer true or false and never throw; GetLastErrorText says what failed. All run on the main thread.
#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <mutex>
#include <optional>
#include <string>
#include <vector>

#include "base/str.h"
#include "base/vector.h"
#include "sound/sound_archive.h"
#include "sound/sound_buffers.h"
#include "sound/sound_streams.h"

constexpr int32_t kSoundLibraryVersion = 108017;

struct SmDeviceInfo {
    static constexpr uint32_t kSize = 24;

    uint32_t size = kSize;
    std::optional<GUID> guid;  // none for the default device
    std::string description;
    std::string driver;
    DSCAPS caps = {};
    DWORD speakerConfig = 0;
};

// The mode of SelectDevice: exactly one of kMode3D and kMode2D, with any of the others.
constexpr uint32_t kMode3D = 1;
constexpr uint32_t kMode2D = 2;
constexpr uint32_t kModeKeepInstances = 16;  // an instance outlives the end of its sound
constexpr uint32_t kModeSoftware3D = 32;     // the library works out volume and place from the listener

// How vectors reach the library: unchanged, with y negated, or through the caller's function.
constexpr int32_t kCoordinatesFlipY = 2;
constexpr int32_t kCoordinatesConverter = 4;
using SmCoordinateConverter = void (*)(D3DVECTOR& vector);

// The flags of a start.
constexpr uint32_t kPlayLooping = 1;
constexpr uint32_t kPlayNextParams = 2;  // as SetNextPlayParams says
constexpr uint32_t kPlayFlags = kPlayLooping | kPlayNextParams;

class SoundManager {
public:
    SoundManager();
    ~SoundManager();
    SoundManager(const SoundManager&) = delete;
    SoundManager& operator=(const SoundManager&) = delete;

    // ---- Devices ----

    // Finds the devices. With `checkVersion`, only if the sound system is new enough.
    bool Open(int32_t version, bool checkVersion);
    // True when a device was in use and could be released.
    bool Close();
    int32_t GetDeviceCount() const { return static_cast<int32_t>(devices.size()); }
    const SmDeviceInfo* GetDevice(int32_t index) const;
    bool SelectDevice(HWND window, const SmDeviceInfo* device, uint32_t mode);
    // Ends all that plays. Sounds and streams stay with their owners.
    bool ReleaseDevice();
    bool SetPrimaryFormat(uint16_t rate, uint16_t bits, uint16_t channels);
    IDirectSound* DirectSound() const { return device.sound.get(); }
    const char* Banner() const { return banner; }
    const std::string& SystemVersion() const { return systemVersion; }

    // ---- The listener. Nothing changes until CommitListener. ----

    bool SetCoordinateMode(int32_t mode, SmCoordinateConverter converter = nullptr);
    bool SetDistanceFactor(float value);
    bool SetRolloffFactor(float value);
    bool SetListenerPosition(const CVector3& position);
    bool SetListenerOrientation(const CVector3& front, const CVector3& top);
    bool CommitListener();
    void SetReverseStereo(bool on) { device.reverseStereo = on; }

    // ---- Errors ----

    int32_t GetLastErrorCode() const { return lastError.code; }
    int32_t GetLastErrorDetail() const { return lastError.detail; }
    const char* GetLastErrorText() const { return GetSoundErrorText(lastError.code, lastError.detail); }

    // Notes for the developer, sent to the debugger output while `isDebugging` is set.
    bool isDebugging = false;
    void SndDebugPrint(const char* format, ...) const PRINTF_FORMAT(2, 3);

    // ---- Sounds ----

    bool LoadSound(const char* path, SmSound* sound, uint32_t flags);
    bool LoadSoundFromUser(const char* name, SmSound* sound, const SmSource& source, uint32_t flags);
    bool FreeSound(SmSound* sound);
    // These act on every buffer of the sound.
    bool IsSoundPlaying(SmSound* sound);
    bool StopSound(SmSound* sound);
    bool PauseSound(SmSound* sound);
    bool ResumeSound(SmSound* sound);
    bool SetSoundVolume(SmSound* sound, int32_t volume);

    // ---- Playing. `instance` is what the calls below take. ----

    bool Play2D(SmSound* sound, uint32_t flags, int32_t* instance);
    bool Play3D(SmSound* sound, const Sm3DParams* params, uint32_t flags, int32_t* instance);
    // For the next start with kPlayNextParams. Pan -100 to 100, volume 0 to 100; a frequency of 0 is the sound's own.
    bool SetNextPlayParams(int32_t pan, int32_t volume, uint32_t frequency, uint32_t position);
    bool StopInstance(int32_t index);
    bool PauseInstance(int32_t index);
    bool ResumeInstance(int32_t index);
    bool SetInstanceVolume(int32_t index, int32_t volume);
    bool IsInstancePlaying(int32_t index);
    // Lets the sound play on by itself, unless it has one of the flags: its buffer is free again once it has ended.
    void ReleaseInstance(int32_t index, uint32_t endingFlags = SmBuffer::kPaused);
    // Which start an index stands for; the index itself is used again for other sounds. 0 for none.
    uint32_t GetStartNumber(int32_t index) const;

    // ---- Streams ----

    bool StreamFile(const char* path, uint32_t flags, SmStream** stream, const SmSource& source);
    // The same for a source in space.
    bool LoadSoundUser(const char* path, const Sm3DParams* params, uint32_t flags, SmStream** stream,
                       const SmSource& source);
    bool SetStreamBlockParams(uint32_t count, uint32_t size);
    bool StopStream(SmStream* stream);
    bool PauseStream(SmStream* stream);
    bool ResumeStream(SmStream* stream);
    bool IsStreamPlaying(SmStream* stream);
    bool SetStreamVolume(SmStream* stream, int32_t volume);
    bool FreeStream(SmStream* stream);

    // ---- Sources in space ----

    bool Init3DParams(Sm3DParams* params);
    bool Set3DConeAngles(Sm3DParams* params, uint32_t inside, uint32_t outside);
    bool Set3DConeOrientation(Sm3DParams* params, const CVector3& direction);
    bool Set3DConeOutsideVolume(Sm3DParams* params, int32_t volume);
    bool Set3DMinDistance(Sm3DParams* params, float distance);
    bool Set3DMaxDistance(Sm3DParams* params, float distance);
    bool Set3DPosition(Sm3DParams* params, const CVector3& position);
    bool Apply3DToInstance(int32_t index, const Sm3DParams* params);
    bool Apply3DToStream(SmStream* stream, const Sm3DParams* params);

    // ---- Packed archives ----

    bool InstallArchiveHook();
    bool RemoveArchiveHook();
    std::string RewriteArchivePath(const char* path);

private:
    // Which buffer a start asks for.
    enum Kind : uint32_t { kKind3D = 1, kKind2D = 2, kKindStream = 8, kKindSoftware3D = 0x20 };

    struct NextPlayParams {
        int32_t pan = 0;
        int32_t volume = 100;
        uint32_t frequency = 0;
        uint32_t position = 0;
    };

    // As the published reverb property takes them: those of a room.
    struct ReverbSettings {
        uint32_t environment = 2;
        float volume = 0.417f;
        float decayTime = 0.4f;
        float damping = 0.666f;
    };

    // What begins afresh with each selected device.
    struct Device {
        static constexpr uint32_t kUnprobed = 1, kListenerReverb = 2, kBufferReverb = 4;

        bool isSelected = false;
        HWND window = nullptr;
        uint32_t mode = kMode2D;
        InterfacePtr<IDirectSound> sound;
        InterfacePtr<IDirectSoundBuffer> primary;
        bool usesSoftwareBuffers = false;

        InterfacePtr<IDirectSound3DListener> listenerOutput;
        DS3DLISTENER listener{sizeof(DS3DLISTENER), {}, {}, {0, 0, 1}, {0, 1, 0}, 1.0f, 1.0f, 1.0f};
        bool isListenerDirty = false;
        ReverbSettings reverb;
        bool isReverbDirty = false;  // the game keeps the reverb of a room
        uint32_t reverbCaps = kUnprobed | kListenerReverb | kBufferReverb;
        int32_t coordinateMode = 1;
        SmCoordinateConverter converter = nullptr;
        bool reverseStereo = false;

        std::vector<std::shared_ptr<SmBuffer>> buffers;  // null is a free place
        uint32_t bufferBytes = 0;
        NextPlayParams nextPlay;
        uint32_t streamBlockCount = 32;
        uint32_t streamBlockBytes = 8192;
    };

    // Each answers false, so that a failed step can return it.
    bool Fail(int32_t code, int32_t detail = 0);
    // Keeps the error, if there is one. True without.
    bool Report(SmError error);
    // How operations begin: without an error, and with what they need.
    bool Begin();
    bool Begin3D();

    // Devices and the listener (sound_manager.cpp).
    bool CheckSystemVersion();
    bool GetDSoundVersion(int32_t& major, int32_t& minor);
    bool EnumerateDevices();
    bool PrepareDevice();
    bool CreatePrimaryBuffer();
    bool ChangeListener(const std::function<void(DS3DLISTENER&)>& change);
    void ProbeReverb(SmBuffer& buffer);
    bool CommitReverb();
    D3DVECTOR Convert(const CVector3& vector) const;

    // Samples (sound_files.cpp).
    bool OpenSource(const char* name, const SmSource& source, SmFormat& format);
    bool ReadData(SmSound& sound);

    // Buffers, each known by its place in the table; -1 for none (sound_buffers.cpp).
    static bool IsFit(const SmBuffer& buffer, uint32_t kind);
    int32_t FindFreeBuffer(SmSound& sound, uint32_t kind);
    int32_t FindIdleBuffer() const;
    int32_t DuplicateBuffer(int32_t original, uint32_t kind);
    int32_t CreateBuffer(SmSound& sound, uint32_t kind);
    int32_t AddBuffer(std::shared_ptr<SmBuffer> buffer);
    void GiveToSound(int32_t index, SmSound& sound);
    void TakeFromSound(int32_t index);
    void DebugPrintBuffers(const char* change, int32_t index, const SmSound& sound) const;
    bool CreateOutput(SmBuffer& buffer, WAVEFORMATEX format, uint32_t byteCount, uint32_t kind);
    bool PrepareBuffer(SmBuffer& buffer, uint32_t kind);
    bool FillBuffer(SmBuffer& buffer, SmSound& sound);
    void ReleaseBuffer(SmBuffer& buffer);
    SmError SetVolume(SmBuffer& buffer, int32_t volume) const;
    SmError SetPan(SmBuffer& buffer, int32_t pan) const;

    // Playing (sound_playing.cpp).
    uint32_t KindOf3D() const;
    bool StartSound(SmSound& sound, const Sm3DParams* params, uint32_t flags, int32_t& instance);
    bool StartBuffer(SmBuffer& buffer, uint32_t flags);
    SmBuffer* FindInstance(int32_t index);
    bool CheckInstance(SmBuffer& buffer);
    template <class Operation>
    bool ForEachBuffer(SmSound* sound, Operation operation);

    // Streams (sound_streams.cpp).
    bool CreateStream(const char* path, const Sm3DParams* params, uint32_t flags, SmStream** stream,
                      const SmSource& source);
    void LayOutBlocks(SmStream& stream, const SmFormat& format) const;
    bool StartShort(SmStream& stream, const char* path, const Sm3DParams* params);
    bool StartRing(SmStream& stream, const SmFormat& format, const Sm3DParams* params);
    template <class OnSound, class OnRing>
    bool OnStream(SmStream* stream, OnSound onSound, OnRing onRing);

    // Sources in space (sound_3d.cpp).
    template <class Change>
    bool ChangeSource(Sm3DParams* params, Change change);
    void Apply3D(SmBuffer& buffer, const Sm3DParams& params);
    void UpdateSoftware3D(SmBuffer& buffer);
    void UpdateSoftware3D();

    const char* banner = "";
    std::string systemVersion;
    std::vector<SmDeviceInfo> devices;
    Device device;
    SmError lastError;

    std::mutex bufferLock;  // held by the threads of streams while they call back, and by who stops one
};
