// One film while it plays. Four threads hand its data on through rings:
//
//     reader -> playback -> sound
//                       `-> video
//
// The playback thread takes the file apart, unfolds the sound, ends the others and tells the owner of the end. The
// sound thread fills the sound buffer and starts the video thread once there is something to hear; the first picture
// then sets the sound going. One event stops them all.
#pragma once

#include <atomic>
#include <cstdint>
#include <vector>

#include "movie/movie_output.h"
#include "movie/movie_player.h"
#include "movie/movie_reader.h"
#include "movie/movie_ring.h"
#include "movie/vxm_header.h"
#include "sound/apc.h"

// Where the player tells its owner what happens.
struct MovieListener {
    CMoviePlayer* player;
    MovieCallback callbacks[4];  // by MovieNoticeCode; without them the procedure of the window's class is called
};

class CMoviePlayback {
public:
    CMoviePlayback(const MovieListener& listener, const MovieOptions& options);
    ~CMoviePlayback();
    CMoviePlayback(const CMoviePlayback&) = delete;
    CMoviePlayback& operator=(const CMoviePlayback&) = delete;

    // Both give a MovieResult. The film runs once the second has succeeded.
    int32_t OpenVxmFile(const char* path);
    int32_t StartPlayback(const MovieWindowParams& params);

    // True when the film has ended and its owner was told.
    bool WaitForEnd(DWORD milliseconds) const;
    void Stop();
    void SetPause(bool on) { pause = on; }
    bool IsBlind() const { return display.IsBlind(); }
    void OnWindowMoved() { display.UpdatePlace(); }

private:
    static unsigned WINAPI MoviePlaybackThread(void* playback);
    static unsigned WINAPI MovieSoundThread(void* playback);
    static unsigned WINAPI MovieVideoThread(void* playback);
    HandlePtr StartThread(unsigned(WINAPI* function)(void*));

    int32_t CreateRings();
    void Tell(MovieNoticeCode code, IDirectDrawSurface* frame = nullptr, uint32_t packedSize = 0) const;

    // The playback thread. Those with a result give kMovieOk to go on.
    void Play();
    int32_t ReadFrames();
    int32_t ReadChunk(int64_t& frameLeft);
    int32_t ReadPicture(uint32_t storedSize, uint32_t size);
    int32_t ReadSound(uint32_t storedSize, uint32_t size);
    int32_t SendFirstSoundBlock(const uint8_t* chunk, uint32_t size);
    int32_t SendSound(const uint8_t* data, uint32_t size);
    int32_t SendSilence(int64_t upToPicture);
    void EndSound();
    void PlayWithoutSound();
    void WaitForTheRest();

    void StartVideo();

    // The other two.
    void FeedSound();
    uint32_t FillPart(size_t part, std::vector<uint8_t>& samples);
    void ShowPictures();

    const MovieListener listener;
    const MovieOptions options;
    VxmHeader header{};
    int32_t notifyMessage = 0;
    HandlePtr stop;
    std::atomic<bool> pause;

    CMovieDisplay display;
    bool ownsCodec = false;
    CMovieSound sound;
    CMovieReader reader;
    CMovieRing soundRing;
    CMovieRing videoRing;

    // Of the playback thread. The others start after it has set what they read.
    bool soundEnabled = false;
    std::vector<uint8_t> soundChunk;
    ApcStreamDatas apc{};
    float frameRate;
    int64_t pictureCount = 0;
    int64_t soundSent = 0;     // bytes, with the silence
    bool hasGap = false;       // it has run out: silence takes its place until the next chunk
    uint32_t silenceSize = 0;  // of one picture, unfolded
    bool isSoundOver = false;

    // Each is set by the thread that starts the other, and read after that one has ended.
    HandlePtr playbackThread;
    HandlePtr soundThread;
    HandlePtr videoThread;
};
