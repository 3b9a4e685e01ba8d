#include "widgets/interface_template.h"

#include <algorithm>
#include <iterator>
#include <utility>
#include <vector>

#include "widgets/template_reader.h"

namespace {

enum class Keyword { kNone, kComment, kVirtual, kRoot, kWidget, kEnd };

Keyword FindKeyword(const char* word, const WidgetType*& type) {
    constexpr std::pair<const char*, Keyword> kKeywords[] = {
        {"REM", Keyword::kComment}, {"VIRTUAL", Keyword::kVirtual}, {"MAIN", Keyword::kRoot}, {"END", Keyword::kEnd}};
    type = FindWidgetType(word);
    if (type) {
        return Keyword::kWidget;
    }
    const auto* found = std::find_if(std::begin(kKeywords), std::end(kKeywords),
                                     [=](const auto& entry) { return EqualIgnoringCase(entry.first, word); });
    return found != std::end(kKeywords) ? found->second : Keyword::kNone;
}

using Words = std::vector<CStr>;

Words ReadWords(CTemplateReader& reader) {
    Words words;
    for (CStr word = reader.ReadString(); !reader.endReached; word = reader.ReadString()) {
        words.push_back(word);
    }
    return words;
}

// In a section of its own kind BITMAP names the picture, unless a name and an id follow: that is the next widget.
bool NamesPicture(const TemplateSection& section, Words::const_iterator word, Words::const_iterator end) {
    const WidgetType* bitmap = FindWidgetType("BITMAP");
    const bool idFollows = end - word > 2 && word[2].text[0] >= '0' && word[2].text[0] <= '9';
    return section.type == bitmap && FindWidgetType(word->text) == bitmap && !idFollows;
}

// A comment runs, across lines, to the next REM.
bool EndsComment(const CStr& word) {
    return EqualIgnoringCase(word.text, "REM");
}

}  // namespace

bool ReadInterfaceTemplate(const char* path, InterfaceTemplate& out) {
    CTemplateReader reader(path);
    if (!reader.text) {
        return false;
    }
    TemplateSection section{};
    bool isOpen = false;
    bool inComment = false;
    Words words = ReadWords(reader);
    for (auto at = words.begin(); at != words.end(); ++at) {
        CStr& word = *at;
        if (inComment) {
            inComment = !EndsComment(word);
            continue;
        }
        const WidgetType* type = nullptr;
        const Keyword keyword = FindKeyword(word.text, type);
        if (keyword == Keyword::kNone || NamesPicture(section, at, words.end())) {
            if (isOpen) {
                std::replace(word.text, word.text + word.length, '_', ' ');
                section.line.Add(word.text);
            }
            continue;
        }
        // Any keyword completes the section before it.
        if (isOpen && !section.line.IsEmpty()) {
            out.sections.push_back(std::move(section));
        }
        section = {type, {}};
        isOpen = keyword == Keyword::kRoot || keyword == Keyword::kWidget;
        out.isVirtual |= keyword == Keyword::kVirtual;
        inComment = keyword == Keyword::kComment;
        if (keyword == Keyword::kEnd) {
            break;
        }
    }
    return true;
}
