#include "framework/surface.h"

#include <gtest/gtest.h>

#include "base/orvex.h"
#include "framework/directx.h"
#include "platform/testing.h"

namespace {

CPixelFormat Format(int code) {
    return CPixelFormat().SetFromCode(code);
}

class Surface : public testing::Test {
protected:
    void SetUp() override { CDirectDraw::Driver(*CDirectDraw::DriverBegin()); }

    CDirectDrawSurface surface;
};

}  // namespace

TEST(SurfaceWithoutDriver, StaysEmpty) {
    CDirectDrawSurface surface;
    surface.Initialize(16, 16, Format(kFormatR5G6B5), kSurfaceSystemMemory);
    EXPECT_EQ(surface.Surface(), nullptr);
    EXPECT_EQ(surface.width, 0);
}

// Directly, and through a copy when the texture itself refuses to be locked.
TEST_F(Surface, LocksEachLevelOfATexture) {
    for (const bool byCopy : {false, true}) {
        SCOPED_TRACE(byCopy);
        if (byCopy) {
            plat::test::FailNext("IDirectDrawSurface::Lock", E_NOTIMPL);
        }
        surface.Initialize(256, 128, Format(kFormatA1R5G5B5), kSurfaceTexture | kSurfaceManaged | kSurfaceMipChain);
        EXPECT_EQ(surface.levelCount, 8);
        EXPECT_EQ((surface.flags & kSurfaceLockByCopy) != 0, byCopy);

        surface.Lock(3);
        EXPECT_EQ(surface.width, 32);
        EXPECT_EQ(surface.height, 16);
        surface.RowAs<uint16_t>(15)[31] = 0x8123;
        surface.Unlock();
        EXPECT_EQ(surface.width, 256);
        EXPECT_EQ(surface.height, 128);

        IDirectDrawSurface4* level = surface.Surface();
        for (int i = 0; i < 3; ++i) {
            DDSCAPS2 next{DDSCAPS_TEXTURE | DDSCAPS_MIPMAP, 0};
            ASSERT_EQ(level->GetAttachedSurface(&next, &level), DD_OK);
            level->Release();
        }
        DDSURFACEDESC2 locked{};
        locked.dwSize = sizeof(locked);
        ASSERT_EQ(level->Lock(nullptr, &locked, DDLOCK_WAIT, nullptr), DD_OK);
        EXPECT_EQ(reinterpret_cast<uint16_t*>(static_cast<uint8_t*>(locked.lpSurface) + 15 * locked.lPitch)[31],
                  0x8123);
        level->Unlock(nullptr);
    }
}

TEST_F(Surface, ClearsByBlitAndWhileLocked) {
    surface.Initialize(20, 10, Format(kFormatR5G6B5), kSurfaceSystemMemory);
    surface.Clear(CColor(0xFF0000));
    surface.LockAccess(kImageRead | kImageWrite, 0);
    EXPECT_EQ(surface.RowAs<uint16_t>(9)[19], 0xF800);
    surface.Clear(CColor(0x0000FF));
    EXPECT_EQ(surface.RowAs<uint16_t>(9)[19], 0x001F);
    surface.UnlockAccess();
}

TEST_F(Surface, PalettedSurfacesHaveAPalette) {
    surface.Initialize(16, 16, Format(kFormatPalette8), kSurfaceSystemMemory);
    EXPECT_EQ(surface.Palette().width, 256);
    EXPECT_NE(surface.Palette().Interface(), nullptr);

    // 65,536 entries are more than any palette has.
    EXPECT_THROW(surface.Initialize(16, 16, Format(kFormatPalette16), kSurfaceSystemMemory),
                 Orvex::CDirectDrawException);
}

TEST_F(Surface, ReleasingALockedSurfaceNeverThrows) {
    surface.Initialize(16, 16, Format(kFormatR5G6B5), kSurfaceSystemMemory);
    surface.LockAccess(kImageWrite, 0);
    plat::test::FailNext("IDirectDrawSurface::Unlock", DDERR_SURFACELOST);
    surface.Release();
    EXPECT_EQ(surface.Surface(), nullptr);
    EXPECT_EQ(surface.flags, 0u);
}

TEST_F(Surface, ShowsASurfaceThatStaysItsOwners) {
    surface.Initialize(16, 8, Format(kFormatR5G6B5), kSurfaceSystemMemory);
    {
        CDirectDrawSurface view;
        view.Initialize(surface.Surface());
        EXPECT_EQ(view.height, 8);
        EXPECT_EQ(view.format, surface.format);
    }
    surface.Clear(CColor());  // still there
}
