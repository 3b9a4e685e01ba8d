#include "widgets/ending_sounds.h"

#include <utility>
#include <vector>

#include "sound/snd_bank.h"

namespace {

std::vector<std::unique_ptr<CSndBank>> endingBanks;

bool IsSilent(const std::unique_ptr<CSndBank>& bank) {
    for (const CSndInstance& instance : Each<CSndInstance>(bank->instances)) {
        if (instance.IsPlaying()) {
            return false;
        }
    }
    return true;
}

}  // namespace

void LetSoundsEnd(std::unique_ptr<CSndBank> bank) {
    endingBanks.push_back(std::move(bank));
    std::erase_if(endingBanks, IsSilent);
}

void CutEndingSounds() {
    endingBanks.clear();
}
