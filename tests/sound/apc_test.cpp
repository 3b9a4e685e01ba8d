#include "sound/apc.h"

#include <gtest/gtest.h>

#include <string>
#include <vector>

#include "sample/writers/apc_writer.h"
#include "support/sound_fixture.h"

namespace {

class Apc : public testing::Test {
protected:
    Apc() { Adpcm_Init(kApcLibraryVersion); }

    // Unfolds a file by calls of `step` frames.
    static std::vector<int16_t> Decode(const std::string& file, uint32_t step) {
        ApcStreamDatas state;
        EXPECT_EQ(ApcInitDecoder(file.data(), &state), kApcOk);
        std::vector<int16_t> samples(state.frames * (state.stereo + 1));
        int16_t* out = samples.data();
        uint32_t shortfall = 0;
        while (state.framesLeft > 0) {
            const uint8_t* before = state.data;
            const uint32_t frames = std::min(step, state.framesLeft);
            const uint32_t needed = ApcBytesFor(state, frames);
            EXPECT_EQ(ApcDecode(&out, &state, frames, &shortfall), kApcOk);
            EXPECT_EQ(static_cast<uint32_t>(state.data - before), needed);
        }
        EXPECT_EQ(out, samples.data() + samples.size());
        return samples;
    }
};

}  // namespace

TEST_F(Apc, GivesBackWhatWasWritten) {
    for (const bool stereo : {false, true}) {
        std::vector<int16_t> tone = MakeTone(2001, 100, 10'000, stereo ? 2 : 1);
        if (stereo) {
            for (size_t i = 1; i < tone.size(); i += 2) {
                tone[i] = static_cast<int16_t>(tone[i] / -2);
            }
        }
        const std::string file = WriteApc(tone, 22050, stereo);
        const std::vector<int16_t> whole = Decode(file, 2001);
        for (size_t i = 100; i < tone.size(); ++i) {
            ASSERT_NEAR(whole[i], tone[i], 400) << "sample " << i << (stereo ? " in stereo" : "");
        }
        // In mono an odd step leaves half a byte for the next call.
        for (const uint32_t step : {1u, 3u, 32u}) {
            EXPECT_EQ(Decode(file, step), whole) << step;
        }
        std::vector<int16_t> atOnce(tone.size());
        ApcDecodeAll(file.data(), atOnce.data());
        EXPECT_EQ(atOnce, whole);
    }
}

TEST_F(Apc, EndsWithAShortfall) {
    const std::string file = WriteApc(MakeTone(40, 10), 22050, true);
    ApcStreamDatas state;
    ASSERT_EQ(ApcInitDecoder(file.data(), &state), kApcOk);
    int16_t samples[200] = {};
    int16_t* out = samples;
    uint32_t shortfall = 0;
    EXPECT_EQ(ApcDecode(&out, &state, 100, &shortfall), kApcOk);
    EXPECT_EQ(shortfall, 80u);
    EXPECT_EQ(out - samples, 40);
    EXPECT_EQ(ApcDecode(&out, &state, 1, &shortfall), kApcOk);
    EXPECT_EQ(shortfall, 1u);
}

TEST_F(Apc, TooLoudSamplesWrap) {
    std::string file = WriteApc(std::vector<int16_t>(200, 0), 22050, false);
    std::fill(file.begin() + kApcHeaderSize, file.end(), '\x77');
    const std::vector<int16_t> samples = Decode(file, 200);
    // The widest step of all from one to the next: 32767 + 16383 + 8191 + 4095.
    EXPECT_EQ(static_cast<uint16_t>(samples[199] - samples[198]), 61436);
    EXPECT_EQ(static_cast<uint16_t>(samples[1] - samples[0]), 30);
}

TEST_F(Apc, RefusesWhatIsNoSound) {
    const std::string good = WriteApc(MakeTone(1000, 10), 22050, false);
    uint32_t size, rate, stereo;
    EXPECT_EQ(ApcReadHeader(good.data(), &size, &rate, &stereo), kApcOk);
    EXPECT_EQ(size, 2000u);
    EXPECT_EQ(rate, 22050u);
    for (size_t i = 0; i < 12; ++i) {
        std::string bad = good;
        ++bad[i];
        ApcStreamDatas state;
        EXPECT_EQ(ApcReadHeader(bad.data(), &size, &rate, &stereo), i < 8 ? kApcWrongMagic : kApcWrongVersion) << i;
        EXPECT_EQ(ApcInitDecoder(bad.data(), &state), i < 8 ? kApcWrongMagic : kApcWrongVersion) << i;
    }
    EXPECT_EQ(ApcReadHeader(nullptr, &size, &rate, &stereo), kApcNoInput);
    EXPECT_EQ(ApcReadHeader(good.data(), nullptr, nullptr, nullptr), kApcNoPcmSize);
    EXPECT_EQ(ApcReadHeader(good.data(), &size, nullptr, nullptr), kApcNoFrequency);
    EXPECT_EQ(ApcReadHeader(good.data(), &size, &rate, nullptr), kApcNoStereo);
    EXPECT_EQ(ApcInitDecoder(good.data(), nullptr), kApcNoState);
    EXPECT_STREQ(ApcErrorText(kApcWrongVersion), "Invalid APC file version.");
    EXPECT_STREQ(ApcErrorText(99), ApcErrorText(kApcUnknownError));
}

TEST(ApcLibrary, MustBeInitialised) {
    const std::string good = WriteApc(MakeTone(10, 10), 22050, false);
    uint32_t value;
    EXPECT_EQ(Adpcm_Init(181), kApcWrongLibrary);
    EXPECT_EQ(ApcReadHeader(good.data(), &value, &value, &value), kApcNotInitialised);
    EXPECT_EQ(ApcDecode(nullptr, nullptr, 0, nullptr), kApcNotInitialised);
}
