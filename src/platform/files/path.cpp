// From Windows paths to the paths of this machine and back.
#include <dirent.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <cstring>
#include <filesystem>
#include <iterator>
#include <numeric>
#include <optional>
#include <utility>
#include <vector>

#include "platform/crt.h"
#include "platform/files/drives.h"
#include "platform/files/names.h"
#include "platform/files/path.h"
#include "platform/kernel.h"
#include "platform/system/fault.h"

namespace {

using Names = std::vector<std::string>;
using Paths = std::vector<std::string>;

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

// Everything in the folder that `name` may mean, as paths: its own spelling first, the others in byte order.
Paths FindInFolder(const std::string& folder, const std::string& name) {
    Names names;
    if (DIR* entries = opendir(folder.empty() ? "." : folder.c_str())) {
        while (const dirent* entry = readdir(entries)) {
            if (plat::IsSameName(entry->d_name, name)) {
                names.emplace_back(entry->d_name);
            }
        }
        closedir(entries);
    }
    // Not every folder can be read, or lists all that it has.
    if (names.empty() && Exists(Join(folder, name))) {
        names.push_back(name);
    }
    std::ranges::sort(names, {}, [&](const std::string& each) { return std::pair(each != name, each); });
    for (std::string& each : names) {
        each = Join(folder, each);
    }
    return names;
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
    const char* rest = Below(hostPath, plat::NamedDiscFolder());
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

// A path on this machine: a folder as it stands, and the names below it, which may have another case there.
struct Place {
    std::string folder;  // empty for the current one
    Names names;

    std::string AsSpelled() const {
        return names.empty() && folder.empty() ? "." : std::accumulate(names.begin(), names.end(), folder, Join);
    }
};

// Nothing for a missing drive.
std::optional<Place> PlaceOf(std::string_view path) {
    Place place;
    if (plat::HasDrive(path)) {
        place.folder = plat::DriveFolder(path[0]);
        if (place.folder.empty()) {
            return {};
        }
        path.remove_prefix(2);
    } else if (!path.empty() && plat::IsSeparator(path[0])) {
        place.folder = "/";
    }
    AddComponents(path, place.folder.empty(), place.names);
    return place;
}

// Folders that differ only in case count as one. So there may be several paths, or what is missing ends the only one.
Paths FindAll(Place place) {
    // The game runs in its installation. The folders above that are the player's, and mean only themselves.
    const std::string current = CurrentFolder();
    if (place.folder == "/" && Below(place.AsSpelled(), current)) {
        Names above;
        AddComponents(current, false, above);
        place.names.erase(place.names.begin(), place.names.begin() + static_cast<ptrdiff_t>(above.size()));
        place.folder = current;
    }
    if (place.names.empty()) {
        return {place.AsSpelled()};
    }
    Paths found{place.folder};
    for (auto name = place.names.begin(); name != place.names.end(); ++name) {
        Paths next;
        for (const std::string& folder : found) {
            std::ranges::move(FindInFolder(folder, *name), std::back_inserter(next));
        }
        if (next.empty()) {
            return {std::accumulate(name, place.names.end(), found.front(), Join)};
        }
        found = std::move(next);
    }
    return found;
}

}  // namespace

std::string plat::FindPath(const char* path) {
    const std::optional<Place> place = path && *path ? PlaceOf(path) : std::nullopt;
    if (!place) {
        return {};
    }
    std::string asSpelled = place->AsSpelled();
    return Exists(asSpelled) ? asSpelled : FindAll(*place).front();
}

std::vector<std::string> plat::HostFolders(const std::string& path) {
    const std::optional<Place> place = PlaceOf(path);
    return place ? FindAll(*place) : Paths();
}

std::string plat::ShownPath(const char* path) {
    const std::string hostPath = HostPath(path);
    std::error_code error;
    std::filesystem::path shown = std::filesystem::absolute(hostPath, error);
    if (!error) {
        shown = std::filesystem::weakly_canonical(shown, error);
    }
    return error ? hostPath : shown.string();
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
