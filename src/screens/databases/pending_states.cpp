#include "screens/databases/pending_states.h"

#include <algorithm>
#include <utility>

void PendingStates::ApplyTo(CBDFiche& fiche) {
    for (CBDPage& page : fiche.pages) {
        const auto isOfPage = [&](const CPageInfos& state) {
            return state.fiche == fiche.id && state.page == page.number;
        };
        if (const auto first = std::ranges::find_if(pages, isOfPage); first != pages.end()) {
            page.viewed = first->viewed;
            std::erase_if(pages, isOfPage);
        }
        for (CBDBlocTexte& block : page.texts) {
            if (auto state = blocks.extract(block.id)) {
                block.state = std::move(state.mapped());
            }
        }
    }
}
