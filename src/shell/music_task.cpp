#include "shell/music_task.h"

#include <algorithm>

#include "base/errors.h"
#include "sound/snd_stream.h"

CMusicTask::CMusicTask(const char* folder, const char* name, int32_t volume)
    : CGameTask("MusicTask", -1, 100, 100), volume(volume), path(CStr(folder) + name + ".APC") {}

bool CMusicTask::Init() {
    const auto free = std::find(std::begin(g_SndStreams), std::end(g_SndStreams), nullptr);
    if (!g_SndStreamsEnabled || free == std::end(g_SndStreams)) {
        RaiseError(1, "Impossible d'allouer un canal de stream !");
    }
    channel = static_cast<int32_t>(free - std::begin(g_SndStreams));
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
    std::unique_ptr<CSndStream>& stream = g_SndStreams[channel];
    if (!stream || stream->state != CSndStream::kPlaying) {
        stream.reset();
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
