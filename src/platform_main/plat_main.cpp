// The entry of every program: hands over to its WinMain.
#include <string>

#include "platform/kernel.h"
#include "platform/user.h"

// fontconfig keeps its caches until the process ends, and so does dbus, which SDL loads for a real window.
extern "C" const char* __lsan_default_suppressions() {
    return "leak:libfontconfig\nleak:libdbus";
}

namespace {

// The command line without the program itself.
std::string Arguments(const std::string& line) {
    const size_t end = line.find(line[0] == '"' ? '"' : ' ', 1);
    const size_t start = end == std::string::npos ? end : line.find_first_not_of(' ', end + 1);
    return start == std::string::npos ? std::string() : line.substr(start);
}

}  // namespace

int main() {
    std::string arguments = Arguments(GetCommandLineA());
    return WinMain(GetModuleHandleA(nullptr), nullptr, arguments.data(), SW_SHOWNORMAL);
}
