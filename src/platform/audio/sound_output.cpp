#include "platform/audio/sound_output.h"

#include <SDL.h>

#include <chrono>
#include <condition_variable>
#include <future>
#include <thread>

#include "platform/audio/sound_device.h"
#include "platform/audio/sound_pace.h"
#include "platform/desktop/host_hooks.h"
#include "platform/testing.h"

namespace {

using Clock = std::chrono::steady_clock;

constexpr std::chrono::milliseconds kReopenPause{500};
constexpr std::chrono::milliseconds kPatience{500};  // with a device that stands still

plat::SoundPace pace;

void PauseBeforeReopening(const std::stop_token& stop) {
    std::mutex mutex;
    std::unique_lock lock(mutex);
    std::condition_variable_any().wait_for(lock, stop, kReopenPause, [] { return false; });
}

// Has the device to itself, and opens it anew whenever it has ended.
void PlayToDevice(const std::stop_token& stop) {
    SDL_SetThreadPriority(SDL_THREAD_PRIORITY_TIME_CRITICAL);
    plat::SoundDevice device;
    int16_t samples[2 * plat::kFramesPerPass];
    while (!stop.stop_requested()) {
        bool isOpen = device.Open();
        while (isOpen && !stop.stop_requested()) {
            if (pace.GiveToDevice(Clock::now())) {
                device.Flush();
            }
            plat::SoundMixer().Mix(samples, plat::kFramesPerPass);
            isOpen = device.Play(samples);
            std::this_thread::sleep_for(pace.TimeToWait(Clock::now()));
        }
        PauseBeforeReopening(stop);
    }
}

// Keeps the pace while no device does.
void PlayToNobody(const std::stop_token& stop) {
    int16_t unheard[2 * plat::kFramesPerPass];
    while (!stop.stop_requested()) {
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
        const auto now = Clock::now();
        while (pace.GiveToNobody(now)) {
            plat::SoundMixer().Mix(unheard, plat::kFramesPerPass);
        }
    }
}

struct Output {
    std::mutex mutex;
    std::jthread silence;
    std::jthread device;
    std::future<void> deviceEnd;
    bool isPulled = false;  // by a test, for good
};

Output& TheOutput() {
    static Output& output = *new Output;
    return output;
}

void Start(Output& output) {
    pace.Start(Clock::now());
    if (!plat::IsHeadless()) {
        std::packaged_task<void(std::stop_token)> play(PlayToDevice);
        output.deviceEnd = play.get_future();
        output.device = std::jthread(std::move(play));
    }
    output.silence = std::jthread(PlayToNobody);
}

void Stop(Output& output) {
    output.silence = {};
    output.device.request_stop();
    if (output.device.joinable() && output.deviceEnd.wait_for(kPatience) == std::future_status::timeout) {
        output.device.detach();  // it ends by itself, should the device ever go on
    }
    output.device = {};
}

}  // namespace

plat::Mixer& plat::SoundMixer() {
    static Mixer& mixer = *new Mixer;
    return mixer;
}

void plat::StartSoundOutput() {
    Output& output = TheOutput();
    const std::lock_guard lock(output.mutex);
    if (!output.isPulled && !output.silence.joinable()) {
        Start(output);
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
