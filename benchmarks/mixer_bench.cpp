// The sound mixer beside the time that its sounds play.
#include <cmath>
#include <cstdint>
#include <memory>
#include <vector>

#include "benchmarks/ratio.h"
#include "platform/audio/mixer.h"

namespace {

constexpr int kSounds = 32;
constexpr int kFrames = plat::kMixRate / 10;  // mixed at a time

// Sounds of one rate that play in a circle, each at a volume and place of its own.
class Orchestra {
public:
    explicit Orchestra(int rate) {
        const WAVEFORMATEX format{WAVE_FORMAT_PCM, 2, static_cast<DWORD>(rate), static_cast<DWORD>(rate) * 4, 4, 16, 0};
        for (int i = 0; i < kSounds; ++i) {
            auto samples = std::make_shared<std::vector<uint8_t>>(static_cast<size_t>(rate) * 4);
            auto* values = reinterpret_cast<int16_t*>(samples->data());
            for (int j = 0; j < 2 * rate; ++j) {
                values[j] = static_cast<int16_t>(900 * std::sin(0.01 * j * (i + 1)));
            }
            voices.push_back(std::make_unique<plat::Voice>(format, samples));
            voices.back()->SetLevel(-50 * i, 100 * i - 1600);
            voices.back()->Play(true);
            mixer.Add(voices.back().get());
        }
    }

    void Play() { mixer.Mix(heard.data(), kFrames); }

private:
    plat::Mixer mixer;
    std::vector<std::unique_ptr<plat::Voice>> voices;
    std::vector<int16_t> heard = std::vector<int16_t>(2 * kFrames);
};

}  // namespace

int main() {
    Orchestra equalRate(44100);
    Orchestra halfRate(22050);
    const double playingTime = static_cast<double>(kFrames) / plat::kMixRate;
    CRatioBench bench;
    bench.Add(
        "32 sounds at 44.1 kHz", 0.02, [&] { equalRate.Play(); }, "playing time", playingTime);
    bench.Add(
        "32 sounds at 22 kHz", 0.02, [&] { halfRate.Play(); }, "playing time", playingTime);
    return bench.Run();
}
