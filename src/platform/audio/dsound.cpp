#include "platform/dsound.h"

#include <algorithm>
#include <atomic>
#include <list>

#include "platform/audio/sound_output.h"
#include "platform/system/com_object.h"
#include "platform/system/fault.h"
#include "platform/testing.h"

namespace {

constexpr DWORD kLowestRate = 100;
constexpr DWORD kHighestRate = 100'000;
constexpr LONG kFullRange = 10'000;  // of volume and pan
constexpr DWORD kStereoSpeakers = 4;

class SoundBuffer;

// What the program and its tests share about all buffers. Guarded by the mixer's lock.
struct SoundSystem {
    std::vector<SoundBuffer*> secondary;  // the oldest first
    // No 3D hardware: the engine then computes volume and pan itself.
    DSCAPS caps{sizeof(DSCAPS), 0x4F, 0, 0, 0};
    bool hasPropertySets = false;
    DS3DLISTENER listener = {};
    std::vector<plat::test::PropertyCall> propertyCalls;
    std::atomic<int> devices{0};
};

SoundSystem& System() {
    static SoundSystem& system = *new SoundSystem;
    return system;
}

std::unique_lock<std::mutex> LockMixer() {
    return std::unique_lock(plat::SoundMixer().mutex);
}

// A further interface of a buffer.
template <class Interface>
class Facet : public plat::ComPart<Interface> {
public:
    explicit Facet(SoundBuffer& whole);

protected:
    SoundBuffer& buffer;
};

class NotifyFacet final : public Facet<IDirectSoundNotify> {
public:
    using Facet::Facet;
    HRESULT SetNotificationPositions(DWORD count, const DSBPOSITIONNOTIFY* positions) override;
};

class ListenerFacet final : public Facet<IDirectSound3DListener> {
public:
    using Facet::Facet;
    HRESULT SetAllParameters(const DS3DLISTENER* listener, DWORD apply) override;
};

class SourceFacet final : public Facet<IDirectSound3DBuffer> {
public:
    using Facet::Facet;
    HRESULT SetAllParameters(const DS3DBUFFER* source, DWORD apply) override;
};

class PropertyFacet final : public Facet<IKsPropertySet> {
public:
    using Facet::Facet;
    HRESULT QuerySupport(const GUID& set, ULONG id, ULONG* support) override;
    HRESULT Set(const GUID& set, ULONG id, void* instance, ULONG instanceSize, void* data, ULONG dataSize) override;
};

// A part of the samples that the caller writes to while the mixer still plays the old ones.
struct LockedRange {
    DWORD offset;
    std::vector<uint8_t> copy;
};

class SoundBuffer final : public plat::ComObject<IDirectSoundBuffer> {
public:
    SoundBuffer(DWORD flags, const WAVEFORMATEX& format, plat::Voice::Samples samples)
        : flags(flags), voice(format, std::move(samples)) {
        if (!IsPrimary()) {
            plat::SoundMixer().Add(&voice);
            const auto lock = LockMixer();
            System().secondary.push_back(this);
        }
    }
    ~SoundBuffer() override {
        if (!IsPrimary()) {
            plat::SoundMixer().Remove(&voice);
            const auto lock = LockMixer();
            std::erase(System().secondary, this);
        }
    }

    HRESULT GetCaps(DSBCAPS* caps) override {
        if (HRESULT failure; plat::Fault("IDirectSoundBuffer::GetCaps", failure)) {
            return failure;
        }
        caps->dwBufferBytes = Size();
        return DS_OK;
    }

    HRESULT GetCurrentPosition(DWORD* play, DWORD* write) override {
        if (HRESULT failure; plat::Fault("IDirectSoundBuffer::GetCurrentPosition", failure)) {
            return failure;
        }
        const auto lock = LockMixer();
        for (DWORD* position : {play, write}) {
            if (position) {
                *position = voice.Position();
            }
        }
        return DS_OK;
    }

    HRESULT GetStatus(DWORD* status) override {
        if (HRESULT failure; plat::Fault("IDirectSoundBuffer::GetStatus", failure)) {
            return failure;
        }
        const auto lock = LockMixer();
        *status = 0;
        if (voice.IsPlaying()) {
            *status = DSBSTATUS_PLAYING | (voice.IsLooping() ? DSBSTATUS_LOOPING : 0);
        }
        return DS_OK;
    }

