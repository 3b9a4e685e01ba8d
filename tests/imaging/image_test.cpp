#include "imaging/image.h"

#include <gtest/gtest.h>

#include "support/test_image.h"

namespace {

CPixelFormat Format(int code) {
    return CPixelFormat().SetFromCode(code);
}

TEST(Image, LevelsFollowEachOther) {
    CImage image;
    image.Create(256, 256, Format(kFormatA8R8G8B8), 640, 9);
    EXPECT_EQ(reinterpret_cast<uintptr_t>(image.pixels) % 64, 0u);
    uint8_t* const first = image.pixels;
    image.Lock(2);
    EXPECT_EQ(image.pixels - first, 262144 + 65536);
    EXPECT_EQ(image.width, 64);
    EXPECT_EQ(image.height, 64);
    EXPECT_EQ(image.pitch, 64);
    image.Unlock();
    EXPECT_EQ(image.pixels, first);
    EXPECT_EQ(image.width, 256);
    EXPECT_EQ(image.pitch, 256);
}

TEST(Image, KeepsItsPitchWhenItIsUnlocked) {
    for (const int pitch : {640, -640}) {
        CTestImage image(600, 4, kFormatR5G6B5, {}, pitch);
        image.Set(599, 3, 77);
        { CImageLock lock(image, kImageRead); }
        EXPECT_EQ(image.pitch, pitch);
        EXPECT_EQ(image.At(599, 3), 77u);
    }
}

TEST(Image, WithANegativePitchItsFirstRowIsTheHighestInMemory) {
    CTestImage image(8, 3, kFormatR5G6B5, {}, -8);
    EXPECT_EQ(image.Row(0) - image.Row(2), 2 * 8 * 2);
    EXPECT_EQ(reinterpret_cast<uintptr_t>(image.Row(2)) % 64, 0u);
}

TEST(Image, ThePaletteEndsWhereThePixelsBegin) {
    CImage image;
    image.CreatePaletted(16, 16, Format(kFormatPalette8), 256, 35, Format(kFormatR5G6B5));
    EXPECT_EQ(image.pixels - image.palette.pixels, 17920);
    image.pixels[16 * 16 - 1] = 1;

    image.Create(4, 4, Format(kFormatR5G6B5));
    EXPECT_EQ(image.palette.pixels, nullptr);
}

TEST(Image, IsLockedOnceForSeveralOperations) {
    struct Recorder : CImageView {
        std::string calls;
        void Lock(int level) override { calls += "lock " + std::to_string(level) + " "; }
        void Unlock() override { calls += "unlock "; }
    } image;
    image.flags = 0x2;
    image.LockAccess(kImageRead | kImageWrite, 1);
    { CImageLock lock(image, kImageWrite); }
    image.UnlockAccess();
    { CImageLock lock(image, kImageWrite); }
    EXPECT_EQ(image.calls, "lock 1 unlock lock 0 unlock ");
    EXPECT_EQ(image.flags, 0x2u);
}

TEST(ImageView, FreesOnlyWhatItWasGiven) {
    uint8_t theirs[4] = {};
    {
        CImageView view;
        view.SetPixels(2, 1, Format(kFormatR5G6B5), new uint8_t[4]);
        view.flags |= kImageOwnsPixels;  // the leak check tells when it forgets
        view.SetPixels(2, 1, Format(kFormatR5G6B5), theirs);
        view.RowAs<uint16_t>(0)[1] = 0x1234;
    }
    EXPECT_EQ(theirs[2], 0x34);
}

}  // namespace
