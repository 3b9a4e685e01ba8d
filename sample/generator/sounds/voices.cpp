// Talk as it is heard through a wall: the tune and the beat of a sentence, and no word.
#include <cmath>

#include "sample/generator/paint/noise.h"
#include "sample/generator/paint/shapes.h"
#include "sample/generator/sounds/sounds.h"
#include "sample/generator/sounds/synth.h"

namespace {

struct Speaker {
    const char* name;
    float hertz, size;
    float pace;  // syllables a second
    float lilt;  // half tones between them
    float rough;
};
constexpr Speaker kSpeakers[] = {
    {"wennet", 255, 0.84f, 6.0f, 4, 0.015f},   {"osk", 185, 0.92f, 4.6f, 5, 0.09f},
    {"ebbrit", 190, 0.90f, 4.2f, 2.5f, 0.02f}, {"corm", 125, 1.05f, 4.4f, 5, 0.02f},
    {"marrel", 225, 0.86f, 4.6f, 2, 0.04f},    {"tavi", 300, 0.77f, 6.4f, 3, 0.02f},
    {"nib", 370, 0.70f, 6.8f, 5, 0.015f},      {"dunnic", 98, 1.12f, 4.0f, 3, 0.08f},
};

struct Sentence {
    const char* name;
    float seconds;
    float first, last;  // half tones above the speaker's pitch
};
constexpr Sentence kSentences[] = {
    {"short", 0.8f, 1, -2}, {"say", 2.0f, 1, -4}, {"ask", 1.6f, -1, 6}, {"cry", 1.2f, 6, 0}, {"long", 4.5f, 2, -4}};

Tone Murmur(const Speaker& speaker, const Sentence& sentence, uint32_t seed) {
    const float syllables = std::round(sentence.seconds * speaker.pace);
    return Call(sentence.seconds, speaker.size, [&](float way) {
        constexpr Vowel kVowels[] = {kAh, kEh, kOh, kOo, kEe, kOh, kAh};
        // Some syllables are hurried and some drawn out.
        const float place =
            way * syllables + Swell(way, 0.2f) * 0.3f * std::sin(way * syllables * 1.9f + static_cast<float>(seed));
        const auto syllable = static_cast<uint32_t>(place);
        const float open = Swell(Fraction(place), 0.32f);
        const bool isBreath = syllable % 8 == 7 && place < syllables - 2;
        const float stress = Lerp(Random(syllable, seed), Random(syllable + 1, seed), Smooth(0.5f, 1, Fraction(place)));
        const float pitch =
            sentence.first * (1 - way) + sentence.last * Smooth(0.6f, 1, way) + speaker.lilt * (stress - 0.5f);
        const Vowel& vowel = kVowels[static_cast<size_t>(Random(syllable, seed, 1) * 6.99f)];
        return Throat{speaker.hertz * std::exp2(pitch / 12), Between(kMm, vowel, 0.8f * open),
                      (isBreath ? 0.25f * (1 - open) : 0.25f + open * (0.45f + 0.3f * stress)) *
                          Swell(way, 0.06f / sentence.seconds),
                      speaker.rough};
    });
}

}  // namespace

std::vector<Sound> PlayVoices() {
    std::vector<Sound> voices = {PlayJackdaw()};
    for (const Speaker& speaker : kSpeakers) {
        for (const Sentence& sentence : kSentences) {
            CMix mix(sentence.seconds + 0.1f, CMix::End::Open);
            mix.Add(Murmur(speaker, sentence, static_cast<uint32_t>(voices.size())), 0, 1);
            voices.push_back({std::string(speaker.name) + '_' + sentence.name, mix, 0.42f});
        }
    }
    return voices;
}
