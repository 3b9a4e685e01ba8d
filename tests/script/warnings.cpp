#include "script/warnings.h"

#include <utility>

#include "platform/crt.h"
#include "platform/testing.h"

std::vector<std::string> TakeWarnings() {
    std::vector<std::string> texts;
    for (const plat::test::Box& box : std::exchange(plat::test::Boxes(), {})) {
        texts.push_back(plat::Utf8(box.text));
    }
    return texts;
}

std::vector<std::string> WarningAt(const std::string& path, int line, const std::string& message) {
    return {path + ",\n\n[ligne " + std::to_string(line) + "]: " + message};
}
