#include "decor/snd_rule.h"

#include "decor/chance.h"
#include "sound/snd_bank.h"

void CSndRule::Step(CSndInstance& instance, double seconds) {
    if (!enabled || instance.IsPlaying()) {
        return;
    }
    if (!IsPermanent()) {
        elapsed += seconds;
        if (elapsed < interval) {
            return;
        }
        elapsed = 0.0;
        if (!HappensByChance(probability)) {
            return;
        }
    }
    constexpr int32_t kOnce = 0;
    constexpr int32_t kLooping = 1;
    instance.SetVolume(volume);
    instance.Play(IsPermanent() ? kLooping : kOnce);
}
