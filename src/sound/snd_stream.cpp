#include "sound/snd_stream.h"

#include <algorithm>
#include <utility>

#include "base/clock.h"
#include "sound/game_sound.h"

std::unique_ptr<CSndStream> g_SndStreams[kSndStreamCount];
bool g_SndStreamsEnabled = false;

namespace {

constexpr float kFadePerSecond = 50.0f;
constexpr double kNever = -1.0;

double lastUpdate = kNever;

}  // namespace

CSndStream::CSndStream(const char* path, int32_t loops, int32_t volume, uint32_t flags)
    : volume(volume), loops(loops), flags(flags), path(path) {}

CSndStream::~CSndStream() {
    Free();
}

void CSndStream::Free() {
    if (g_SoundManager) {
        g_SoundManager->FreeStream(stream);
    } else {
        delete stream;  // the library ended it when it went
    }
    stream = nullptr;
}

bool CSndStream::Prepare() {
    state = kPrepared;
    return FileExists(path.text);
}

bool CSndStream::SetPosition(const CVector3&, bool) {
    return false;
}

bool CSndStream::SetDistances(float, float, bool) {
    return false;
}

bool CSndStream::Apply3D() {
    return false;
}

bool CSndStream::Play(bool fadeIn) {
    if (state == kPlaying || !g_SoundManager) {
        return false;
    }
    fadeStart = 0.0f;
    fadeTarget = static_cast<float>(volume);
    level = fadeIn ? 0.0f : fadeTarget;
    pending = fadeIn ? kFadeIn : kNothing;
    const auto startVolume = static_cast<int32_t>(level);
    if (state == kPaused) {
        g_SoundManager->SetStreamVolume(stream, startVolume);
        g_SoundManager->ResumeStream(stream);
    } else {
        g_SoundManager->SetNextPlayParams(0, startVolume, 0, 0);
        if (!Start(loops == 1 ? kPlayNextParams : kPlayNextParams | kPlayLooping)) {
            return false;
        }
    }
    state = kPlaying;
    return true;
}

bool CSndStream::Start(uint32_t playFlags) {
    return g_SoundManager->StreamFile(path.text, playFlags, &stream, Source());
}

bool CSndStream::Pause(bool fade) {
    if (state != kPlaying) {
        return state == kPaused;
    }
    if (fade) {
        fadeStart = level;
        fadeTarget = 0.0f;
        pending = kPause;
        return true;
    }
    g_SoundManager->PauseStream(stream);
    pending = kNothing;
    state = kPaused;
    return true;
}

bool CSndStream::Stop(bool fade) {
    if (state != kPlaying) {
        return false;
    }
    if (fade) {
        fadeStart = level;
        fadeTarget = 0.0f;
        pending = kStop;
        return true;
    }
    Free();
    pending = kNothing;
    state = kPrepared;
    return true;
}

bool CSndStream::Update(float dt) {
    if (state != kPlaying) {
        return true;
    }
    if (pending == kNothing) {
        if (!g_SoundManager->IsStreamPlaying(stream)) {
            Stop(false);
        }
        return true;
    }
    const bool isFalling = fadeTarget < fadeStart;
    level += isFalling ? -dt * kFadePerSecond : dt * kFadePerSecond;
    const bool isDone = isFalling ? level <= fadeTarget : level >= fadeTarget;
    level = isDone ? fadeTarget : level;
    g_SoundManager->SetStreamVolume(stream, static_cast<int32_t>(level));
    if (isDone) {
        const Pending action = std::exchange(pending, kNothing);
        if (action == kPause) {
            Pause(false);
        } else if (action == kStop) {
            Stop(false);
        }
    }
    return true;
}

// ---- What the library asks for ----

SmSource CSndStream::Source() {
    SmSource source;
    source.open = [](const char* name, SmFormat& format, void* user) {
        return static_cast<CSndStream*>(user)->OnOpen(name, format);
    };
    source.read = [](void* destination, uint32_t byteCount, void* user) {
        return static_cast<CSndStream*>(user)->OnRead(destination, byteCount);
    };
    source.seek = [](int32_t offset, int origin, void* user) {
        return static_cast<CSndStream*>(user)->OnSeek(offset, origin);
    };
    source.close = [](void* user) { static_cast<CSndStream*>(user)->OnClose(); };
    source.user = this;
    return source;
}

bool CSndStream::OnOpen(const char* name, SmFormat& format) {
    uint32_t isStereo = 0;
    if (!file.Open(name, CWinFile::kRead) || !file.Read(header, sizeof header) ||
        ApcReadHeader(header, &format.dataBytes, &format.rate, &isStereo) != kApcOk) {
        OnClose();
        return false;
    }
    format.bits = 16;
    format.channels = isStereo ? 2 : 1;
    isAtStart = true;
    return true;
}

