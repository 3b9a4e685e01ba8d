// Which buffer a sound plays from: a used one that holds its samples already, a duplicate, or a new one in the place of
// the one that has been idle the longest.
#include "sound/sound_buffers.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <utility>

#include "platform/kernel.h"
#include "sound/sound_manager.h"

namespace {

constexpr int32_t kSilence = -10000;         // hundredths of a decibel
constexpr uint32_t kBufferLimit = 0x200000;  // bytes of all buffers, before idle ones give way

}  // namespace

int32_t VolumeToDb(int32_t volume) {
    if (volume <= 0 || volume >= 100) {
        return volume <= 0 ? kSilence : 0;
    }
    return static_cast<int32_t>(-2000 * std::log10(100.0 / volume));
}

int32_t PanToDb(int32_t pan) {
    return pan > 0 ? -VolumeToDb(100 - pan) : VolumeToDb(100 + pan);
}

SmBuffer::SmBuffer() = default;
SmBuffer::~SmBuffer() = default;

SmError SmBuffer::SetVolume(int32_t volume) {
    return ErrorOf(output->SetVolume(volume), kSmVolumeFailed);
}

SmError SmBuffer::SetPan(int32_t pan) {
    return ErrorOf(output->SetPan(pan), kSmPanFailed);
}

SmError SmBuffer::SetFrequency(uint32_t frequency) {
    const uint32_t set = frequency ? std::clamp(frequency, kLowestFrequency, kHighestFrequency) : 0;
    return ErrorOf(output->SetFrequency(set), kSmFrequencyFailed);
}

SmError SmBuffer::SetPosition(uint32_t offset) {
    return ErrorOf(output->SetCurrentPosition(std::min(offset, bytes - 1)), kSmPositionFailed);
}

SmError SmBuffer::Start(bool looping) {
    return ErrorOf(output->Play(0, 0, looping ? DSBPLAY_LOOPING : 0), kSmPlayFailed);
}

SmError SmBuffer::Stop() {
    flags &= ~kPaused;
    return ErrorOf(output->Stop(), kSmStopFailed);
}

SmError SmBuffer::Pause() {
    const SmError error = ErrorOf(output->Stop(), kSmCannotPause);
    if (!error) {
        flags |= kPaused;
    }
    return error;
}

SmError SmBuffer::Resume() {
    if (!Has(kPaused)) {
        return {kSmCannotContinue};
    }
    flags &= ~kPaused;
    return Start(Has(kLooping | kRing));
}

bool SmBuffer::IsStopped(SmError* error) const {
    DWORD status = 0;
    const SmError failure = ErrorOf(output->GetStatus(&status), kSmNoStatus);
    if (error) {
        *error = failure;
    }
    return !failure && !(status & (DSBSTATUS_PLAYING | DSBSTATUS_LOOPING));
}

SmError SmBuffer::Lock(uint32_t offset, uint32_t byteCount, Locked& range) {
    const auto lock = [&] {
        return output->Lock(offset, byteCount, &range.first, &range.firstBytes, &range.second, &range.secondBytes, 0);
    };
    const HRESULT result = lock();
    if (result != DSERR_BUFFERLOST) {
        return ErrorOf(result, kSmLockFailed);
    }
    const HRESULT restored = output->Restore();
    return ErrorOf(FAILED(restored) ? restored : lock(), kSmBufferLost);
}

SmError SmBuffer::Unlock(const Locked& range) {
    return ErrorOf(output->Unlock(range.first, range.firstBytes, range.second, range.secondBytes), kSmUnlockFailed);
}

SmError SmBuffer::Write(uint32_t offset, const void* source, uint32_t byteCount) {
    Locked range;
    if (const SmError error = Lock(offset, byteCount, range)) {
        return error;
    }
    std::memcpy(range.first, source, range.firstBytes);
    if (range.secondBytes > 0) {
        std::memcpy(range.second, static_cast<const uint8_t*>(source) + range.firstBytes, range.secondBytes);
    }
    return Unlock(range);
}

SmError SoundManager::SetVolume(SmBuffer& buffer, int32_t volume) const {
    buffer.volume = volume;
    const int32_t heard =
        buffer.Has(SmBuffer::kSoftware3D) ? Hear(device.listener, buffer.params3D.source, volume).volume : volume;
    return buffer.SetVolume(VolumeToDb(heard));
}

