#include "shell/settings.h"

#include <iterator>
#include <string_view>

#include "base/settings.h"
#include "base/system.h"
#include "platform/crt.h"

CStr g_InstallRoot;
CStr g_DataRoot;
InstallType g_InstallType = kInstallFlat;
GameSettings g_Settings;
int32_t g_User = 1;
int32_t g_ShadowMode = 1;

namespace {

constexpr const char* kCompany = "Vask";
constexpr const char* kProduct = "Brennock";
constexpr const char* kIniFile = "BRENNOCK.INI";

constexpr const char* kFolderKeys[kFolderCount] = {"Modules Decor", "Script Decor", "Objets",  "Scenario",  "Warps",
                                                   "Sound",         nullptr,        "Locale",  "Interface", "Screens",
                                                   "Movies",        "Effects",      "Archive", "BaseDoc",   "BaseJeu"};

struct Language {
    const char* name;
    int codePage = 1252;  // of its 8-bit texts; Chinese ones cannot be read
};
constexpr Language kLanguages[] = {{"english"},       {"french"},       {"german"},         {"italian"},
                                   {"spanish"},       {"dutch"},        {"swedish"},        {"portugue"},
                                   {"russian", 1251}, {"polish", 1250}, {"hungaria", 1250}, {"czech", 1250},
                                   {"chinese"},       {"hebrew", 1255}};
constexpr int32_t kLanguageCount = std::size(kLanguages);

CStr IniPath() {
    return WithSeparator(g_InstallRoot + g_Settings.folders[kFolderSettings]) + kIniFile;
}

FontSetting ReadFont(const char* nameKey, const char* size640Key, const char* size800Key) {
    constexpr int32_t kDefaultSize = 18;
    FontSetting font;
    ReadSettingString("Fonts", nameKey, font.name, "arial", false);
    font.size640 = ReadSettingInt("Fonts", size640Key, kDefaultSize, false);
    font.size800 = ReadSettingInt("Fonts", size800Key, kDefaultSize, false);
    return font;
}

InstallType ReadInstallType() {
    const struct {
        std::string_view text;
        InstallType type;
    } types[] = {{"volatile", kInstallVolatile},
                 {"VOLATILE", kInstallVolatile},
                 {"Volatile", kInstallVolatile},
                 {"CD", kInstallCd},
                 {"cd", kInstallCd},
                 {"DVD", kInstallDvd},
                 {"dvd", kInstallDvd}};
    CStr text;
    ReadSettingString("Install", "Type", text, "flat", false);
    for (const auto& entry : types) {
        if (entry.text == text.text) {
            return entry.type;
        }
    }
    return kInstallFlat;
}

// Where the languages are: in the installation, or else on the disc.
CStr FindLanguages() {
    const CStr installed = MakeDataPath(kFolderLocale, true);
    return IsDirectory(installed.text) ? installed : MakeDataPath(kFolderLocale, false);
}

bool LanguageExists(int32_t index) {
    return index >= 0 && index < kLanguageCount && IsDirectory((FindLanguages() + kLanguages[index].name).text);
}

// The first language, in the table's order, that is installed.
int32_t DetectLanguage() {
    int32_t index = 0;
    while (index < kLanguageCount && !LanguageExists(index)) {
        ++index;
    }
    return index < kLanguageCount ? index : 0;
}

}  // namespace

int32_t ReadSettingInt(const char* section, const char* key, int32_t defaultValue, bool fromRegistry) {
    return fromRegistry ? RegReadInt(kCompany, kProduct, section, key, defaultValue)
                        : IniReadInt(IniPath().text, section, key, defaultValue);
}

bool ReadSettingString(const char* section, const char* key, char* out, int32_t size, const char* defaultText,
                       bool fromRegistry) {
    return fromRegistry ? RegReadString(kCompany, kProduct, section, key, out, size, defaultText)
                        : IniReadString(IniPath().text, section, key, out, size, defaultText);
}

bool ReadSettingString(const char* section, const char* key, CStr& out, const char* defaultText, bool fromRegistry) {
    char buffer[1024];
    const bool found = ReadSettingString(section, key, buffer, sizeof(buffer) - 1, defaultText, fromRegistry);
    out = buffer;
    return found;
}

void WriteSetting(const char* section, const char* key, int32_t value, bool toRegistry) {
    if (toRegistry) {
        RegWriteInt(kCompany, kProduct, section, key, value);
    } else {
        IniWriteInt(IniPath().text, section, key, value);
    }
}

void WriteSetting(const char* section, const char* key, const char* text, bool toRegistry) {
    if (toRegistry) {
        RegWriteString(kCompany, kProduct, section, key, text);
    } else {
        IniWriteString(IniPath().text, section, key, text);
    }
}

void ReadGameSettings() {
    g_Settings.folders[kFolderSettings] = "System";
    for (int32_t i = 0; i < kFolderCount; ++i) {
        if (kFolderKeys[i]) {
            ReadSettingString("Paths", kFolderKeys[i], g_Settings.folders[i], "", false);
        }
    }
    ReadSettingString("Files", "Script Automate", g_Settings.automatonScript, "", false);

    ReadSettingString("Display", "Driver", g_Settings.displayDriver, "default", false);
    if (g_Settings.displayDriver == "default") {
        ReadSettingString("Options", "display drv", g_Settings.displayDriver, "display", true);
    }
    g_Settings.fullscreen = ReadSettingInt("Display", "FullScreen", 1, false) != 0;
    g_Settings.width = ReadSettingInt("Display", "Width", 640, false);
    g_Settings.height = ReadSettingInt("Display", "Height", 480, false);

    g_Settings.docDatabaseFont = ReadFont("DocDBName", "DocDBSize640", "DocDBSize800");
    g_Settings.gameDatabaseFont = ReadFont("GameDBName", "GameDBSize640", "GameDBSize800");
    g_Settings.subtitlesFont = ReadFont("SubTitlesName", "SubTitlesSize", "SubTitlesSize");
    g_Settings.interfaceFont = ReadFont("InterfName", "InterfSize", "InterfSize");

    g_InstallType = ReadInstallType();
    const int32_t preset = ReadSettingInt("Locale", "Preset", -1, false);
    g_Settings.language = LanguageExists(preset) ? preset : DetectLanguage();
    plat::SetCodePage(kLanguages[g_Settings.language].codePage);
    g_User = ReadSettingInt("Current profile", "user", 1, true);
}

CStr WithSeparator(CStr folder) {
    if (folder.length == 0 || folder.text[folder.length - 1] != '\\') {
        folder += '\\';
    }
    return folder;
}

CStr MakeDataPath(GameFolder folder, bool fromInstallRoot) {
    return WithSeparator((fromInstallRoot ? g_InstallRoot : g_DataRoot) + g_Settings.folders[folder]);
}

const char* GetLanguageName(int32_t index) {
    return index >= 0 && index < kLanguageCount ? kLanguages[index].name : "";
}

CStr GetLocalePath() {
    return MakeDataPath(kFolderLocale, false) + GetLanguageName(g_Settings.language) + '\\';
}

CStr GetCatalogPath() {
    return GetLocalePath() + "Catalogs\\";
}

bool CheckDiscLabel(const char* label) {
    if (g_InstallType != kInstallCd) {
        return true;
    }
    char inserted[512];
    return GetVolumeLabel(g_DataRoot.text, inserted, sizeof(inserted)) && EqualIgnoringCase(inserted, label);
}
