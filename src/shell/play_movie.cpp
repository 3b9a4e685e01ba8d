#include "shell/play_movie.h"

#include <algorithm>
#include <atomic>
#include <cstring>
#include <exception>
#include <iterator>
#include <mutex>

#include "base/errors.h"
#include "base/str.h"
#include "base/win_file.h"
#include "framework/app.h"
#include "framework/display.h"
#include "framework/input.h"
#include "framework/interface_ptr.h"
#include "movie/movie_player.h"
#include "sound/game_sound.h"

namespace {

constexpr int32_t kNotifyMessage = 0x8000;

std::atomic<bool> isMovieDone;
std::mutex callbackLock;  // pictures come on one thread, the end on another

// What the player may use of the game's display and sound.
struct MovieParams {
    InterfacePtr<IDirectDraw> directDraw;
    InterfacePtr<IDirectDrawSurface> surface;
    MovieWindowParams window;
    MovieOptions options{};
};

MovieParams PrepareMovieParams() {
    MovieParams params;
    IDirectDrawSurface4& screen = *g_BackBuffer.Surface();
    void* found = nullptr;
    if (SUCCEEDED(screen.GetDDInterface(&found))) {
        const InterfacePtr<IUnknown> owner(static_cast<IDirectDraw*>(found));
        params.directDraw = QueryInterfaceOf<IDirectDraw>(*owner, IID_IDirectDraw);
    }
    params.surface = QueryInterfaceOf<IDirectDrawSurface>(screen, IID_IDirectDrawSurface);

    params.window.instance = g_hInstance;
    params.window.windowLongIndex = GWL_USERDATA;
    params.window.window = g_Screen.Window();
    params.window.notifyMessage = kNotifyMessage;
    params.window.directDraw = params.directDraw.get();
    // Pictures are drawn into the back buffer, which has none of its own.
    params.window.primarySurface = params.surface.get();
    params.window.backSurface = params.surface.get();
    params.window.directSound = g_SoundEnabled ? g_SoundManager->DirectSound() : nullptr;

    params.options.SetDefaults();
    params.options.soundEnabled = g_SoundEnabled;
    params.options.dropLateFrames = 0;
    params.options.fullScreen = g_Fullscreen;
    return params;
}

// A picture that cannot be shown is lost, the film is not. The player's threads know no exceptions.
template <typename Work>
LRESULT RunCallback(Work work) {
    const std::lock_guard guard(callbackLock);
    try {
        work();
    } catch (const std::exception&) {
    }
    return 0;
}

LRESULT OnMovieEnd(HWND, UINT, WPARAM, LPARAM) {
    return RunCallback([] { isMovieDone = true; });
}

LRESULT OnMovieStart(HWND, UINT, WPARAM, LPARAM) {
    return RunCallback([] { g_Screen.Flip(); });
}

LRESULT OnMovieFrame(HWND, UINT, WPARAM, LPARAM record) {
    return RunCallback([record] {
        const auto& notice = *reinterpret_cast<const MovieNotice*>(record);
        notice.back->Blt(nullptr, notice.frame, nullptr, DDBLT_WAIT, nullptr);
        g_Screen.Flip();
    });
}

LRESULT OnMovieClear(HWND, UINT, WPARAM, LPARAM record) {
    return RunCallback([record] {
        const auto& notice = *reinterpret_cast<const MovieNotice*>(record);
        DDSURFACEDESC2 surface{};
        surface.dwSize = sizeof surface;
        if (SUCCEEDED(notice.back->Lock(nullptr, &surface, DDLOCK_WAIT, nullptr))) {
            const size_t pixelSize = surface.ddpfPixelFormat.dwRGBBitCount / 8;
            std::memset(surface.lpSurface, 0, size_t{surface.dwWidth} * surface.dwHeight * pixelSize);
            notice.back->Unlock(nullptr);
        }
    });
}

// Closing the window, too: it must not go while the film draws into it.
bool EndsMovie(const MSG& message) {
    const bool isKey = message.message == WM_KEYDOWN &&
                       (message.wParam == VK_RETURN || message.wParam == VK_ESCAPE || message.wParam == VK_SPACE);
    return isKey || message.message == WM_CLOSE || message.message == WM_QUIT;
}

void PumpUntilDone(CMoviePlayer& player) {
    while (!isMovieDone) {
        MSG message;
        if (!PeekMessageA(&message, nullptr, 0, 0, PM_NOREMOVE)) {
            Sleep(1);
            continue;
        }
        GetMessageA(&message, nullptr, 0, 0);  // leaves WM_QUIT for the main loop
        if (EndsMovie(message)) {
            player.Stop();
            isMovieDone = true;
        }
        TranslateMessage(&message);
        DispatchMessageA(&message);
    }
}

// Once a run: where one film has another form, all have.
void TellUnknownForm(const CStr& path) {
    static bool wasTold = false;
    if (!wasTold) {
        wasTold = true;
        RaiseWarning("%s", UnknownFormMessage(path.text).c_str());
    }
}

bool IsUnknownForm(int32_t result) {
    constexpr int32_t kForms[] = {kMovieNotVxm, kMovieEmptyHeader, kMovieWrongWidth};
    return std::ranges::find(kForms, result) != std::end(kForms);
}

}  // namespace

bool PlayMovie(const char* folder, const char* name, int32_t) {
    const CStr path = CStr(folder) + name + ".vxm";
    if (!FileExists(path.text)) {
        return false;
    }
    const MovieParams params = PrepareMovieParams();
    isMovieDone = false;
    CMoviePlayer player;
    player.SetOptions(&params.options);
    player.SetCallbacks(OnMovieEnd, OnMovieStart, OnMovieFrame, OnMovieClear);
    if (const int32_t result = player.Play(path.text, &params.window); result != kMovieOk) {
        if (IsUnknownForm(result)) {
            TellUnknownForm(path);
        }
        return false;
    }
    PumpUntilDone(player);
    const bool wasBlind = player.WasBlind();
    player.Close();
    ForgetInput();  // the key that ended the film is no answer to what comes next
    if (wasBlind) {
        TellUnknownForm(path);
    }
    return true;
}
