// Starting programs, the command line, the single-instance marker and the debug output.
#include <spawn.h>
#include <sys/stat.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cerrno>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <filesystem>
#include <thread>

#include "platform/ascii.h"
#include "platform/crt.h"
#include "platform/desktop/host_hooks.h"
#include "platform/files/host_file.h"
#include "platform/home.h"
#include "platform/kernel.h"
#include "platform/system/fault.h"
#include "platform/system/handles.h"
#include "platform/testing.h"

namespace {

// Holds the marker as long as it lives.
struct Marker : plat::Object {
    explicit Marker(int descriptor) : descriptor(descriptor) {}
    ~Marker() override { close(descriptor); }

    const int descriptor;
};

bool IsRegularFile(const std::string& path) {
    struct stat status;
    return stat(path.c_str(), &status) == 0 && S_ISREG(status.st_mode);
}

// The program's file here, which has no ".exe"; empty when there is none.
std::string FindProgram(std::string path) {
    std::string found = plat::HostPath(path.c_str());
    if (!IsRegularFile(found) && path.size() > 4 && plat::EqualNoCase(path.substr(path.size() - 4), ".exe")) {
        path.resize(path.size() - 4);
        found = plat::HostPath(path.c_str());
    }
    char* absolute = IsRegularFile(found) ? realpath(found.c_str(), nullptr) : nullptr;
    const std::string result = absolute ? absolute : "";
    free(absolute);
    return result;
}

std::string ReadCommandLine() {
    std::string arguments;
    std::string line;
    plat::ReadHostFile("/proc/self/cmdline", arguments);
    for (size_t at = 0; at < arguments.size(); at += strlen(&arguments[at]) + 1) {
        std::string argument = &arguments[at];
        if (at == 0 && argument.find('/') == std::string::npos) {  // found through PATH: the name alone says no place
            std::error_code error;
            argument = std::filesystem::read_symlink("/proc/self/exe", error).string();
        }
        const bool needsQuotes = argument.empty() || argument.find_first_of(" \t") != std::string::npos;
        line += line.empty() ? "" : " ";
        line += needsQuotes ? '"' + argument + '"' : argument;
    }
    return line;
}

std::string& CommandLine() {
    static std::string& line = *new std::string(ReadCommandLine());
    return line;
}

struct DebugOutput {
    std::mutex mutex;
    std::vector<std::string> lines;
};

DebugOutput& Debug() {
    static DebugOutput& output = *new DebugOutput;
    return output;
}

constexpr size_t kDebugLinesKept = 10'000;

}  // namespace

HANDLE CreateFileMappingA(HANDLE, void*, DWORD, DWORD, DWORD, const char* name) {
    if (plat::Fault("CreateFileMappingA")) {
        return nullptr;
    }
    bool isHeldElsewhere = false;
    const int descriptor = plat::OpenMarker(name, isHeldElsewhere);
    if (descriptor < 0) {
        SetLastError(plat::ErrorFromErrno(errno));
        return nullptr;
    }
    const HANDLE handle = plat::AddHandle(std::make_shared<Marker>(descriptor));
    SetLastError(isHeldElsewhere ? ERROR_ALREADY_EXISTS : ERROR_SUCCESS);
    return handle;
}

BOOL CreateProcessA(const char* program, char* commandLine, void*, void*, BOOL, DWORD, void*, const char* folder,
                    STARTUPINFOA*, PROCESS_INFORMATION* process) {
    std::string path = program ? program : commandLine ? commandLine : "";
    if (!program && path.size() > 1 && path.front() == '"' && path.back() == '"') {
        path = path.substr(1, path.size() - 2);
    }
    plat::test::Started().push_back(path);
    *process = {};
    if (plat::Fault("CreateProcessA")) {
        return FALSE;
    }
    std::string file = FindProgram(path);
    if (file.empty()) {
        SetLastError(ERROR_FILE_NOT_FOUND);
        return FALSE;
    }
    posix_spawn_file_actions_t actions;
    posix_spawn_file_actions_init(&actions);
    if (folder) {
        posix_spawn_file_actions_addchdir_np(&actions, plat::HostPath(folder).c_str());
    }
    char* arguments[] = {file.data(), nullptr};
    pid_t child = 0;
    const int error = posix_spawn(&child, file.c_str(), &actions, nullptr, arguments, environ);
    posix_spawn_file_actions_destroy(&actions);
    if (error) {
        SetLastError(plat::ErrorFromErrno(error));
        return FALSE;
    }
    // Nobody asks how it ends, but the system keeps a dead child until somebody does.
    std::thread([child] { waitpid(child, nullptr, 0); }).detach();
    process->dwProcessId = static_cast<DWORD>(child);
    return TRUE;
}

std::vector<std::string>& plat::test::Started() {
    static std::vector<std::string>& programs = *new std::vector<std::string>;
    return programs;
}

const char* GetCommandLineA() {
    return CommandLine().c_str();
}

void plat::test::SetCommandLine(const char* line) {
    CommandLine() = line;
}

void OutputDebugStringA(const char* text) {
    static const bool isShown = getenv("PLAT_DEBUG") != nullptr;
    DebugOutput& output = Debug();
    const std::lock_guard lock(output.mutex);
    if (output.lines.size() == kDebugLinesKept) {
        output.lines.erase(output.lines.begin(), output.lines.begin() + kDebugLinesKept / 2);
    }
    output.lines.emplace_back(text);
    if (isShown) {
        fputs(plat::Utf8(plat::ShownText(text)).c_str(), stderr);
    }
}

std::vector<std::string>& plat::test::DebugLines() {
    return Debug().lines;
}

bool plat::IsHeadless() {
    const char* value = getenv("PLAT_HEADLESS");
    return value && strcmp(value, "1") == 0;
}
