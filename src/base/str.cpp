#include "base/str.h"

#include <cstdio>
#include <cstring>

#include "base/system.h"
#include "platform/ascii.h"
#include "platform/crt.h"

std::string FormatText(const char* format, ...) {
    va_list values;
    va_start(values, format);
    std::string text = FormatTextV(format, values);
    va_end(values);
    return text;
}

std::string FormatTextV(const char* format, va_list values) {
    va_list again;
    va_copy(again, values);
    const int length = std::vsnprintf(nullptr, 0, format, again);
    va_end(again);
    std::string text(static_cast<size_t>(std::max(length, 0)), '\0');
    if (length > 0) {
        std::vsnprintf(text.data(), text.size() + 1, format, values);
    }
    return text;
}

std::u16string FormatTextWV(const char16_t* format, va_list values) {
    std::u16string text(255, u'\0');
    for (;;) {
        va_list again;
        va_copy(again, values);
        const size_t length = static_cast<size_t>(plat::FormatW(text.data(), text.size() + 1, format, again));
        va_end(again);
        const bool whole = length <= text.size();
        text.resize(length);
        if (whole) {
            return text;
        }
    }
}

bool IsSpace(char c) {
    return c == ' ' || (c >= '\t' && c <= '\r');
}

bool IsSpace(char16_t c) {
    return plat::IsSpaceW(c);
}

bool EqualIgnoringCase(std::string_view a, std::string_view b) {
    return plat::EqualNoCase(a, b);
}

char* NewText(const char* text) {
    return text ? NewText(std::string_view(text)) : nullptr;
}

char* NewText(std::string_view text) {
    char* copy = new char[text.size() + 1];
    copy[text.copy(copy, text.size())] = '\0';
    return copy;
}

template <typename Char, typename Self>
CTextBuffer<Char, Self>::CTextBuffer(View source)
    : text(new Char[source.size() + 1]),
      capacity(static_cast<int32_t>(source.size()) + 1),
      length(static_cast<int32_t>(source.size())) {
    std::char_traits<Char>::copy(text, source.data(), source.size());
    text[length] = 0;
}

template <typename Char, typename Self>
CTextBuffer<Char, Self>::CTextBuffer(const Char* source, int32_t count)
    : CTextBuffer(source && count >= 0 ? View(source, static_cast<size_t>(count)) : ViewOf(source)) {}

template <typename Char, typename Self>
CTextBuffer<Char, Self>::CTextBuffer(Char c, int32_t count)
    : text(new Char[static_cast<size_t>(count) + 1]), capacity(count + 1), length(count) {
    std::fill_n(text, count, c);
    text[length] = 0;
}

template <typename Char, typename Self>
Self CTextBuffer<Char, Self>::Join(View a, View b) {
    Self joined(Char{}, static_cast<int32_t>(a.size() + b.size()));
    std::char_traits<Char>::copy(joined.text, a.data(), a.size());
    std::char_traits<Char>::copy(joined.text + a.size(), b.data(), b.size());
    return joined;
}

// The source may be a piece of this very string: it moves before anything is freed.
template <typename Char, typename Self>
Self& CTextBuffer<Char, Self>::Assign(View source) {
    if (capacity <= static_cast<int32_t>(source.size())) {
        Swap(CTextBuffer(source));
    } else {
        std::char_traits<Char>::move(text, source.data(), source.size());
        length = static_cast<int32_t>(source.size());
        text[length] = 0;
    }
    return static_cast<Self&>(*this);
}

template <typename Char, typename Self>
Self& CTextBuffer<Char, Self>::Append(View added) {
    const int32_t newLength = length + static_cast<int32_t>(added.size());
    if (capacity <= newLength) {
        Swap(Join(ViewOf(*this), added));
    } else {
        std::char_traits<Char>::move(text + length, added.data(), added.size());
        length = newLength;
        text[length] = 0;
    }
    return static_cast<Self&>(*this);
}

template <typename Char, typename Self>
void CTextBuffer<Char, Self>::TrimLeft() {
    if (const View rest = TrimmedLeft(ViewOf(*this)); !rest.empty()) {
        Assign(rest);
    }
}

template <typename Char, typename Self>
void CTextBuffer<Char, Self>::TrimRight() {
    length = static_cast<int32_t>(TrimmedRight(ViewOf(*this)).size());
    text[length] = 0;
}

template class CTextBuffer<char, CStr>;
template class CTextBuffer<char16_t, CWStr>;

void CStr::Format(const char* format, ...) {
    va_list values;
    va_start(values, format);
    *this = FormatTextV(format, values).c_str();
    va_end(values);
}

CStr CStr::GetLine(int32_t pos) {
    const std::string_view all(text, static_cast<size_t>(length));
    const size_t end = all.find('\n', static_cast<size_t>(pos));
    if (end == std::string_view::npos) {
        lineCursor = -1;
        return Mid(pos);
    }
    lineCursor = static_cast<int32_t>(end) + 1;
    return Mid(pos, static_cast<int32_t>(end) - pos);
}

namespace {

std::u16string Widened(const char* source) {
    if (!source) {
        return {};
    }
    std::u16string wide(std::strlen(source) + 1, u'\0');
    const int32_t written = AnsiToWide(wide.data(), source, static_cast<int32_t>(wide.size()));
    wide.resize(static_cast<size_t>(std::max(written - 1, 0)));
    return wide;
}

}  // namespace

CWStr::CWStr(const char* source, int32_t count) : CTextBuffer(Widened(source).c_str(), count) {}

void CWStr::Format(const char16_t* format, ...) {
    va_list values;
    va_start(values, format);
    *this = FormatTextWV(format, values).c_str();
    va_end(values);
}

int32_t CWStr::Find(char16_t c, int32_t start) const {
    const size_t place = std::u16string_view(text, static_cast<size_t>(length)).find(c, static_cast<size_t>(start));
    return place == std::u16string_view::npos ? -1 : static_cast<int32_t>(place);
}
