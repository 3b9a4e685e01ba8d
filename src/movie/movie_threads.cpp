#include "movie/movie_threads.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <new>

#include "movie/codec_abi.h"
#include "movie/movie_codec.h"
#include "movie/movie_log.h"

namespace {

struct ChunkHeader {
    uint32_t size;
    char tag[2];
    uint8_t unused;
    uint8_t padding;

    bool Is(const char* first, const char* second) const {
        return std::memcmp(tag, first, 2) == 0 || std::memcmp(tag, second, 2) == 0;
    }
};

constexpr uint32_t kFrameSizeBytes = 4;
constexpr uint32_t kPicturesOfFirstSound = 32;
constexpr uint32_t kFirstSoundSlot = 6960;
constexpr uint32_t kFirstPictureSlot = 12288;

void Join(const HandlePtr& thread) {
    if (thread) {
        WaitForSingleObject(thread.get(), INFINITE);
    }
}

}  // namespace

CMoviePlayback::CMoviePlayback(const MovieListener& listener, const MovieOptions& options)
    : listener(listener),
      options(options),
      stop(CreateEventA(nullptr, TRUE, FALSE, nullptr)),
      pause(options.pause != 0),
      frameRate(options.frameRate) {}

CMoviePlayback::~CMoviePlayback() {
    SetEvent(stop.get());
    Join(playbackThread);
    Join(videoThread);  // alone when the playback thread could not start
    if (ownsCodec) {
        ReleaseVxmCodec();
    }
}

// ---- The start ----

int32_t CMoviePlayback::OpenVxmFile(const char* path) {
    if (!stop) {
        return kMovieNoEvent;
    }
    int32_t result =
        reader.OpenMovieReader(path, options.readBufferCount, static_cast<uint32_t>(options.readBufferKB) * 1024, 0);
    if (result == kMovieOk) {
        result = reader.SetReaderPriority(options.readerPriority);
    }
    if (result != kMovieOk) {
        return result;
    }
    reader.Read(&header, sizeof header, stop.get());
    result = CheckVxmHeader(header);
    return result == kMovieOk && VxmMagicVersion(header) != 6 ? int32_t{kMovieNotVxm} : result;
}

int32_t CMoviePlayback::StartPlayback(const MovieWindowParams& params) {
    notifyMessage = params.notifyMessage;
    int32_t result = display.Open(listener.player, params, options, header);
    if (result != kMovieOk) {
        return result;
    }
    if (options.fullScreen && notifyMessage != kMovieNoNotices) {
        Tell(kMovieClear);
        Tell(kMovieStart);
    } else if (options.fullScreen) {
        display.Clear();
    }
    result = LoadVxmCodec(header, display.Depth());
    ownsCodec = result == kMovieOk || result == kMovieCodecLoaded;
    if (!ownsCodec) {
        return result;
    }
    soundEnabled = header.HasSound() && options.soundEnabled;
    result = soundEnabled ? sound.Open(params.directSound, display.Window(), header) : int32_t{kMovieOk};
    if (result == kMovieOk) {
        result = CreateRings();
    }
    if (result != kMovieOk) {
        return result;
    }
    // With sound, the sound thread starts the pictures.
    if (!soundEnabled) {
        videoThread = StartThread(MovieVideoThread);
        if (!videoThread) {
            return kMovieNoThread;
        }
    }
    playbackThread = StartThread(MoviePlaybackThread);
    return playbackThread ? kMovieOk : kMovieNoThread;
}

int32_t CMoviePlayback::CreateRings() {
    int32_t result = videoRing.Create(options.videoRingSize, kFirstPictureSlot);
    if (result == kMovieOk && soundEnabled) {
        result = soundRing.Create(options.soundRingSize, kFirstSoundSlot);
    }
    return result == kMovieOk ? display.CreateFrames(options.frameSurfaces) : result;
}

HandlePtr CMoviePlayback::StartThread(unsigned(WINAPI* function)(void*)) {
    return HandlePtr(reinterpret_cast<HANDLE>(_beginthreadex(nullptr, 0, function, this, 0, nullptr)));
}

