#include <gtest/gtest.h>

#include <algorithm>
#include <thread>
#include <vector>

#include "platform/d3d.h"
#include "platform/ddraw.h"
#include "platform/testing.h"
#include "platform/user.h"

namespace {

constexpr uint16_t kRed = 0xF800;
constexpr uint32_t kRedRgb = 0xFF0000;

class Surfaces : public testing::Test {
protected:
    Surfaces() { DirectDrawCreate(nullptr, &directDraw, nullptr); }
    ~Surfaces() override { directDraw->Release(); }

    IDirectDrawSurface* Create(int width, int height, DWORD caps = DDSCAPS_OFFSCREENPLAIN, DWORD backBuffers = 0,
                               DWORD levels = 1) {
        DDSURFACEDESC2 description = {};
        description.dwSize = sizeof(description);
        description.dwFlags = DDSD_CAPS | (width ? DDSD_WIDTH | DDSD_HEIGHT : 0) | (levels > 1 ? DDSD_MIPMAPCOUNT : 0);
        description.dwWidth = width;
        description.dwHeight = height;
        description.dwBackBufferCount = backBuffers;
        description.dwMipMapCount = levels;
        description.ddsCaps.dwCaps = caps;
        IDirectDrawSurface* surface = nullptr;
        EXPECT_EQ(directDraw->CreateSurface(&description, &surface, nullptr), DD_OK);
        return surface;
    }

    // A surface whose pixels are numbered from 1, row by row.
    IDirectDrawSurface* CreateNumbered(int width, int height) {
        IDirectDrawSurface* surface = Create(width, height);
        uint16_t next = 0;
        Each(surface, [&](uint16_t& pixel) { pixel = ++next; });
        return surface;
    }

    template <class Visit>
    static void Each(IDirectDrawSurface* surface, Visit visit) {
        DDSURFACEDESC2 locked = {};
        ASSERT_EQ(surface->Lock(nullptr, &locked, DDLOCK_WAIT, nullptr), DD_OK);
        for (DWORD y = 0; y < locked.dwHeight; ++y) {
            auto* row = reinterpret_cast<uint16_t*>(static_cast<uint8_t*>(locked.lpSurface) + y * locked.lPitch);
            for (DWORD x = 0; x < locked.dwWidth; ++x) {
                visit(row[x]);
            }
        }
        surface->Unlock(nullptr);
    }

    static std::vector<int> Pixels(IDirectDrawSurface* surface) {
        std::vector<int> pixels;
        Each(surface, [&](uint16_t pixel) { pixels.push_back(pixel); });
        return pixels;
    }

    static HRESULT Fill(IDirectDrawSurface* surface, uint16_t color, RECT* area = nullptr) {
        DDBLTFX effects = {sizeof(DDBLTFX), color};
        return surface->Blt(area, nullptr, nullptr, DDBLT_COLORFILL | DDBLT_WAIT, &effects);
    }

    IDirectDraw* directDraw = nullptr;
};

}  // namespace

TEST_F(Surfaces, BlitsFillStretchAndClip) {
    using Rect = RECT;
    const struct {
        const char* what;
        Rect to, from;
        std::vector<int> result;  // of a 4 x 2 surface
    } cases[] = {
        {"copy", {1, 0, 3, 2}, {0, 0, 2, 2}, {0, 1, 2, 0, 0, 3, 4, 0}},
        {"stretch", {0, 0, 4, 2}, {0, 0, 2, 1}, {1, 1, 2, 2, 1, 1, 2, 2}},
        {"shrink", {0, 0, 1, 1}, {0, 0, 2, 2}, {4, 0, 0, 0, 0, 0, 0, 0}},
        {"over the left and top edges", {-1, -1, 1, 1}, {0, 0, 2, 2}, {4, 0, 0, 0, 0, 0, 0, 0}},
        {"stretched over the right edge", {2, 0, 6, 1}, {0, 0, 2, 1}, {0, 0, 1, 1, 0, 0, 0, 0}},
        {"outside", {9, 9, 11, 11}, {0, 0, 2, 2}, {0, 0, 0, 0, 0, 0, 0, 0}},
    };
    IDirectDrawSurface* source = CreateNumbered(2, 2);
    for (const auto& c : cases) {
        IDirectDrawSurface* target = Create(4, 2);
        Rect to = c.to, from = c.from;
        EXPECT_EQ(target->Blt(&to, source, &from, DDBLT_WAIT, nullptr), DD_OK);
        EXPECT_EQ(Pixels(target), c.result) << c.what;
        target->Release();
    }

    IDirectDrawSurface* target = Create(4, 2);
    Rect area = {2, 1, 9, 9};
    EXPECT_EQ(Fill(target, 7, &area), DD_OK);
    EXPECT_EQ(Pixels(target), (std::vector<int>{0, 0, 0, 0, 0, 0, 7, 7}));
    // The fast blit draws nothing when the picture does not fit.
    EXPECT_EQ(target->BltFast(3, 0, source, nullptr, 0), DDERR_INVALIDRECT);
    EXPECT_EQ(target->BltFast(0, 0, source, nullptr, 0), DD_OK);
    EXPECT_EQ(Pixels(target), (std::vector<int>{1, 2, 0, 0, 3, 4, 7, 7}));
    // Outside the source there is nothing to read.
    Rect outside = {1, 1, 3, 3};
    EXPECT_EQ(target->Blt(nullptr, source, &outside, 0, nullptr), DDERR_INVALIDRECT);
    source->Release();
    target->Release();
}

