// The table of built-in modules, the version resources and the component registry.
#include <cstdio>
#include <cstring>
#include <mutex>

#include "platform/ascii.h"
#include "platform/ddraw.h"
#include "platform/dinput.h"
#include "platform/kernel.h"
#include "platform/system/fault.h"
#include "platform/testing.h"

namespace {

struct Module {
    std::map<std::string, void*> entries = {};
    int users = 0;
};

struct Modules {
    std::mutex mutex;
    // Modules stay where they are: their addresses are the handles. The layer's own two are always there: they are
    // looked up before main.
    std::map<std::string, Module, plat::LessNoCase> byName = {
        {"DDRAW.DLL",
         {{{"DirectDrawCreate", plat::EntryOf(DirectDrawCreate)},
           {"DirectDrawEnumerateA", plat::EntryOf(DirectDrawEnumerateA)},
           {"DirectDrawEnumerateExA", plat::EntryOf(DirectDrawEnumerateExA)}}}},
        {"DINPUT.DLL", {{{"DirectInputCreateA", plat::EntryOf(DirectInputCreateA)}}}},
    };
};

Modules& AllModules() {
    static Modules& modules = *new Modules;
    return modules;
}

// Null, with the error set, for a module that is not in the table. Paths and a missing ".dll" do not matter.
Module* FindModule(const char* name) {
    std::string file = name;
    file.erase(0, file.find_last_of("\\/") + 1);
    if (file.find('.') == std::string::npos) {
        file += ".dll";
    }
    auto& byName = AllModules().byName;
    const auto found = byName.find(file);
    if (found == byName.end()) {
        SetLastError(ERROR_MOD_NOT_FOUND);
        return nullptr;
    }
    return &found->second;
}

DWORD systemPlatform = VER_PLATFORM_WIN32_NT;
DWORD systemMajor = 5;

// What GetFileVersionInfoA hands out and VerQueryValueA reads.
struct VersionBlock {
    WORD language;
    WORD codePage;
    char fileVersion[64];
};

// The engine's sound library wants at least 4.05.
std::string& SoundVersion() {
    static std::string& version = *new std::string("4.07.00.0700");
    return version;
}

}  // namespace

bool plat::AddModule(const char* name, std::map<std::string, void*> entries) {
    Modules& modules = AllModules();
    const std::lock_guard lock(modules.mutex);
    modules.byName[name].entries = std::move(entries);
    return true;
}

void plat::test::AddModule(const char* name, std::map<std::string, void*> entries) {
    plat::AddModule(name, std::move(entries));
}

HMODULE LoadLibraryA(const char* name) {
    if (plat::Fault("LoadLibraryA")) {
        return nullptr;
    }
    const std::lock_guard lock(AllModules().mutex);
    Module* module = FindModule(name);
    if (module) {
        ++module->users;
    }
    return module;
}

BOOL FreeLibrary(HMODULE handle) {
    const std::lock_guard lock(AllModules().mutex);
    Module* module = static_cast<Module*>(handle);
    if (!module || module->users == 0) {
        SetLastError(ERROR_INVALID_HANDLE);
        return FALSE;
    }
    --module->users;
    return TRUE;
}

FARPROC GetProcAddress(HMODULE handle, const char* name) {
    if (!handle || plat::Fault("GetProcAddress")) {
        return nullptr;
    }
    const std::lock_guard lock(AllModules().mutex);
    const Module& module = *static_cast<Module*>(handle);
    const auto found = module.entries.find(name);
    if (found == module.entries.end()) {
        SetLastError(ERROR_PROC_NOT_FOUND);
        return nullptr;
    }
    return found->second;
}

HMODULE GetModuleHandleA(const char* name) {
    static Module& program = *new Module;
    const std::lock_guard lock(AllModules().mutex);
    return name ? FindModule(name) : &program;
}

BOOL GetVersionExA(OSVERSIONINFOA* version) {
    if (plat::Fault("GetVersionExA")) {
        return FALSE;
    }
    version->dwMajorVersion = systemMajor;
    version->dwMinorVersion = 0;
    version->dwPlatformId = systemPlatform;
    return TRUE;
}

void plat::test::SetSystemVersion(uint32_t platform, uint32_t major) {
    systemPlatform = platform;
    systemMajor = major;
}

DWORD GetFileVersionInfoSizeA(const char* file, DWORD*) {
    const bool isSound = plat::EqualNoCase(file, "dsound.dll") && !SoundVersion().empty();
    return isSound && !plat::Fault("GetFileVersionInfoSizeA") ? sizeof(VersionBlock) : 0;
}

BOOL GetFileVersionInfoA(const char* file, DWORD, DWORD size, void* data) {
    if (size < sizeof(VersionBlock) || !GetFileVersionInfoSizeA(file, nullptr) || plat::Fault("GetFileVersionInfoA")) {
        return FALSE;
    }
    VersionBlock& block = *new (data) VersionBlock{0x409, 1252, {}};
    SoundVersion().copy(block.fileVersion, sizeof block.fileVersion - 1);
    return TRUE;
}

BOOL VerQueryValueA(const void* data, const char* path, void** value, UINT* length) {
    VersionBlock& block = *static_cast<VersionBlock*>(const_cast<void*>(data));
    if (plat::Fault("VerQueryValueA")) {
        return FALSE;
    }
    char versionPath[64];
    snprintf(versionPath, sizeof versionPath, "\\StringFileInfo\\%04x%04x\\FileVersion", block.language,
             block.codePage);
    if (plat::EqualNoCase(path, "\\VarFileInfo\\Translation")) {
        *value = &block;
        *length = 2 * sizeof(WORD);
        return TRUE;
    }
    if (plat::EqualNoCase(path, versionPath)) {
        *value = block.fileVersion;
        *length = static_cast<UINT>(strlen(block.fileVersion) + 1);
        return TRUE;
    }
    return FALSE;
}

void plat::test::SetFileVersion(const char* text) {
    SoundVersion() = text ? text : "";
}

HRESULT CoInitialize(void*) {
    return S_OK;
}

void CoUninitialize() {}

// There are no components on this machine: sound and display are asked for by functions of their own.
HRESULT CoCreateInstance(const CLSID&, IUnknown*, DWORD, const IID&, void** object) {
    *object = nullptr;
    return REGDB_E_CLASSNOTREG;
}
