#include "platform/audio/mixer.h"

#include <algorithm>
#include <cmath>

#include "platform/kernel.h"

namespace {

constexpr uint64_t kOneFrame = uint64_t{1} << 32;
constexpr int kSilence = -10000;  // hundredths of a decibel

// A change of volume takes this many frames (3 ms), and so does an end in the middle: a jump would be heard as a click.
constexpr int kGlideFrames = 128;

float Amplitude(int hundredthsOfDecibel) {
    return hundredthsOfDecibel <= kSilence ? 0.0f : static_cast<float>(std::pow(10.0, hundredthsOfDecibel / 2000.0));
}

float ToFloat(int16_t sample) {
    return sample;
}
float ToFloat(uint8_t sample) {
    return static_cast<float>((sample - 128) * 256);
}

// Reads along a straight line between each two frames. `position` is relative to `source`.
template <class Sample, int Channels>
void Resample(const Sample* source, uint64_t position, uint64_t step, int frames, float* left, float* right) {
    constexpr float kFraction = 1.0f / (1 << 24);
    for (int i = 0; i < frames; ++i, position += step) {
        const Sample* frame = source + (position >> 32) * Channels;
        const float part = static_cast<float>(static_cast<int32_t>(static_cast<uint32_t>(position) >> 8)) * kFraction;
        const float first = ToFloat(frame[0]);
        left[i] = first + (ToFloat(frame[Channels]) - first) * part;
        if constexpr (Channels == 2) {
            const float second = ToFloat(frame[1]);
            right[i] = second + (ToFloat(frame[3]) - second) * part;
        }
    }
    if constexpr (Channels == 1) {
        std::copy(left, left + frames, right);
    }
}

using Resampler = void (*)(const uint8_t* source, uint64_t position, uint64_t step, int frames, float* left,
                           float* right);

template <class Sample, int Channels>
void ResampleBytes(const uint8_t* source, uint64_t position, uint64_t step, int frames, float* left, float* right) {
    Resample<Sample, Channels>(reinterpret_cast<const Sample*>(source), position, step, frames, left, right);
}

Resampler FindResampler(const WAVEFORMATEX& format) {
    static constexpr Resampler resamplers[2][2] = {{ResampleBytes<uint8_t, 1>, ResampleBytes<uint8_t, 2>},
                                                   {ResampleBytes<int16_t, 1>, ResampleBytes<int16_t, 2>}};
    return resamplers[format.wBitsPerSample == 16][format.nChannels == 2];
}

// Adds a channel with its gain going from one value to another.
void AddScaled(const float* source, float from, float to, int frames, float* sum) {
    const float change = (to - from) / static_cast<float>(frames);
    for (int i = 0; i < frames; ++i) {
        sum[i] += source[i] * (from + change * static_cast<float>(i));
    }
}

// Rounds, after moving the range above 0, where the conversion's cutting off is the same as rounding down.
int16_t ToSample(float value) {
    const float low = value < -32768.0f ? -32768.0f : value;
    const float inRange = low > 32767.0f ? 32767.0f : low;
    return static_cast<int16_t>(static_cast<int32_t>(inRange + 32768.5f) - 32768);
}

}  // namespace

plat::Voice::Voice(const WAVEFORMATEX& format, Samples samples)
    : format(format), samples(std::move(samples)), frameCount(this->samples->size() / FrameBytes()) {
    SetFrequency(0);
}

void plat::Voice::Play(bool loop) {
    if (!isPlaying) {
        gains = wanted;
    }
    isPlaying = true;
    isLooping = loop;
}

void plat::Voice::SetPosition(uint32_t byteOffset) {
    position = uint64_t{byteOffset / FrameBytes()} << 32;
}

void plat::Voice::SetFrequency(uint32_t hertz) {
    frequency = hertz ? hertz : format.nSamplesPerSec;
    step = (uint64_t{frequency} << 32) / kMixRate;
}

void plat::Voice::SetLevel(int newVolume, int newPan) {
    volume = newVolume;
    pan = newPan;
    // Panning leaves the near side as it is and lowers the far one.
    wanted = {Amplitude(volume) * Amplitude(-std::max(pan, 0)), Amplitude(volume) * Amplitude(std::min(pan, 0))};
}

