// Sounds, and the buffers that they play from.
//
// A sound keeps its samples; the library copies them into buffers of the sound system, one for each time that the sound
// is heard at once. Each start is an instance, known by the index of its buffer.
#pragma once

#include <atomic>
#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "framework/interface_ptr.h"
#include "platform/dsound.h"
#include "sound/sound_3d.h"
#include "sound/sound_errors.h"

class SmNotifier;

constexpr uint32_t kLowestFrequency = 100;  // of the sound system
constexpr uint32_t kHighestFrequency = 100'000;

struct SmFormat {
    uint32_t dataBytes = 0;
    uint32_t rate = 0;
    uint32_t bits = 0;
    uint32_t channels = 0;
};

// Where samples come from: functions of the caller. While a stream plays, its thread reads and seeks; no two streams do
// so at once.
struct SmSource {
    bool (*open)(const char* name, SmFormat& format, void* user) = nullptr;
    bool (*read)(void* destination, uint32_t byteCount, void* user) = nullptr;  // true when it delivered them all
    // Streams only. Returns the new position.
    static constexpr int kFromStart = 1, kFromHere = 2, kFromEnd = 4;
    int32_t (*seek)(int32_t offset, int origin, void* user) = nullptr;
    void (*close)(void* user) = nullptr;
    // With SmSound::kFilledByCallback: writes the whole buffer.
    void (*fill)(void* destination, uint32_t byteCount, void* user) = nullptr;

    void* user = nullptr;
    std::shared_ptr<void> keeper;  // set when the sound is to own what `user` points at
};

// Its owner keeps it until SoundManager::FreeSound.
struct SmSound {
    static constexpr uint32_t kSize = 96;
    static constexpr uint32_t kReadOnDemand = 0x200;        // read again for each buffer and not kept
    static constexpr uint32_t kFilledByCallback = 0x40000;  // SmSource::fill writes the buffers

    uint32_t size = 0;  // kSize while the sound is loaded
    std::string name;
    std::unique_ptr<uint8_t[]> data;  // none when read on demand
    uint32_t dataBytes = 0;
    WAVEFORMATEX format = {};
    std::vector<int32_t> buffers;  // indices into the library's table; -1 is a free place
    SmSource source;
    uint32_t flags = 0;
};

// One buffer of the sound system. The library keeps them in a table.
struct SmBuffer {
    static constexpr uint32_t kLooping = 0x1;        // as last started
    static constexpr uint32_t kStopRequested = 0x4;  // of a stream: for good
    static constexpr uint32_t kRing = 0x10;          // of a stream: always goes round
    static constexpr uint32_t kPaused = 0x40;
    static constexpr uint32_t kHeld = 0x80080;  // an instance refers to it
    static constexpr uint32_t kNotifies = 0x100;
    static constexpr uint32_t kSoftware3D = 0x100000;

    SmBuffer();
    ~SmBuffer();

    InterfacePtr<IDirectSoundBuffer> output;
    std::atomic<uint32_t> flags{0};  // also changed by the thread of a stream
    SmSound* owner = nullptr;
    InterfacePtr<IDirectSound3DBuffer> source3D;
    InterfacePtr<IKsPropertySet> properties;
    std::unique_ptr<SmNotifier> notifier;  // of a stream
    int32_t volume = 100;                  // as set, before the distance in software 3D
    Sm3DParams params3D;                   // last applied in software 3D
    uint32_t bytes = 0;
    uint32_t countedBytes = 0;  // in the library's total: none for a duplicate, which shares its samples
    uint32_t startTime = 0;     // milliseconds
    uint32_t startNumber = 0;   // no two starts of the program have the same

    // The range of a buffer that is being written. The second part is empty unless the range wraps.
    struct Locked {
        void* first = nullptr;
        DWORD firstBytes = 0;
        void* second = nullptr;
        DWORD secondBytes = 0;
    };

    bool Has(uint32_t flag) const { return (flags & flag) != 0; }

    // Usable from every thread. Volume and pan are hundredths of a decibel.
    SmError SetVolume(int32_t volume);
    SmError SetPan(int32_t pan);
    SmError SetFrequency(uint32_t frequency);
    SmError SetPosition(uint32_t offset);
    SmError Start(bool looping);
    SmError Stop();
    SmError Pause();
    SmError Resume();
    // A status that cannot be read counts as playing.
    bool IsStopped(SmError* error = nullptr) const;
    SmError Lock(uint32_t offset, uint32_t byteCount, Locked& range);
    SmError Unlock(const Locked& range);
    SmError Write(uint32_t offset, const void* source, uint32_t byteCount);
};

WAVEFORMATEX PcmFormat(uint32_t rate, uint32_t bits, uint32_t channels);

// Hundredths of a decibel for 0 to 100; 50 is about half as loud.
int32_t VolumeToDb(int32_t volume);
// The same for a place from -100 (left) to 100 (right): -10000 to 10000.
int32_t PanToDb(int32_t pan);
