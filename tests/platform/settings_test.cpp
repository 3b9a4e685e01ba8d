#include <gtest/gtest.h>

#include <cstdlib>
#include <cstring>

#include "platform/home.h"
#include "platform/kernel.h"
#include "platform/registry.h"
#include "platform/testing.h"

namespace {

constexpr char kIni[] = "game.ini";

std::string IniText(const char* section, const char* key, DWORD size = 64) {
    char buffer[64];
    const DWORD length = GetPrivateProfileStringA(section, key, "none", buffer, size, kIni);
    EXPECT_EQ(length, strlen(buffer));
    return buffer;
}

}  // namespace

TEST(Ini, ReadsTextsAndNumbers) {
    const plat::test::Sandbox sandbox;
    sandbox.Write(kIni,
                  "Width=1\r\n[Display]\r\n;Width=2\r\n width = 640 \r\nName=\" a b \"\r\nBad=x\r\nLow=-7\r\n"
                  "Path=C:\\x=y\r\n[ Sound ]\r\nWidth=3");
    const struct {
        const char *section, *key, *text;
        int number;
    } cases[] = {
        {"display", "Width", "640", 640}, {"Display", "NAME", " a b ", 0},   {"Display", "Bad", "x", 0},
        {"Display", "Low", "-7", -7},     {"Display", "path", "C:\\x=y", 0}, {"Sound", "Width", "3", 3},
        {"Display", "Height", "none", 9}, {"Missing", "Width", "none", 9},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(IniText(c.section, c.key), c.text) << c.key;
        EXPECT_EQ(static_cast<int>(GetPrivateProfileIntA(c.section, c.key, 9, kIni)), c.number) << c.key;
    }
    EXPECT_EQ(IniText("Display", "Path", 4), "C:\\");
}

TEST(Ini, ChangesOneLineAndKeepsTheOthers) {
    const plat::test::Sandbox sandbox;
    sandbox.Write(kIni, "; by hand\r\n[A]\r\nx=1\r\n\r\n[B]\r\nx=2\r\n");
    EXPECT_TRUE(WritePrivateProfileStringA("a", "X", "5", kIni));
    EXPECT_TRUE(WritePrivateProfileStringA("A", "y", "6", kIni));
    EXPECT_TRUE(WritePrivateProfileStringA("B", "x", nullptr, kIni));
    EXPECT_TRUE(WritePrivateProfileStringA("C", "z", "7", kIni));
    EXPECT_FALSE(WritePrivateProfileStringA("C", "z", "7\n[A]\nx=8", kIni));
    EXPECT_EQ(sandbox.Read(kIni), "; by hand\r\n[A]\r\nX=5\r\ny=6\r\n\r\n[B]\r\n[C]\r\nz=7\r\n");

    // An editor's byte-order mark is no part of the first line, and stays.
    sandbox.Write(kIni, "\xEF\xBB\xBF[A]\nx=1\n");
    EXPECT_TRUE(WritePrivateProfileStringA("A", "x", "2", kIni));
    EXPECT_EQ(sandbox.Read(kIni), "\xEF\xBB\xBF[A]\nx=2\n");

    EXPECT_TRUE(WritePrivateProfileStringA("New", "a", "b", "new.ini"));
    EXPECT_EQ(sandbox.Read("new.ini"), "[New]\r\na=b\r\n");
}

TEST(Registry, LiesWithThePlayersSettings) {
    const plat::test::Sandbox sandbox;
    const std::string& root = sandbox.Folder();
    unsetenv("PLAT_HOME");
    setenv("HOME", root.c_str(), 1);
    const std::string usual = root + "/.config";
    const struct {
        std::string config, folder;
    } cases[] = {{"", usual}, {root + "/own", root + "/own"}, {"relative", usual}};
    for (const auto& c : cases) {
        setenv("XDG_CONFIG_HOME", c.config.c_str(), 1);
        EXPECT_EQ(plat::RegistryFile(), c.folder + "/brennock/registry.txt");
    }
}