int plat::Voice::ReadSpan(int frames, float* left, float* right) const {
    const uint64_t last = (frameCount - 1) << 32;
    const Resampler resample = FindResampler(format);
    if (position < last) {
        const uint64_t available = (last - position + step - 1) / step;
        const int count = static_cast<int>(std::min<uint64_t>(available, static_cast<uint64_t>(frames)));
        resample(samples->data(), position, step, count, left, right);
        return count;
    }
    // Behind the last frame comes the first one again, or nothing new.
    alignas(int16_t) uint8_t seam[8];
    const uint8_t* lastFrame = samples->data() + (frameCount - 1) * FrameBytes();
    std::copy_n(lastFrame, FrameBytes(), seam);
    std::copy_n(isLooping ? samples->data() : lastFrame, FrameBytes(), seam + FrameBytes());
    const uint64_t available = (last + kOneFrame - position + step - 1) / step;
    const int count = static_cast<int>(std::min<uint64_t>(available, static_cast<uint64_t>(frames)));
    resample(seam, position - last, step, count, left, right);
    return count;
}

void plat::Voice::NotifyPassed(uint32_t from, uint32_t to, std::vector<HANDLE>& events) const {
    for (const DSBPOSITIONNOTIFY& notification : notifications) {
        if (notification.dwOffset >= from && notification.dwOffset < to) {
            events.push_back(notification.hEventNotify);
        }
    }
}

int plat::Voice::Read(int frames, float* left, float* right, std::vector<HANDLE>& events) {
    const uint64_t end = frameCount << 32;
    int done = 0;
    while (done < frames && isPlaying) {
        const uint32_t from = Position();
        const int count = position < end ? ReadSpan(frames - done, left + done, right + done) : 0;
        position += step * static_cast<uint64_t>(count);
        done += count;
        if (position < end) {
            NotifyPassed(from, Position(), events);
            continue;
        }
        NotifyPassed(from, static_cast<uint32_t>(samples->size()), events);
        position = isLooping ? position - end : 0;
        isPlaying = isLooping;
        NotifyPassed(0, Position(), events);  // a fast sound steps over its first frame
    }
    return done;
}

void plat::Mixer::Add(Voice* voice) {
    const std::lock_guard lock(mutex);
    voices.push_back(voice);
}

void plat::Mixer::Remove(Voice* voice) {
    const std::lock_guard lock(mutex);
    LetGo(*voice);
    std::erase(voices, voice);
}

// The voice is silent from now on: its last sample fades instead of it.
void plat::Mixer::LetGo(Voice& voice) {
    const float share = static_cast<float>(restFrames) / kGlideFrames;
    rest = {rest.left * share + voice.last.left, rest.right * share + voice.last.right};
    restFrames = kGlideFrames;
    voice.last = {};
}

void plat::Mixer::AddRest(int frames) {
    for (int i = 0; i < frames && restFrames > 0; ++i) {
        const float share = static_cast<float>(--restFrames) / kGlideFrames;
        sumLeft[i] += rest.left * share;
        sumRight[i] += rest.right * share;
    }
}

void plat::Mixer::AddVoice(Voice& voice, int frames) {
    const int count = voice.Read(frames, left, right, events);
    const int glide = voice.gains == voice.wanted ? 0 : std::min(count, kGlideFrames);
    if (glide > 0) {
        AddScaled(left, voice.gains.left, voice.wanted.left, glide, sumLeft);
        AddScaled(right, voice.gains.right, voice.wanted.right, glide, sumRight);
        voice.gains = voice.wanted;
    }
    if (count > glide) {
        AddScaled(left + glide, voice.gains.left, voice.gains.left, count - glide, sumLeft + glide);
        AddScaled(right + glide, voice.gains.right, voice.gains.right, count - glide, sumRight + glide);
    }
    voice.last = {};
    if (voice.IsPlaying()) {
        voice.last = {left[count - 1] * voice.gains.left, right[count - 1] * voice.gains.right};
    }
}

void plat::Mixer::Mix(int16_t* out, int frames) {
    std::vector<HANDLE> passed;
    {
        const std::lock_guard lock(mutex);
        while (frames > 0) {
            const int count = std::min(frames, kPass);
            std::fill_n(sumLeft, count, 0.0f);
            std::fill_n(sumRight, count, 0.0f);
            for (Voice* voice : voices) {
                if (voice->IsPlaying()) {
                    AddVoice(*voice, count);
                } else if (voice->last != Voice::Pair()) {
                    LetGo(*voice);
                }
            }
            AddRest(count);
            for (int i = 0; i < count; ++i) {
                out[2 * i] = ToSample(sumLeft[i]);
                out[2 * i + 1] = ToSample(sumRight[i]);
            }
            out += 2 * count;
            frames -= count;
        }
        passed.swap(events);
    }
    // Whoever wakes up may want the lock at once.
    for (const HANDLE event : passed) {
        SetEvent(event);
    }
}
