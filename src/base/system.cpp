#include "base/system.h"

#include <cstring>

#include "platform/crt.h"
#include "platform/kernel.h"
#include "platform/user.h"

namespace {

UINT DriveTypeOf(const char* path) {
    return GetDriveTypeA(std::string(path).substr(0, 3).c_str());
}

using Formatter = int (*)(DWORD locale, DWORD flags, const SYSTEMTIME* time, const char* format, char* buffer,
                          int size);

// Damaged saves hold times that never were.
bool Exists(const DateTime& utc) {
    return utc.dayOfWeek < 7 && utc.day >= 1 && utc.day <= 31 && utc.month >= 1 && utc.month <= 12 &&
           utc.year >= 1601 && utc.year <= 9999 && utc.hour < 24 && utc.minute < 60 && utc.second < 60;
}

bool FormatLocal(Formatter format, DWORD flags, const DateTime& utc, char* buffer, int32_t size) {
    const auto word = [](uint32_t value) { return static_cast<WORD>(value); };
    const SYSTEMTIME time = {word(utc.year), word(utc.month),  word(utc.dayOfWeek), word(utc.day),
                             word(utc.hour), word(utc.minute), word(utc.second),    0};
    SYSTEMTIME local;
    if (Exists(utc) && SystemTimeToTzSpecificLocalTime(nullptr, &time, &local) &&
        format(LOCALE_USER_DEFAULT, flags, &local, nullptr, buffer, size) > 0) {
        return true;
    }
    buffer[0] = '\0';
    return false;
}

HANDLE instanceMarker = nullptr;

}  // namespace

int32_t AnsiToWide(char16_t* out, const char* text, int32_t size) {
    if (out && size == 0) {
        return 0;
    }
    const int32_t written = MultiByteToWideChar(CP_ACP, 0, text, -1, out, size);
    if (out && written > 0) {
        out[written - 1] = u'\0';
    }
    return written;
}

bool CreateFolder(const char* path) {
    return CreateDirectoryA(path, nullptr) != FALSE;
}

bool IsDirectory(const char* path) {
    const DWORD attributes = GetFileAttributesA(path);
    return attributes != INVALID_FILE_ATTRIBUTES && (attributes & FILE_ATTRIBUTE_DIRECTORY);
}

bool GetFullFolder(const char* path, CStr& out) {
    std::string full(MAX_PATH, '\0');
    DWORD length = GetFullPathNameA(path, static_cast<DWORD>(full.size()), full.data(), nullptr);
    if (length >= full.size()) {
        full.resize(length + 1);
        length = GetFullPathNameA(path, static_cast<DWORD>(full.size()), full.data(), nullptr);
    }
    if (length == 0 || length >= full.size()) {
        return false;
    }
    full.resize(length);
    out = CStr(std::string_view(full).substr(0, full.find_last_of("\\/") + 1));
    return true;
}

bool FindFirstCdRomDrive(CStr& root) {
    char roots[512] = {};
    GetLogicalDriveStringsA(sizeof(roots), roots);
    for (const char* drive = roots; *drive; drive += std::strlen(drive) + 1) {
        if (GetDriveTypeA(drive) == DRIVE_CDROM) {
            root = drive;
            return true;
        }
    }
    root = "";
    return false;
}

bool IsCdRomDrive(const char* path) {
    return DriveTypeOf(path) == DRIVE_CDROM;
}

bool IsRemovableDrive(const char* path) {
    return DriveTypeOf(path) == DRIVE_REMOVABLE;
}

bool GetVolumeLabel(const char* root, char* buffer, int32_t size) {
    const UINT oldMode = SetErrorMode(SEM_FAILCRITICALERRORS);
    const BOOL found =
        GetVolumeInformationA(root, buffer, static_cast<DWORD>(size), nullptr, nullptr, nullptr, nullptr, 0);
    SetErrorMode(oldMode);
    return found != FALSE;
}

DateTime GetSystemDateTime() {
    SYSTEMTIME now;
    GetSystemTime(&now);
    return {now.wDayOfWeek, now.wDay, now.wMonth, now.wYear, now.wHour, now.wMinute, now.wSecond};
}

bool FormatLocalDate(const DateTime& utc, char* buffer, int32_t size) {
    return FormatLocal(GetDateFormatA, DATE_SHORTDATE, utc, buffer, size);
}

bool FormatLocalTime(const DateTime& utc, char* buffer, int32_t size) {
    return FormatLocal(GetTimeFormatA, 0, utc, buffer, size);
}

bool CheckSingleInstance(const char* name) {
    const HANDLE marker = CreateFileMappingA(INVALID_HANDLE_VALUE, nullptr, PAGE_READONLY, 0, 1, name);
    const bool held = marker && GetLastError() == ERROR_ALREADY_EXISTS;
    ReleaseSingleInstance();
    instanceMarker = marker;
    return held;
}

void ReleaseSingleInstance() {
    if (instanceMarker) {
        CloseHandle(instanceMarker);
        instanceMarker = nullptr;
    }
}

void SetWindowIcon(HINSTANCE instance, HWND window) {
    constexpr uintptr_t kIconResource = 102;
    constexpr WPARAM kBigIcon = 1;
    const HICON icon = LoadIconA(instance, reinterpret_cast<const char*>(kIconResource));
    SendMessageA(window, WM_SETICON, kBigIcon, reinterpret_cast<LPARAM>(icon));
}

HMODULE LoadDLL(const char* fileName) {
    return LoadLibraryA(fileName);
}

void* GetDLLFuncPtr(HMODULE library, const char* functionName) {
    return GetProcAddress(library, functionName);
}

bool FreeDLL(HMODULE library) {
    return FreeLibrary(library) != FALSE;
}
