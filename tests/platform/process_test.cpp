#include <gtest/gtest.h>
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <filesystem>

#include "platform/kernel.h"
#include "platform/testing.h"

namespace {

// Opens the marker and says whether another program held it already.
bool IsHeldElsewhere(HANDLE& marker) {
    marker = CreateFileMappingA(INVALID_HANDLE_VALUE, nullptr, PAGE_READONLY, 0, 1, "_MARKER_");
    const DWORD error = GetLastError();
    EXPECT_NE(marker, nullptr);
    return error == ERROR_ALREADY_EXISTS;
}

}  // namespace

TEST(Instance, MarkerEndsWithItsHolderHoweverThatDies) {
    const plat::test::Sandbox sandbox;
    int ready[2];
    ASSERT_EQ(pipe(ready), 0);
    const pid_t holder = fork();
    if (holder == 0) {
        HANDLE marker;
        const char answer = IsHeldElsewhere(marker) ? '1' : '0';
        _exit(write(ready[1], &answer, 1) == 1 ? pause() : 1);
    }
    char answer = 0;
    ASSERT_EQ(read(ready[0], &answer, 1), 1);
    EXPECT_EQ(answer, '0');
    HANDLE marker = nullptr;
    EXPECT_TRUE(IsHeldElsewhere(marker));
    CloseHandle(marker);
    kill(holder, SIGKILL);
    waitpid(holder, nullptr, 0);
    EXPECT_FALSE(IsHeldElsewhere(marker));
    CloseHandle(marker);
}

TEST(Instance, MarkerFindsAPlaceOnEveryMachine) {
    const plat::test::Sandbox sandbox;
    HANDLE marker = nullptr;
    setenv("PLAT_HOME", (sandbox.Folder() + "/not/made/yet").c_str(), 1);
    EXPECT_FALSE(IsHeldElsewhere(marker));
    CloseHandle(marker);
    unsetenv("PLAT_HOME");
    setenv("XDG_RUNTIME_DIR", "/run/user/of/somebody/else", 1);
    EXPECT_FALSE(IsHeldElsewhere(marker));
    CloseHandle(marker);
}

TEST(Process, StartsAProgramInItsFolder) {
    const plat::test::Sandbox sandbox;
    sandbox.Write("the game/brennock", "#!/bin/sh\necho started >here.tmp\nmv here.tmp here\n");
    std::filesystem::permissions("the game/brennock", std::filesystem::perms::owner_all);
    STARTUPINFOA startup{sizeof startup};
    PROCESS_INFORMATION process;
    const auto start = [&](const char* program) {
        return CreateProcessA(program, nullptr, nullptr, nullptr, FALSE, 0, nullptr, "the game", &startup, &process);
    };
    EXPECT_FALSE(start("The Game"));
    EXPECT_FALSE(start("the game\\setup.exe"));
    EXPECT_EQ(GetLastError(), ERROR_FILE_NOT_FOUND);
    ASSERT_TRUE(start("The Game\\Brennock.exe"));
    for (int i = 0; i < 500 && !std::filesystem::exists("the game/here"); ++i) {
        Sleep(10);
    }
    EXPECT_EQ(sandbox.Read("the game/here"), "started\n");
    EXPECT_EQ(plat::test::Started().back(), "The Game\\Brennock.exe");
}

TEST(Modules, AreFoundInTheTable) {
    static int value = 5;
    plat::test::AddModule("Some.dll", {{"Entry", &value}});
    const HMODULE module = LoadLibraryA("SOME");
    ASSERT_NE(module, nullptr);
    EXPECT_EQ(GetModuleHandleA("some.DLL"), module);
    EXPECT_EQ(GetProcAddress(module, "Entry"), &value);
    EXPECT_EQ(GetProcAddress(module, "entry"), nullptr);
    EXPECT_EQ(GetLastError(), ERROR_PROC_NOT_FOUND);
    EXPECT_TRUE(FreeLibrary(module));
    EXPECT_FALSE(FreeLibrary(module));
    EXPECT_EQ(LoadLibraryA("other.dll"), nullptr);
    EXPECT_EQ(GetLastError(), ERROR_MOD_NOT_FOUND);
}
