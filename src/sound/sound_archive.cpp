#include "sound/sound_archive.h"

#include <algorithm>
#include <utility>

#include "base/data_file.h"
#include "platform/ascii.h"
#include "platform/mmio.h"
#include "sound/sound_manager.h"

SoundArchive* g_SoundArchive = nullptr;
std::mutex g_SoundArchiveLock;

namespace {

constexpr int32_t kCannotOpen = -5100;
constexpr int32_t kReadFailed = -5110;
constexpr int32_t kBadArgument = -5360;
constexpr int32_t kTooManyDirectories = -5500;
constexpr int32_t kNoDirectorySaved = -5510;
constexpr int32_t kSeekFailed = -5540;

constexpr size_t kMostSaved = 256;
constexpr std::string_view kSeparators = "\\/";

// ".VBFM+wav" is a sound "wav" in an archive: such names reach the procedure below.
constexpr std::string_view kArchiveExtension = ".VBFM+";
constexpr FOURCC kArchiveCode = mmioFOURCC('V', 'B', 'F', 'M');

// Where the name begins in a path, behind its last separator or drive.
size_t NameStart(std::string_view path) {
    const size_t separator = path.find_last_of("\\/:");
    return separator == std::string_view::npos ? 0 : separator + 1;
}

// Where the extension begins, with its dot.
size_t ExtensionStart(std::string_view path) {
    const size_t dot = path.rfind('.');
    return dot == std::string_view::npos || dot < NameStart(path) ? path.size() : dot;
}

// How the multimedia file functions read from an archive. The first word of the information holds the handle, the
// second the archive.
LRESULT CALLBACK ReadFromArchive(MMIOINFO* info, UINT message, LPARAM first, LPARAM second) {
    if (message == MMIOM_OPEN) {
        const std::string_view marked = reinterpret_cast<const char*>(first);
        const size_t extension = ExtensionStart(marked);
        std::string name(marked.substr(0, extension));
        name += '.';
        name += marked.substr(std::min(extension + kArchiveExtension.size(), marked.size()));
        int32_t handle = 0;
        if (!g_SoundArchive || !g_SoundArchive->ArchiveOpen(name.c_str(), &handle, SoundArchive::kOpenBinary)) {
            return MMIOERR_CANNOTOPEN;
        }
        info->adwInfo[0] = static_cast<uintptr_t>(handle);
        info->adwInfo[1] = reinterpret_cast<uintptr_t>(g_SoundArchive);
        info->lDiskOffset = 0;
        return 0;
    }
    const auto handle = static_cast<int32_t>(info->adwInfo[0]);
    SoundArchive& archive = *reinterpret_cast<SoundArchive*>(info->adwInfo[1]);
    LRESULT result = -1;
    if (message == MMIOM_CLOSE) {
        return archive.ArchiveClose(handle) ? 0 : 1;
    }
    if (message == MMIOM_READ) {
        uint32_t got = 0;
        if (archive.ArchiveRead(handle, reinterpret_cast<void*>(first), static_cast<uint32_t>(second), &got)) {
            result = got;
        }
        info->lDiskOffset = archive.ArchiveTell(handle);
    } else if (message == MMIOM_SEEK) {
        const bool isKnown = second >= 0 && second <= 2;
        if (isKnown && archive.ArchiveSeek(handle, static_cast<int32_t>(first), static_cast<int>(second))) {
            result = archive.ArchiveTell(handle);
        }
        info->lDiskOffset = archive.ArchiveTell(handle);
    }
    return result;
}

}  // namespace

// ---- The library's side ----

bool SoundManager::InstallArchiveHook() {
    lastError = {};
    return mmioInstallIOProcA(kArchiveCode, ReadFromArchive, MMIO_INSTALLPROC) || Fail(kSmArchiveHookFailed, 1);
}

bool SoundManager::RemoveArchiveHook() {
    lastError = {};
    return mmioInstallIOProcA(kArchiveCode, nullptr, MMIO_REMOVEPROC) || Fail(kSmArchiveHookFailed);
}

