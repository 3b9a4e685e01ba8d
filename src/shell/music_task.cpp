#include "shell/music_task.h"

#include <algorithm>

#include "base/errors.h"
#include "sound/snd_stream.h"

CMusicTask::CMusicTask(const char* folder, const char* name, int32_t volume)
    : CGameTask("MusicTask", -1, 100, 100), volume(volume), path(CStr(folder) + name + ".APC") {}

bool CMusicTask::Init() {
    CSndStream** const end = std::end(g_SndStreams);
    CSndStream** const free = g_SndStreamsEnabled ? std::find(g_SndStreams, end, nullptr) : end;
    if (free == end) {
        RaiseError(1, "Impossible d'allouer un canal de stream !");
    }
    channel = static_cast<int32_t>(free - g_SndStreams);
    OpenSndStream(channel, path.text, 0, volume, 0);
    if (g_SndStreams[channel]) {
        g_SndStreams[channel]->Play(true);
    }
    return true;
}

int32_t CMusicTask::Run() {
    UpdateSndStreams();
    if (!stopRequested || finished) {
        return kTaskContinue;
    }
    CSndStream*& stream = g_SndStreams[channel];
    if (!stream || stream->state != CSndStream::kPlaying) {
        delete stream;
        stream = nullptr;
        finished = true;
    }
    return kTaskContinue;
}

void CMusicTask::Stop() {
    if (g_SndStreamsEnabled && channel >= 0 && g_SndStreams[channel]) {
        g_SndStreams[channel]->Stop(true);
    }
    stopRequested = true;
}
