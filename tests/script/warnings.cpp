#include "script/warnings.h"

#include <utility>

#include "platform/testing.h"

namespace {

// The messages have no letter beyond Latin-1.
std::string Utf8(const std::u16string& text) {
    std::string bytes;
    for (const char16_t c : text) {
        if (c >= 0x80) {
            bytes += static_cast<char>(0xC0 | c >> 6);
        }
        bytes += static_cast<char>(c >= 0x80 ? 0x80 | (c & 0x3F) : c);
    }
    return bytes;
}

}  // namespace

std::vector<std::string> TakeWarnings() {
    std::vector<std::string> texts;
    for (const plat::test::Box& box : std::exchange(plat::test::Boxes(), {})) {
        texts.push_back(Utf8(box.text));
    }
    return texts;
}

std::vector<std::string> WarningAt(const std::string& path, int line, const std::string& message) {
    return {path + ",\n\n[ligne " + std::to_string(line) + "]: " + message};
}
