// The 8-bit and the UTF-16 string of the whole system.
//
// Both own a buffer that always holds a terminated text. `text`, `length` and `capacity` are there to be read; only the
// string itself writes them. The buffer grows to exactly what a write needs and never shrinks.
#pragma once

#include <algorithm>
#include <cstdarg>
#include <cstdint>
#include <string>
#include <string_view>
#include <utility>

// Lets the compiler check the arguments of a printf-like function. In methods `this` is argument 1.
#define PRINTF_FORMAT(formatArgument, firstValue) __attribute__((format(printf, formatArgument, firstValue)))

// printf into a text as long as it needs to be.
std::string FormatText(const char* format, ...) PRINTF_FORMAT(1, 2);
std::string FormatTextV(const char* format, va_list values) PRINTF_FORMAT(1, 0);
// The same for UTF-16, where %s takes a UTF-16 text.
std::u16string FormatTextWV(const char16_t* format, va_list values);

// Blank, tab, line feed, vertical tab, form feed and carriage return; in UTF-16 also every other space there is.
bool IsSpace(char c);
bool IsSpace(char16_t c);

// The same texts when only ASCII letters may differ in case.
bool EqualIgnoringCase(std::string_view a, std::string_view b);

// The text without the white space before or behind it.
template <typename Char>
std::basic_string_view<Char> TrimmedLeft(std::basic_string_view<Char> text) {
    const auto first = std::find_if_not(text.begin(), text.end(), [](Char c) { return IsSpace(c); });
    return text.substr(static_cast<size_t>(first - text.begin()));
}
template <typename Char>
std::basic_string_view<Char> TrimmedRight(std::basic_string_view<Char> text) {
    while (!text.empty() && IsSpace(text.back())) {
        text.remove_suffix(1);
    }
    return text;
}

// Copies what fits into a buffer of `size` characters, and terminates it.
template <typename Char>
void CopyText(std::basic_string_view<Char> text, Char* buffer, int32_t size) {
    if (size > 0) {
        buffer[text.copy(buffer, static_cast<size_t>(size) - 1)] = 0;
    }
}

// A terminated copy on the heap, or null for null. The caller deletes it with delete[].
char* NewText(const char* text);
char* NewText(std::string_view text);

// What the two strings have in common. Self is the string class itself.
template <typename Char, typename Self>
class CTextBuffer {
public:
    using View = std::basic_string_view<Char>;

    Char* text;
    int32_t capacity;  // characters in the buffer, terminator included
    int32_t length;

    virtual ~CTextBuffer() { delete[] text; }

    Self& operator=(const Self& other) { return Assign(ViewOf(other)); }
    Self& operator=(const Char* source) { return Assign(ViewOf(source)); }
    Self& operator+=(const Self& other) { return Append(ViewOf(other)); }
    Self& operator+=(const Char* added) { return Append(ViewOf(added)); }
    Self& operator+=(Char added) { return Append(View(&added, added ? 1 : 0)); }

    void TrimLeft();  // leaves a text of white space alone
    void TrimRight();

    // Positions and counts lie inside the text.
    Self Mid(int32_t pos) const { return Mid(pos, length - pos); }
    Self Mid(int32_t pos, int32_t count) const { return Self(text + pos, count); }
    Self Left(int32_t count) const { return Self(text, std::min(count, length)); }
    Self Right(int32_t count) const { return Self(text + length - std::min(count, length), std::min(count, length)); }

    // Gives the memory back and leaves the empty string.
    void FreeBuffer() { Swap(CTextBuffer(View())); }

    friend Self operator+(const Self& a, const Self& b) { return Join(ViewOf(a), ViewOf(b)); }
    friend Self operator+(const Self& a, const Char* b) { return Join(ViewOf(a), ViewOf(b)); }
    friend Self operator+(const Char* a, const Self& b) { return Join(ViewOf(a), ViewOf(b)); }
    friend Self operator+(const Self& a, Char b) { return Join(ViewOf(a), View(&b, b ? 1 : 0)); }

    friend bool operator==(const Self& a, const Self& b) { return ViewOf(a) == ViewOf(b); }
    friend bool operator==(const Self& a, const Char* b) { return ViewOf(a) == ViewOf(b); }

protected:
    explicit CTextBuffer(View source);
    CTextBuffer(const Char* source, int32_t count);
    CTextBuffer(Char c, int32_t count);
    CTextBuffer(const CTextBuffer& other) : CTextBuffer(View(other.text, other.length)) {}
    CTextBuffer(CTextBuffer&& other) noexcept : CTextBuffer(View()) { Swap(std::move(other)); }
    CTextBuffer& operator=(const CTextBuffer&) = delete;

    static View ViewOf(const CTextBuffer& string) { return View(string.text, string.length); }
    static View ViewOf(const Char* source) { return source ? View(source) : View(); }

private:
    static Self Join(View a, View b);
    Self& Assign(View source);
    Self& Append(View added);
    void Swap(CTextBuffer&& other) {
        std::swap(text, other.text);
        std::swap(capacity, other.capacity);
        std::swap(length, other.length);
    }
};

class CStr : public CTextBuffer<char, CStr> {
public:
    // Where GetLine left off, or -1 after the last line.
    int32_t lineCursor = 0;

    // A null text gives the empty string. A count must not be larger than the text.
    CStr(const char* source = nullptr, int32_t count = -1) : CTextBuffer(source, count) {}
    CStr(char c, int32_t count) : CTextBuffer(c, count) {}
    explicit CStr(std::string_view source) : CTextBuffer(source) {}
    CStr(const CStr&) = default;
    CStr(CStr&&) noexcept = default;
    CStr& operator=(const CStr& other) { return CTextBuffer::operator=(other); }
    using CTextBuffer::operator=;

    void Format(const char* format, ...) PRINTF_FORMAT(2, 3);

    // The line that starts at `pos`, without its line feed. Walk a text with GetLine(0), then GetLine(lineCursor) until
    // the cursor is -1.
    CStr GetLine(int32_t pos);
};

class CWStr : public CTextBuffer<char16_t, CWStr> {
public:
    CWStr(const char16_t* source = nullptr, int32_t count = -1) : CTextBuffer(source, count) {}
    CWStr(char16_t c, int32_t count) : CTextBuffer(c, count) {}
    explicit CWStr(std::u16string_view source) : CTextBuffer(source) {}
    // 8-bit text is converted through the system's code page; the count counts converted characters.
    CWStr(const char* source, int32_t count = -1);
    CWStr(const CStr& source) : CWStr(source.text) {}
    CWStr(const CWStr&) = default;
    CWStr(CWStr&&) noexcept = default;
    CWStr& operator=(const CWStr& other) { return CTextBuffer::operator=(other); }
    using CTextBuffer::operator=;

    void Format(const char16_t* format, ...);

    // The first place of `c` at or after `start`, or -1.
    int32_t Find(char16_t c, int32_t start = 0) const;
};
