// installer FOLDER: names the folder as the game's installation, as a setup program would. What a player has chosen
// before stays.

#include <cstdio>
#include <string>

#include "base/settings.h"
#include "base/system.h"
#include "platform/registry.h"

namespace {

constexpr const char* kAppPath = "software\\Microsoft\\windows\\CurrentVersion\\App Paths\\BRENNOCK.EXE";
constexpr const char* kProductKey = "Software\\Vask\\Brennock";

// Opens the key, new or not; null on failure.
HKEY CreateMachineKey(const char* path) {
    HKEY key = nullptr;
    RegCreateKeyExA(HKEY_LOCAL_MACHINE, path, 0, nullptr, REG_OPTION_NON_VOLATILE, KEY_ALL_ACCESS, nullptr, &key,
                    nullptr);
    return key;
}

bool WriteInstallPath(const CStr& folder) {
    HKEY key = CreateMachineKey(kAppPath);
    if (!key) {
        return false;
    }
    const LONG result = RegSetValueExA(key, "Path", 0, REG_SZ, reinterpret_cast<const BYTE*>(folder.text),
                                       static_cast<DWORD>(folder.length + 1));
    RegCloseKey(key);
    return result == 0;
}

bool WriteDefault(const char* section, const char* name, int32_t value) {
    return RegWriteInt("Vask", "Brennock", section, name, RegReadInt("Vask", "Brennock", section, name, value));
}

}  // namespace

int main(int argumentCount, char** arguments) {
    CStr folder;
    if (argumentCount != 2 || !GetFullFolder((std::string(arguments[1]) + "/").c_str(), folder)) {
        std::fprintf(stderr, "usage: installer FOLDER\n");
        return 2;
    }
    HKEY product = CreateMachineKey(kProductKey);
    const bool done = product && WriteInstallPath(folder) && WriteDefault("Current Profile", "Lang", 0) &&
                      WriteDefault("Options", "display size", 1);
    if (!done) {
        std::fprintf(stderr, "The registry cannot be written.\n");
        return 1;
    }
    RegCloseKey(product);
    return 0;
}