SmError SoundManager::SetPan(SmBuffer& buffer, int32_t pan) const {
    return buffer.SetPan(PanToDb(device.reverseStereo ? -pan : pan));
}

bool SoundManager::IsFit(const SmBuffer& buffer, uint32_t kind) {
    if (buffer.Has(SmBuffer::kPaused | SmBuffer::kHeld) ||
        buffer.Has(SmBuffer::kNotifies) != ((kind & kKindStream) != 0)) {
        return false;
    }
    if (kind & kKind3D) {
        return buffer.source3D != nullptr;
    }
    // A software 3D buffer follows the listener: it would pull a flat sound along.
    return !buffer.source3D && buffer.Has(SmBuffer::kSoftware3D) == ((kind & kKindSoftware3D) != 0);
}

int32_t SoundManager::FindFreeBuffer(SmSound& sound, uint32_t kind) {
    int32_t playing = -1;
    for (const int32_t index : sound.buffers) {
        if (index >= 0 && IsFit(*device.buffers[index], kind)) {
            if (device.buffers[index]->IsStopped()) {
                return index;
            }
            playing = playing < 0 ? index : playing;
        }
    }
    SndDebugPrint("Can't find ready VSM buffer of specified type with that sound");
    const int32_t copy = device.usesSoftwareBuffers && playing >= 0 ? DuplicateBuffer(playing, kind) : -1;
    return copy >= 0 ? copy : CreateBuffer(sound, kind);
}

int32_t SoundManager::DuplicateBuffer(int32_t original, uint32_t kind) {
    SmBuffer& model = *device.buffers[original];
    IDirectSoundBuffer* copy = nullptr;
    if (FAILED(device.sound->DuplicateSoundBuffer(model.output.get(), &copy))) {
        return -1;
    }
    SndDebugPrint("Duplicating similar buffer.");
    auto buffer = std::make_shared<SmBuffer>();
    buffer->output.reset(copy);
    buffer->bytes = model.bytes;
    if (!PrepareBuffer(*buffer, kind)) {
        return -1;
    }
    const int32_t index = AddBuffer(std::move(buffer));
    GiveToSound(index, *model.owner);
    return index;
}

int32_t SoundManager::CreateBuffer(SmSound& sound, uint32_t kind) {
    auto buffer = std::make_shared<SmBuffer>();
    const int32_t idle = device.bufferBytes + sound.dataBytes >= kBufferLimit ? FindIdleBuffer() : -1;
    if (idle >= 0) {
        SndDebugPrint("Founded other VSM 2D/3D buffer no more used %p", static_cast<void*>(device.buffers[idle].get()));
        TakeFromSound(idle);
        ReleaseBuffer(*device.buffers[idle]);
        device.buffers[idle].reset();
    } else {
        SndDebugPrint("cannot find another VSM 2D/3D buffer");
    }
    if (!CreateOutput(*buffer, sound.format, sound.dataBytes, kind) || !FillBuffer(*buffer, sound)) {
        ReleaseBuffer(*buffer);
        return -1;
    }
    const int32_t index = AddBuffer(std::move(buffer));
    GiveToSound(index, sound);
    return index;
}

int32_t SoundManager::FindIdleBuffer() const {
    constexpr uint32_t kInUse = ~0x3Fu;
    const uint32_t now = timeGetTime();
    int32_t found = -1;
    uint32_t longest = 0;
    for (size_t i = 0; i < device.buffers.size(); ++i) {
        const SmBuffer* buffer = device.buffers[i].get();
        if (!buffer || buffer->Has(kInUse) || !buffer->IsStopped()) {
            continue;
        }
        const uint32_t idle = now - buffer->startTime;
        if (found < 0 || idle > longest) {
            found = static_cast<int32_t>(i);
            longest = idle;
        }
    }
    return found;
}

int32_t SoundManager::AddBuffer(std::shared_ptr<SmBuffer> buffer) {
    auto place = std::find(device.buffers.begin(), device.buffers.end(), nullptr);
    if (place == device.buffers.end()) {
        place = device.buffers.emplace(place);
    }
    *place = std::move(buffer);
    SndDebugPrint("Creating new VSM buffer of specified type at %p (%d)", static_cast<void*>(place->get()),
                  static_cast<int>(device.buffers.size()));
    return static_cast<int32_t>(place - device.buffers.begin());
}

