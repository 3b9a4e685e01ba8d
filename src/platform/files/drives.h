// The two drives: Z: is this machine's root, D: the disc drive. That holds the folder that PLAT_CDROM names, or else
// the disc that was mounted last, and is looked at anew whenever the program asks for the label.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "platform/types.h"

namespace plat {

constexpr char kRootDrive = 'Z';
constexpr char kDiscDrive = 'D';

// The folder in the disc drive, without a separator at its end; empty without a disc.
std::string DiscFolder();
// The same, but empty for a mounted disc. What is started there lies in a folder like any other.
std::string NamedDiscFolder();

// The folder behind a drive letter; empty for an unknown drive or a missing disc.
std::string DriveFolder(char letter);

// The folders that a Windows path means on this machine: those that differ only in case count as one.
std::vector<std::string> HostFolders(const std::string& path);

inline bool IsSeparator(char c) {
    return c == '\\' || c == '/';
}
inline bool HasDrive(std::string_view path) {
    return path.size() >= 2 && path[1] == ':';
}

}  // namespace plat
