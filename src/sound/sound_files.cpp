// Sounds come into memory: from WAVE files, or from functions of the caller.
#include <new>
#include <utility>

#include "base/byte_reader.h"
#include "platform/kernel.h"
#include "platform/mmio.h"
#include "sound/sound_manager.h"

namespace {

// Reads a WAVE file through the system's multimedia files, and so from archives, too.
class WavFile {
public:
    static SmSource Source(std::shared_ptr<WavFile> file) {
        SmSource source;
        source.open = [](const char* name, SmFormat& format, void* user) { return Self(user).Open(name, format); };
        source.read = [](void* destination, uint32_t byteCount, void* user) {
            return Self(user).Read(destination, byteCount);
        };
        source.close = [](void* user) { Self(user).Close(); };
        source.user = file.get();
        source.keeper = std::move(file);
        return source;
    }

private:
    static constexpr uint32_t kFormatBytes = 16;

    static WavFile& Self(void* user) { return *static_cast<WavFile*>(user); }

    bool Open(const char* name, SmFormat& format) {
        file = OpenFile(name);
        if (file && !FindData(format)) {
            Close();
        }
        return file != nullptr;
    }

    bool Read(void* destination, uint32_t byteCount) {
        const auto wanted = static_cast<LONG>(byteCount);
        return mmioRead(file, static_cast<char*>(destination), wanted) == wanted;
    }

    void Close() {
        mmioClose(file, 0);
        file = nullptr;
    }

    // Data that is read again comes from the archive that it came from first.
    HMMIO OpenFile(const char* name) {
        const std::lock_guard lock(g_SoundArchiveLock);
        if (!wasOpened) {
            archive = g_SoundArchive;
            wasOpened = true;
        }
        SoundArchive* current = std::exchange(g_SoundArchive, archive);
        const HMMIO opened = mmioOpenA(name, nullptr, MMIO_READ);
        g_SoundArchive = current;
        return opened;
    }

    // Stops at the first sample.
    bool FindData(SmFormat& format) {
        MMCKINFO riff = {};
        riff.fccType = mmioFOURCC('W', 'A', 'V', 'E');
        MMCKINFO chunk = {};
        chunk.ckid = mmioFOURCC('f', 'm', 't', ' ');
        uint8_t bytes[kFormatBytes];
        if (mmioDescend(file, &riff, nullptr, MMIO_FINDRIFF) != 0 ||
            mmioDescend(file, &chunk, &riff, MMIO_FINDCHUNK) != 0 || chunk.cksize < kFormatBytes ||
            !Read(bytes, kFormatBytes) || mmioAscend(file, &chunk, 0) != 0) {
            return false;
        }
        chunk.ckid = mmioFOURCC('d', 'a', 't', 'a');
        if (mmioDescend(file, &chunk, &riff, MMIO_FINDCHUNK) != 0 || chunk.cksize == 0 || !Holds(chunk)) {
            return false;
        }
        CByteReader reader(bytes);
        if (reader.Read<uint16_t>() != WAVE_FORMAT_PCM) {
            return false;
        }
        format.channels = reader.Read<uint16_t>();
        format.rate = reader.Read<uint32_t>();
        reader.Take(6);  // bytes a second and in a frame, which follow from the others
        format.bits = reader.Read<uint16_t>();
        format.dataBytes = chunk.cksize;
        return true;
    }

    // A file that was cut off has less data than it says.
    bool Holds(const MMCKINFO& chunk) {
        const int64_t fileSize = mmioSeek(file, 0, FILE_END);
        return fileSize - chunk.dwDataOffset >= chunk.cksize &&
               mmioSeek(file, static_cast<LONG>(chunk.dwDataOffset), FILE_BEGIN) >= 0;
    }

    SoundArchive* archive = nullptr;
    bool wasOpened = false;
    HMMIO file = nullptr;
};

// What the sound system can play. A damaged file may say anything.
bool IsPlayable(const SmFormat& format) {
    return format.rate >= kLowestFrequency && format.rate <= kHighestFrequency &&
           (format.bits == 8 || format.bits == 16) && (format.channels == 1 || format.channels == 2);
}

}  // namespace

WAVEFORMATEX PcmFormat(uint32_t rate, uint32_t bits, uint32_t channels) {
    const uint32_t frameBytes = channels * (bits / 8);
    return {.wFormatTag = WAVE_FORMAT_PCM,
            .nChannels = static_cast<WORD>(channels),
            .nSamplesPerSec = rate,
            .nAvgBytesPerSec = rate * frameBytes,
            .nBlockAlign = static_cast<WORD>(frameBytes),
            .wBitsPerSample = static_cast<WORD>(bits),
            .cbSize = 0};
}

bool SoundManager::LoadSound(const char* path, SmSound* sound, uint32_t flags) {
    if (!Begin()) {
        return false;
    }
    if (!path || !sound) {
        return Fail(kSmBadArgument, path ? 2 : 1);
    }
    return LoadSoundFromUser(RewriteArchivePath(path).c_str(), sound, WavFile::Source(std::make_shared<WavFile>()),
                             flags);
}

bool SoundManager::OpenSource(const char* name, const SmSource& source, SmFormat& format) {
    if (!source.open(name, format, source.user)) {
        return Fail(kSmUserOpenFailed);
    }
    if (!IsPlayable(format)) {
        source.close(source.user);
        return Fail(kSmUserOpenFailed);
    }
    return true;
}

bool SoundManager::LoadSoundFromUser(const char* name, SmSound* sound, const SmSource& source, uint32_t flags) {
    lastError = {};
    if (!sound || !source.open || !source.read || !source.close) {
        return Fail(kSmBadArgument, !sound ? 2 : !source.open ? 3 : !source.read ? 4 : 5);
    }
    SmFormat format;
    if (!OpenSource(name, source, format)) {
        return false;
    }
    *sound = SmSound();
    sound->name = name;
    sound->source = source;
    sound->flags = flags;
    sound->dataBytes = format.dataBytes;
    sound->format = PcmFormat(format.rate, format.bits, format.channels);
    if (flags & SmSound::kReadOnDemand) {
        source.close(source.user);
    } else if (!ReadData(*sound)) {
        *sound = SmSound();
        return false;
    }
    sound->size = SmSound::kSize;
    return true;
}

// The source is open, and closed afterwards.
bool SoundManager::ReadData(SmSound& sound) {
    const SmSource& source = sound.source;
    sound.data.reset(new (std::nothrow) uint8_t[sound.dataBytes]);
    const bool isRead = sound.data && source.read(sound.data.get(), sound.dataBytes, source.user);
    source.close(source.user);
    if (isRead) {
        return true;
    }
    const bool hadMemory = sound.data != nullptr;
    sound.data.reset();
    return hadMemory ? Fail(kSmUserReadFailed, 2) : Fail(kSmNoMemory);
}

bool SoundManager::FreeSound(SmSound* sound) {
    lastError = {};
    if (!sound || sound->size != SmSound::kSize) {
        return Fail(kSmBadArgument, 1);
    }
    for (auto& buffer : device.buffers) {
        if (buffer && buffer->owner == sound) {
            ReleaseBuffer(*buffer);
            buffer.reset();
        }
    }
    *sound = SmSound();
    return true;
}