std::string SoundManager::RewriteArchivePath(const char* path) {
    const std::lock_guard lock(g_SoundArchiveLock);
    std::string rewritten = path;
    if (g_SoundArchive) {
        const size_t extension = ExtensionStart(rewritten);
        rewritten.replace(extension, std::min<size_t>(1, rewritten.size() - extension), kArchiveExtension);
    }
    return rewritten;
}

// ---- The reader ----

SoundArchive::SoundArchive(std::ifstream archiveFile, std::shared_ptr<Directory> rootDirectory, uint32_t baseOffset)
    : archive(std::move(archiveFile)), base(baseOffset), root(std::move(rootDirectory)), current(root.get()) {}

bool SoundArchive::Fail(int32_t code, int32_t detail) {
    lastError = {code, detail};
    return false;
}

SoundArchive::Handle* SoundArchive::Find(int32_t handle) {
    const bool exists = handle >= 0 && static_cast<size_t>(handle) < handles.size() && handles[handle];
    return exists ? &*handles[handle] : nullptr;
}

int32_t SoundArchive::AddHandle(Handle handle) {
    auto place = std::find(handles.begin(), handles.end(), std::nullopt);
    if (place == handles.end()) {
        place = handles.emplace(place);
    }
    *place = std::move(handle);
    return static_cast<int32_t>(place - handles.begin());
}

bool SoundArchive::ArchiveOpen(const char* path, int32_t* handle, int) {
    const std::lock_guard lock(mutex);
    if (!path || !handle) {
        return Fail(kBadArgument, path ? 2 : 1);
    }
    if (!root) {
        return OpenPlain(path, handle);
    }
    return (diskFirst && OpenPlain(path, handle)) || OpenEntry(path, handle);
}

bool SoundArchive::OpenPlain(const char* path, int32_t* handle) {
    Handle opened;
    opened.plain = OpenDataInput(path);
    if (!opened.plain) {
        return Fail(kCannotOpen);
    }
    *handle = AddHandle(std::move(opened));
    return true;
}

bool SoundArchive::OpenEntry(std::string_view path, int32_t* handle) {
    const size_t drive = path.find(':') + 1;  // 0 without one
    const std::string directory(path.substr(drive, NameStart(path) - drive));
    const std::string name(path.substr(NameStart(path)));
    if (!PushDir()) {
        return false;
    }
    const File* file = directory.empty() || ChangeDir(directory.c_str()) ? FindFile(name.c_str()) : nullptr;
    if (file) {
        Handle opened;
        opened.isEntry = true;
        opened.file = *file;
        *handle = AddHandle(std::move(opened));
    }
    PopDir();
    return file != nullptr;
}

bool SoundArchive::ArchiveRead(int32_t handle, void* buffer, uint32_t count, uint32_t* got) {
    const std::lock_guard lock(mutex);
    Handle* opened = Find(handle);
    if (!opened || !buffer || !got) {
        return Fail(kBadArgument, !opened ? 1 : !buffer ? 2 : 4);
    }
    if (opened->isEntry) {
        return ReadEntry(*opened, buffer, count, got);
    }
    opened->plain.read(static_cast<char*>(buffer), count);
    *got = static_cast<uint32_t>(opened->plain.gcount());
    return !opened->plain.bad() || Fail(kReadFailed, 1);
}

bool SoundArchive::ReadEntry(Handle& handle, void* buffer, uint32_t count, uint32_t* got) {
    const uint32_t left = handle.file.size - handle.position;
    if (count > left) {
        handle.isEnd = true;
        count = left;
    }
    archive.clear();
    if (!archive.seekg(std::streamoff{base} + handle.file.offset + handle.position)) {
        return Fail(kSeekFailed);
    }
    archive.read(static_cast<char*>(buffer), count);
    *got = static_cast<uint32_t>(archive.gcount());
    handle.position += *got;
    return !archive.bad() || Fail(kReadFailed);
}

int32_t SoundArchive::ArchiveTell(int32_t handle) {
    const std::lock_guard lock(mutex);
    Handle* opened = Find(handle);
    if (!opened) {
        return -1;
    }
    return static_cast<int32_t>(opened->isEntry ? std::streamoff{opened->position}
                                                : std::streamoff{opened->plain.tellg()});
}

