// The registry, kept in one text file: $PLAT_HOME/registry.txt, else $XDG_CONFIG_HOME/brennock/registry.txt, else
// ~/.config/brennock/registry.txt. Programs share it: it is read again when it has changed.
//
//     [HKCU\software\Vask\Brennock\Current Profile]
//     Lang=dword:0
//     [HKLM\software\Microsoft\windows\CurrentVersion\App Paths\BRENNOCK.EXE]
//     Path="Z:\\games\\brennock"
//
// Numbers are hexadecimal. Texts know the escapes \\, \" and \n; a path may also be written as "/games/brennock". The
// case of keys and names does not matter. HKCU\software always exists. Every call returns 0 or an error code.
#pragma once

#include "platform/types.h"

inline const HKEY HKEY_CURRENT_USER = reinterpret_cast<HKEY>(uintptr_t{0x80000001});
inline const HKEY HKEY_LOCAL_MACHINE = reinterpret_cast<HKEY>(uintptr_t{0x80000002});

constexpr DWORD REG_SZ = 1;
constexpr DWORD REG_DWORD = 4;
constexpr DWORD REG_OPTION_NON_VOLATILE = 0;

// Access rights are accepted and not enforced.
constexpr DWORD KEY_SET_VALUE = 0x2;
constexpr DWORD KEY_CREATE_SUB_KEY = 0x4;
constexpr DWORD KEY_READ = 0x20019;
constexpr DWORD KEY_ALL_ACCESS = 0xF003F;

LONG RegOpenKeyExA(HKEY root, const char* path, DWORD options, DWORD access, HKEY* key);
// Opens the key and creates the levels that are missing.
LONG RegCreateKeyExA(HKEY root, const char* path, DWORD reserved, char* className, DWORD options, DWORD access,
                     void* security, HKEY* key, DWORD* disposition);
// Null data asks for the size alone. Texts count their terminator.
LONG RegQueryValueExA(HKEY key, const char* name, DWORD* reserved, DWORD* type, BYTE* data, DWORD* size);
LONG RegSetValueExA(HKEY key, const char* name, DWORD reserved, DWORD type, const BYTE* data, DWORD size);
LONG RegDeleteValueA(HKEY key, const char* name);
LONG RegDeleteKeyA(HKEY key, const char* path);
LONG RegCloseKey(HKEY key);
