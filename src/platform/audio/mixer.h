// Mixes all playing sounds into 16-bit stereo at 44100 frames a second.
#pragma once

#include <cstdint>
#include <memory>
#include <mutex>
#include <vector>

#include "platform/dsound.h"

namespace plat {

constexpr uint32_t kMixRate = 44100;

// One sound in the mixer: where it reads, how fast and how loud. Changed under the mixer's lock alone.
class Voice {
public:
    using Samples = std::shared_ptr<std::vector<uint8_t>>;

    // `format` is PCM with 8 or 16 bits and one or two channels, `samples` holds at least one frame.
    Voice(const WAVEFORMATEX& format, Samples samples);

    void Play(bool loop);
    void Stop() { isPlaying = false; }
    bool IsPlaying() const { return isPlaying; }
    bool IsLooping() const { return isLooping; }

    uint32_t Position() const { return static_cast<uint32_t>(position >> 32) * FrameBytes(); }
    void SetPosition(uint32_t byteOffset);
    void SetFrequency(uint32_t hertz);
    uint32_t Frequency() const { return frequency; }
    // Hundredths of a decibel, as IDirectSoundBuffer takes them. A playing sound glides there.
    void SetLevel(int newVolume, int newPan);
    int Volume() const { return volume; }
    int Pan() const { return pan; }

    const WAVEFORMATEX& Format() const { return format; }
    const Samples& Data() const { return samples; }

    std::vector<DSBPOSITIONNOTIFY> notifications;

private:
    friend class Mixer;

    struct Pair {
        float left = 0, right = 0;
        bool operator==(const Pair&) const = default;
    };

    uint32_t FrameBytes() const { return format.nChannels * format.wBitsPerSample / 8u; }
    // The next frames, unscaled, and how many there were before the sound ended. Adds the events of the bytes passed.
    int Read(int frames, float* left, float* right, std::vector<HANDLE>& events);
    // The frames from here to the last one, or from there into the next pass.
    int ReadSpan(int frames, float* left, float* right) const;
    void NotifyPassed(uint32_t from, uint32_t to, std::vector<HANDLE>& events) const;

    WAVEFORMATEX format;
    Samples samples;
    uint64_t frameCount;
    uint64_t position = 0;  // in frames, the lower 32 bits are the fraction
    uint64_t step = 0;      // for each mixed frame
    uint32_t frequency = 0;
    bool isPlaying = false;
    bool isLooping = false;
    int volume = 0;
    int pan = 0;
    Pair gains{1, 1};   // reached so far
    Pair wanted{1, 1};  // by volume and pan
    Pair last;          // what it gave last, unless it has ended by itself
};

class Mixer {
public:
    // Held while voices are read or changed.
    std::mutex mutex;

    void Add(Voice* voice);
    void Remove(Voice* voice);

    // Fills `out` with left and right samples and sets the events of all positions passed. Takes the lock itself.
    void Mix(int16_t* out, int frames);

private:
    void AddVoice(Voice& voice, int frames);
    void LetGo(Voice& voice);
    void AddRest(int frames);

    static constexpr int kPass = 512;  // frames mixed at a time

    Voice::Pair rest;  // of voices that were stopped: it falls to 0
    int restFrames = 0;

    std::vector<Voice*> voices;
    std::vector<HANDLE> events;
    float sumLeft[kPass], sumRight[kPass];
    float left[kPass], right[kPass];
};

}  // namespace plat
