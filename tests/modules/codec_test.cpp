#include "movie/codec_abi.h"

#include <gtest/gtest.h>

#include "platform/kernel.h"
#include "sample/writers/vxm_writer.h"
#include "support/damage.h"

namespace {

using Pixels = std::vector<uint16_t>;

struct Decoder {
    explicit Decoder(const char* name) : module(LoadLibraryA(name)) {
        init = reinterpret_cast<VxmInitFn*>(GetProcAddress(module, kVxmInitName));
        decodeFrame = reinterpret_cast<VxmDecodeFrameFn*>(GetProcAddress(module, kVxmDecodeFrameName));
    }

    HMODULE module;
    VxmInitFn* init;
    VxmDecodeFrameFn* decodeFrame;
};

// A sky, a plain ground and some grass that never repeats: each kind of record, and runs longer than one of them.
Pixels Meadow(int width, int height, uint16_t sky) {
    Pixels pixels(size_t(width) * height);
    for (size_t i = 0; i < pixels.size(); ++i) {
        const size_t row = i / width;
        pixels[i] = row < 2 ? sky : row < 4 ? 0x07E0 : static_cast<uint16_t>(i * 2654435761u >> 8);
    }
    return pixels;
}

std::string WithTail(std::string picture) {
    return picture + std::string(kVxmPictureTail, '\0');
}

TEST(Codec, UnfoldsWhatTheWriterPacked) {
    Decoder decoder("KQ6_640x16.DLL");
    ASSERT_TRUE(decoder.init(16, 8, 640, "VXM6"));
    const Pixels first = Meadow(640, 8, 0x001F);
    const Pixels second = Meadow(640, 8, 0xF800);
    Pixels shown(first.size(), 0xAAAA);

    EXPECT_EQ(decoder.decodeFrame(WithTail(PackVxmPicture(first)).data(), nullptr, shown.data()), 1);
    EXPECT_EQ(shown, first);

    const std::string change = PackVxmPicture(second, first);
    EXPECT_EQ(decoder.decodeFrame(WithTail(change).data(), first.data(), shown.data()), 1);
    EXPECT_EQ(shown, second);
    EXPECT_LT(change.size(), 100u) << "what stays the same costs next to nothing";
}

TEST(Codec, ConvertsForAScreenOf15Bits) {
    Decoder decoder("KQ6_512.dll");
    ASSERT_TRUE(decoder.init(15, 1, 6, "VXM6"));
    const Pixels colors = {0xF800, 0x07E0, 0x001F, 0xFFFF, 0xFFFF, 0xFFFF};
    Pixels shown(colors.size());
    EXPECT_EQ(decoder.decodeFrame(WithTail(PackVxmPicture(colors)).data(), nullptr, shown.data()), 1);
    EXPECT_EQ(shown, (Pixels{0x7C00, 0x03E0, 0x001F, 0x7FFF, 0x7FFF, 0x7FFF}));
}

TEST(Codec, EachNameHasAStateOfItsOwn) {
    Decoder panorama("KQ6_512.dll"), film("KQ6_512x16.DLL");
    ASSERT_TRUE(panorama.init(16, 1, 4, "VXM6"));
    ASSERT_TRUE(film.init(16, 1, 2, "VXM6"));
    EXPECT_FALSE(film.init(24, 1, 2, "VXM6"));
    Pixels shown(4);
    EXPECT_EQ(panorama.decodeFrame(WithTail(PackVxmPicture(Pixels{1, 2, 3, 4})).data(), nullptr, shown.data()), 1);
    EXPECT_EQ(shown, (Pixels{1, 2, 3, 4}));
}

TEST(Codec, DamagedPicturesStayInsideTheirBuffers) {
    Decoder decoder("KQ6_640.dll");
    ASSERT_TRUE(decoder.init(16, 8, 32, "VXM6"));
    ForEachDamage(PackVxmPicture(Meadow(32, 8, 0x001F)), [&](const std::string& damaged) {
        const std::string picture = WithTail(damaged);
        Pixels shown(32 * 8);
        decoder.decodeFrame(std::vector<char>(picture.begin(), picture.end()).data(), nullptr, shown.data());
    });
}

}  // namespace
