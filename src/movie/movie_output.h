// Where a film's pictures and its sound go. What the film's owner gives is used and never changed hands; what is
// missing is made here, and released with the object.
#pragma once

#include <atomic>
#include <cstdint>
#include <mutex>
#include <span>
#include <vector>

#include "framework/interface_ptr.h"
#include "movie/movie_player.h"
#include "movie/movie_ring.h"
#include "movie/vxm_header.h"

constexpr char kMovieWindowClass[] = "_KQWC_";
// Of the player's own window. It finds its player in the window's user data.
LRESULT MovieWndProc(HWND window, UINT message, WPARAM wParam, LPARAM lParam);

// The window, the display and the surfaces that the pictures are decoded into.
class CMovieDisplay {
public:
    CMovieDisplay() = default;
    ~CMovieDisplay();
    CMovieDisplay(const CMovieDisplay&) = delete;
    CMovieDisplay& operator=(const CMovieDisplay&) = delete;

    // These give a MovieResult.
    int32_t Open(CMoviePlayer* player, const MovieWindowParams& params, const MovieOptions& options,
                 const VxmHeader& header);
    int32_t CreateFrames(int32_t count);

    // Bits of a pixel that carry colour: 15, 16 or 24.
    int32_t Depth() const { return depth; }
    HWND Window() const { return window; }
    WNDPROC WindowProcedure() const { return windowClass.lpfnWndProc; }
    IDirectDrawSurface* Primary() const { return primary.get(); }
    IDirectDrawSurface* Back() const { return back.get(); }

    void Clear();
    // The window has moved.
    void UpdatePlace();

    // Decodes into the next frame surface, against the one before, and returns it.
    IDirectDrawSurface* Decode(const void* picture);
    void Show(IDirectDrawSurface* frame, bool waitForBlank);
    // None of the pictures so far could be decoded.
    bool IsBlind() const { return isBlind; }

private:
    int32_t OpenWindow(CMoviePlayer* player, const MovieWindowParams& params);
    int32_t CreateOwnWindow();
    int32_t OpenDirectDraw(const MovieWindowParams& params);
    int32_t OpenFullScreen(uint32_t bits);
    int32_t OpenWindowed();
    bool SetMode(uint32_t bits);
    bool CreatePrimary(uint32_t caps, uint32_t backBufferCount);
    bool ReadFormat();

    HINSTANCE instance = nullptr;
    HWND window = nullptr;
    WNDCLASSEXA windowClass{};
    bool ownsClass = false;
    bool ownsWindow = false;
    bool ownsScreen = false;

    InterfacePtr<IDirectDraw2> directDraw;
    InterfacePtr<IDirectDrawSurface> primary, back;
    std::vector<InterfacePtr<IDirectDrawSurface>> frames;
    size_t current = 0;  // decoded last
    bool hasDecoded = false;
    std::atomic<bool> isBlind = false;
    DDPIXELFORMAT format{};
    int32_t depth = 0;
    DWORD bltFlags = 0;

    RECT movie{};
    std::mutex placeLock;  // the window moves on one thread, the film draws on another
    RECT place{};          // of the pictures, on the screen
};

// A sound buffer that plays round and round. Its parts are refilled as soon as they have been played.
class CMovieSound {
public:
    // Both give a MovieResult. A null `given` asks for the system's own device.
    int32_t Open(IDirectSound* given, HWND window, const VxmHeader& header);
    int32_t CreateParts(uint32_t count, uint32_t partSize);

    // True, and nothing happens, for a film without sound.
    bool Play();
    void Stop();
    void Fill(size_t part, std::span<const uint8_t> samples);

    uint32_t PartSize() const { return partSize; }
    size_t NextPart(size_t part) const { return (part + 1) % played.size(); }
    // False when `stop` is set first. A part that was never filled counts as played.
    bool WaitPlayed(size_t part, HANDLE stop) const { return WaitUnlessStopped(played[part].get(), stop); }
    // The same for the first `size` bytes of a part that was filled last.
    void WaitPlayed(size_t part, uint32_t size, HANDLE stop) const;

private:
    WAVEFORMATEX format{};
    std::vector<HandlePtr> played;  // an event for each part; they outlive the buffer that sets them
    uint32_t partSize = 0;
    InterfacePtr<IDirectSound> directSound;
    InterfacePtr<IDirectSoundBuffer> buffer;
};
