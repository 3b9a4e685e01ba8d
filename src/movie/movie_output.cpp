#include "movie/movie_output.h"

#include <algorithm>
#include <bit>
#include <cstring>
#include <utility>

#include "movie/movie_codec.h"

namespace {

// One more reference to what belongs to somebody else.
template <class Interface>
InterfacePtr<Interface> Share(Interface* given) {
    if (given) {
        given->AddRef();
    }
    return InterfacePtr<Interface>(given);
}

int32_t DepthOf(const DDPIXELFORMAT& format) {
    constexpr DWORD kPaletted = DDPF_PALETTEINDEXED1 | DDPF_PALETTEINDEXED2 | DDPF_PALETTEINDEXED4 |
                                DDPF_PALETTEINDEXEDTO8 | DDPF_PALETTEINDEXED8;
    if (format.dwFlags & kPaletted) {
        return 0;
    }
    const DWORD alpha = format.dwFlags & DDPF_ALPHAPIXELS ? format.dwRGBAlphaBitMask : 0;
    const int bits = std::popcount(format.dwRBitMask) + std::popcount(format.dwGBitMask) +
                     std::popcount(format.dwBBitMask) + std::popcount(alpha);
    return bits == 15 || bits == 16 || bits == 24 ? bits : 0;
}

DDSURFACEDESC2 EmptyDescription() {
    DDSURFACEDESC2 description{};
    description.dwSize = sizeof description;
    return description;
}

bool FillBlack(IDirectDrawSurface& surface, RECT area) {
    DDBLTFX black{sizeof(DDBLTFX), 0};
    return SUCCEEDED(surface.Blt(&area, nullptr, nullptr, DDBLT_COLORFILL | DDBLT_WAIT, &black));
}

LONG WidthOf(const RECT& rect) {
    return rect.right - rect.left;
}
LONG HeightOf(const RECT& rect) {
    return rect.bottom - rect.top;
}

}  // namespace

// ---- The window ----

int32_t CMovieDisplay::OpenWindow(CMoviePlayer* player, const MovieWindowParams& params) {
    instance = params.instance;
    window = params.window;
    int32_t index = params.windowLongIndex;
    if (window) {
        char name[40];
        if (!GetClassNameA(window, name, sizeof name) || !GetClassInfoExA(instance, name, &windowClass)) {
            return kMovieNoWindowClass;
        }
        ShowWindow(window, SW_SHOWNORMAL);
        UpdateWindow(window);
    } else {
        index = GWL_USERDATA;
        if (const int32_t result = CreateOwnWindow(); result != kMovieOk) {
            return result;
        }
    }
    UpdatePlace();

    if (index != GWL_USERDATA && (index < 0 || index % 4 != 0 || index >= windowClass.cbWndExtra)) {
        return kMovieWrongWindowLong;
    }
    SetLastError(ERROR_SUCCESS);
    const LONG_PTR old = SetWindowLongA(window, index, reinterpret_cast<LONG_PTR>(player));
    return old == 0 && GetLastError() != ERROR_SUCCESS ? kMovieWindowLongFailed : kMovieOk;
}

int32_t CMovieDisplay::CreateOwnWindow() {
    WNDCLASSA own{};
    own.style = CS_VREDRAW | CS_HREDRAW;
    own.lpfnWndProc = MovieWndProc;
    own.hInstance = instance;
    own.hbrBackground = reinterpret_cast<HBRUSH>(2);  // the desktop's colour
    own.lpszClassName = kMovieWindowClass;
    ownsClass = RegisterClassA(&own) != 0;
    if (!ownsClass || !GetClassInfoExA(instance, kMovieWindowClass, &windowClass)) {
        return kMovieNoWindowClass;
    }
    const int screenWidth = GetSystemMetrics(SM_CXSCREEN);
    const int screenHeight = GetSystemMetrics(SM_CYSCREEN);
    window = CreateWindowExA(WS_EX_TOPMOST, kMovieWindowClass, "Pellox 0.2", WS_OVERLAPPEDWINDOW, 0, 0, screenWidth,
                             screenHeight, nullptr, nullptr, instance, nullptr);
    if (!window) {
        return kMovieNoWindow;
    }
    ownsWindow = true;
    ShowWindow(window, SW_SHOWNORMAL);
    UpdateWindow(window);

    RECT outer = movie;
    AdjustWindowRectEx(&outer, WS_OVERLAPPEDWINDOW, FALSE, WS_EX_TOPMOST);
    SetWindowPos(window, HWND_TOPMOST, (screenWidth - WidthOf(outer)) / 2, (screenHeight - HeightOf(outer)) / 2,
                 WidthOf(outer), HeightOf(outer), SWP_SHOWWINDOW | SWP_FRAMECHANGED);
    return kMovieOk;
}

