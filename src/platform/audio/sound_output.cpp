#include "platform/audio/sound_output.h"

#include <SDL.h>

#include <algorithm>
#include <chrono>
#include <thread>

#include "platform/desktop/host_hooks.h"
#include "platform/testing.h"

namespace {

using Clock = std::chrono::steady_clock;

// Shorter than a block of a stream (31 ms), so that each block is refilled in time.
constexpr int kFramesPerPass = 512;

struct Output {
    std::mutex mutex;
    SDL_AudioDeviceID device = 0;
    std::jthread silence;   // runs instead of a device
    bool isPulled = false;  // by a test, for good
};

Output& TheOutput() {
    static Output& output = *new Output;
    return output;
}

void FillFromMixer(void*, Uint8* stream, int bytes) {
    plat::SoundMixer().Mix(reinterpret_cast<int16_t*>(stream), bytes / 4);
}

SDL_AudioDeviceID OpenDevice() {
    if (plat::IsHeadless() || SDL_InitSubSystem(SDL_INIT_AUDIO) != 0) {
        return 0;
    }
    SDL_AudioSpec wanted = {};
    wanted.freq = plat::kMixRate;
    wanted.format = AUDIO_S16SYS;
    wanted.channels = 2;
    wanted.samples = kFramesPerPass;
    wanted.callback = FillFromMixer;
    const SDL_AudioDeviceID device = SDL_OpenAudioDevice(nullptr, 0, &wanted, nullptr, 0);
    if (device) {
        SDL_PauseAudioDevice(device, 0);
    } else {
        SDL_QuitSubSystem(SDL_INIT_AUDIO);
    }
    return device;
}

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

void Stop(Output& output) {
    if (output.device) {
        SDL_CloseAudioDevice(output.device);
        SDL_QuitSubSystem(SDL_INIT_AUDIO);
        output.device = 0;
    }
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
    if (output.isPulled || output.device || output.silence.joinable()) {
        return;
    }
    output.device = OpenDevice();
    if (!output.device) {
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
