#include "game/installation.h"

#include "base/catalog.h"
#include "base/errors.h"
#include "base/settings.h"
#include "base/system.h"
#include "game/game_main.h"
#include "platform/crt.h"
#include "platform/user.h"
#include "shell/settings.h"

namespace {

constexpr const char* kProgram = "BRENNOCK.EXE";
constexpr const char* kFirstDisc = "BRENNOCK1";  // its volume label
constexpr const char16_t* kNotFoundW = u"Could not locate game installation:\nApplication aborted...";

// The texts of "Install.cat".
enum InstallText { kTextNotFound = 100, kTextNoDrive, kTextInsertDisc, kTextNoDvd };

CStr GetProgramFolder() {
    CStr folder;
    if (!GetFullFolder(kProgram, folder)) {
        ReportMissingInstallation();
    }
    return folder;
}

void SetInstallRoot(const CStr& folder) {
    g_InstallRoot = folder;
    plat::SetGameFolder(folder.text);
}

bool IsOnDisc(const CStr& folder) {
    return IsCdRomDrive(folder.text) || IsRemovableDrive(folder.text);
}

// True when the game runs from a disc.
bool FindRoots() {
    const CStr folder = GetProgramFolder();
    if (IsOnDisc(folder)) {
        SetInstallRoot(folder);
        g_DataRoot = folder;
        return true;
    }
    CStr path;
    if (!GetAppPath(kProgram, path)) {
        path = folder;
    }
    SetInstallRoot(WithSeparator(path));
    if (!FindFirstCdRomDrive(g_DataRoot)) {
        ReportMissingInstallation();
    }
    return false;
}

// The texts of what can go wrong here. Until the kind of installation is known, they may lie on the disk or on the
// disc.
void LoadTexts(CCatalog& texts) {
    for (const bool onDisk : {true, false}) {
        const CStr folder = MakeDataPath(kFolderLocale, onDisk) + GetLanguageName(g_Settings.language);
        if (texts.Load((folder + "\\Catalogs\\Install.cat").text)) {
            return;
        }
    }
}

// Asks for the game's disc until it is in; false when the player gives up.
bool WaitForDisc(const CCatalog& texts) {
    const CWStr question = texts.GetString(kTextInsertDisc, u"Please insert\nBrennock CD #1\nin your CD player");
    while (!CheckDiscLabel(kFirstDisc)) {
        if (WarningBoxW(u"%s", question.text) == IDCANCEL) {
            return false;
        }
    }
    return true;
}

}  // namespace

void ReportMissingInstallation() {
    FatalExit(1, "Could not locate game installation:\nApplication aborted...");
}

bool OpenInstallation() {
    const bool onDisc = FindRoots();
    ReadGameSettings();
    CCatalog texts;
    LoadTexts(texts);

    if (onDisc && g_InstallType != kInstallVolatile) {
        FatalExitW(1, u"%s", texts.GetString(kTextNotFound, kNotFoundW).text);
    }
    if (!onDisc && g_InstallType == kInstallVolatile) {
        SetInstallRoot(GetProgramFolder());
    }
    switch (g_InstallType) {
        case kInstallFlat:
        case kInstallVolatile:
            g_DataRoot = g_InstallRoot;
            return true;
        case kInstallCd:
            if (!FindFirstCdRomDrive(g_DataRoot)) {
                FatalExitW(1, u"%s", texts.GetString(kTextNoDrive, kNotFoundW).text);
            }
            if (!WaitForDisc(texts)) {
                return false;
            }
            ReadGameSettings();  // it may hold the languages
            return true;
        case kInstallDvd:
            break;
    }
    FatalExitW(1, u"%s",
               texts.GetString(kTextNoDvd, u"DVD install type not yet supported:\nApplication aborted...").text);
}