void CMovieDisplay::UpdatePlace() {
    RECT client{};
    POINT corner{};
    GetClientRect(window, &client);
    ClientToScreen(window, &corner);
    const std::lock_guard guard(placeLock);
    place = {corner.x, corner.y, corner.x + client.right, corner.y + client.bottom};
}

// ---- The display ----

int32_t CMovieDisplay::Open(CMoviePlayer* player, const MovieWindowParams& params, const MovieOptions& options,
                            const VxmHeader& header) {
    movie = {0, 0, header.width, header.height};
    bltFlags = options.bltWait ? DDBLTFAST_WAIT : 0;
    int32_t result = OpenWindow(player, params);
    if (result == kMovieOk) {
        result = OpenDirectDraw(params);
    }
    if (result == kMovieOk) {
        result = options.fullScreen ? OpenFullScreen(header.bitsPerPixel) : OpenWindowed();
    }
    if (result != kMovieOk) {
        return result;
    }
    depth = DepthOf(format);
    return depth ? kMovieOk : kMovieWrongDepth;
}

int32_t CMovieDisplay::OpenDirectDraw(const MovieWindowParams& params) {
    directDraw = Share(params.directDraw2);
    if (!directDraw) {
        InterfacePtr<IDirectDraw> first = Share(params.directDraw);
        if (!first) {
            IDirectDraw* created = nullptr;
            if (FAILED(DirectDrawCreate(nullptr, &created, nullptr))) {
                return kMovieDisplayFailed;
            }
            first.reset(created);
        }
        directDraw = QueryInterfaceOf<IDirectDraw2>(*first, IID_IDirectDraw2);
    }
    primary = Share(params.primarySurface);
    back = Share(params.backSurface);
    if (params.pixelFormat) {
        format = *params.pixelFormat;
    }
    return directDraw && (!primary || ReadFormat()) ? kMovieOk : kMovieDisplayFailed;
}

// Of the primary surface, unless the owner gave one.
bool CMovieDisplay::ReadFormat() {
    DDSURFACEDESC2 description = EmptyDescription();
    if (FAILED(primary->GetSurfaceDesc(&description))) {
        return false;
    }
    if (format.dwFlags == 0) {
        format = description.ddpfPixelFormat;
    }
    return true;
}

bool CMovieDisplay::CreatePrimary(uint32_t caps, uint32_t backBufferCount) {
    DDSURFACEDESC2 description = EmptyDescription();
    description.dwFlags = DDSD_CAPS | (backBufferCount ? DDSD_BACKBUFFERCOUNT : 0);
    description.ddsCaps.dwCaps = DDSCAPS_PRIMARYSURFACE | caps;
    description.dwBackBufferCount = backBufferCount;
    IDirectDrawSurface* created = nullptr;
    if (FAILED(directDraw->CreateSurface(&description, &created, nullptr))) {
        return false;
    }
    primary.reset(created);
    return ReadFormat();
}

// The mode that fits the film. One of 640 points plays on in any mode.
bool CMovieDisplay::SetMode(uint32_t bits) {
    const struct {
        LONG movieWidth, movieHeight;  // up to
        DWORD width, height;
    } modes[] = {{512, 65535, 512, 384},
                 {640, 400, 640, 400},
                 {640, 65535, 640, 480},
                 {800, 65535, 800, 600},
                 {1024, 65535, 1024, 768}};
    const auto mode = std::ranges::find_if(
        modes, [&](const auto& one) { return movie.right == one.movieWidth && movie.bottom <= one.movieHeight; });
    return SUCCEEDED(directDraw->SetDisplayMode(mode->width, mode->height, bits, 0, 0)) || mode->width == 640 ||
           SUCCEEDED(directDraw->SetDisplayMode(640, 480, bits, 0, 0));
}

