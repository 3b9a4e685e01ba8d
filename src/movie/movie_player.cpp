#include "movie/movie_player.h"

#include <algorithm>

#include "movie/movie_threads.h"

MovieOptions* MovieOptions::SetDefaults() {
    *this = {.readBufferCount = 64,
             .readBufferKB = 8,
             .readerPriority = 0,
             .frameRate = 15.0f,
             .soundFrameRate = 0.0f,
             .waitVerticalBlank = 0,
             .dropLateFrames = 1,
             .pause = 0,
             .bltWait = 0,
             .fullScreen = fullScreen,
             .soundEnabled = 1,
             .soundNotifyParts = 8,
             .soundBufferBlocks = 2,
             .soundRingSize = 64,
             .videoRingSize = 64,
             .frameSurfaces = 2};
    return this;
}

CMoviePlayer::CMoviePlayer() = default;
CMoviePlayer::~CMoviePlayer() = default;

void CMoviePlayer::SetOptions(const MovieOptions* newOptions) {
    if (!newOptions) {
        return;
    }
    options = *newOptions;
    if (playback) {
        playback->SetPause(options.pause != 0);
    }
}

bool CMoviePlayer::SetCallbacks(MovieCallback onEnd, MovieCallback onStart, MovieCallback onFrame,
                                MovieCallback onClear) {
    const bool areAll = onEnd && onStart && onFrame && onClear;
    const bool areNone = !onEnd && !onStart && !onFrame && !onClear;
    callbacks[kMovieStart] = areAll ? onStart : nullptr;
    callbacks[kMovieClear] = areAll ? onClear : nullptr;
    callbacks[kMovieFrame] = areAll ? onFrame : nullptr;
    callbacks[kMovieEnd] = areAll ? onEnd : nullptr;
    return areAll || areNone;
}

int32_t CMoviePlayer::Play(const char* path, const MovieWindowParams* params) {
    if (!params) {
        return kMovieNoParams;
    }
    MovieListener listener{this, {}};
    std::ranges::copy(callbacks, listener.callbacks);
    playback.reset();
    playback = std::make_unique<CMoviePlayback>(listener, options);
    int32_t result = playback->OpenVxmFile(path);
    if (result == kMovieOk) {
        result = playback->StartPlayback(*params);
    }
    if (result != kMovieOk) {
        playback.reset();
    } else if (params->notifyMessage == kMovieNoNotices) {
        PumpUntilEnd();
    }
    return result;
}

void CMoviePlayer::PumpUntilEnd() {
    bool isQuitting = false;
    while (!playback->WaitForEnd(1)) {
        MSG message;
        while (PeekMessageA(&message, nullptr, 0, 0, PM_REMOVE)) {
            if (message.message == WM_QUIT) {
                isQuitting = true;
                Stop();
            }
            DispatchMessageA(&message);
        }
    }
    if (isQuitting) {
        PostQuitMessage(0);  // for the program's own loop
    }
}

void CMoviePlayer::Stop() {
    if (playback) {
        playback->Stop();
    }
}

bool CMoviePlayer::WasBlind() const {
    return playback && playback->IsBlind();
}

int32_t CMoviePlayer::Close() {
    if (playback) {
        playback->WaitForEnd(INFINITE);
        playback.reset();
    }
    return kMovieOk;
}

LRESULT MovieWndProc(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    auto* player = reinterpret_cast<CMoviePlayer*>(GetWindowLongA(window, GWL_USERDATA));
    switch (message) {
        case WM_MOVE:
        case WM_SIZE:
            ShowCursor(FALSE);
            if (player) {
                player->playback->OnWindowMoved();
            }
            return 0;
        case WM_KEYDOWN:
            if (player && wParam == VK_ESCAPE) {
                player->Stop();
            }
            return 0;
        case WM_KEYUP:
            return 0;
        case WM_CLOSE:
            if (player) {
                player->Stop();
            }
            PostQuitMessage(0);
            return 0;
        case WM_SETCURSOR:
            SetCursor(nullptr);
            return 1;
        case WM_DESTROY:
            PostQuitMessage(0);
            break;
    }
    return DefWindowProcA(window, message, wParam, lParam);
}