TEST_F(Surfaces, ABlitWithinOneSurfaceReadsBeforeItWrites) {
    IDirectDrawSurface* surface = CreateNumbered(2, 3);
    RECT to = {0, 1, 2, 3}, from = {0, 0, 2, 2};
    surface->Blt(&to, surface, &from, 0, nullptr);
    EXPECT_EQ(Pixels(surface), (std::vector<int>{1, 2, 1, 2, 3, 4}));
    surface->Release();
}

TEST_F(Surfaces, AFlipShowsTheBackBufferAndKeepsIt) {
    directDraw->SetCooperativeLevel(nullptr, DDSCL_FULLSCREEN | DDSCL_EXCLUSIVE);
    EXPECT_EQ(directDraw->SetDisplayMode(801, 600, 16, 0, 0), DDERR_UNSUPPORTEDMODE);
    ASSERT_EQ(directDraw->SetDisplayMode(640, 480, 16, 0, 0), DD_OK);
    IDirectDrawSurface* front = Create(0, 0, DDSCAPS_PRIMARYSURFACE | DDSCAPS_FLIP | DDSCAPS_COMPLEX, 2);
    DDSCAPS2 wanted = {DDSCAPS_BACKBUFFER, 0};
    IDirectDrawSurface* back = nullptr;
    ASSERT_EQ(front->GetAttachedSurface(&wanted, &back), DD_OK);

    Fill(back, kRed);
    std::vector<int> frames;
    plat::test::OnFrame([&](int frame) { frames.push_back(frame); });
    EXPECT_EQ(front->Flip(nullptr, DDFLIP_WAIT), DD_OK);
    const plat::test::Picture shown = plat::test::Shown();
    EXPECT_EQ(shown.w, 640);
    EXPECT_EQ(shown.h, 480);
    EXPECT_EQ(shown.rgb.back(), kRedRgb);
    EXPECT_EQ(Pixels(back)[0], kRed);
    EXPECT_EQ(frames, std::vector<int>{1});
    plat::test::OnFrame(nullptr);

    plat::test::FailNext("IDirectDrawSurface::Flip", DDERR_SURFACELOST);
    EXPECT_EQ(front->Flip(nullptr, DDFLIP_WAIT), DDERR_SURFACELOST);
    back->Release();
    front->Release();
}

TEST_F(Surfaces, AWindowShowsItsPartOfTheDesktop) {
    WNDCLASSA windowClass = {};
    windowClass.lpfnWndProc = DefWindowProcA;
    windowClass.lpszClassName = "view";
    RegisterClassA(&windowClass);
    const HWND window = CreateWindowExA(0, "view", "View", 0, 100, 50, 20, 10, nullptr, nullptr, nullptr, nullptr);
    ShowWindow(window, SW_SHOWNORMAL);

    IDirectDrawSurface* front = Create(0, 0, DDSCAPS_PRIMARYSURFACE);
    RECT corner = {119, 59, 200, 200};
    Fill(front, kRed, &corner);
    const plat::test::Picture shown = plat::test::Shown();
    EXPECT_EQ(shown.w, 20);
    EXPECT_EQ(shown.h, 10);
    EXPECT_EQ(shown.rgb.back(), kRedRgb);
    EXPECT_EQ(std::ranges::count(shown.rgb, kRedRgb), 1);
    front->Release();
    DestroyWindow(window);
}

TEST_F(Surfaces, AnotherThreadPresentsAndTheMainThreadShows) {
    IDirectDrawSurface* front = Create(0, 0, DDSCAPS_PRIMARYSURFACE);
    const std::thread::id mainThread = std::this_thread::get_id();
    int frames = 0;
    plat::test::OnFrame([&](int) {
        EXPECT_EQ(std::this_thread::get_id(), mainThread);
        ++frames;
    });
    std::thread([&] { Fill(front, kRed); }).join();
    EXPECT_EQ(frames, 0);
    MSG message;
    PeekMessageA(&message, nullptr, 0, 0, PM_NOREMOVE);
    EXPECT_EQ(frames, 1);
    plat::test::OnFrame(nullptr);
    EXPECT_EQ(plat::test::Shown().rgb[0], kRedRgb);
    front->Release();
}

TEST_F(Surfaces, ATexturesLevelsHangOnEachOther) {
    IDirectDrawSurface* level = Create(8, 2, DDSCAPS_TEXTURE | DDSCAPS_MIPMAP | DDSCAPS_COMPLEX, 0, 4);
    DDSCAPS2 wanted = {DDSCAPS_TEXTURE | DDSCAPS_MIPMAP, 0};
    std::vector<std::pair<int, int>> sizes;
    for (IDirectDrawSurface* next = nullptr; level; level = next) {
        DDSURFACEDESC2 description = {};
        level->GetSurfaceDesc(&description);
        sizes.emplace_back(description.dwWidth, description.dwHeight);
        if (level->GetAttachedSurface(&wanted, &next) != DD_OK) {
            EXPECT_EQ(level->GetAttachedSurface(&wanted, &next), DDERR_NOTFOUND);
        }
        level->Release();
    }
    EXPECT_EQ(sizes, (std::vector<std::pair<int, int>>{{8, 2}, {4, 1}, {2, 1}, {1, 1}}));
}
