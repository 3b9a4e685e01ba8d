#include "framework/dd_format.h"

#include <gtest/gtest.h>

TEST(DirectDrawFormat, KeepsWhatTheGameUses) {
    for (int code : {kFormatPalette8, kFormatR5G5B5, kFormatR5G6B5, kFormatA1R5G5B5, kFormatA4R4G4B4, kFormatR8G8B8,
                     kFormatA8R8G8B8, kFormatDxt1}) {
        const CPixelFormat format = CPixelFormat().SetFromCode(code);
        EXPECT_EQ(PixelFormatFromDD(PixelFormatToDD(format)), format) << format.GetName();
    }
}

TEST(DirectDrawFormat, CountsDepthAndStencilBits) {
    CPixelFormat d24s8;
    d24s8.Set(32, kPixelDepth | kPixelStencil, 0, 0xFF, 0, 0, 0xFFFFFF00);
    const DDPIXELFORMAT both = PixelFormatToDD(d24s8);
    EXPECT_EQ(both.dwFlags, DDPF_ZBUFFER | DDPF_STENCILBUFFER);
    EXPECT_EQ(both.dwZBufferBitDepth, 24u);
    EXPECT_EQ(both.dwStencilBitDepth, 8u);

    const DDPIXELFORMAT d16 = PixelFormatToDD(CPixelFormat().SetFromCode(kFormatD16));
    EXPECT_EQ(d16.dwZBufferBitDepth, 16u);
    EXPECT_EQ(d16.dwZBitMask, 0xFFFFu);

    DDPIXELFORMAT pixels{};
    pixels.dwFlags = DDPF_ZPIXELS;
    pixels.dwZBufferBitDepth = 32;
    EXPECT_EQ(PixelFormatFromDD(pixels).alphaMask, 0xFFFFFFFFu);
}
