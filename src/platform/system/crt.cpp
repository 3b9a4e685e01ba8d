#include "platform/crt.h"

#include <algorithm>
#include <cstdio>
#include <cstring>

#include "platform/text/code_page.h"

using plat::FromCodePage;

namespace {

// Reads one character of a valid UTF-8 text and moves behind it; false when the text is not valid there.
bool ReadUtf8(std::string_view text, size_t& at, char32_t& character) {
    const auto lead = static_cast<unsigned char>(text[at]);
    const int length = lead < 0x80 ? 1 : lead >= 0xC2 && lead < 0xE0 ? 2 : lead >> 4 == 0xE ? 3 : lead >= 0xF0 ? 4 : 0;
    if (length == 0 || lead > 0xF4 || at + static_cast<size_t>(length) > text.size()) {
        return false;
    }
    character = length == 1 ? lead : lead & (0xFF >> (length + 1));
    for (int i = 1; i < length; ++i) {
        const auto next = static_cast<unsigned char>(text[at + static_cast<size_t>(i)]);
        if (next >> 6 != 2) {
            return false;
        }
        character = character << 6 | (next & 0x3F);
    }
    at += static_cast<size_t>(length);
    const bool isShortest = length < 3 || character >= (length == 3 ? 0x800u : 0x10000u);
    return isShortest && character <= 0x10FFFF && (character < 0xD800 || character > 0xDFFF);
}

void AppendUtf16(char32_t character, std::u16string& out) {
    if (character < 0x10000) {
        out += static_cast<char16_t>(character);
        return;
    }
    character -= 0x10000;
    out += static_cast<char16_t>(0xD800 + (character >> 10));
    out += static_cast<char16_t>(0xDC00 + (character & 0x3FF));
}

void AppendUtf8(char32_t character, std::string& out) {
    if (character < 0x80) {
        out += static_cast<char>(character);
        return;
    }
    const int more = character < 0x800 ? 1 : character < 0x10000 ? 2 : 3;
    out += static_cast<char>((0xFF << (7 - more) & 0xFF) | character >> (6 * more));
    for (int i = more - 1; i >= 0; --i) {
        out += static_cast<char>(0x80 | (character >> (6 * i) & 0x3F));
    }
}

struct Field {
    bool isLeft = false;
    bool isZeroFilled = false;
    bool isNarrow = false;  // a text of 8-bit characters
    size_t width = 0;
    size_t precision = std::u16string::npos;
};

size_t ReadNumber(const char16_t*& at) {
    size_t number = 0;
    while (*at >= '0' && *at <= '9') {
        number = std::min<size_t>(number * 10 + (*at++ - '0'), 100'000);
    }
    return number;
}

Field ReadField(const char16_t*& at) {
    Field field;
    for (; *at == '-' || *at == '0'; ++at) {
        (*at == '-' ? field.isLeft : field.isZeroFilled) = true;
    }
    field.width = ReadNumber(at);
    if (*at == '.') {
        field.precision = ReadNumber(++at);
    }
    for (; *at == 'l' || *at == 'h'; ++at) {
        field.isNarrow = *at == 'h';
    }
    return field;
}

std::u16string Digits(uint32_t value, uint32_t base, char16_t ten) {
    std::u16string text;
    do {
        const uint32_t digit = value % base;
        text.insert(text.begin(), static_cast<char16_t>(digit < 10 ? '0' + digit : ten + digit - 10));
        value /= base;
    } while (value);
    return text;
}

std::u16string TextOf(const void* argument, bool isNarrow) {
    if (!argument || !isNarrow) {
        return argument ? static_cast<const char16_t*>(argument) : u"(null)";
    }
    const std::string_view narrow = static_cast<const char*>(argument);
    std::u16string text(narrow.size(), 0);
    std::transform(narrow.begin(), narrow.end(), text.begin(), FromCodePage);
    return text;
}

std::u16string Decimals(double value, size_t precision) {
    constexpr size_t kUsual = 6, kMost = 100;
    char digits[512];
    const auto places = static_cast<int>(precision == std::u16string::npos ? kUsual : std::min(precision, kMost));
    std::snprintf(digits, sizeof digits, "%.*f", places, value);
    return TextOf(digits, true);
}

void AppendField(const Field& field, std::u16string text, std::u16string& out) {
    const size_t missing = field.width > text.size() ? field.width - text.size() : 0;
    if (field.isLeft) {
        text.append(missing, ' ');
    } else if (field.isZeroFilled) {
        text.insert(!text.empty() && text[0] == '-' ? 1 : 0, missing, '0');
    } else {
        text.insert(0, missing, ' ');
    }
    out += text;
}

uint32_t randomState = 1;

}  // namespace

int MultiByteToWideChar(UINT, DWORD, const char* text, int length, char16_t* out, int size) {
    const int count = length < 0 ? static_cast<int>(strlen(text)) + 1 : length;
    if (size == 0) {
        return count;
    }
    if (count > size) {
        return 0;
    }
    std::transform(text, text + count, out, FromCodePage);
    return count;
}

int plat::FormatW(char16_t* out, size_t size, const char16_t* format, va_list arguments) {
    std::u16string text;
    for (const char16_t* at = format; *at;) {
        if (*at != '%') {
            text += *at++;
            continue;
        }
        ++at;
        const Field field = ReadField(at);
        const char16_t kind = *at;
        at += kind != 0;
        switch (kind) {
            case 's':
                AppendField(field, TextOf(va_arg(arguments, const void*), field.isNarrow).substr(0, field.precision),
                            text);
                break;
            case 'f':
                AppendField(field, Decimals(va_arg(arguments, double), field.precision), text);
                break;
            case 'c':
                AppendField(field, std::u16string(1, static_cast<char16_t>(va_arg(arguments, int))), text);
                break;
            case 'd':
            case 'i': {
                const int value = va_arg(arguments, int);
                const uint32_t magnitude = value < 0 ? 0u - static_cast<uint32_t>(value) : static_cast<uint32_t>(value);
                AppendField(field, (value < 0 ? u"-" : u"") + Digits(magnitude, 10, 0), text);
                break;
            }
            case 'u':
                AppendField(field, Digits(va_arg(arguments, uint32_t), 10, 0), text);
                break;
            case 'x':
            case 'X':
                AppendField(field, Digits(va_arg(arguments, uint32_t), 16, kind == 'x' ? 'a' : 'A'), text);
                break;
            default:  // "%%", and whatever is no field, stands for itself
                text.append(kind ? 1 : 0, kind);
        }
    }
    if (size > 0) {
        out[text.copy(out, size - 1)] = 0;
    }
    return static_cast<int>(text.size());
}

bool plat::IsSpaceW(char16_t c) {
    return c == ' ' || (c >= 9 && c <= 13) || c == 0x85 || c == 0xA0 || c == 0x1680 || (c >= 0x2000 && c <= 0x200A) ||
           c == 0x2028 || c == 0x2029 || c == 0x202F || c == 0x205F || c == 0x3000;
}

std::u16string plat::Decode(std::string_view text, char16_t (*fromByte)(char)) {
    std::u16string result;
    for (size_t at = 0; at < text.size();) {
        char32_t character = 0;
        if (!ReadUtf8(text, at, character)) {
            result.resize(text.size());
            std::transform(text.begin(), text.end(), result.begin(), fromByte);
            return result;
        }
        AppendUtf16(character, result);
    }
    return result;
}

std::u16string plat::ShownText(std::string_view text) {
    return Decode(text, FromCodePage);
}

std::string plat::Utf8(std::u16string_view text) {
    std::string result;
    for (size_t i = 0; i < text.size(); ++i) {
        char32_t character = text[i];
        const bool isPair = character >> 10 == 0x36 && i + 1 < text.size() && text[i + 1] >> 10 == 0x37;
        if (isPair) {
            character = 0x10000 + ((character & 0x3FF) << 10) + (text[++i] & 0x3FF);
        }
        AppendUtf8(character >> 11 == 0x1B ? 0xFFFD : character, result);
    }
    return result;
}

int plat::Rand() {
    // The low bits of such a row repeat soon: take the upper 15.
    randomState = randomState * 1664525u + 1013904223u;
    return static_cast<int>(randomState >> 17);
}

void plat::Srand(unsigned seed) {
    // Neighbouring seeds (seconds) must not begin alike.
    randomState = (seed ^ seed >> 16) * 0x9E3779B1u;
    randomState ^= randomState >> 15;
}
