#include "screens/databases/markup.h"

#include <algorithm>

#include "base/text_words.h"
#include "screens/databases/fiche.h"

namespace {

using Text = std::u16string_view;

constexpr char16_t kNoBreak = u'#';

std::u16string Replaced(Text text, char16_t from, char16_t to) {
    std::u16string result(text);
    std::ranges::replace(result, from, to);
    return result;
}

FichePage ReadTarget(Text parameters) {
    FichePage target{kNoFiche, 1};
    for (int32_t* value : {&target.fiche, &target.page}) {
        const Text piece = parameters.substr(0, parameters.find(u','));
        parameters.remove_prefix(std::min(piece.size() + 1, parameters.size()));
        if (!piece.empty()) {
            const std::u16string number(TrimmedLeft(piece));
            *value = static_cast<int32_t>(DecimalValue(number.c_str() + (number.starts_with(u'+') ? 1 : 0)));
        }
    }
    target.page = target.page < 0 ? 1 : target.page;
    return target;
}

// `shown` ends with the words.
int32_t CountEarlierMatches(Text shown, Text words) {
    int32_t count = 0;
    for (size_t at = shown.find(words); at + words.size() < shown.size(); at = shown.find(words, at + 1)) {
        ++count;
    }
    return count;
}

}  // namespace

bool FicheText::HasOnlyDeadLinks() const {
    return !links.empty() && std::ranges::none_of(links, &HyperLinkDescriptor::active);
}

FicheText ParseFicheMarkup(Text markup, const std::function<LinkState(FichePage)>& lookUp) {
    FicheText result;
    size_t searchStart = 0;  // the widget looks for a link behind the last one that it gave a button
    while (true) {
        const size_t sign = markup.find(u'@');
        const size_t open = markup.find(u'[', sign);
        const size_t close = markup.find(u']', open);
        if (close == Text::npos) {
            break;
        }
        const FichePage target = ReadTarget(markup.substr(sign + 1, open - sign - 1));
        const std::u16string words = Replaced(markup.substr(open + 1, close - open - 1), kNoBreak, u' ');
        result.text += markup.substr(0, sign);
        result.text += Replaced(words, u' ', kNoBreak);
        markup.remove_prefix(close + 1);
        if (words.empty()) {
            continue;
        }
        const LinkState state = lookUp(target);
        const std::u16string searched = Replaced(Text(result.text).substr(searchStart), kNoBreak, u' ');
        result.links.push_back({.visited = state.visited,
                                .active = state.active,
                                .target = {target.fiche, target.page},
                                .text = words.c_str(),
                                .occurrence = CountEarlierMatches(searched, words)});
        if (state.active) {
            searchStart = result.text.size();
        }
    }
    result.text += markup;
    return result;
}