    HRESULT Lock(DWORD offset, DWORD bytes, void** part1, DWORD* size1, void** part2, DWORD* size2,
                 DWORD lockFlags) override {
        if (HRESULT failure; plat::Fault("IDirectSoundBuffer::Lock", failure)) {
            return failure;
        }
        bytes = lockFlags & DSBLOCK_ENTIREBUFFER ? Size() : bytes;
        if (IsPrimary() || offset >= Size() || bytes == 0 || bytes > Size()) {
            return IsPrimary() ? DSERR_INVALIDCALL : DSERR_INVALIDPARAM;
        }
        const DWORD first = std::min(bytes, Size() - offset);
        const auto lock = LockMixer();
        const auto samples = voice.Data()->begin();
        std::vector<uint8_t>& copy = locked.emplace_back(LockedRange{offset, {}}).copy;
        copy.reserve(bytes);
        copy.insert(copy.end(), samples + offset, samples + offset + first);
        copy.insert(copy.end(), samples, samples + (bytes - first));
        *part1 = copy.data();
        *size1 = first;
        if (part2) {
            *part2 = bytes > first ? copy.data() + first : nullptr;
            *size2 = bytes - first;
        }
        return DS_OK;
    }

    HRESULT Unlock(void* part1, DWORD size1, void*, DWORD size2) override {
        if (HRESULT failure; plat::Fault("IDirectSoundBuffer::Unlock", failure)) {
            return failure;
        }
        const auto lock = LockMixer();
        const auto range = std::find_if(locked.begin(), locked.end(),
                                        [part1](const LockedRange& range) { return range.copy.data() == part1; });
        if (range == locked.end()) {
            return DSERR_INVALIDPARAM;
        }
        const DWORD first = std::min<DWORD>(static_cast<DWORD>(range->copy.size()), Size() - range->offset);
        const DWORD second = static_cast<DWORD>(range->copy.size()) - first;
        std::copy_n(range->copy.begin(), std::min(size1, first), voice.Data()->begin() + range->offset);
        std::copy_n(range->copy.begin() + first, std::min(size2, second), voice.Data()->begin());
        locked.erase(range);
        return DS_OK;
    }

    HRESULT Play(DWORD, DWORD, DWORD playFlags) override {
        if (HRESULT failure; plat::Fault("IDirectSoundBuffer::Play", failure)) {
            return failure;
        }
        {
            const auto lock = LockMixer();
            voice.Play((playFlags & DSBPLAY_LOOPING) != 0);
        }
        plat::StartSoundOutput();
        return DS_OK;
    }

    HRESULT Stop() override {
        if (HRESULT failure; plat::Fault("IDirectSoundBuffer::Stop", failure)) {
            return failure;
        }
        const auto lock = LockMixer();
        voice.Stop();
        return DS_OK;
    }

    HRESULT SetCurrentPosition(DWORD offset) override {
        if (HRESULT failure; plat::Fault("IDirectSoundBuffer::SetCurrentPosition", failure)) {
            return failure;
        }
        if (offset >= Size()) {
            return DSERR_INVALIDPARAM;
        }
        const auto lock = LockMixer();
        voice.SetPosition(offset);
        return DS_OK;
    }

    HRESULT SetFormat(const WAVEFORMATEX*) override {
        // The mixer's own format is fixed, and better than any that is asked for.
        return plat::FaultOr("IDirectSoundBuffer::SetFormat", IsPrimary() ? DS_OK : DSERR_INVALIDCALL);
    }

    HRESULT SetVolume(LONG volume) override {
        if (HRESULT failure; plat::Fault("IDirectSoundBuffer::SetVolume", failure)) {
            return failure;
        }
        if (volume < -kFullRange || volume > 0) {
            return DSERR_INVALIDPARAM;
        }
        const auto lock = LockMixer();
        voice.SetLevel(volume, voice.Pan());
        return DS_OK;
    }

    HRESULT SetPan(LONG pan) override {
        if (HRESULT failure; plat::Fault("IDirectSoundBuffer::SetPan", failure)) {
            return failure;
        }
        if (pan < -kFullRange || pan > kFullRange) {
            return DSERR_INVALIDPARAM;
        }
        const auto lock = LockMixer();
        voice.SetLevel(voice.Volume(), pan);
        return DS_OK;
    }

