// Hears what the sound library plays, sample by sample.
#pragma once

#include <gtest/gtest.h>

#include <algorithm>
#include <chrono>
#include <cmath>
#include <cstdint>
#include <cstdlib>
#include <numbers>
#include <string>
#include <thread>
#include <vector>

#include "platform/testing.h"
#include "sound/game_sound.h"
#include "sound/snd_stream.h"

constexpr int kHeardRate = 44100;

// The library asks for a window and never looks at it.
inline HWND AnyWindow() {
    static int window;
    return reinterpret_cast<HWND>(&window);
}

// `frames` of a tone with `period` frames, the same on every channel.
inline std::vector<int16_t> MakeTone(int frames, int period, int amplitude = 10'000, int channels = 1) {
    std::vector<int16_t> samples;
    for (int i = 0; i < frames * channels; ++i) {
        const int frame = i / channels;
        samples.push_back(
            static_cast<int16_t>(std::lround(amplitude * std::sin(2 * std::numbers::pi * frame / period))));
    }
    return samples;
}

struct Loudness {
    int left = 0;
    int right = 0;
};

// The highest samples.
inline Loudness PeakOf(const std::vector<int16_t>& heard) {
    Loudness peak;
    for (size_t i = 0; i < heard.size(); i += 2) {
        peak.left = std::max(peak.left, std::abs(heard[i]));
        peak.right = std::max(peak.right, std::abs(heard[i + 1]));
    }
    return peak;
}

// The frames from `first` on, counted from the end when negative, and no more than `count`.
inline std::vector<int16_t> PartOf(const std::vector<int16_t>& heard, int first, int count = INT32_MAX) {
    const int frames = static_cast<int>(heard.size() / 2);
    const int start = first < 0 ? frames + first : first;
    return {heard.begin() + 2 * start, heard.begin() + 2 * (start + std::min(count, frames - start))};
}

// The largest step from one frame to the next: a click is a step that the tone itself does not make.
inline int LargestStep(const std::vector<int16_t>& heard) {
    int largest = 0;
    for (size_t i = 2; i < heard.size(); ++i) {
        largest = std::max(largest, std::abs(heard[i] - heard[i - 2]));
    }
    return largest;
}

// What is heard right now. A change of volume or place takes a moment.
inline Loudness Listen() {
    plat::test::PullSound(200);
    return PeakOf(plat::test::PullSound(441));
}

template <class Condition>
bool WaitFor(Condition isMet) {
    const auto limit = std::chrono::steady_clock::now() + std::chrono::seconds(20);
    while (!isMet()) {
        if (std::chrono::steady_clock::now() > limit) {
            return false;
        }
        std::this_thread::yield();
    }
    return true;
}

// Mixes that many frames while `stream` plays, and gives its thread the time to refill what has been heard. So the
// samples are the same on every machine.
inline std::vector<int16_t> HearStream(const SmStream& stream, int frames) {
    constexpr int kPiece = 441;
    std::vector<int16_t> heard;
    for (int done = 0; done < frames; done += kPiece) {
        const auto piece = plat::test::PullSound(std::min(kPiece, frames - done));
        heard.insert(heard.end(), piece.begin(), piece.end());
        plat::test::Advance(static_cast<double>(piece.size() / 2) / kHeardRate);
        const auto isRefilled = [&] {
            const auto buffers = plat::test::SoundBuffers();
            const auto ring = std::find_if(buffers.begin(), buffers.end(),
                                           [&](const auto& buffer) { return buffer.bytes == stream.RingBytes(); });
            // Behind what was filled last lies the block that is being heard.
            return ring == buffers.end() || !ring->playing ||
                   stream.filled % ring->bytes == ring->position / stream.blockBytes * stream.blockBytes;
        };
        if (!WaitFor(isRefilled)) {
            ADD_FAILURE() << "the stream is not refilled";
            break;
        }
    }
    return heard;
}

// The game's sound over the mixer alone, with time that stands still between the samples.
class GameSound : public testing::Test {
protected:
    explicit GameSound(bool want3D = true) {
        plat::test::PullSound(0);
        plat::test::UseManualClock();
        EXPECT_TRUE(InitSound(3, 30, 1));
        EXPECT_TRUE(SelectSoundDevice(AnyWindow(), 0, want3D));
        EXPECT_TRUE(InitSndStreams());
    }
    ~GameSound() override { ShutdownSound(); }

    std::string Folder() const { return sandbox.Folder() + "\\"; }

    plat::test::Sandbox sandbox;
};