int32_t CMovieDisplay::OpenFullScreen(uint32_t bits) {
    if (!primary) {
        ownsScreen =
            SUCCEEDED(directDraw->SetCooperativeLevel(window, DDSCL_EXCLUSIVE | DDSCL_FULLSCREEN | DDSCL_ALLOWREBOOT));
        if (!ownsScreen || !SetMode(bits) || !CreatePrimary(DDSCAPS_FLIP | DDSCAPS_COMPLEX, 1)) {
            return kMovieDisplayFailed;
        }
    }
    if (!back) {
        DDSCAPS2 caps{DDSCAPS_BACKBUFFER, 0};
        IDirectDrawSurface* attached = nullptr;
        if (FAILED(primary->GetAttachedSurface(&caps, &attached))) {
            return kMovieDisplayFailed;
        }
        back.reset(attached);
    }
    DDSURFACEDESC2 description = EmptyDescription();
    if (FAILED(back->GetSurfaceDesc(&description))) {
        return kMovieDisplayFailed;
    }
    const std::lock_guard guard(placeLock);
    place = {0, 0, static_cast<LONG>(description.dwWidth), static_cast<LONG>(description.dwHeight)};
    return kMovieOk;
}

int32_t CMovieDisplay::OpenWindowed() {
    if (!primary && (FAILED(directDraw->SetCooperativeLevel(window, DDSCL_NORMAL)) || !CreatePrimary(0, 0))) {
        return kMovieDisplayFailed;
    }
    return FillBlack(*primary, place) ? kMovieOk : kMovieDisplayFailed;
}

void CMovieDisplay::Clear() {
    FillBlack(*primary, place);
    primary->Flip(nullptr, DDFLIP_WAIT);
    FillBlack(*back, place);
}

CMovieDisplay::~CMovieDisplay() {
    frames.clear();
    back.reset();
    primary.reset();
    if (ownsScreen) {
        directDraw->SetCooperativeLevel(window, DDSCL_NORMAL);
    }
    directDraw.reset();
    if (ownsWindow) {
        DestroyWindow(window);
    }
    if (ownsClass) {
        UnregisterClassA(kMovieWindowClass, instance);
    }
}

// ---- The pictures ----

int32_t CMovieDisplay::CreateFrames(int32_t count) {
    for (int32_t i = 0; i < count; ++i) {
        DDSURFACEDESC2 description = EmptyDescription();
        description.dwFlags = DDSD_CAPS | DDSD_WIDTH | DDSD_HEIGHT | DDSD_PIXELFORMAT;
        description.dwWidth = static_cast<DWORD>(movie.right);
        description.dwHeight = static_cast<DWORD>(movie.bottom);
        description.ddpfPixelFormat = format;
        description.ddsCaps.dwCaps = DDSCAPS_OFFSCREENPLAIN | DDSCAPS_SYSTEMMEMORY;
        IDirectDrawSurface* created = nullptr;
        if (FAILED(directDraw->CreateSurface(&description, &created, nullptr))) {
            return kMovieDisplayFailed;
        }
        frames.emplace_back(created);
    }
    return kMovieOk;
}

IDirectDrawSurface* CMovieDisplay::Decode(const void* picture) {
    IDirectDrawSurface& previous = *frames[current];
    current = (current + 1) % frames.size();
    IDirectDrawSurface& next = *frames[current];

    constexpr DWORD kLock = DDLOCK_WAIT | DDLOCK_NOSYSLOCK;
    DDSURFACEDESC2 from = EmptyDescription();
    DDSURFACEDESC2 to = EmptyDescription();
    if (SUCCEEDED(next.Lock(nullptr, &to, kLock, nullptr))) {
        if (SUCCEEDED(previous.Lock(nullptr, &from, kLock, nullptr))) {
            hasDecoded |= DecodeVxmPicture(picture, from.lpSurface, to.lpSurface);
            isBlind = !hasDecoded;
            previous.Unlock(nullptr);
        }
        next.Unlock(nullptr);
    }
    return &next;
}

void CMovieDisplay::Show(IDirectDrawSurface* frame, bool waitForBlank) {
    RECT target;
    {
        const std::lock_guard guard(placeLock);
        target = place;
    }
    if (back) {
        const LONG left = target.left + (WidthOf(target) - movie.right) / 2;
        const LONG top = target.top + (HeightOf(target) - movie.bottom) / 2;
        back->BltFast(static_cast<DWORD>(left), static_cast<DWORD>(top), frame, &movie, bltFlags);
    } else {
        primary->BltFast(static_cast<DWORD>(target.left), static_cast<DWORD>(target.top), frame, &movie, bltFlags);
    }
    if (waitForBlank) {
        directDraw->WaitForVerticalBlank(DDWAITVB_BLOCKBEGIN, nullptr);
    }
    if (back) {
        primary->Flip(nullptr, DDFLIP_WAIT);
    }
}

