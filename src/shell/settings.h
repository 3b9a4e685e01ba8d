// Where the game's data lies and what the installation and the player have chosen.
#pragma once

#include <cstdint>

#include "base/str.h"

enum InstallType : int32_t { kInstallFlat, kInstallCd, kInstallDvd, kInstallVolatile };

// The folders that the installation names, relative to one of the two roots.
enum GameFolder : int32_t {
    kFolderDecorModules,
    kFolderDecorScripts,
    kFolderObjects,
    kFolderScenario,
    kFolderWarps,
    kFolderSound,
    kFolderSettings,  // always "System"
    kFolderLocale,
    kFolderInterface,
    kFolderScreens,
    kFolderMovies,
    kFolderEffects,
    kFolderArchive,
    kFolderBaseDoc,
    kFolderBaseJeu,
    kFolderCount
};

struct FontSetting {
    CStr name;
    int32_t size640 = 0;
    int32_t size800 = 0;
};

struct GameSettings {
    CStr folders[kFolderCount];
    CStr automatonScript;

    CStr displayDriver;
    int32_t width = 0;
    int32_t height = 0;
    bool fullscreen = false;

    FontSetting docDatabaseFont;
    FontSetting gameDatabaseFont;
    FontSetting subtitlesFont;  // one size for both resolutions
    FontSetting interfaceFont;

    int32_t language = 1;
};

extern CStr g_InstallRoot;  // programs, settings, saves; both roots end with a separator
extern CStr g_DataRoot;     // the large data: the disc of a CD installation, else the install root
extern InstallType g_InstallType;
extern GameSettings g_Settings;
extern int32_t g_User;        // the player's profile, 1 to 5
extern int32_t g_ShadowMode;  // for the 3D world: 2 when the player wants shadows, else 1

// From the player's registry, or from the installation's INI file.
int32_t ReadSettingInt(const char* section, const char* key, int32_t defaultValue, bool fromRegistry);
bool ReadSettingString(const char* section, const char* key, char* out, int32_t size, const char* defaultText,
                       bool fromRegistry);
bool ReadSettingString(const char* section, const char* key, CStr& out, const char* defaultText, bool fromRegistry);
void WriteSetting(const char* section, const char* key, int32_t value, bool toRegistry);
void WriteSetting(const char* section, const char* key, const char* text, bool toRegistry);

void ReadGameSettings();

CStr WithSeparator(CStr folder);  // behind it, unless there is one

// The folder with its root in front and a separator behind.
CStr MakeDataPath(GameFolder folder, bool fromInstallRoot);

const char* GetLanguageName(int32_t index);  // empty for a language that the game does not know
CStr GetLocalePath();                        // of the current language
CStr GetCatalogPath();

// Whether the disc with that label is in; always true unless the data lies on a disc.
bool CheckDiscLabel(const char* label);
