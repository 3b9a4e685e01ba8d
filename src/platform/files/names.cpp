#include "platform/files/names.h"

#include <locale.h>
#include <wctype.h>

#include <algorithm>
#include <string>

#include "platform/ascii.h"
#include "platform/text/code_page.h"

namespace {

// The letters of all code pages that can also be written as another one and a mark behind it.
constexpr struct {
    char16_t mark;
    std::u16string_view plain, accented;
} kAccents[] = {{0x300, u"aeiou", u"àèìòù"},
                {0x301, u"aceilnorsuyzгк", u"áćéíĺńóŕśúýźѓќ"},
                {0x302, u"aeiou", u"âêîôû"},
                {0x303, u"ano", u"ãñõ"},
                {0x306, u"aиу", u"ăйў"},
                {0x307, u"z", u"ż"},
                {0x308, u"aeiouyеі", u"äëïöüÿёї"},
                {0x30A, u"au", u"åů"},
                {0x30B, u"ou", u"őű"},
                {0x30C, u"cdelnrstz", u"čďěľňřšťž"},
                {0x327, u"cst", u"çşţ"},
                {0x328, u"ae", u"ąę"}};

// The letter for both; 0 when there is none.
char16_t Compose(char16_t letter, char16_t mark) {
    const auto accent = std::ranges::find(kAccents, mark, [](const auto& row) { return row.mark; });
    const size_t at = accent == std::end(kAccents) ? std::u16string_view::npos : accent->plain.find(letter);
    return at == std::u16string_view::npos ? u'\0' : accent->accented[at];
}

std::u16string Folded(std::string_view name, char16_t (*fromByte)(char)) {
    static const locale_t letters = newlocale(LC_CTYPE_MASK, "C.UTF-8", nullptr);
    std::u16string folded;
    for (const char16_t c : plat::Decode(name, fromByte)) {
        const char16_t lower = letters ? static_cast<char16_t>(towlower_l(c, letters)) : c;
        if (const char16_t both = folded.empty() ? u'\0' : Compose(folded.back(), lower)) {
            folded.back() = both;
        } else {
            folded += lower;
        }
    }
    return folded;
}

}  // namespace

bool plat::IsSameName(std::string_view a, std::string_view b) {
    const auto isAscii = [](char c) { return static_cast<unsigned char>(c) < 0x80; };
    if (EqualNoCase(a, b) || std::ranges::all_of(a, isAscii) || std::ranges::all_of(b, isAscii)) {
        return EqualNoCase(a, b);
    }
    // The game's own files were named in the western code page, whatever the player speaks.
    return Folded(a, FromCodePage) == Folded(b, FromCodePage) ||
           Folded(a, FromWesternCodePage) == Folded(b, FromWesternCodePage);
}
