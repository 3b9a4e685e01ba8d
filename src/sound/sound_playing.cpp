// Sounds start, and what has started is controlled: each start by its index, or a sound with all its buffers.
#include <algorithm>

#include "platform/kernel.h"
#include "sound/sound_manager.h"

bool SoundManager::SetNextPlayParams(int32_t pan, int32_t volume, uint32_t frequency, uint32_t position) {
    lastError = {};
    device.nextPlay = {pan, volume, frequency, position};
    return true;
}

bool SoundManager::Play2D(SmSound* sound, uint32_t flags, int32_t* instance) {
    if (!Begin()) {
        return false;
    }
    if (!sound || sound->size != SmSound::kSize || !instance) {
        return Fail(kSmBadArgument, instance ? 1 : 3);
    }
    *instance = 0;
    return StartSound(*sound, nullptr, flags, *instance);
}

bool SoundManager::Play3D(SmSound* sound, const Sm3DParams* params, uint32_t flags, int32_t* instance) {
    if (!Begin3D()) {
        return false;
    }
    if (!sound || sound->size != SmSound::kSize) {
        return Fail(kSmBadArgument, 1);
    }
    if (!params || params->size != Sm3DParams::kSize || !instance) {
        return Fail(kSmBadArgument, instance ? 2 : 4);
    }
    *instance = 0;
    return StartSound(*sound, params, flags, *instance);
}

uint32_t SoundManager::KindOf3D() const {
    return device.mode & kModeSoftware3D ? kKind2D | kKindSoftware3D : kKind3D;
}

bool SoundManager::StartSound(SmSound& sound, const Sm3DParams* params, uint32_t flags, int32_t& instance) {
    const char* form = params ? "3D" : "2D";
    SndDebugPrint("Playing %s sound %s", form, sound.name.c_str());
    const int32_t index = FindFreeBuffer(sound, params ? KindOf3D() : kKind2D);
    if (index < 0) {
        return false;
    }
    SmBuffer& buffer = *device.buffers[index];
    if (params) {
        Apply3D(buffer, *params);
        CommitListener();
    }
    if (!StartBuffer(buffer, flags)) {
        return false;
    }
    instance = index;
    SndDebugPrint("Playing DS %s sound buffer at %p. Sound instance=%d", form, static_cast<void*>(buffer.output.get()),
                  index);
    return true;
}

bool SoundManager::StartBuffer(SmBuffer& buffer, uint32_t flags) {
    static uint32_t starts = 0;
    const NextPlayParams params = flags & kPlayNextParams ? device.nextPlay : NextPlayParams();
    buffer.flags &= ~kPlayFlags;
    buffer.flags |= (flags & kPlayFlags) | SmBuffer::kHeld;
    // Where a source in space is heard has been worked out already.
    if ((buffer.Has(SmBuffer::kSoftware3D) || Report(SetPan(buffer, params.pan))) &&
        Report(SetVolume(buffer, params.volume)) && Report(buffer.SetFrequency(params.frequency)) &&
        Report(buffer.SetPosition(params.position)) &&
        Report(buffer.Start(buffer.Has(SmBuffer::kLooping | SmBuffer::kRing)))) {
        buffer.startTime = timeGetTime();
        buffer.startNumber = ++starts;
        return true;
    }
    buffer.flags &= ~SmBuffer::kHeld;
    return false;
}

// ---- Instances ----

SmBuffer* SoundManager::FindInstance(int32_t index) {
    if (!Begin()) {
        return nullptr;
    }
    if (index < 0 || static_cast<size_t>(index) >= device.buffers.size()) {
        Fail(kSmBadArgument, 1);
        return nullptr;
    }
    return device.buffers[index].get();
}

// An instance whose sound has ended is over, unless the mode keeps it.
bool SoundManager::CheckInstance(SmBuffer& buffer) {
    if (device.mode & kModeKeepInstances || buffer.Has(SmBuffer::kPaused) || !buffer.IsStopped()) {
        return true;
    }
    buffer.flags &= ~SmBuffer::kHeld;
    return Fail(kSmInstanceGone);
}

