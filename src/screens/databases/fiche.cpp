#include "screens/databases/fiche.h"

#include <algorithm>
#include <utility>

#include "adventure/bj_info.h"

namespace {

constexpr int32_t kLastTurnedPage = 10;

}  // namespace

BlocState::BlocState() = default;
BlocState::BlocState(bool active, std::unique_ptr<CBJInfo> entry) : active(active), entry(std::move(entry)) {}
BlocState::BlocState(BlocState&&) noexcept = default;
BlocState& BlocState::operator=(BlocState&&) noexcept = default;
BlocState::~BlocState() = default;

CBDPage* CBDFiche::FindPage(int32_t number) {
    const auto page = std::ranges::find(pages, number, &CBDPage::number);
    return page == pages.end() ? nullptr : &*page;
}

CBDPage& CBDFiche::NeedPage(int32_t number) {
    CBDPage* page = FindPage(number);
    return page ? *page : pages.emplace_back(CBDPage{.number = number});
}

CBDBlocTexte* CBDFiche::FindBlocTexte(int32_t blockId) {
    for (CBDPage& page : pages) {
        if (const auto block = std::ranges::find(page.texts, blockId, &CBDBlocTexte::id); block != page.texts.end()) {
            return &*block;
        }
    }
    return nullptr;
}

bool CBDFiche::IsPageViewed(int32_t number) const {
    return std::ranges::any_of(pages, [=](const CBDPage& page) { return page.number == number && page.viewed; });
}

bool CBDFiche::HasActiveBlocTexte() const {
    return std::ranges::any_of(pages, [](const CBDPage& page) {
        return std::ranges::any_of(page.texts, [](const CBDBlocTexte& block) { return block.state.active; });
    });
}

int32_t CBDFiche::NextPageNumber(int32_t from) const {
    int32_t next = kNoPage;
    for (const CBDPage& page : pages) {
        if (page.number > from && page.number <= kLastTurnedPage && (next == kNoPage || page.number < next)) {
            next = page.number;
        }
    }
    return next;
}

int32_t CBDFiche::PreviousPageNumber(int32_t from) const {
    int32_t previous = kNoPage;
    for (const CBDPage& page : pages) {
        if (page.number >= 1 && page.number < from) {
            previous = std::max(previous, page.number);
        }
    }
    return previous;
}

int32_t CBDFiche::LastPageNumber() const {
    return pages.empty() ? kNoPage : std::ranges::max_element(pages, {}, &CBDPage::number)->number;
}