bool CMoviePlayback::WaitForEnd(DWORD milliseconds) const {
    return WaitForSingleObject(playbackThread.get(), milliseconds) == WAIT_OBJECT_0;
}

void CMoviePlayback::Stop() {
    SetEvent(stop.get());
    WaitForEnd(INFINITE);
}

void CMoviePlayback::Tell(MovieNoticeCode code, IDirectDrawSurface* frame, uint32_t packedSize) const {
    if (notifyMessage == kMovieNoNotices) {
        return;
    }
    const MovieCallback callback = listener.callbacks[code];
    MovieNotice notice{listener.player, display.Primary(), display.Back(), frame, packedSize};
    CallWindowProcA(callback ? callback : display.WindowProcedure(), display.Window(), static_cast<UINT>(notifyMessage),
                    code, reinterpret_cast<LPARAM>(&notice));
}

// ---- The playback thread ----

unsigned WINAPI CMoviePlayback::MoviePlaybackThread(void* playback) {
    static_cast<CMoviePlayback*>(playback)->Play();
    return 0;
}

void CMoviePlayback::Play() {
    int32_t result = kMovieNoMemory;
    try {
        result = ReadFrames();
    } catch (const std::bad_alloc&) {
    }
    if (result == kMovieEndOfData) {
        WaitForTheRest();
    }
    SetEvent(stop.get());
    Join(soundThread);
    Join(videoThread);
    sound.Stop();
    Tell(kMovieEnd);
}

int32_t CMoviePlayback::ReadFrames() {
    for (;;) {
        uint32_t frameSize = 0;
        if (reader.Read(&frameSize, kFrameSizeBytes, stop.get()) < kFrameSizeBytes || frameSize == 0) {
            return kMovieEndOfData;
        }
        int64_t frameLeft = int64_t{frameSize} - kFrameSizeBytes;
        do {
            if (const int32_t result = ReadChunk(frameLeft); result != kMovieOk) {
                return result;
            }
        } while (frameLeft > 0);
        if (const int32_t result = SendSilence(pictureCount); result != kMovieOk) {
            return result;
        }
    }
}

int32_t CMoviePlayback::ReadChunk(int64_t& frameLeft) {
    ChunkHeader chunk;
    if (reader.Read(&chunk, sizeof chunk, stop.get()) < sizeof chunk || chunk.size == 0) {
        return kMovieEndOfData;
    }
    const bool isSound = chunk.Is("AA", "BB");
    const uint32_t body = chunk.size - sizeof chunk;
    const uint32_t padding = body % 4 == 0 ? chunk.padding : 0;
    if ((!isSound && !chunk.Is("IV", "IX")) || chunk.size < sizeof chunk || padding > 3 || padding > body) {
        return reader.Position() < header.dataEnd ? kMovieUnknownChunk : kMovieEndOfData;
    }
    const uint32_t size = body - padding;
    if (size > reader.BytesLeft()) {
        return kMovieEndOfData;
    }
    const uint32_t storedSize = (body + 3) & ~3u;
    frameLeft -= int64_t{sizeof chunk} + storedSize;
    const int32_t result = isSound ? ReadSound(storedSize, size) : ReadPicture(storedSize, size);
    return result == kMovieOk && reader.Position() >= header.dataEnd ? int32_t{kMovieEndOfData} : result;
}

int32_t CMoviePlayback::ReadPicture(uint32_t storedSize, uint32_t size) {
    const bool waitsForSound = soundEnabled && !soundThread;
    if (waitsForSound && videoRing.IsFull()) {
        PlayWithoutSound();
    }
    MovieSlot* slot = videoRing.WaitFree(stop.get());
    if (!slot) {
        return kMovieStopped;
    }
    uint8_t* picture = slot->Grow(storedSize + kVxmPictureTail);
    if (reader.Read(picture, storedSize, stop.get()) < size) {
        return kMovieEndOfData;
    }
    std::memset(picture + size, 0, kVxmPictureTail);
    videoRing.Commit(size);
    ++pictureCount;
    return kMovieOk;
}