void SoundManager::GiveToSound(int32_t index, SmSound& sound) {
    device.buffers[index]->owner = &sound;
    const auto place = std::find(sound.buffers.begin(), sound.buffers.end(), -1);
    if (place == sound.buffers.end()) {
        sound.buffers.push_back(index);
    } else {
        *place = index;
    }
    DebugPrintBuffers("Adding", index, sound);
}

void SoundManager::TakeFromSound(int32_t index) {
    if (SmSound* owner = std::exchange(device.buffers[index]->owner, nullptr)) {
        std::replace(owner->buffers.begin(), owner->buffers.end(), index, -1);
        DebugPrintBuffers("Suppressing", index, *owner);
    }
}

void SoundManager::DebugPrintBuffers(const char* change, int32_t index, const SmSound& sound) const {
    const auto unused = std::count(sound.buffers.begin(), sound.buffers.end(), -1);
    const auto places = static_cast<int>(sound.buffers.size());
    SndDebugPrint("%s buffer %d for sound %s (current=%d,max=%d)", change, index, sound.name.c_str(),
                  places - static_cast<int>(unused), places);
}

bool SoundManager::CreateOutput(SmBuffer& buffer, WAVEFORMATEX format, uint32_t byteCount, uint32_t kind) {
    DWORD flags = DSBCAPS_GETCURRENTPOSITION2 | DSBCAPS_CTRLFREQUENCY | DSBCAPS_CTRLPAN | DSBCAPS_CTRLVOLUME;
    flags |= device.usesSoftwareBuffers ? DSBCAPS_LOCSOFTWARE : DSBCAPS_STATIC;
    flags |= kind & kKind3D ? DSBCAPS_CTRL3D | DSBCAPS_MUTE3DATMAXDISTANCE : 0;
    flags |= kind & kKindStream ? DSBCAPS_CTRLPOSITIONNOTIFY : 0;
    const DSBUFFERDESC description{sizeof description, flags, byteCount, 0, &format, {}};
    IDirectSoundBuffer* created = nullptr;
    const HRESULT result = device.sound->CreateSoundBuffer(&description, &created, nullptr);
    if (FAILED(result)) {
        return Fail(kSmNoBuffer, result);
    }
    buffer.output.reset(created);
    buffer.bytes = byteCount;
    buffer.countedBytes = byteCount;
    device.bufferBytes += byteCount;
    SndDebugPrint("DS Sound buffer of specified type created at %p", static_cast<void*>(created));
    return PrepareBuffer(buffer, kind);
}

// Marks a new buffer for its kind and gets what it needs in space.
bool SoundManager::PrepareBuffer(SmBuffer& buffer, uint32_t kind) {
    buffer.flags =
        (kind & kKindStream ? SmBuffer::kNotifies : 0) | (kind & kKindSoftware3D ? SmBuffer::kSoftware3D : 0);
    if (!(kind & kKind3D)) {
        return true;
    }
    HRESULT result;
    buffer.source3D = QueryInterfaceOf<IDirectSound3DBuffer>(*buffer.output, IID_IDirectSound3DBuffer, result);
    buffer.properties = QueryInterfaceOf<IKsPropertySet>(*buffer.output, IID_IKsPropertySet);
    ProbeReverb(buffer);
    return buffer.source3D ? true : Fail(kSmNo3DBuffer, result);
}

bool SoundManager::FillBuffer(SmBuffer& buffer, SmSound& sound) {
    if (sound.flags & SmSound::kFilledByCallback) {
        SmBuffer::Locked range;
        if (!Report(buffer.Lock(0, buffer.bytes, range))) {
            return false;
        }
        if (range.secondBytes > 0) {
            SndDebugPrint("Problem : should not have two buffers portions");
        }
        sound.source.fill(range.first, range.firstBytes, sound.source.user);
        return Report(buffer.Unlock(range));
    }
    if (sound.flags & SmSound::kReadOnDemand) {
        SmFormat unchanged;
        if (!OpenSource(sound.name.c_str(), sound.source, unchanged) || !ReadData(sound)) {
            return false;
        }
    }
    const SmError error = buffer.Write(0, sound.data.get(), sound.dataBytes);
    if (sound.flags & SmSound::kReadOnDemand) {
        sound.data.reset();
    }
    return Report(error);
}

void SoundManager::ReleaseBuffer(SmBuffer& buffer) {
    buffer.notifier.reset();
    device.bufferBytes -= std::exchange(buffer.countedBytes, 0);
    buffer.properties.reset();
    buffer.source3D.reset();
    buffer.flags = 0;
    buffer.output.reset();
}
