#include "widgets/interface_template.h"

#include <algorithm>
#include <iterator>
#include <utility>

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

// A comment runs, across lines, to the next REM.
void SkipComment(CTemplateReader& reader) {
    while (!reader.endReached && !EqualIgnoringCase(reader.ReadString().text, "REM")) {
    }
}

}  // namespace

bool ReadInterfaceTemplate(const char* path, InterfaceTemplate& out) {
    CTemplateReader reader(path);
    if (!reader.text) {
        return false;
    }
    TemplateSection section{};
    bool isOpen = false;
    for (CStr word = reader.ReadString(); !reader.endReached; word = reader.ReadString()) {
        const WidgetType* type = nullptr;
        const Keyword keyword = FindKeyword(word.text, type);
        if (keyword == Keyword::kNone) {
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
        if (keyword == Keyword::kComment) {
            SkipComment(reader);
        } else if (keyword == Keyword::kEnd) {
            break;
        }
    }
    return true;
}
