// Anybody may have written the game's data, and most paths end in a name from there. ".." in them may go from one of
// the game's folders to another, but not to the rest of this machine.
#include <filesystem>
#include <string_view>

#include "platform/crt.h"
#include "platform/files/drives.h"
#include "platform/files/path.h"

namespace fs = std::filesystem;

namespace {

std::string& GameFolder() {
    static std::string& folder = *new std::string(".");
    return folder;
}

bool GoesUp(std::string_view path) {
    for (size_t at = path.find(".."); at != std::string_view::npos; at = path.find("..", at + 1)) {
        const bool begins = at == 0 || plat::IsSeparator(path[at - 1]) || path[at - 1] == ':';
        if (begins && (at + 2 == path.size() || plat::IsSeparator(path[at + 2]))) {
            return true;
        }
    }
    return false;
}

// By folder and not by name: a link may lead to the game, and the game's own links may lead anywhere.
bool IsInGame(const std::string& hostPath) {
    std::error_code ignored;
    const fs::path whole = fs::absolute(hostPath, ignored).lexically_normal();
    for (fs::path above = whole; !above.empty(); above = above.parent_path()) {
        for (const std::string& folder : {GameFolder(), plat::DiscFolder()}) {
            if (!folder.empty() && fs::equivalent(above, folder, ignored)) {
                return true;
            }
        }
        if (!above.has_relative_path()) {
            return false;
        }
    }
    return false;
}

}  // namespace

void plat::SetGameFolder(const char* path) {
    GameFolder() = FindPath(path);
}

std::string plat::HostPath(const char* path) {
    std::string found = FindPath(path);
    return path && GoesUp(path) && !IsInGame(found) ? std::string() : found;
}