int32_t CMoviePlayback::ReadSound(uint32_t storedSize, uint32_t size) {
    if (!soundEnabled) {
        reader.Read(nullptr, storedSize, stop.get());
        return kMovieOk;
    }
    soundChunk.resize(std::max<size_t>(soundChunk.size(), storedSize));
    if (reader.Read(soundChunk.data(), storedSize, stop.get()) < size) {
        return kMovieEndOfData;
    }
    if (isSoundOver) {
        return kMovieOk;
    }
    int32_t result;
    if (!soundThread) {
        result = SendFirstSoundBlock(soundChunk.data(), size);
    } else {
        // After a gap it is as far ahead of the pictures again.
        result = hasGap ? SendSilence(pictureCount + kPicturesOfFirstSound - 1) : int32_t{kMovieOk};
        hasGap = false;
        if (result == kMovieOk) {
            result = SendSound(soundChunk.data(), size);
        }
    }
    if (result == kMovieOk && apc.framesLeft == 0) {
        EndSound();
    }
    return result;
}

int32_t CMoviePlayback::SendFirstSoundBlock(const uint8_t* chunk, uint32_t size) {
    if (Adpcm_Init(kApcLibraryVersion) != kApcOk) {
        MovieLog("wrong adpcm version in SendFirstSoundBlock()");
        return kMovieWrongSound;
    }
    const uint32_t channels = header.Channels();
    const uint32_t dataSize = size < 2 * kApcHeaderSize ? 0 : size - kApcHeaderSize;
    const uint32_t pictureSize = dataSize / kPicturesOfFirstSound;
    const uint32_t bytesPerSecond = header.SoundRate() * channels * 2;
    // Slower than a picture a second, the size is wrong.
    if (pictureSize == 0 || pictureSize * kApcBytesUnfolded > bytesPerSecond || ApcInitDecoder(chunk, &apc) != kApcOk ||
        apc.stereo != channels - 1) {
        MovieLog("adpcm error in SendFirstSoundBlock()");
        return kMovieWrongSound;
    }
    silenceSize = pictureSize * kApcBytesUnfolded;
    frameRate = static_cast<float>(bytesPerSecond) / static_cast<float>(silenceSize);

    const uint32_t blockSize = channels * dataSize * 2;
    const auto partCount = static_cast<uint32_t>(options.soundNotifyParts);
    const uint32_t partSize = static_cast<uint32_t>(options.soundBufferBlocks) * blockSize / partCount;
    const uint32_t frameSize = channels * 2;
    int32_t result = sound.CreateParts(partCount, std::max(partSize / frameSize, 1u) * frameSize);
    if (result == kMovieOk) {
        result = SendSound(chunk + kApcHeaderSize, dataSize);
    }
    if (result != kMovieOk) {
        return result;
    }
    soundThread = StartThread(MovieSoundThread);
    return soundThread ? kMovieOk : kMovieNoThread;
}

int32_t CMoviePlayback::SendSound(const uint8_t* data, uint32_t size) {
    // Nothing plays the sound before the first picture.
    if (pictureCount == 0 && soundRing.IsFull()) {
        return kMovieOk;
    }
    MovieSlot* slot = soundRing.WaitFree(stop.get());
    if (!slot) {
        return kMovieStopped;
    }
    const uint32_t channels = header.Channels();
    const uint32_t frames = size * 2 / channels;
    const uint32_t frameSize = channels * 2;
    auto* samples = reinterpret_cast<int16_t*>(slot->Grow(frames * frameSize));
    apc.data = data;
    uint32_t missing = 0;
    if (ApcDecode(&samples, &apc, frames, &missing) != kApcOk) {
        return kMovieWrongSound;
    }
    soundRing.Commit((frames - missing) * frameSize);
    soundSent += (frames - missing) * frameSize;
    return kMovieOk;
}

// In place of what the film lacks in the middle of its sound: else the buffer would play its old parts again, and the
// rest would be heard too early.
int32_t CMoviePlayback::SendSilence(int64_t upToPicture) {
    for (; !isSoundOver && soundSent < upToPicture * silenceSize; soundSent += silenceSize) {
        MovieSlot* slot = soundRing.WaitFree(stop.get());
        if (!slot) {
            return kMovieStopped;
        }
        std::memset(slot->Grow(silenceSize), 0, silenceSize);
        soundRing.Commit(silenceSize);
        hasGap = true;
    }
    return kMovieOk;
}

