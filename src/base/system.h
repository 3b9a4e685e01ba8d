// Folders, drives, dates and libraries of the system. Every function reports failure by its result and shows nothing.
#pragma once

#include <cstdint>

#include "base/str.h"
#include "platform/types.h"

// Converts through the system's code page. `size` counts characters, as does the result, terminator included; 0 is
// failure.
int32_t AnsiToWide(char16_t* out, const char* text, int32_t size);

bool CreateFolder(const char* path);  // one level; false also when it exists
bool IsDirectory(const char* path);
// The folder of a file, as a full path that ends with a separator.
bool GetFullFolder(const char* path, CStr& out);

bool FindFirstCdRomDrive(CStr& root);  // "D:\", or empty
bool IsCdRomDrive(const char* path);
bool IsRemovableDrive(const char* path);
bool GetVolumeLabel(const char* root, char* buffer, int32_t size);  // false when no disc is in

struct DateTime {
    uint32_t dayOfWeek = 0;  // 0 is Sunday
    uint32_t day = 0;
    uint32_t month = 0;
    uint32_t year = 0;
    uint32_t hour = 0;
    uint32_t minute = 0;
    uint32_t second = 0;
};

DateTime GetSystemDateTime();  // UTC
// A UTC time as the player's own date and time of day. False, and the empty text, for a time that does not exist.
bool FormatLocalDate(const DateTime& utc, char* buffer, int32_t size);
bool FormatLocalTime(const DateTime& utc, char* buffer, int32_t size);

// True when another running program holds the name. The name is held until this program ends or releases it.
bool CheckSingleInstance(const char* name);
void ReleaseSingleInstance();

void SetWindowIcon(HINSTANCE instance, HWND window);

HMODULE LoadDLL(const char* fileName);
void* GetDLLFuncPtr(HMODULE library, const char* functionName);
bool FreeDLL(HMODULE library);
