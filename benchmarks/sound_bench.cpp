// Unpacking the game's compressed sound beside the time that it plays.
#include <cmath>
#include <cstdint>
#include <string>
#include <vector>

#include "benchmarks/ratio.h"
#include "sample/writers/apc_writer.h"
#include "sound/apc.h"

namespace {

constexpr uint32_t kRate = 22050;

// One second of a chord.
std::string MakeMusic(bool stereo) {
    std::vector<int16_t> samples(kRate * (stereo ? 2 : 1));
    for (size_t i = 0; i < samples.size(); ++i) {
        const double time = static_cast<double>(i);
        samples[i] =
            static_cast<int16_t>(8000 * (std::sin(0.03 * time) + std::sin(0.047 * time) + std::sin(0.2 * time)));
    }
    return WriteApc(samples, kRate, stereo);
}

}  // namespace

int main() {
    Adpcm_Init(kApcLibraryVersion);
    std::vector<int16_t> heard(2 * kRate);
    CRatioBench bench;
    const std::string mono = MakeMusic(false);
    const std::string stereo = MakeMusic(true);
    const auto unpack = [&](const std::string& music) {
        ApcStreamDatas state;
        ApcInitDecoder(music.data(), &state);
        int16_t* out = heard.data();
        uint32_t shortfall;
        ApcDecode(&out, &state, kRate, &shortfall);
    };
    bench.Add(
        "a second of speech (APC, mono)", 0.002, [&] { unpack(mono); }, "playing time", 1.0);
    bench.Add(
        "a second of music (APC, stereo)", 0.002, [&] { unpack(stereo); }, "playing time", 1.0);
    return bench.Run();
}