bool CSndStream::OnRead(void* destination, uint32_t byteCount) {
    if (isAtStart && ApcInitDecoder(header, &decoder) != kApcOk) {
        return false;
    }
    isAtStart = false;
    const uint32_t frames = byteCount / (decoder.stereo ? 4 : 2);
    packed.resize(std::max<size_t>(packed.size(), ApcBytesFor(decoder, frames)));
    const uint32_t wanted = ApcBytesFor(decoder, frames);
    file.Read(packed.data(), wanted);
    if (wanted > 0 && file.bytesDone == 0) {
        return false;
    }
    // What a file that was cut off lacks is silence.
    std::fill(packed.begin() + std::min(file.bytesDone, wanted), packed.begin() + wanted, uint8_t{0});
    decoder.data = packed.data();
    auto* out = static_cast<int16_t*>(destination);
    uint32_t shortfall = 0;
    if (ApcDecode(&out, &decoder, frames, &shortfall) != kApcOk || shortfall > 0) {
        return false;
    }
    isAtStart = decoder.framesLeft == 0;
    return true;
}

int32_t CSndStream::OnSeek(int32_t offset, int origin) {
    const std::pair<int, DWORD> origins[] = {
        {SmSource::kFromStart, FILE_BEGIN}, {SmSource::kFromHere, FILE_CURRENT}, {SmSource::kFromEnd, FILE_END}};
    uint32_t position = 0;
    for (const auto& [known, ofFile] : origins) {
        if (origin == known && file.Seek(offset, ofFile, position)) {
            return static_cast<int32_t>(position);
        }
    }
    return -1;
}

void CSndStream::OnClose() {
    file.Close();
    packed = {};
}

// ---- In space ----

CSndStream3D::CSndStream3D(const char* path, int32_t loops, int32_t volume, uint32_t flags, const CVector3& position,
                           float minDistance, float maxDistance)
    : CSndStream(path, loops, volume, flags) {
    if (!g_Sound3DEnabled || !g_SoundManager || !g_SoundManager->Init3DParams(&params)) {
        return;
    }
    g_SoundManager->Set3DConeAngles(&params, 0, 0);
    g_SoundManager->Set3DConeOrientation(&params, {0, 1, 0});
    g_SoundManager->Set3DConeOutsideVolume(&params, 100);
    SetDistances(minDistance == -1.0f ? g_DefaultSndDistances.min : minDistance,
                 maxDistance == -1.0f ? g_DefaultSndDistances.max : maxDistance, false);
    SetPosition(position, false);
}

bool CSndStream3D::Start(uint32_t playFlags) {
    return HasPlace() ? g_SoundManager->LoadSoundUser(path.text, &params, playFlags, &stream, Source())
                      : CSndStream::Start(playFlags);
}

bool CSndStream3D::Update(float dt) {
    CSndStream::Update(dt);
    Apply3D();
    return true;
}

bool CSndStream3D::SetPosition(const CVector3& position, bool apply) {
    return HasPlace() && g_SoundManager->Set3DPosition(&params, position) && (!apply || Apply3D());
}

bool CSndStream3D::SetDistances(float min, float max, bool apply) {
    return HasPlace() && g_SoundManager->Set3DMinDistance(&params, min) &&
           g_SoundManager->Set3DMaxDistance(&params, max) && (!apply || Apply3D());
}

bool CSndStream3D::Apply3D() {
    return HasPlace() && stream && g_SoundManager->Apply3DToStream(stream, &params);
}

// ---- The channels ----

bool InitSndStreams() {
    if (Adpcm_Init(kApcLibraryVersion) != kApcOk) {
        return false;
    }
    lastUpdate = kNever;
    g_SndStreamsEnabled = g_SoundEnabled;
    return g_SndStreamsEnabled;
}

void CloseSndStreams() {
    if (!g_SndStreamsEnabled) {
        return;
    }
    for (std::unique_ptr<CSndStream>& stream : g_SndStreams) {
        stream.reset();
    }
    g_SndStreamsEnabled = false;
}

bool OpenSndStream(int32_t channel, const char* path, int32_t loops, int32_t volume, uint32_t flags,
                   const CVector3& position) {
    if (!g_SndStreamsEnabled || channel < 0 || channel >= kSndStreamCount) {
        return false;
    }
    std::unique_ptr<CSndStream> stream;
    if (flags & CSndStream::kIs3D) {
        stream = std::make_unique<CSndStream3D>(path, loops, volume, flags, position, -1.0f, -1.0f);
    } else {
        stream = std::make_unique<CSndStream>(path, loops, volume, flags);
    }
    if (!stream->Prepare()) {
        return false;
    }
    g_SndStreams[channel] = std::move(stream);
    return true;
}

bool UpdateSndStreams() {
    if (!g_SndStreamsEnabled) {
        return false;
    }
    const double now = CClock::Seconds();
    const double elapsed = lastUpdate == kNever ? 0.0 : now - lastUpdate;
    lastUpdate = now;
    for (const std::unique_ptr<CSndStream>& stream : g_SndStreams) {
        if (stream) {
            stream->Update(static_cast<float>(elapsed));
        }
    }
    return true;
}
