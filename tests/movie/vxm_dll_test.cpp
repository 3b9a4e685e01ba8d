#include "movie/vxm_dll.h"

#include <gtest/gtest.h>

#include <stdexcept>
#include <string>

#include "movie/codec_abi.h"
#include "platform/testing.h"
#include "sample/writers/vxm_writer.h"

namespace {

// Counts what a library is asked for.
int g_inits, g_cleanups, g_answer;

int32_t Init(int32_t, int32_t, int32_t, const void*) {
    return ++g_inits;
}
int32_t DecodeFrame(const void*, const void*, void*) {
    return g_answer;
}
void Cleanup() {
    ++g_cleanups;
}

std::map<std::string, void*> Entries() {
    return {{kVxmInitName, reinterpret_cast<void*>(Init)},
            {kVxmDecodeFrameName, reinterpret_cast<void*>(DecodeFrame)},
            {kVxmCleanupName, reinterpret_cast<void*>(Cleanup)}};
}

std::string CreateError(int width) {
    VxmDecoderHolder holder;
    try {
        CVxmDll::Create(holder, width, 480, 16);
    } catch (const std::domain_error& error) {
        return error.what();
    }
    return "";
}

TEST(VxmDll, DecodersOfOneWidthShareTheirLibrary) {
    plat::test::AddModule("KQ6_640.dll", Entries());
    VxmDecoderHolder first, second, other;
    CVxmDll::Create(first, 640, 480, 16);
    CVxmDll::Create(second, 640, 480, 16);
    CVxmDll::Create(other, 512, 512, 16);  // another library
    EXPECT_EQ(g_inits, 1);
    ReleaseVxmDecoder(first);
    EXPECT_EQ(g_cleanups, 0);
    ReleaseVxmDecoder(second);
    EXPECT_EQ(g_cleanups, 1);
}

TEST(VxmDll, OnlyTheAnswer1IsAGoodPicture) {
    plat::test::AddModule("KQ6_800.dll", Entries());
    VxmDecoderHolder holder;
    CVxmDll::Create(holder, 800, 600, 16);
    for (const int answer : {1, 0, 2, -1}) {
        g_answer = answer;
        EXPECT_EQ(holder.decoder->DecodeFrame(nullptr, nullptr), answer == 1) << answer;
    }
}

TEST(VxmDll, DecodesThePicturesOfAPackedPanorama) {
    VxmDecoderHolder holder;
    CVxmDll::Create(holder, 512, 512, 16);
    const std::vector<uint16_t> face(512 * 512, 0x1234);
    std::vector<uint16_t> pixels(face.size());
    const std::string picture = PackVxmPicture(face) + std::string(kVxmPictureTail, '\0');
    EXPECT_TRUE(holder.decoder->DecodeFrame(picture.data(), pixels.data()));
    EXPECT_EQ(pixels, face);
}

TEST(VxmDll, SaysWhatIsMissing) {
    EXPECT_EQ(CreateError(720), "CVxmDll::CVxmDll (): taille décompression non supportée ()...");
    for (const char* name : {kVxmInitName, kVxmDecodeFrameName, kVxmCleanupName}) {
        auto entries = Entries();
        entries.erase(name);
        plat::test::AddModule("KQ6_1024.dll", entries);
        EXPECT_EQ(CreateError(1024), "CVxmDll::CVxmDll (): échec ::GetDLLFuncPtr (" + std::string(name) + ")...");
    }
    plat::test::FailNext("LoadLibraryA", 126);
    EXPECT_EQ(CreateError(1024), "CVxmDll::CVxmDll (): échec ::LoadDLL ()...");
}

}  // namespace
