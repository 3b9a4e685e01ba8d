// Whole files of this machine, and how one takes the place of another: settings, the registry, saves.
#pragma once

#include <string>

#include "platform/types.h"

namespace plat {

// The platform's error code for an errno value.
DWORD ErrorFromErrno(int code);

bool ReadHostFile(const std::string& path, std::string& content);
// Renames a closed file once its content is on the disk, so that after a power cut `path` is the old file or the new
// one, whole. False, with GetLastError, when the old one has stayed.
bool CommitHostFile(const std::string& draft, const std::string& path);
// Writes a draft beside it and commits that. False, with GetLastError, when the old content has stayed.
bool ReplaceHostFile(const std::string& path, const std::string& content);

}  // namespace plat
