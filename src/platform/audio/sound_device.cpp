#include "platform/audio/sound_device.h"

#include "platform/audio/mixer.h"

namespace {

// So much of what was mixed waits in the device: on a busy machine the next pass comes late.
constexpr unsigned kCushionMicroseconds = 100'000;

pa_simple* OpenServer(int& error) {
    constexpr pa_sample_spec format{PA_SAMPLE_S16NE, plat::kMixRate, 2};
    constexpr uint32_t kByDefault = UINT32_MAX;
    const auto cushion = static_cast<uint32_t>(pa_usec_to_bytes(kCushionMicroseconds, &format));
    const pa_buffer_attr buffer{kByDefault, cushion, kByDefault, kByDefault, kByDefault};
    return pa_simple_new(nullptr, nullptr, PA_STREAM_PLAYBACK, nullptr, "Game", &format, nullptr, &buffer, &error);
}

// A machine without a sound card is in order.
void SayNothing(const char*, int, const char*, int, const char*, ...) {}

snd_pcm_t* OpenCard() {
    snd_lib_error_set_handler(SayNothing);
    snd_pcm_t* card = nullptr;
    if (snd_pcm_open(&card, "default", SND_PCM_STREAM_PLAYBACK, 0) < 0) {
        return nullptr;
    }
    if (snd_pcm_set_params(card, SND_PCM_FORMAT_S16, SND_PCM_ACCESS_RW_INTERLEAVED, 2, plat::kMixRate, 1,
                           kCushionMicroseconds) < 0) {
        snd_pcm_close(card);
        return nullptr;
    }
    return card;
}

}  // namespace

bool plat::SoundDevice::Open() {
    server.reset();
    card.reset();
    int error = PA_OK;
    server.reset(OpenServer(error));
    hasServer = hasServer || error != PA_ERR_CONNECTIONREFUSED;
    if (!hasServer) {
        card.reset(OpenCard());
    }
    return server || card;
}

bool plat::SoundDevice::Play(const int16_t* samples) {
    if (server) {
        return pa_simple_write(server.get(), samples, kFramesPerPass * 4, nullptr) == 0;
    }
    const snd_pcm_sframes_t written = snd_pcm_writei(card.get(), samples, kFramesPerPass);
    return written >= 0 || snd_pcm_recover(card.get(), static_cast<int>(written), 1) == 0;
}