// ---- The sound ----

int32_t CMovieSound::Open(IDirectSound* given, HWND window, const VxmHeader& header) {
    directSound = Share(given);
    if (!directSound) {
        IDirectSound* created = nullptr;
        if (FAILED(DirectSoundCreate(nullptr, &created, nullptr))) {
            return kMovieSoundFailed;
        }
        directSound.reset(created);
    }
    format.wFormatTag = WAVE_FORMAT_PCM;
    format.nChannels = static_cast<WORD>(header.Channels());
    format.wBitsPerSample = 16;
    format.nBlockAlign = static_cast<WORD>(format.nChannels * 2);
    format.nSamplesPerSec = header.SoundRate();
    format.nAvgBytesPerSec = format.nBlockAlign * format.nSamplesPerSec;
    DSCAPS caps{};
    caps.dwSize = sizeof caps;
    const bool isReady =
        SUCCEEDED(directSound->GetCaps(&caps)) && SUCCEEDED(directSound->SetCooperativeLevel(window, DSSCL_NORMAL));
    return isReady ? kMovieOk : kMovieSoundFailed;
}

int32_t CMovieSound::CreateParts(uint32_t count, uint32_t newPartSize) {
    partSize = newPartSize;
    DSBUFFERDESC description{};
    description.dwSize = sizeof description;
    description.dwFlags = DSBCAPS_GETCURRENTPOSITION2 | DSBCAPS_CTRLPOSITIONNOTIFY | DSBCAPS_CTRLVOLUME;
    description.dwBufferBytes = count * partSize;
    description.lpwfxFormat = &format;
    IDirectSoundBuffer* created = nullptr;
    if (FAILED(directSound->CreateSoundBuffer(&description, &created, nullptr))) {
        return kMovieSoundFailed;
    }
    InterfacePtr<IDirectSoundBuffer> newBuffer(created);

    std::vector<DSBPOSITIONNOTIFY> ends;
    for (uint32_t i = 0; i < count; ++i) {
        played.emplace_back(CreateEventA(nullptr, TRUE, TRUE, nullptr));
        if (!played.back()) {
            return kMovieNoEvent;
        }
        ends.push_back({(i + 1) * partSize - 1, played.back().get()});
    }
    const auto notify = QueryInterfaceOf<IDirectSoundNotify>(*newBuffer, IID_IDirectSoundNotify);
    if (!notify || FAILED(notify->SetNotificationPositions(count, ends.data()))) {
        return kMovieSoundFailed;
    }
    buffer = std::move(newBuffer);
    return kMovieOk;
}

bool CMovieSound::Play() {
    return !buffer || (SUCCEEDED(buffer->SetCurrentPosition(0)) && SUCCEEDED(buffer->Play(0, 0, DSBPLAY_LOOPING)));
}

void CMovieSound::WaitPlayed(size_t part, uint32_t size, HANDLE stop) const {
    const auto start = static_cast<DWORD>(part * partSize);
    const DWORD end = start + size;
    DWORD position = 0;
    bool isRunning = WaitPlayed((part + played.size() - 1) % played.size(), stop);
    while (isRunning && SUCCEEDED(buffer->GetCurrentPosition(&position, nullptr)) && position >= start &&
           position < end) {
        const DWORD milliseconds = (end - position) * 1000 / format.nAvgBytesPerSec + 1;
        isRunning = WaitForSingleObject(stop, milliseconds) == WAIT_TIMEOUT;
    }
}

void CMovieSound::Stop() {
    if (buffer) {
        buffer->Stop();
    }
}

void CMovieSound::Fill(size_t part, std::span<const uint8_t> samples) {
    // Before the samples are written: they may be played at once.
    ResetEvent(played[part].get());
    void* target = nullptr;
    DWORD size = 0;
    if (SUCCEEDED(buffer->Lock(static_cast<DWORD>(part * partSize), partSize, &target, &size, nullptr, nullptr, 0))) {
        std::memcpy(target, samples.data(), std::min<size_t>(size, samples.size()));
        buffer->Unlock(target, size, nullptr, 0);
    }
}
