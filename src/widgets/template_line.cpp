#include "widgets/template_line.h"

#include <algorithm>

#include "base/color.h"
#include "base/str.h"
#include "base/text_words.h"

bool CTemplateLine::NextWord() {
    if (AtEnd()) {
        return false;
    }
    word = tokens[next++];
    return true;
}

bool CTemplateLine::Is(std::string_view keyword) const {
    return EqualIgnoringCase(word, keyword);
}

const char* CTemplateLine::Text() {
    return AtEnd() ? "" : tokens[next++].c_str();
}

int32_t CTemplateLine::Number() {
    return static_cast<int32_t>(std::min(DecimalValue(Text()), uint32_t{kMaxNumber}));
}

uint32_t CTemplateLine::Colour() {
    const uint32_t red = static_cast<uint32_t>(Number());
    const uint32_t green = static_cast<uint32_t>(Number());
    const uint32_t blue = static_cast<uint32_t>(Number());
    return CColor(red, green, blue, 255).value;
}
