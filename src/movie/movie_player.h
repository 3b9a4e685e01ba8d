// Plays `.vxm` films in a window or in full screen, with their sound. The pictures are shown by the owner, who is told
// of each, or by the player itself.
//
//     player.SetOptions(&options);
//     player.SetCallbacks(onEnd, onStart, onFrame, onClear);
//     if (player.Play(path, &params) == kMovieOk) {
//         // pump messages until onEnd; Stop ends the film early
//         player.Close();
//     }
#pragma once

#include <cstdint>
#include <memory>

#include "platform/ddraw.h"
#include "platform/dsound.h"
#include "platform/user.h"

enum MovieResult : int32_t {
    kMovieOk = 0,
    kMovieEmptyHeader = -2,
    kMovieUnknownChunk = -3,
    kMovieNotVxm = -4,
    kMovieNoMemory = -5,
    kMovieNoFile = -7,
    kMovieEndOfData = -11,
    kMovieWrongDepth = -13,  // of the file or of the display
    kMovieWrongWidth = -14,
    kMovieStopped = -16,
    kMovieNoThread = -17,
    kMovieNoEvent = -18,
    kMovieNoCodec = -19,
    kMovieCodecLoaded = -20,  // already, for pictures of that size: no failure
    kMovieCodecNotWhole = -21,
    kMovieCodecNotLoaded = -22,
    kMovieDisplayFailed = -23,
    kMovieNoWindow = -24,
    kMovieSoundFailed = -25,
    kMovieWrongPriority = -28,
    kMovieWrongSound = -29,
    kMovieNoWindowClass = -32,
    kMovieWrongOffset = -34,  // an empty file
    kMovieNoParams = -35,
    kMovieWrongWindowLong = -36,
    kMovieWindowLongFailed = -37,
    kMovieCodecFailed = -46,
};

struct MovieOptions {
    int32_t readBufferCount;
    int32_t readBufferKB;
    int32_t readerPriority;     // of the thread that reads the file, -2 to 2
    float frameRate;            // of films without sound
    float soundFrameRate;       // not read: films with sound play at the rate of their sound track
    int32_t waitVerticalBlank;  // when the player shows the pictures
    int32_t dropLateFrames;
    int32_t pause;    // holds the film, also while it runs; only Stop ends the pause, and the film with it
    int32_t bltWait;  // the player's own blits wait until the blitter is free
    int32_t fullScreen;
    int32_t soundEnabled;
    int32_t soundNotifyParts;   // parts of the sound buffer, each refilled when it has been played
    int32_t soundBufferBlocks;  // size of the sound buffer, in blocks of 32 pictures' sound
    int32_t soundRingSize;      // how many pieces of sound and pictures are read ahead
    int32_t videoRingSize;
    int32_t frameSurfaces;  // at least 2: a picture is decoded against the one before

    // Both leave fullScreen to the caller.
    MovieOptions* SetDefaults();
    void Reset() { SetDefaults(); }
};

// What the player may use of its owner's; what is null it makes itself.
struct MovieWindowParams {
    HINSTANCE instance = nullptr;
    int32_t windowLongIndex = 0;  // where the window keeps the player: GWL_USERDATA or an extra word of its class
    HWND window = nullptr;
    int32_t notifyMessage = 0;  // kMovieNoNotices: Play shows the pictures and returns when the film is over
    IDirectDraw* directDraw = nullptr;
    IDirectDraw2* directDraw2 = nullptr;
    IDirectDrawSurface* primarySurface = nullptr;
    IDirectDrawSurface* backSurface = nullptr;
    const DDPIXELFORMAT* pixelFormat = nullptr;
    IDirectSound* directSound = nullptr;
};
constexpr int32_t kMovieNoNotices = -1;

// What the owner is told, as the first message parameter. The second is a MovieNotice, which lives during the call.
enum MovieNoticeCode : uint32_t {
    kMovieStart = 0,  // full screen only: the display is ready
    kMovieClear = 1,  // full screen only, before kMovieStart: the surfaces should be cleared
    kMovieFrame = 2,  // a picture is due, on a thread of the player's
    kMovieEnd = 3,    // the film is over, on a thread of the player's
};

class CMoviePlayer;

struct MovieNotice {
    CMoviePlayer* player;
    IDirectDrawSurface* primary;
    IDirectDrawSurface* back;
    IDirectDrawSurface* frame;  // the picture, with kMovieFrame
    uint32_t packedSize;        // of that picture
};

// Called with the window, notifyMessage, a MovieNoticeCode and the notice. The answer is ignored.
using MovieCallback = WNDPROC;

class CMoviePlayback;

// One film at a time in the whole program. All calls come from one thread.
class CMoviePlayer {
public:
    CMoviePlayer();
    ~CMoviePlayer();
    CMoviePlayer(const CMoviePlayer&) = delete;
    CMoviePlayer& operator=(const CMoviePlayer&) = delete;

    // Null changes nothing. On a running film only `pause` takes effect.
    void SetOptions(const MovieOptions* options);
    // All four, or none: then the procedure of the window's class is called. False, and none, for any other mixture.
    bool SetCallbacks(MovieCallback onEnd, MovieCallback onStart, MovieCallback onFrame, MovieCallback onClear);

    // A MovieResult. The film runs when it returns, or is over without notices.
    int32_t Play(const char* path, const MovieWindowParams* params);
    // Returns when the film has ended and the owner was told.
    void Stop();
    // At the film's end, before Close: it had pictures, and none that the codec knows.
    bool WasBlind() const;
    // Waits for the end of the film and releases everything.
    int32_t Close();

private:
    friend LRESULT MovieWndProc(HWND window, UINT message, WPARAM wParam, LPARAM lParam);
    void PumpUntilEnd();

    MovieOptions options{};
    MovieCallback callbacks[4] = {};  // by MovieNoticeCode
    std::unique_ptr<CMoviePlayback> playback;
};