bool SoundArchive::ArchiveSeek(int32_t handle, int32_t offset, int origin) {
    const std::lock_guard lock(mutex);
    Handle* opened = Find(handle);
    if (!opened) {
        return Fail(kBadArgument, 1);
    }
    if (!opened->isEntry) {
        constexpr std::ios::seekdir kOrigins[] = {std::ios::beg, std::ios::cur, std::ios::end};
        opened->plain.clear();
        return origin >= 0 && origin <= 2 && opened->plain.seekg(offset, kOrigins[origin]);
    }
    const int64_t size = opened->file.size;
    const int64_t target = origin == 0   ? offset
                           : origin == 1 ? int64_t{opened->position} + offset
                           : origin == 2 ? size - offset
                                         : 0;
    if (target < 0 || target > size) {
        return false;
    }
    opened->position = static_cast<uint32_t>(target);
    opened->isEnd = false;
    return true;
}

bool SoundArchive::ArchiveIsEnd(int32_t handle) {
    const std::lock_guard lock(mutex);
    const Handle* opened = Find(handle);
    return opened && (opened->isEntry ? opened->isEnd : opened->plain.eof());
}

bool SoundArchive::ArchiveClose(int32_t handle) {
    const std::lock_guard lock(mutex);
    if (!Find(handle)) {
        return Fail(kBadArgument, 1);
    }
    handles[handle].reset();
    return true;
}

const SoundArchive::Entry* SoundArchive::FindEntry(const char* name, uint32_t flagMask) {
    const std::lock_guard lock(mutex);
    if (!name || !current) {
        Fail(kBadArgument, 1);
        return nullptr;
    }
    const auto& entries = current->entries;
    const auto isBefore = [](const Entry& entry, std::string_view wanted) {
        return plat::LessNoCase()(entry.name, wanted);
    };
    // A file and a directory may have the same name.
    for (auto entry = std::lower_bound(entries.begin(), entries.end(), std::string_view(name), isBefore);
         entry != entries.end() && plat::EqualNoCase(entry->name, name); ++entry) {
        if ((entry->flags & flagMask) == flagMask) {
            return &*entry;
        }
    }
    return nullptr;
}

const SoundArchive::File* SoundArchive::FindFile(const char* name) {
    const Entry* entry = FindEntry(name, Entry::kFile);
    return entry ? &entry->file : nullptr;
}

bool SoundArchive::EnterDir(const char* name) {
    const Entry* entry = FindEntry(name, Entry::kDirectory);
    if (entry) {
        current = entry->directory.get();
    }
    return entry != nullptr;
}

std::vector<std::string> SoundArchive::SplitPath(std::string_view path) {
    std::vector<std::string> components;
    size_t start = 0;
    for (size_t end; (end = path.find_first_of(kSeparators, start)) != std::string_view::npos; start = end + 1) {
        components.emplace_back(path.substr(start, end - start));
    }
    components.emplace_back(path.substr(start));
    return components;
}

bool SoundArchive::ChangeDir(const char* path) {
    if (!PushDir()) {
        return false;
    }
    std::vector<std::string> components = SplitPath(path);
    if (components.size() > 1 && components.back().empty()) {
        components.pop_back();  // a separator at the end names nothing more
    }
    auto component = components.begin();
    if (component->empty()) {
        current = root.get();
        ++component;
    }
    const bool isFound =
        std::all_of(component, components.end(), [this](const std::string& name) { return EnterDir(name.c_str()); });
    return isFound ? DropDir() : PopDir() && false;
}

bool SoundArchive::PushDir() {
    if (saved.size() == kMostSaved) {
        return Fail(kTooManyDirectories);
    }
    saved.push_back(current);
    return true;
}

bool SoundArchive::PopDir() {
    if (saved.empty()) {
        return Fail(kNoDirectorySaved);
    }
    current = saved.back();
    saved.pop_back();
    return true;
}

bool SoundArchive::DropDir() {
    if (saved.empty()) {
        return Fail(kNoDirectorySaved);
    }
    saved.pop_back();
    return true;
}
