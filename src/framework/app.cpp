#include "framework/app.h"

#include <cstdlib>

#include "framework/scheduler.h"
#include "platform/kernel.h"

HINSTANCE g_hInstance;
int g_nCmdShow = SW_SHOWNORMAL;
int g_ArgCount;
const char* const* g_ArgList;

namespace {

// The application sets them while its own statics are made, in whatever order, so they are ready from the start.
constinit AppCallback g_AppStartCallback;
constinit AppCallback g_AppExitCallback;
constinit AppErrorCallback g_AppErrorCallback;

}  // namespace

void SetAppStartCallback(AppCallback callback) {
    g_AppStartCallback = std::move(callback);
}

void SetAppExitCallback(AppCallback callback) {
    g_AppExitCallback = std::move(callback);
}

void SetAppErrorCallback(AppErrorCallback callback) {
    g_AppErrorCallback = std::move(callback);
}

void CApplication::AppRun(int argCount, const char* const* argList) {
    g_ArgList = argList;
    g_ArgCount = argCount;
    try {
        try {
            g_AppStartCallback.Call(*this);
            SchedulerRun();
            g_AppExitCallback.Call(*this);
            std::exit(0);
        } catch (const std::exception& error) {
            g_AppErrorCallback.Call(error);
        }
    } catch (const std::exception& error) {
        // The report itself failed: nobody is left to tell but the developer.
        OutputDebugStringA(error.what());
    }
    std::exit(1);
}

void CApplication::AppExit(int code) {
    g_AppExitCallback.Call(*this);
    std::exit(code);
}

std::vector<std::string> SplitCommandLine(std::string_view line) {
    constexpr std::string_view blanks = " \t";
    std::vector<std::string> arguments;
    while (true) {
        line.remove_prefix(std::min(line.find_first_not_of(blanks), line.size()));
        if (line.empty()) {
            return arguments;
        }
        const bool quoted = line.front() == '"';
        if (quoted) {
            line.remove_prefix(1);
        }
        const size_t end = std::min(quoted ? line.find('"') : line.find_first_of(blanks), line.size());
        std::string& argument = arguments.emplace_back(line.substr(0, end));
        std::erase(argument, '"');
        line.remove_prefix(std::min(end + 1, line.size()));
    }
}

int WINAPI WinMain(HINSTANCE instance, HINSTANCE, char*, int show) {
    g_hInstance = instance;
    g_nCmdShow = show;

    static const std::vector<std::string> arguments = SplitCommandLine(GetCommandLineA());
    static std::vector<const char*> list;
    for (const std::string& argument : arguments) {
        list.push_back(argument.c_str());
    }
    CApplication().AppRun(static_cast<int>(list.size()), list.data());
}
