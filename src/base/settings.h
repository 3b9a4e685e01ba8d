// Settings of the installation (INI file) and of the player (registry). Defaults stand in for what is missing.
#pragma once

#include <cstdint>

#include "base/str.h"
#include "platform/types.h"

// The file name is a full path.
int32_t IniReadInt(const char* file, const char* section, const char* key, int32_t defaultValue);
// False, and the default, when the value does not leave a character of the buffer free.
bool IniReadString(const char* file, const char* section, const char* key, char* buffer, int32_t size,
                   const char* defaultText);
bool IniWriteInt(const char* file, const char* section, const char* key, int32_t value);
bool IniWriteString(const char* file, const char* section, const char* key, const char* text);  // null deletes the key

// Values lie under the current user's "software", company, product, section. Keys on the way are created when missing.
HKEY RegOpenProductKey(const char* company, const char* product);
HKEY RegOpenSectionKey(const char* company, const char* product, const char* section);
int32_t RegReadInt(const char* company, const char* product, const char* section, const char* name,
                   int32_t defaultValue);
// False with the default when there is no such value, and with the text's beginning when the buffer is too small.
bool RegReadString(const char* company, const char* product, const char* section, const char* name, char* buffer,
                   int32_t size, const char* defaultText);
bool RegWriteInt(const char* company, const char* product, const char* section, const char* name, int32_t value);
// A null text deletes the value, a null name the whole section.
bool RegWriteString(const char* company, const char* product, const char* section, const char* name, const char* text);

// Where the program of that file name is installed.
bool GetAppPath(const char* program, CStr& out);
