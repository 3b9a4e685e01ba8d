#include "launcher/launcher.h"

#include <iterator>

#include "base/catalog.h"
#include "base/settings.h"
#include "base/system.h"
#include "platform/kernel.h"
#include "platform/registry.h"
#include "platform/user.h"

namespace {

constexpr const char* kLanguages[] = {"english", "french", "german", "italian", "spanish"};
constexpr char kGame[] = "Brennock.exe";

// A running game holds the marker. This program holds it only for the moment of the question.
bool IsGameRunning() {
    const HANDLE marker = CreateFileMappingA(INVALID_HANDLE_VALUE, nullptr, PAGE_READONLY, 0, 32, "_BRENNOCK_");
    if (!marker) {
        return true;
    }
    const bool isHeld = GetLastError() == ERROR_ALREADY_EXISTS;
    CloseHandle(marker);
    return isHeld;
}

bool IsProductKnown() {
    HKEY key = nullptr;
    if (RegOpenKeyExA(HKEY_LOCAL_MACHINE, "Software\\Vask\\Brennock", 0, KEY_READ, &key) != 0) {
        return false;
    }
    RegCloseKey(key);
    return true;
}

// Where this program lies. What it starts and reads is looked up here and not in the current folder, where anything may
// lie.
CStr OwnFolder() {
    const std::string_view line = GetCommandLineA();
    const bool isQuoted = line.starts_with('"');
    const std::string_view rest = line.substr(isQuoted ? 1 : 0);
    const std::string program(rest.substr(0, rest.find(isQuoted ? '"' : ' ')));
    CStr folder;
    GetFullFolder(program.c_str(), folder);
    return folder;
}

// Yes or no, in the player's language.
bool AskToPlay(const CStr& ownFolder, int32_t language) {
    const CStr path = ownFolder + "Locale\\" + GetLanguageName(language) + "\\Catalogs\\Install.cat";
    CCatalog catalog;
    CWStr title;
    CWStr question;
    catalog.Load(path.text);
    catalog.GetString(1, title);
    catalog.GetString(2, question);
    return MessageBoxW(nullptr, question.text, title.text, MB_ICONQUESTION | MB_YESNO) == IDYES;
}

}  // namespace

bool ReadLanguageIndex(int32_t& index) {
    index = RegReadInt("Vask", "Brennock", "Current Profile", "Lang", -1);
    return index >= 0 && index < static_cast<int32_t>(std::size(kLanguages));
}

CStr GetLanguageName(int32_t index) {
    return kLanguages[index];
}

bool StartProcess(const char* program, const char* folder) {
    STARTUPINFOA startup = {};
    startup.cb = sizeof(startup);
    PROCESS_INFORMATION process;
    return CreateProcessA(program, nullptr, nullptr, nullptr, FALSE, 0, nullptr, folder, &startup, &process) != FALSE;
}

void RunLauncher() {
    if (IsGameRunning()) {
        return;
    }
    const CStr ownFolder = OwnFolder();
    CStr installation;
    int32_t language;
    if (!IsProductKnown() || !GetAppPath(kGame, installation) || !ReadLanguageIndex(language)) {
        StartProcess((ownFolder + "setup\\setup.exe").text, nullptr);
        return;
    }
    if (AskToPlay(ownFolder, language)) {
        StartProcess((installation + "\\" + kGame).text, installation.text);
    }
}