    HRESULT SetFrequency(DWORD frequency) override {
        if (HRESULT failure; plat::Fault("IDirectSoundBuffer::SetFrequency", failure)) {
            return failure;
        }
        if (frequency != 0 && (frequency < kLowestRate || frequency > kHighestRate)) {
            return DSERR_INVALIDPARAM;
        }
        const auto lock = LockMixer();
        voice.SetFrequency(frequency);
        return DS_OK;
    }

    HRESULT Restore() override { return plat::FaultOr("IDirectSoundBuffer::Restore", DS_OK); }

    bool IsPrimary() const { return flags & DSBCAPS_PRIMARYBUFFER; }
    DWORD Size() const { return IsPrimary() ? 0 : static_cast<DWORD>(voice.Data()->size()); }

    const DWORD flags;
    plat::Voice voice;
    DS3DBUFFER source = {};

private:
    IUnknown* Find(const IID& iid) override {
        if (iid == IID_IDirectSoundNotify && flags & DSBCAPS_CTRLPOSITIONNOTIFY) {
            return &notify;
        }
        if (!(flags & DSBCAPS_CTRL3D)) {
            return nullptr;
        }
        if (iid == IID_IDirectSound3DListener && IsPrimary()) {
            return &listener;
        }
        if (iid == IID_IDirectSound3DBuffer && !IsPrimary()) {
            return &source3D;
        }
        return iid == IID_IKsPropertySet && System().hasPropertySets ? &properties : nullptr;
    }

    NotifyFacet notify{*this};
    ListenerFacet listener{*this};
    SourceFacet source3D{*this};
    PropertyFacet properties{*this};
    std::list<LockedRange> locked;
};

template <class Interface>
Facet<Interface>::Facet(SoundBuffer& whole) : plat::ComPart<Interface>(whole), buffer(whole) {}

HRESULT NotifyFacet::SetNotificationPositions(DWORD count, const DSBPOSITIONNOTIFY* positions) {
    if (HRESULT failure; plat::Fault("IDirectSoundNotify::SetNotificationPositions", failure)) {
        return failure;
    }
    const auto isOutside = [this](const DSBPOSITIONNOTIFY& position) { return position.dwOffset >= buffer.Size(); };
    if (std::any_of(positions, positions + count, isOutside)) {
        return DSERR_INVALIDPARAM;
    }
    const auto lock = LockMixer();
    buffer.voice.notifications.assign(positions, positions + count);
    return DS_OK;
}

HRESULT ListenerFacet::SetAllParameters(const DS3DLISTENER* listener, DWORD) {
    if (HRESULT failure; plat::Fault("IDirectSound3DListener::SetAllParameters", failure)) {
        return failure;
    }
    const auto lock = LockMixer();
    System().listener = *listener;
    return DS_OK;
}

HRESULT SourceFacet::SetAllParameters(const DS3DBUFFER* source, DWORD) {
    if (HRESULT failure; plat::Fault("IDirectSound3DBuffer::SetAllParameters", failure)) {
        return failure;
    }
    const auto lock = LockMixer();
    buffer.source = *source;
    return DS_OK;
}

HRESULT PropertyFacet::QuerySupport(const GUID&, ULONG, ULONG* support) {
    if (HRESULT failure; plat::Fault("IKsPropertySet::QuerySupport", failure)) {
        return failure;
    }
    *support = KSPROPERTY_SUPPORT_GET | KSPROPERTY_SUPPORT_SET;
    return DS_OK;
}

HRESULT PropertyFacet::Set(const GUID& set, ULONG id, void*, ULONG, void* data, ULONG dataSize) {
    if (HRESULT failure; plat::Fault("IKsPropertySet::Set", failure)) {
        return failure;
    }
    const auto* bytes = static_cast<const uint8_t*>(data);
    System().propertyCalls.push_back({set, id, {bytes, bytes + dataSize}});
    return DS_OK;
}

bool IsPlayable(const WAVEFORMATEX& format) {
    return format.wFormatTag == WAVE_FORMAT_PCM && (format.nChannels == 1 || format.nChannels == 2) &&
           (format.wBitsPerSample == 8 || format.wBitsPerSample == 16) && format.nSamplesPerSec >= kLowestRate &&
           format.nSamplesPerSec <= kHighestRate;
}

class Sound final : public plat::ComObject<IDirectSound> {
public:
    Sound() { ++System().devices; }
    ~Sound() override {
        if (--System().devices == 0) {
            plat::StopSoundOutput();
        }
    }

