#include "platform/audio/sound_output.h"

#include <SDL.h>

#include <algorithm>
#include <chrono>
#include <condition_variable>
#include <cstdlib>
#include <functional>
#include <string>
#include <thread>

#include "platform/desktop/host_hooks.h"
#include "platform/testing.h"

namespace {

using Clock = std::chrono::steady_clock;

// Shorter than a block of a stream (31 ms), so that each block is refilled in time.
constexpr int kFramesPerPass = 512;
constexpr std::chrono::milliseconds kWatchPause{500};

// Sound servers keep this many milliseconds of what was mixed: on a busy machine the next pass comes late. They read it
// from the environment, which is changed before there are threads.
[[maybe_unused]] const int cushionIsSet = setenv("PULSE_LATENCY_MSEC", "60", 0);

void FillFromMixer(void*, Uint8* stream, int bytes) {
    plat::SoundMixer().Mix(reinterpret_cast<int16_t*>(stream), bytes / 4);
}

// The sound card, or the desktop's sound server before it.
class Device {
public:
    // Ready, but silent until Start.
    bool Open() {
        // Only the first time looks for a driver: another one would take the card away from a server that restarts.
        if (plat::IsHeadless() || SDL_AudioInit(driver.empty() ? nullptr : driver.c_str()) != 0) {
            return false;
        }
        SDL_AudioSpec wanted = {};
        wanted.freq = plat::kMixRate;
        wanted.format = AUDIO_S16SYS;
        wanted.channels = 2;
        wanted.samples = kFramesPerPass;
        wanted.callback = FillFromMixer;
        id = SDL_OpenAudioDevice(nullptr, 0, &wanted, nullptr, 0);
        if (id) {
            driver = SDL_GetCurrentAudioDriver();
        } else {
            SDL_AudioQuit();
        }
        return IsOpen();
    }

    void Start() { SDL_PauseAudioDevice(id, 0); }
    void Stop() { SDL_PauseAudioDevice(id, 1); }

    void Close() {
        if (IsOpen()) {
            SDL_CloseAudioDevice(id);
            SDL_AudioQuit();
            id = 0;
        }
    }

    bool IsOpen() const { return id != 0; }
    // Not after its server has ended or its card is gone.
    bool IsAlive() const { return SDL_GetAudioDeviceStatus(id) != SDL_AUDIO_STOPPED; }

private:
    SDL_AudioDeviceID id = 0;
    std::string driver;
};

void MixIntoNothing(const std::stop_token& stop) {
    constexpr int64_t kMostFrames = plat::kMixRate;  // after the machine has slept, its time is not made up for
    int16_t unheard[2 * kFramesPerPass];
    const auto start = Clock::now();
    int64_t done = 0;
    while (!stop.stop_requested()) {
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
        const std::chrono::duration<double> elapsed = Clock::now() - start;
        const auto due = static_cast<int64_t>(elapsed.count() * plat::kMixRate);
        done = std::max(done, due - kMostFrames);
        while (done < due) {
            const int frames = static_cast<int>(std::min<int64_t>(due - done, kFramesPerPass));
            plat::SoundMixer().Mix(unheard, frames);
            done += frames;
        }
    }
}

// False when it is time to end.
bool Pause(const std::stop_token& stop) {
    std::mutex mutex;
    std::unique_lock lock(mutex);
    std::condition_variable_any().wait_for(lock, stop, kWatchPause, [] { return false; });
    return !stop.stop_requested();
}

// Opens the device anew after its end. Until that works the sounds go on unheard.
void WatchDevice(const std::stop_token& stop, Device& device) {
    while (Pause(stop)) {
        if (device.IsAlive()) {
            continue;
        }
        device.Stop();
        std::jthread silence(MixIntoNothing);
        device.Close();
        while (!device.Open()) {
            if (!Pause(stop)) {
                return;
            }
        }
        silence = {};
        device.Start();
    }
}

struct Output {
    std::mutex mutex;
    Device device;
    std::jthread watch;     // has the device while it runs
    std::jthread silence;   // runs instead of a device
    bool isPulled = false;  // by a test, for good
};

Output& TheOutput() {
    static Output& output = *new Output;
    return output;
}

void Stop(Output& output) {
    output.watch = {};
    output.device.Close();
    output.silence = {};
}

}  // namespace

plat::Mixer& plat::SoundMixer() {
    static Mixer& mixer = *new Mixer;
    return mixer;
}

void plat::StartSoundOutput() {
    Output& output = TheOutput();
    const std::lock_guard lock(output.mutex);
    if (output.isPulled || output.watch.joinable() || output.silence.joinable()) {
        return;
    }
    if (output.device.Open()) {
        output.device.Start();
        output.watch = std::jthread(WatchDevice, std::ref(output.device));
    } else {
        output.silence = std::jthread(MixIntoNothing);
    }
}

void plat::StopSoundOutput() {
    Output& output = TheOutput();
    const std::lock_guard lock(output.mutex);
    Stop(output);
}

std::vector<int16_t> plat::test::PullSound(int frames) {
    {
        Output& output = TheOutput();
        const std::lock_guard lock(output.mutex);
        output.isPulled = true;
        Stop(output);
    }
    std::vector<int16_t> samples(2 * static_cast<size_t>(frames));
    SoundMixer().Mix(samples.data(), frames);
    return samples;
}
