#include <gtest/gtest.h>
#include <unistd.h>

#include "platform/kernel.h"
#include "platform/testing.h"

namespace {

DWORD OpenError(const char* path, DWORD access, DWORD disposition) {
    const HANDLE file = CreateFileA(path, access, 0, nullptr, disposition, 0, nullptr);
    if (file != INVALID_HANDLE_VALUE) {
        CloseHandle(file);
        return ERROR_SUCCESS;
    }
    return GetLastError();
}

std::string FirstMatch(const char* pattern) {
    WIN32_FIND_DATAA data;
    const HANDLE find = FindFirstFileA(pattern, &data);
    if (find == INVALID_HANDLE_VALUE) {
        return "error " + std::to_string(GetLastError());
    }
    FindClose(find);
    return data.cFileName;
}

}  // namespace

TEST(File, SaysWhyItDoesNotOpen) {
    const plat::test::Sandbox sandbox;
    sandbox.Write("folder/a.txt", "text");
    const struct {
        const char* path;
        DWORD access, disposition, error;
    } cases[] = {
        {"Folder\\A.TXT", GENERIC_READ, OPEN_EXISTING, ERROR_SUCCESS},
        {"missing", GENERIC_READ, OPEN_EXISTING, ERROR_FILE_NOT_FOUND},
        {"none\\missing", GENERIC_READ, OPEN_EXISTING, ERROR_PATH_NOT_FOUND},
        {"none\\new", GENERIC_WRITE, CREATE_ALWAYS, ERROR_PATH_NOT_FOUND},
        {"folder", GENERIC_READ, OPEN_EXISTING, ERROR_ACCESS_DENIED},
        {"folder", GENERIC_WRITE, CREATE_ALWAYS, ERROR_ACCESS_DENIED},
        {"D:\\a.txt", GENERIC_READ, OPEN_EXISTING, ERROR_PATH_NOT_FOUND},
        {"folder\\new", GENERIC_WRITE, OPEN_ALWAYS, ERROR_SUCCESS},
        {"FOLDER\\NEW", GENERIC_READ, OPEN_EXISTING, ERROR_SUCCESS},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(OpenError(c.path, c.access, c.disposition), c.error) << c.path;
    }
}

TEST(File, ReadsWritesAndSeeks) {
    const plat::test::Sandbox sandbox;
    sandbox.Write("old.sav", "a longer old content");
    const HANDLE file =
        CreateFileA("OLD.SAV", GENERIC_READ | GENERIC_WRITE, 0, nullptr, CREATE_ALWAYS, FILE_ATTRIBUTE_NORMAL, nullptr);
    char buffer[16] = {};
    DWORD done = 0;
    EXPECT_TRUE(WriteFile(file, "0123456789", 10, &done, nullptr));
    EXPECT_EQ(GetFileSize(file, nullptr), 10u);
    EXPECT_EQ(SetFilePointer(file, -4, nullptr, FILE_END), 6u);
    EXPECT_TRUE(ReadFile(file, buffer, 10, &done, nullptr));
    EXPECT_EQ(std::string(buffer, done), "6789");
    EXPECT_EQ(SetFilePointer(file, -11, nullptr, FILE_CURRENT), INVALID_SET_FILE_POINTER);
    EXPECT_EQ(GetLastError(), ERROR_NEGATIVE_SEEK);

    plat::test::FailNext("WriteFile", ERROR_DISK_FULL, 1, 1);
    EXPECT_TRUE(WriteFile(file, "a", 1, &done, nullptr));
    EXPECT_FALSE(WriteFile(file, "b", 1, &done, nullptr));
    EXPECT_EQ(GetLastError(), ERROR_DISK_FULL);
    EXPECT_TRUE(WriteFile(file, "c", 1, &done, nullptr));

    EXPECT_TRUE(CloseHandle(file));
    EXPECT_FALSE(CloseHandle(file));
    EXPECT_EQ(GetLastError(), ERROR_INVALID_HANDLE);
    EXPECT_FALSE(ReadFile(file, buffer, 1, &done, nullptr));
    EXPECT_EQ(sandbox.Read("old.sav"), "0123456789ac");
}

TEST(File, SaysWhenItsClosingFails) {
    const plat::test::Sandbox sandbox;
    const int descriptor = dup(STDERR_FILENO);  // the lowest that is free, which the file will get
    close(descriptor);
    const HANDLE file = CreateFileA("new.sav", GENERIC_WRITE, 0, nullptr, CREATE_ALWAYS, 0, nullptr);
    ASSERT_EQ(close(descriptor), 0);
    EXPECT_FALSE(CloseHandle(file));
}

TEST(File, IsFoundByPatternMovedAndDeleted) {
    const plat::test::Sandbox sandbox;
    sandbox.Write("save/b.sav", "12345");
    sandbox.Write("save/A.SAV", "1");
    sandbox.Write("save/c.tga", "");
    const struct {
        const char *pattern, *found;
    } cases[] = {
        {"Save\\*.sav", "A.SAV"}, {"save\\?.TG*", "c.tga"}, {"SAVE\\B.sav", "b.sav"}, {"save", "save"},
        {"save\\*.*", "A.SAV"},   {"save\\*.x", "error 2"}, {"save\\", "error 2"},    {"nowhere\\*", "error 2"},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(FirstMatch(c.pattern), c.found) << c.pattern;
    }
    EXPECT_FALSE(MoveFileExA("save\\b.sav", "SAVE\\a.sav", 0));
    EXPECT_EQ(GetLastError(), ERROR_ALREADY_EXISTS);
    EXPECT_TRUE(MoveFileExA("save\\b.sav", "SAVE\\a.sav", MOVEFILE_REPLACE_EXISTING));
    EXPECT_EQ(sandbox.Read("save/A.SAV"), "12345");
    EXPECT_TRUE(DeleteFileA("save\\a.sav"));
    EXPECT_FALSE(DeleteFileA("save\\a.sav"));

    EXPECT_EQ(GetFileAttributesA("Save\\"), FILE_ATTRIBUTE_DIRECTORY);
    EXPECT_EQ(GetFileAttributesA("save\\a.sav"), INVALID_FILE_ATTRIBUTES);
    EXPECT_TRUE(CreateDirectoryA("save\\new", nullptr));
    EXPECT_FALSE(CreateDirectoryA("SAVE\\NEW", nullptr));
    EXPECT_EQ(GetLastError(), ERROR_ALREADY_EXISTS);
}