bool SoundManager::StopInstance(int32_t index) {
    SmBuffer* buffer = FindInstance(index);
    if (!buffer) {
        return false;
    }
    const SmError error = buffer->Stop();
    buffer->notifier.reset();
    if (!(device.mode & kModeKeepInstances)) {
        buffer->flags &= ~SmBuffer::kHeld;
    }
    return Report(error);
}

bool SoundManager::PauseInstance(int32_t index) {
    SmBuffer* buffer = FindInstance(index);
    return buffer && CheckInstance(*buffer) && Report(buffer->Pause());
}

bool SoundManager::ResumeInstance(int32_t index) {
    SmBuffer* buffer = FindInstance(index);
    return buffer && CheckInstance(*buffer) && Report(buffer->Resume());
}

bool SoundManager::SetInstanceVolume(int32_t index, int32_t volume) {
    SmBuffer* buffer = FindInstance(index);
    if (buffer && (volume < 0 || volume > 100)) {
        return Fail(kSmBadArgument, 2);
    }
    return buffer && CheckInstance(*buffer) && Report(SetVolume(*buffer, volume));
}

bool SoundManager::IsInstancePlaying(int32_t index) {
    SmBuffer* buffer = FindInstance(index);
    return buffer && CheckInstance(*buffer) && !buffer->IsStopped();
}

void SoundManager::ReleaseInstance(int32_t index, uint32_t endingFlags) {
    SmBuffer* buffer = FindInstance(index);
    if (!buffer) {
        return;
    }
    if (buffer->Has(endingFlags)) {
        buffer->Stop();  // nobody could do so later
    }
    buffer->flags &= ~SmBuffer::kHeld;
}

uint32_t SoundManager::GetStartNumber(int32_t index) const {
    const bool exists = index >= 0 && static_cast<size_t>(index) < device.buffers.size() && device.buffers[index];
    return exists ? device.buffers[index]->startNumber : 0;
}

// ---- Sounds with all their buffers ----

template <class Operation>
bool SoundManager::ForEachBuffer(SmSound* sound, Operation operation) {
    if (!Begin()) {
        return false;
    }
    if (!sound || sound->size != SmSound::kSize) {
        return Fail(kSmBadArgument, 1);
    }
    return std::all_of(sound->buffers.begin(), sound->buffers.end(),
                       [&](int32_t index) { return index < 0 || operation(*device.buffers[index]); });
}

bool SoundManager::IsSoundPlaying(SmSound* sound) {
    bool isPlaying = false;
    ForEachBuffer(sound, [&](const SmBuffer& buffer) {
        SmError error;
        isPlaying = !buffer.IsStopped(&error);
        return Report(error) && !isPlaying;
    });
    return isPlaying;
}

bool SoundManager::StopSound(SmSound* sound) {
    return ForEachBuffer(sound, [this](SmBuffer& buffer) { return Report(buffer.Stop()); });
}

// Only what is heard: the sound's other buffers would start with it when it goes on.
bool SoundManager::PauseSound(SmSound* sound) {
    return ForEachBuffer(sound, [this](SmBuffer& buffer) { return buffer.IsStopped() || Report(buffer.Pause()); });
}

bool SoundManager::ResumeSound(SmSound* sound) {
    bool wasPaused = false;
    const bool isDone = ForEachBuffer(sound, [&](SmBuffer& buffer) {
        wasPaused |= buffer.Has(SmBuffer::kPaused);
        return !buffer.Has(SmBuffer::kPaused) || Report(buffer.Resume());
    });
    return isDone && (wasPaused || Fail(kSmCannotContinue));
}

bool SoundManager::SetSoundVolume(SmSound* sound, int32_t volume) {
    return ForEachBuffer(sound, [&](SmBuffer& buffer) { return Report(SetVolume(buffer, volume)); });
}