TEST(Registry, ReadsTheFileOfAnInstallation) {
    const plat::test::Sandbox sandbox;
    sandbox.Write("registry.txt",
                  "[HKCU\\software\\Vask\\Brennock\\Current Profile]\nLang=dword:1f\n"
                  "[HKLM\\Software\\App Paths\\BRENNOCK.EXE]\nPath=\"Z:\\\\games\\\\the \\\"best\\\"\"\n");
    HKEY key = nullptr;
    BYTE data[64];
    DWORD type = 0, size = sizeof data;
    ASSERT_EQ(RegOpenKeyExA(HKEY_CURRENT_USER, "SOFTWARE\\vask\\brennock\\current profile", 0, KEY_READ, &key), 0);
    EXPECT_EQ(RegQueryValueExA(key, "lang", nullptr, &type, data, &size), 0);
    EXPECT_EQ(type, REG_DWORD);
    EXPECT_EQ(size, 4u);
    EXPECT_EQ(data[0], 0x1F);
    RegCloseKey(key);

    ASSERT_EQ(RegOpenKeyExA(HKEY_LOCAL_MACHINE, "software\\App Paths\\Brennock.exe", 0, KEY_READ, &key), 0);
    const char path[] = "Z:\\games\\the \"best\"";
    EXPECT_EQ(RegQueryValueExA(key, "Path", nullptr, &type, nullptr, &size), 0);
    EXPECT_EQ(size, sizeof path);
    size = 8;
    EXPECT_EQ(RegQueryValueExA(key, "Path", nullptr, &type, data, &size), static_cast<LONG>(ERROR_MORE_DATA));
    EXPECT_EQ(RegQueryValueExA(key, "Path", nullptr, &type, data, &size), 0);
    EXPECT_STREQ(reinterpret_cast<char*>(data), path);
    EXPECT_EQ(RegQueryValueExA(key, "Other", nullptr, &type, data, &size), static_cast<LONG>(ERROR_FILE_NOT_FOUND));
    RegCloseKey(key);
}

TEST(Registry, KeepsWhatIsSetAndSeesWhatOthersWrite) {
    const plat::test::Sandbox sandbox;
    HKEY software = nullptr, key = nullptr;
    ASSERT_EQ(RegOpenKeyExA(HKEY_CURRENT_USER, "software", 0, KEY_READ, &software), 0);
    EXPECT_EQ(RegOpenKeyExA(software, "Vask", 0, KEY_READ, &key), static_cast<LONG>(ERROR_FILE_NOT_FOUND));
    ASSERT_EQ(RegCreateKeyExA(software, "Vask\\Brennock", 0, nullptr, 0, KEY_READ, nullptr, &key, nullptr), 0);
    const char text[] = "a \\ \"b\"\n= c";
    const DWORD number = 0x89ABCDEF;
    EXPECT_EQ(RegSetValueExA(key, "t", 0, REG_SZ, reinterpret_cast<const BYTE*>(text), sizeof text), 0);
    EXPECT_EQ(RegSetValueExA(key, "n", 0, REG_DWORD, reinterpret_cast<const BYTE*>(&number), sizeof number), 0);
    const std::string written = sandbox.Read("registry.txt");

    // A value that is there already needs no disk. Another one that does not reach it changes nothing.
    plat::test::FailNext("fsync", ERROR_DISK_FULL);
    EXPECT_EQ(RegSetValueExA(key, "t", 0, REG_SZ, reinterpret_cast<const BYTE*>(text), sizeof text), 0);
    EXPECT_NE(RegSetValueExA(key, "t", 0, REG_SZ, reinterpret_cast<const BYTE*>(""), 1), 0);
    EXPECT_EQ(sandbox.Read("registry.txt"), written);

    // Another program removes the key and then puts the whole file back.
    sandbox.Write("registry.txt", "");
    BYTE data[32];
    DWORD size = sizeof data;
    EXPECT_EQ(RegQueryValueExA(key, "t", nullptr, nullptr, data, &size), static_cast<LONG>(ERROR_FILE_NOT_FOUND));
    sandbox.Write("registry.txt", written);
    size = sizeof data;
    EXPECT_EQ(RegQueryValueExA(key, "T", nullptr, nullptr, data, &size), 0);
    EXPECT_STREQ(reinterpret_cast<char*>(data), text);
    EXPECT_EQ(RegQueryValueExA(key, "N", nullptr, nullptr, data, &size), 0);
    EXPECT_EQ(memcmp(data, &number, 4), 0);

    EXPECT_EQ(RegDeleteValueA(key, "t"), 0);
    EXPECT_EQ(RegDeleteValueA(key, "t"), static_cast<LONG>(ERROR_FILE_NOT_FOUND));
    EXPECT_EQ(RegDeleteKeyA(software, "Vask"), 0);
    EXPECT_EQ(RegQueryValueExA(key, "n", nullptr, nullptr, data, &size), static_cast<LONG>(ERROR_FILE_NOT_FOUND));
    EXPECT_EQ(RegCloseKey(key), 0);
    EXPECT_EQ(RegCloseKey(key), static_cast<LONG>(ERROR_INVALID_HANDLE));
    RegCloseKey(software);
}
