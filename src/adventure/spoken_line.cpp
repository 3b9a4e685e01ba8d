#include "adventure/spoken_line.h"

#include "adventure/dial_infos.h"
#include "base/save_archive.h"
#include "sound/snd_stream.h"

namespace {

constexpr int32_t kVoiceChannel = 0;
constexpr int32_t kOnce = 1;
constexpr int32_t kFullVolume = 100;

bool StartVoice(const CStr& path) {
    g_SndStreams[kVoiceChannel].reset();
    return OpenSndStream(kVoiceChannel, path.text, kOnce, kFullVolume, 0) && g_SndStreams[kVoiceChannel]->Play(false);
}

}  // namespace

bool CSpokenLine::IsVoicePlaying() {
    const CSndStream* voice = g_SndStreams[kVoiceChannel].get();
    return voice && voice->state == CSndStream::kPlaying;
}

void CSpokenLine::Play(const request::SpeakLine& next, const CDialInfos& infos) {
    if (next.line == kNone && awaited && !next.awaited) {
        return;
    }
    Stop();
    if (next.line == kNone) {
        return;
    }
    line = next.line;
    colour = next.colour;
    awaited = next.awaited;
    awaitedSeconds = 0.0;
    const CDialInfo* info = infos.GetInfo(line);
    if (g_SndStreamsEnabled && info && !info->voice.empty()) {
        voiced = StartVoice(voicesFolder + info->voice.c_str() + ".apc");
    }
}

void CSpokenLine::PlayAsked(const CDialInfos& infos) {
    if (const std::optional<int32_t> next = std::exchange(asked, std::nullopt)) {
        Play({.line = *next, .awaited = true}, infos);
    }
}

void CSpokenLine::Stop() {
    if (voiced) {
        g_SndStreams[kVoiceChannel].reset();
    }
    line = kNone;
    voiced = false;
    awaited = false;
}

void CSpokenLine::Hold(bool hold) {
    // While nobody speaks, the channel may be some music's.
    CSndStream* voice = voiced ? g_SndStreams[kVoiceChannel].get() : nullptr;
    if (voice && hold) {
        voice->Update(0);  // one that has just ended would begin anew
        voice->Pause(false);
    } else if (voice && voice->state == CSndStream::kPaused) {
        voice->Play(false);
    }
}

void CSpokenLine::Advance(double seconds) {
    if (!awaited) {
        return;
    }
    awaitedSeconds += seconds;
    if (voiced ? !IsVoicePlaying() : awaitedSeconds >= kSilentSeconds) {
        Stop();
    }
}

void CSpokenLine::Save() const {
    if (const int32_t next = asked.value_or(awaited ? line : kNone); next != kNone) {
        CSaveArchive::WriteUInt("Line", next);
    }
}

void CSpokenLine::Restore(RequestQueue& requests) {
    if (int32_t next = kNone; CSaveArchive::ReadUInt("Line", next)) {
        requests.push_back(request::SpeakLine{.line = next, .awaited = true});
    }
}
