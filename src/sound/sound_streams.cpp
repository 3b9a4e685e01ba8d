// Streams: a ring of blocks plays in a circle, and each block is refilled once it has been heard.
#include "sound/sound_streams.h"

#include <algorithm>
#include <cstring>

#include "sound/sound_manager.h"

namespace {

constexpr uint32_t kBlocksPerSecond = 32;

// How much of the data comes before its end.
uint32_t BytesLeft(const SmStream& stream) {
    const uint64_t filled = stream.filled;
    const uint64_t inPass = stream.flags & SmStream::kLoops ? (filled - 1) % stream.dataBytes + 1 : filled;
    return static_cast<uint32_t>(stream.dataBytes - std::min<uint64_t>(inPass, stream.dataBytes));
}

// The next block of data: a loop begins again within it, behind the end of the others there is silence.
bool ReadBlock(SmStream& stream) {
    const SmSource& source = stream.source;
    uint8_t* block = stream.block.data();
    const uint32_t present = std::min(stream.blockBytes, BytesLeft(stream));
    if (present > 0 && !source.read(block, present, source.user)) {
        return false;
    }
    const uint32_t missing = stream.blockBytes - present;
    if (missing > 0 && stream.flags & SmStream::kLoops) {
        source.seek(stream.dataStart, SmSource::kFromStart, source.user);
        return source.read(block + present, missing, source.user);
    }
    std::memset(block + present, stream.silence, missing);
    return true;
}

// When the thread has slept for longer than the ring lasts, the sound goes on from here: the rest of the ring is old.
void CatchUp(SmStream& stream, SmNotifier& notifier, uint32_t offset) {
    const uint32_t now = timeGetTime();
    if (now - stream.lastNotified > stream.ringMilliseconds) {
        notifier.ForgetPlayed();
        notifier.buffer.SetPosition(offset);
    }
    stream.lastNotified = now;
}

// A block has been heard up to its last byte.
void Refill(SmNotifier& notifier, uint32_t offset, void* user) {
    SmStream& stream = *static_cast<SmStream*>(user);
    CatchUp(stream, notifier, offset);
    const uint32_t start = offset + 1 - stream.blockBytes;
    if (ReadBlock(stream) && !notifier.buffer.Write(start, stream.block.data(), stream.blockBytes)) {
        stream.filled += stream.blockBytes;
    } else {
        notifier.Stop();
    }
}

// The place in the ring where the data ends has been heard. The data ends there in the last pass only.
void PassEndOfData(SmNotifier& notifier, uint32_t, void* user) {
    SmStream& stream = *static_cast<SmStream*>(user);
    if (!(stream.flags & SmStream::kLoops) && --stream.passesLeft < 0) {
        notifier.Stop();
    }
}

std::vector<SmNotifyPoint> PointsOf(SmStream& stream, uint32_t frameBytes, bool inSpace) {
    std::vector<SmNotifyPoint> points;
    for (uint32_t i = 1; i <= stream.blockCount; ++i) {
        points.push_back({i * stream.blockBytes - 1, Refill, &stream});
    }
    uint32_t end = stream.dataBytes % stream.RingBytes();
    if ((end + 1) % stream.blockBytes == 0) {
        end -= inSpace ? 1 : end % frameBytes + frameBytes;
    }
    points.push_back({end, PassEndOfData, &stream});
    return points;
}

}  // namespace

bool SoundManager::SetStreamBlockParams(uint32_t count, uint32_t size) {
    lastError = {};
    if (count == 0 || size == 0 || count > INT32_MAX / size) {
        return Fail(kSmBadArgument, count == 0 ? 1 : 2);
    }
    device.streamBlockCount = count;
    device.streamBlockBytes = size;
    return true;
}

bool SoundManager::StreamFile(const char* path, uint32_t flags, SmStream** stream, const SmSource& source) {
    return Begin() && CreateStream(path, nullptr, flags, stream, source);
}

bool SoundManager::LoadSoundUser(const char* path, const Sm3DParams* params, uint32_t flags, SmStream** stream,
                                 const SmSource& source) {
    if (!Begin3D()) {
        return false;
    }
    if (!params || params->size != Sm3DParams::kSize) {
        return Fail(kSmBadArgument, 2);
    }
    return CreateStream(path, params, flags, stream, source);
}

void SoundManager::LayOutBlocks(SmStream& stream, const SmFormat& format) const {
    const uint32_t bytesPerSecond = format.bits / 8 * format.rate * format.channels;
    if (stream.flags & SmStream::kOwnBlocks) {
        stream.blockCount = device.streamBlockCount;
        stream.blockBytes = device.streamBlockBytes;
    } else {
        stream.blockCount = kBlocksPerSecond;
        stream.blockBytes = ((bytesPerSecond + kBlocksPerSecond - 1) / kBlocksPerSecond + 3) / 4 * 4;
    }
    stream.dataBytes = format.dataBytes;
    stream.ringMilliseconds = static_cast<uint32_t>(uint64_t{stream.RingBytes()} * 1000 / bytesPerSecond);
}

