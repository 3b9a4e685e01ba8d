// Sounds packed into one file: a tree of names over pieces of the archive.
//
// Nothing of the game opens one: whoever brings an archive fills in its directories and makes it g_SoundArchive. The
// library then takes its sounds from there.
#pragma once

#include <cstdint>
#include <fstream>
#include <memory>
#include <mutex>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

class SoundArchive {
public:
    static constexpr int kOpenBinary = 0x8000;
    static constexpr int kOpenText = 0x4000;  // read as it is, too

    struct File {
        uint32_t size = 0;
        uint32_t unused = 0;
        uint32_t offset = 0;  // behind the archive's base
    };

    struct Directory;

    struct Entry {
        static constexpr uint32_t kDirectory = 1;
        static constexpr uint32_t kFile = 2;

        std::string name;
        uint32_t flags = 0;
        std::shared_ptr<Directory> directory;
        File file;
    };

    struct Directory {
        std::vector<Entry> entries;  // by name; only ASCII letters have a case, and it does not count
    };

    struct Error {
        int32_t code = 0;
        int32_t detail = 0;
    };

    // Without an archive file, all names are plain files.
    SoundArchive() = default;
    SoundArchive(std::ifstream archiveFile, std::shared_ptr<Directory> rootDirectory, uint32_t baseOffset);

    bool diskFirst = false;  // a plain file of the same name comes before the archive's

    bool ArchiveOpen(const char* path, int32_t* handle, int mode);
    bool ArchiveRead(int32_t handle, void* buffer, uint32_t count, uint32_t* got);
    int32_t ArchiveTell(int32_t handle);
    // Origin 0 is the start, 1 the current position, 2 the end. From an entry's end the offset counts backwards.
    bool ArchiveSeek(int32_t handle, int32_t offset, int origin);
    bool ArchiveIsEnd(int32_t handle);
    bool ArchiveClose(int32_t handle);

    // In the current directory; null when missing.
    const File* FindFile(const char* name);
    const Entry* FindEntry(const char* name, uint32_t flagMask);

    // "a\b" or "a/b" from the current directory, with a separator in front from the root.
    bool ChangeDir(const char* path);
    bool EnterDir(const char* name);
    bool PushDir();
    bool PopDir();
    bool DropDir();  // forgets the saved directory and stays
    static std::vector<std::string> SplitPath(std::string_view path);

    Error LastError() const { return lastError; }

private:
    // An open plain file, or a window onto the archive.
    struct Handle {
        bool isEntry = false;
        std::ifstream plain;
        File file;
        uint32_t position = 0;  // in the entry
        bool isEnd = false;
    };

    bool Fail(int32_t code, int32_t detail = 0);
    Handle* Find(int32_t handle);
    int32_t AddHandle(Handle handle);
    bool OpenPlain(const char* path, int32_t* handle);
    bool OpenEntry(std::string_view path, int32_t* handle);
    bool ReadEntry(Handle& handle, void* buffer, uint32_t count, uint32_t* got);

    std::recursive_mutex mutex;
    std::ifstream archive;
    uint32_t base = 0;
    std::shared_ptr<Directory> root;
    Directory* current = nullptr;
    std::vector<Directory*> saved;
    std::vector<std::optional<Handle>> handles;
    Error lastError;
};

extern SoundArchive* g_SoundArchive;
extern std::mutex g_SoundArchiveLock;  // held while sounds are looked for
