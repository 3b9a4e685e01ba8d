#include "platform/mmio.h"

#include <gtest/gtest.h>

#include <cstring>

#include "platform/testing.h"

namespace {

std::string Chunk(const std::string& id, const std::string& data) {
    const auto size = static_cast<uint32_t>(data.size());
    std::string chunk = id + std::string(reinterpret_cast<const char*>(&size), 4) + data;
    return data.size() % 2 ? chunk + '\0' : chunk;
}

// Reads the "data" chunk of the first "WAVE" form; "" when anything is missing.
std::string ReadWave(const char* path) {
    const HMMIO file = mmioOpenA(path, nullptr, MMIO_READ);
    if (!file) {
        return "no file";
    }
    MMCKINFO form = {}, chunk = {};
    std::string data;
    form.fccType = mmioFOURCC('W', 'A', 'V', 'E');
    chunk.ckid = mmioFOURCC('f', 'm', 't', ' ');
    if (mmioDescend(file, &form, nullptr, MMIO_FINDRIFF) == 0 &&
        mmioDescend(file, &chunk, &form, MMIO_FINDCHUNK) == 0 && mmioAscend(file, &chunk, 0) == 0) {
        chunk.ckid = mmioFOURCC('d', 'a', 't', 'a');
        if (mmioDescend(file, &chunk, &form, MMIO_FINDCHUNK) == 0) {
            data.resize(chunk.cksize);
            EXPECT_EQ(mmioRead(file, data.data(), static_cast<LONG>(data.size())), static_cast<LONG>(data.size()));
        }
    }
    EXPECT_EQ(mmioClose(file, 0), 0u);
    return data;
}

// An archive with one file, "x.wav", of four bytes.
LRESULT CALLBACK ReadArchive(MMIOINFO* info, UINT message, LPARAM first, LPARAM second) {
    switch (message) {
        case MMIOM_OPEN:
            return strcmp(reinterpret_cast<const char*>(first), "x.VBFM+wav") == 0 ? 0 : MMIOERR_CANNOTOPEN;
        case MMIOM_READ:
            memcpy(reinterpret_cast<char*>(first), "abcd" + info->lDiskOffset, static_cast<size_t>(second));
            info->lDiskOffset += static_cast<LONG>(second);
            return second;
        case MMIOM_SEEK:
            return info->lDiskOffset = static_cast<LONG>(first);
        default:
            return 0;
    }
}

}  // namespace

TEST(Riff, FindsItsChunks) {
    const plat::test::Sandbox sandbox;
    const std::string format = Chunk("fmt ", std::string(16, 'f'));
    const std::string wave = Chunk("RIFF", "WAVE" + Chunk("odd ", "123") + format + Chunk("data", "sound"));
    std::string endless = Chunk("RIFF", "WAVE" + format + Chunk("junk", "1"));
    const uint32_t huge = 0xFFFFFFF0;
    memcpy(&endless[endless.size() - 6], &huge, 4);
    const struct {
        const char* name;
        std::string content, data;
    } cases[] = {
        {"good.wav", wave, "sound"},
        {"second.wav", Chunk("RIFF", "AVI " + Chunk("data", "no")) + wave, "sound"},
        {"outside.wav", Chunk("RIFF", "WAVE" + format) + Chunk("data", "no"), ""},
        {"endless.wav", endless, ""},
        {"short.wav", wave.substr(0, 30), ""},
        {"empty.wav", "", ""},
    };
    for (const auto& c : cases) {
        sandbox.Write(c.name, c.content);
        EXPECT_EQ(ReadWave(c.name), c.data) << c.name;
    }
    EXPECT_EQ(ReadWave("missing.wav"), "no file");
}

TEST(Riff, ReadsThroughAnInstalledProcedure) {
    constexpr FOURCC code = mmioFOURCC('V', 'B', 'F', 'M');
    EXPECT_EQ(mmioOpenA("x.VBFM+wav", nullptr, MMIO_READ), nullptr);
    EXPECT_EQ(mmioInstallIOProcA(code, ReadArchive, MMIO_INSTALLPROC), &ReadArchive);
    EXPECT_EQ(mmioOpenA("y.VBFM+wav", nullptr, MMIO_READ), nullptr);
    const HMMIO file = mmioOpenA("x.VBFM+wav", nullptr, MMIO_READ);
    ASSERT_NE(file, nullptr);
    char bytes[3] = {};
    EXPECT_EQ(mmioSeek(file, 1, 0), 1);
    EXPECT_EQ(mmioRead(file, bytes, 2), 2);
    EXPECT_STREQ(bytes, "bc");
    mmioClose(file, 0);
    EXPECT_EQ(mmioInstallIOProcA(code, nullptr, MMIO_REMOVEPROC), &ReadArchive);
    EXPECT_EQ(mmioInstallIOProcA(code, nullptr, MMIO_REMOVEPROC), nullptr);
}