    HRESULT CreateSoundBuffer(const DSBUFFERDESC* description, IDirectSoundBuffer** buffer, IUnknown*) override {
        *buffer = nullptr;
        if (HRESULT failure; plat::Fault("IDirectSound::CreateSoundBuffer", failure)) {
            return failure;
        }
        WAVEFORMATEX format{WAVE_FORMAT_PCM, 2, plat::kMixRate, 4 * plat::kMixRate, 4, 16, 0};
        DWORD bytes = format.nBlockAlign;
        if (!(description->dwFlags & DSBCAPS_PRIMARYBUFFER)) {
            if (!description->lpwfxFormat || !IsPlayable(*description->lpwfxFormat)) {
                return DSERR_BADFORMAT;
            }
            format = *description->lpwfxFormat;
            bytes = description->dwBufferBytes;
        }
        if (bytes < format.nChannels * format.wBitsPerSample / 8u) {
            return DSERR_INVALIDPARAM;
        }
        const uint8_t silence = format.wBitsPerSample == 8 ? 0x80 : 0;
        *buffer = new SoundBuffer(description->dwFlags, format, std::make_shared<std::vector<uint8_t>>(bytes, silence));
        return DS_OK;
    }

    HRESULT GetCaps(DSCAPS* caps) override {
        if (HRESULT failure; plat::Fault("IDirectSound::GetCaps", failure)) {
            return failure;
        }
        *caps = System().caps;
        return DS_OK;
    }

    HRESULT GetSpeakerConfig(DWORD* config) override {
        *config = kStereoSpeakers;
        return plat::FaultOr("IDirectSound::GetSpeakerConfig", DS_OK);
    }

    HRESULT SetCooperativeLevel(HWND, DWORD level) override {
        const bool isKnown = level >= DSSCL_NORMAL && level <= DSSCL_WRITEPRIMARY;
        return plat::FaultOr("IDirectSound::SetCooperativeLevel", isKnown ? DS_OK : DSERR_INVALIDPARAM);
    }

    HRESULT DuplicateSoundBuffer(IDirectSoundBuffer* buffer, IDirectSoundBuffer** copy) override {
        *copy = nullptr;
        if (HRESULT failure; plat::Fault("IDirectSound::DuplicateSoundBuffer", failure)) {
            return failure;
        }
        const SoundBuffer& original = *static_cast<SoundBuffer*>(buffer);
        if (original.IsPrimary()) {
            return DSERR_INVALIDCALL;
        }
        *copy = new SoundBuffer(original.flags, original.voice.Format(), original.voice.Data());
        return DS_OK;
    }

private:
    IUnknown* Find(const IID&) override { return nullptr; }
};

}  // namespace

HRESULT DirectSoundEnumerateA(DSENUMCALLBACKA callback, void* context) {
    if (HRESULT failure; plat::Fault("DirectSoundEnumerateA", failure)) {
        return failure;
    }
    callback(nullptr, "Primary Sound Driver", "", context);
    return DS_OK;
}

HRESULT DirectSoundCreate(const GUID*, IDirectSound** sound, IUnknown*) {
    *sound = nullptr;
    if (HRESULT failure; plat::Fault("DirectSoundCreate", failure)) {
        return failure;
    }
    *sound = new Sound;
    return DS_OK;
}

std::vector<plat::test::SoundBuffer> plat::test::SoundBuffers() {
    const auto lock = LockMixer();
    std::vector<SoundBuffer> result;
    for (const ::SoundBuffer* buffer : System().secondary) {
        const Voice& voice = buffer->voice;
        result.push_back({buffer->Size(), voice.Position(), voice.IsPlaying(), voice.IsPlaying() && voice.IsLooping(),
                          voice.Volume(), voice.Pan(), voice.Frequency(), buffer->source});
    }
    return result;
}

DS3DLISTENER plat::test::Listener() {
    const auto lock = LockMixer();
    return System().listener;
}

std::vector<plat::test::PropertyCall>& plat::test::PropertyCalls() {
    return System().propertyCalls;
}

void plat::test::SetSoundCaps(const DSCAPS& caps, bool propertySets) {
    System().caps = caps;
    System().hasPropertySets = propertySets;
}