// The pictures may go on without it.
void CMoviePlayback::EndSound() {
    if (!isSoundOver && soundRing.WaitFree(stop.get())) {
        soundRing.CommitEnd();
    }
    isSoundOver = true;
}

// The header announced sound, but none came.
void CMoviePlayback::PlayWithoutSound() {
    soundEnabled = false;
    StartVideo();
}

// When it cannot start there is nothing to see, and the film is over.
void CMoviePlayback::StartVideo() {
    videoThread = StartThread(MovieVideoThread);
    if (!videoThread) {
        SetEvent(stop.get());
    }
}

// All is read; what stands in the rings is still to be seen and heard.
void CMoviePlayback::WaitForTheRest() {
    if (pictureCount == 0) {
        return;
    }
    if (soundEnabled && !soundThread) {
        PlayWithoutSound();
    }
    if (videoRing.WaitFree(stop.get())) {
        videoRing.CommitEnd();
    }
    if (soundEnabled) {
        EndSound();
        // Until it has ended, the video thread's handle is its own.
        if (!WaitUnlessStopped(soundThread.get(), stop.get())) {
            return;
        }
    }
    if (videoThread) {
        WaitUnlessStopped(videoThread.get(), stop.get());
    }
}

// ---- The sound thread ----

unsigned WINAPI CMoviePlayback::MovieSoundThread(void* playback) {
    static_cast<CMoviePlayback*>(playback)->FeedSound();
    return 0;
}

void CMoviePlayback::FeedSound() {
    std::vector<uint8_t> samples(sound.PartSize());
    size_t part = 0;
    uint32_t size = FillPart(part, samples);
    StartVideo();
    // The last part with something to hear.
    size_t last = part;
    uint32_t lastSize = size;
    while (size > 0) {
        last = part;
        lastSize = size;
        part = sound.NextPart(part);
        if (!sound.WaitPlayed(part, stop.get())) {
            break;
        }
        size = FillPart(part, samples);
    }
    // The part behind it is silent: nothing old is heard before the buffer stops.
    sound.WaitPlayed(last, lastSize, stop.get());
    sound.Stop();
}

// What the film no longer has is silence. Tells how much there was.
uint32_t CMoviePlayback::FillPart(size_t part, std::vector<uint8_t>& samples) {
    const uint32_t size = soundRing.Read(samples.data(), sound.PartSize(), stop.get());
    std::fill(samples.begin() + size, samples.end(), uint8_t{0});
    sound.Fill(part, samples);
    return size;
}

// ---- The video thread ----

unsigned WINAPI CMoviePlayback::MovieVideoThread(void* playback) {
    static_cast<CMoviePlayback*>(playback)->ShowPictures();
    return 0;
}

void CMoviePlayback::ShowPictures() {
    DWORD start = 0;
    for (uint32_t picture = 0;; ++picture) {
        if (pause) {
            // The other threads come to rest by themselves, with their rings full.
            sound.Stop();
            WaitForSingleObject(stop.get(), INFINITE);
        }
        const MovieSlot* slot = videoRing.WaitFilled(stop.get());
        if (!slot || slot->isEnd) {
            return;
        }
        IDirectDrawSurface* frame = display.Decode(slot->bytes.data());
        if (picture == 0) {
            if (!sound.Play()) {
                SetEvent(stop.get());  // the sound thread would wait for good
                return;
            }
            start = timeGetTime();
        }
        const double early = picture * 1000.0 / frameRate - static_cast<double>(timeGetTime() - start);
        const auto wait = static_cast<DWORD>(std::clamp(std::ceil(early), 0.0, 1e9));
        if (WaitForSingleObject(stop.get(), wait) != WAIT_TIMEOUT) {
            return;
        }
        const bool isDropped = picture > 0 && early < 0 && options.dropLateFrames;
        if (!isDropped && notifyMessage == kMovieNoNotices) {
            display.Show(frame, options.waitVerticalBlank != 0);
        } else if (!isDropped) {
            Tell(kMovieFrame, frame, slot->length);
        }
        // Only now: a picture that waits for its time still belongs to the film.
        videoRing.Release();
    }
}
