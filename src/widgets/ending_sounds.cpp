#include "widgets/ending_sounds.h"

#include <vector>

#include "sound/snd_bank.h"

namespace {

std::vector<std::unique_ptr<CSndBank>> s_EndingBanks;

bool IsSilent(const std::unique_ptr<CSndBank>& bank) {
    for (const CNode* node = bank->instances.head; node; node = node->next) {
        if (static_cast<const CSndInstance*>(node)->IsPlaying()) {
            return false;
        }
    }
    return true;
}

}  // namespace

void LetSoundsEnd(std::unique_ptr<CSndBank> bank) {
    s_EndingBanks.push_back(std::move(bank));
    std::erase_if(s_EndingBanks, IsSilent);
}

void CutEndingSounds() {
    s_EndingBanks.clear();
}
