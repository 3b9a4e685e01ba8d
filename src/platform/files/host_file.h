// Whole small files of this machine: settings and the registry.
#pragma once

#include <string>

#include "platform/types.h"

namespace plat {

// The platform's error code for an errno value.
DWORD ErrorFromErrno(int code);

bool ReadHostFile(const std::string& path, std::string& content);
// Writes a temporary file beside it and renames it: the old content stays whole when anything fails. False, with
// GetLastError, on failure.
bool ReplaceHostFile(const std::string& path, const std::string& content);

}  // namespace plat
