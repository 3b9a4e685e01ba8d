// From Windows paths to the paths of this machine and back.
#include <dirent.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cstring>
#include <vector>

#include "platform/ascii.h"
#include "platform/crt.h"
#include "platform/files/drives.h"
#include "platform/files/path.h"
#include "platform/kernel.h"
#include "platform/system/fault.h"

namespace {

using Names = std::vector<std::string>;

// Adds the components of `path` to `names`. ".." takes the last one away; above the start it stays only when the path
// is relative.
void AddComponents(std::string_view path, bool isRelative, Names& names) {
    size_t at = 0;
    while (at < path.size()) {
        size_t end = at;
        while (end < path.size() && !plat::IsSeparator(path[end])) {
            ++end;
        }
        const std::string_view name = path.substr(at, end - at);
        at = end + 1;
        if (name.empty() || name == ".") {
            continue;
        }
        if (name != "..") {
            names.emplace_back(name);
        } else if (!names.empty() && names.back() != "..") {
            names.pop_back();
        } else if (isRelative) {
            names.emplace_back(name);
        }
    }
}

std::string Join(const std::string& folder, const std::string& name) {
    const bool needsSeparator = !folder.empty() && folder.back() != '/';
    return needsSeparator ? folder + '/' + name : folder + name;
}

bool Exists(const std::string& path) {
    struct stat status;
    return lstat(path.c_str(), &status) == 0;
}

// The first name of the folder, in byte order, that equals `name` but for its case; `name` when there is none.
std::string FindName(const std::string& folder, const std::string& name) {
    DIR* entries = opendir(folder.empty() ? "." : folder.c_str());
    if (!entries) {
        return name;
    }
    std::string best;
    while (const dirent* entry = readdir(entries)) {
        if (plat::EqualNoCase(entry->d_name, name) && (best.empty() || entry->d_name < best)) {
            best = entry->d_name;
        }
    }
    closedir(entries);
    return best.empty() ? name : best;
}

std::string CurrentFolder() {
    std::string folder(4096, 0);
    return getcwd(folder.data(), folder.size()) ? folder.c_str() : "";
}

// The part of `path` below `folder`; null when it lies elsewhere.
const char* Below(const std::string& path, const std::string& folder) {
    if (folder.empty() || path.compare(0, folder.size(), folder) != 0) {
        return nullptr;
    }
    const char* rest = path.c_str() + folder.size();
    return *rest == 0 || *rest == '/' || folder.back() == '/' ? rest : nullptr;
}

std::string WindowsPath(const std::string& hostPath) {
    char drive = plat::kDiscDrive;
    const char* rest = Below(hostPath, plat::DiscFolder());
    if (!rest) {
        drive = plat::kRootDrive;
        rest = hostPath.c_str();
    }
    std::string path{drive, ':', '\\'};
    path += *rest == '/' ? rest + 1 : rest;
    for (char& c : path) {
        c = c == '/' ? '\\' : c;
    }
    return path;
}

std::string FullPath(std::string_view name) {
    Names names;
    std::string root = "/";
    if (plat::HasDrive(name)) {
        root = {name[0], ':', '\\'};
        AddComponents(name.substr(2), false, names);
    } else {
        if (!plat::IsSeparator(name[0])) {
            const std::string current = CurrentFolder();
            if (current.empty()) {
                return {};
            }
            AddComponents(current, false, names);
        }
        AddComponents(name, false, names);
    }
    const char separator = root.back();
    std::string path = root;
    for (const std::string& component : names) {
        path += component;
        path += separator;
    }
    if (!names.empty() && !plat::IsSeparator(name.back())) {
        path.pop_back();
    }
    return root == "/" ? WindowsPath(path) : path;
}

}  // namespace

std::string plat::FindPath(const char* path) {
    if (!path || !*path) {
        return {};
    }
    std::string_view rest = path;
    std::string result;
    if (HasDrive(rest)) {
        result = DriveFolder(rest[0]);
        if (result.empty()) {
            return {};
        }
        rest.remove_prefix(2);
    } else if (IsSeparator(rest[0])) {
        result = "/";
    }
    const bool isRelative = result.empty();
    Names names;
    AddComponents(rest, isRelative, names);
    if (isRelative && names.empty()) {
        return ".";
    }

    std::string asSpelled = result;
    for (const std::string& name : names) {
        asSpelled = Join(asSpelled, name);
    }
    if (Exists(asSpelled)) {
        return asSpelled;
    }
    for (const std::string& name : names) {
        const std::string exact = Join(result, name);
        result = Exists(exact) ? exact : Join(result, FindName(result, name));
    }
    return result;
}

DWORD GetFullPathNameA(const char* name, DWORD size, char* buffer, char** filePart) {
    if (plat::Fault("GetFullPathNameA")) {
        return 0;
    }
    const std::string path = name && *name ? FullPath(name) : std::string();
    if (path.empty()) {
        SetLastError(ERROR_PATH_NOT_FOUND);
        return 0;
    }
    if (path.size() >= size) {
        return static_cast<DWORD>(path.size() + 1);
    }
    memcpy(buffer, path.c_str(), path.size() + 1);
    if (filePart) {
        char* last = strrchr(buffer, '\\');
        *filePart = last[1] ? last + 1 : nullptr;
    }
    return static_cast<DWORD>(path.size());
}
