#include "platform/audio/sound_device.h"

#include <SDL.h>

#include "platform/audio/sound_pace.h"

namespace {

constexpr unsigned kFrameBytes = 4;

// The functions of a library that the machine need not have. Null where it lacks it.
template <class Function>
Function* Find(const char* library, const char* name) {
    void* loaded = SDL_LoadObject(library);  // for good
    return loaded ? reinterpret_cast<Function*>(SDL_LoadFunction(loaded, name)) : nullptr;
}

struct ServerLibrary {
    static constexpr const char* kFile = "libpulse-simple.so.0";
    decltype(pa_simple_new)* open = Find<decltype(pa_simple_new)>(kFile, "pa_simple_new");
    decltype(pa_simple_write)* write = Find<decltype(pa_simple_write)>(kFile, "pa_simple_write");
    decltype(pa_simple_flush)* flush = Find<decltype(pa_simple_flush)>(kFile, "pa_simple_flush");
    decltype(pa_simple_free)* close = Find<decltype(pa_simple_free)>(kFile, "pa_simple_free");
};

struct CardLibrary {
    static constexpr const char* kFile = "libasound.so.2";
    decltype(snd_lib_error_set_handler)* setErrorHandler =
        Find<decltype(snd_lib_error_set_handler)>(kFile, "snd_lib_error_set_handler");
    decltype(snd_pcm_open)* open = Find<decltype(snd_pcm_open)>(kFile, "snd_pcm_open");
    decltype(snd_pcm_set_params)* setParams = Find<decltype(snd_pcm_set_params)>(kFile, "snd_pcm_set_params");
    decltype(snd_pcm_writei)* write = Find<decltype(snd_pcm_writei)>(kFile, "snd_pcm_writei");
    decltype(snd_pcm_recover)* recover = Find<decltype(snd_pcm_recover)>(kFile, "snd_pcm_recover");
    decltype(snd_pcm_close)* close = Find<decltype(snd_pcm_close)>(kFile, "snd_pcm_close");
};

const ServerLibrary& Servers() {
    static const ServerLibrary& library = *new ServerLibrary;
    return library;
}

const CardLibrary& Cards() {
    static const CardLibrary& library = *new CardLibrary;
    return library;
}

pa_simple* OpenServer(int& error) {
    if (!Servers().open) {
        error = PA_ERR_CONNECTIONREFUSED;
        return nullptr;
    }
    constexpr pa_sample_spec format{PA_SAMPLE_S16NE, plat::kMixRate, 2};
    constexpr uint32_t kByDefault = UINT32_MAX;
    constexpr uint32_t kCushion = plat::kMixRate / 1000 * plat::kCushion.count() * kFrameBytes;
    const pa_buffer_attr buffer{kByDefault, kCushion, kByDefault, kByDefault, kByDefault};
    return Servers().open(nullptr, nullptr, PA_STREAM_PLAYBACK, nullptr, "Game", &format, nullptr, &buffer, &error);
}

// A machine without a sound card is in order.
void SayNothing(const char*, int, const char*, int, const char*, ...) {}

snd_pcm_t* OpenCard() {
    const CardLibrary& cards = Cards();
    if (!cards.open) {
        return nullptr;
    }
    cards.setErrorHandler(SayNothing);
    snd_pcm_t* card = nullptr;
    if (cards.open(&card, "default", SND_PCM_STREAM_PLAYBACK, 0) < 0) {
        return nullptr;
    }
    if (cards.setParams(card, SND_PCM_FORMAT_S16, SND_PCM_ACCESS_RW_INTERLEAVED, 2, plat::kMixRate, 1,
                        std::chrono::microseconds(plat::kCushion).count()) < 0) {
        cards.close(card);
        return nullptr;
    }
    return card;
}

}  // namespace

void plat::SoundDevice::Closer::operator()(pa_simple* stream) const {
    Servers().close(stream);
}

void plat::SoundDevice::Closer::operator()(snd_pcm_t* stream) const {
    Cards().close(stream);
}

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
        return Servers().write(server.get(), samples, kFramesPerPass * kFrameBytes, nullptr) == 0;
    }
    const snd_pcm_sframes_t written = Cards().write(card.get(), samples, kFramesPerPass);
    return written >= 0 || Cards().recover(card.get(), static_cast<int>(written), 1) == 0;
}

void plat::SoundDevice::Flush() {
    if (server) {
        Servers().flush(server.get(), nullptr);
    }
}