bool SoundManager::CreateStream(const char* path, const Sm3DParams* params, uint32_t flags, SmStream** stream,
                                const SmSource& source) {
    if (!path || !source.open || !source.read || !source.seek || !source.close) {
        return Fail(kSmBadArgument, path ? 4 : 1);
    }
    SmFormat format;
    if (!OpenSource(path, source, format)) {
        return false;
    }
    auto created = std::make_unique<SmStream>();
    created->source = source;
    created->flags = flags;
    LayOutBlocks(*created, format);
    bool isPlaying;
    if (format.dataBytes < created->RingBytes()) {
        source.close(source.user);
        isPlaying = StartShort(*created, path, params);
    } else {
        isPlaying = StartRing(*created, format, params);
    }
    if (!isPlaying) {
        const SmError error = lastError;
        FreeStream(created.release());
        lastError = error;
        return false;
    }
    SndDebugPrint("Streaming file %s : %p", path, static_cast<void*>(created.get()));
    *stream = created.release();
    return true;
}

bool SoundManager::StartShort(SmStream& stream, const char* path, const Sm3DParams* params) {
    stream.sound = std::make_unique<SmSound>();
    int32_t unused = 0;
    return LoadSoundFromUser(path, stream.sound.get(), stream.source, 0) &&
           StartSound(*stream.sound, params, stream.flags, unused);
}

bool SoundManager::StartRing(SmStream& stream, const SmFormat& format, const Sm3DParams* params) {
    const SmSource& source = stream.source;
    const uint32_t ringBytes = stream.RingBytes();
    stream.ring = std::make_shared<SmBuffer>();
    SmBuffer& ring = *stream.ring;
    const uint32_t kind = kKindStream | (params ? KindOf3D() : kKind2D);
    if (!CreateOutput(ring, PcmFormat(format.rate, format.bits, format.channels), ringBytes, kind)) {
        return false;
    }
    AddBuffer(stream.ring);
    ring.flags |= SmBuffer::kRing | SmBuffer::kHeld;

    stream.dataStart = source.seek(0, SmSource::kFromHere, source.user);
    std::vector<uint8_t> first(ringBytes);
    if (!source.read(first.data(), ringBytes, source.user)) {
        return Fail(kSmReadFailed);
    }
    stream.filled = ringBytes;
    stream.block.resize(stream.blockBytes);
    stream.silence = format.bits == 8 ? 0x80 : 0;
    stream.passesLeft = static_cast<int32_t>(stream.dataBytes / ringBytes);
    stream.flags |= stream.flags & kPlayLooping ? SmStream::kLoops : 0;
    ring.notifier = std::make_unique<SmNotifier>(ring, bufferLock);
    if (!Report(ring.Write(0, first.data(), ringBytes)) ||
        !Report(ring.notifier->Start(PointsOf(stream, format.channels * format.bits / 8, params != nullptr)))) {
        return false;
    }
    if (params) {
        CommitListener();
        Apply3D(ring, *params);
    }
    stream.lastNotified = timeGetTime();
    return StartBuffer(ring, stream.flags);
}

template <class OnSound, class OnRing>
bool SoundManager::OnStream(SmStream* stream, OnSound onSound, OnRing onRing) {
    if (!Begin()) {
        return false;
    }
    if (!stream || stream->size != SmStream::kSize) {
        return Fail(kSmBadArgument, 1);
    }
    if (stream->sound) {
        return onSound(stream->sound.get());
    }
    // The ring is gone with the device that it was made for.
    return stream->ring->output ? onRing(*stream->ring) : Fail(kSmBufferLost);
}

bool SoundManager::StopStream(SmStream* stream) {
    return OnStream(
        stream, [this](SmSound* sound) { return StopSound(sound); },
        [this](SmBuffer& ring) {
            ring.notifier.reset();
            return Report(ring.Stop());
        });
}

bool SoundManager::PauseStream(SmStream* stream) {
    return OnStream(
        stream, [this](SmSound* sound) { return PauseSound(sound); },
        [this](SmBuffer& ring) { return Report(ring.Pause()); });
}

bool SoundManager::ResumeStream(SmStream* stream) {
    return OnStream(
        stream, [this](SmSound* sound) { return ResumeSound(sound); },
        [&](SmBuffer& ring) {
            // A ring without its thread would repeat its last second for ever.
            const std::lock_guard guard(bufferLock);
            stream->lastNotified = timeGetTime();
            return ring.Has(SmBuffer::kStopRequested) ? Fail(kSmCannotContinue) : Report(ring.Resume());
        });
}

bool SoundManager::IsStreamPlaying(SmStream* stream) {
    return OnStream(
        stream, [this](SmSound* sound) { return IsSoundPlaying(sound); },
        [](const SmBuffer& ring) { return !ring.IsStopped(); });
}

bool SoundManager::SetStreamVolume(SmStream* stream, int32_t volume) {
    return OnStream(
        stream, [&](SmSound* sound) { return SetSoundVolume(sound, volume); },
        [&](SmBuffer& ring) { return Report(SetVolume(ring, volume)); });
}

bool SoundManager::FreeStream(SmStream* stream) {
    lastError = {};
    if (!stream || stream->size != SmStream::kSize) {
        return Fail(kSmBadArgument, 1);
    }
    const std::unique_ptr<SmStream> freed(stream);
    if (freed->sound) {
        FreeSound(freed->sound.get());
        return true;
    }
    ReleaseBuffer(*freed->ring);
    std::replace(device.buffers.begin(), device.buffers.end(), freed->ring, std::shared_ptr<SmBuffer>());
    freed->source.close(freed->source.user);
    return true;
}
