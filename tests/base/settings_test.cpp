#include "base/settings.h"

#include <gtest/gtest.h>

#include <csignal>

#include "base/system.h"
#include "platform/kernel.h"
#include "platform/registry.h"
#include "platform/testing.h"

namespace {

struct Settings : testing::Test {
    plat::test::Sandbox box;
};

TEST_F(Settings, IniValuesAreReadAndKept) {
    box.Write("game.ini", "; note\r\n[Debug]\r\nSide=1\r\nName=123456789012345\r\n[Other]\r\nSide=2\r\n");
    EXPECT_EQ(IniReadInt("game.ini", "debug", "side", 9), 1);
    EXPECT_EQ(IniReadInt("game.ini", "Debug", "Missing", 9), 9);

    char buffer[16];
    EXPECT_FALSE(IniReadString("game.ini", "Debug", "Name", buffer, 16, "default"));  // fills the buffer
    EXPECT_STREQ(buffer, "default");
    EXPECT_TRUE(IniReadString("game.ini", "Debug", "Missing", buffer, 16, nullptr));
    EXPECT_STREQ(buffer, "");

    EXPECT_TRUE(IniWriteInt("game.ini", "Debug", "Side", -7));
    EXPECT_TRUE(IniWriteString("game.ini", "Debug", "Name", nullptr));
    EXPECT_TRUE(IniWriteString("game.ini", "New", "Font", "arial"));
    EXPECT_EQ(IniReadInt("game.ini", "Debug", "Side", 9), -7);
    EXPECT_EQ(IniReadInt("game.ini", "Other", "Side", 9), 2);
    EXPECT_TRUE(IniReadString("game.ini", "Debug", "Name", buffer, 16, "gone"));
    EXPECT_STREQ(buffer, "gone");
    EXPECT_TRUE(IniReadString("game.ini", "New", "Font", buffer, 16, nullptr));
    EXPECT_STREQ(buffer, "arial");
}

TEST_F(Settings, RegistryValuesAreReadAndKept) {
    EXPECT_EQ(RegReadInt("Vask", "Brennock", "Options", "Volume", 80), 80);
    EXPECT_TRUE(RegWriteInt("Vask", "Brennock", "Options", "Volume", -5));
    EXPECT_EQ(RegReadInt("vask", "brennock", "options", "volume", 80), -5);

    char buffer[8];
    EXPECT_TRUE(RegWriteString("Vask", "Brennock", "Options", "Card", "0123456789"));
    EXPECT_FALSE(RegReadString("Vask", "Brennock", "Options", "Card", buffer, 8, nullptr));
    EXPECT_STREQ(buffer, "0123456");
    EXPECT_FALSE(RegReadString("Vask", "Brennock", "Options", "Missing", buffer, 8, "a long default"));
    EXPECT_STREQ(buffer, "a long ");
    EXPECT_TRUE(RegWriteString("Vask", "Brennock", "Options", "Card", nullptr));
    EXPECT_FALSE(RegReadString("Vask", "Brennock", "Options", "Card", buffer, 8, nullptr));

    EXPECT_TRUE(RegWriteString("Vask", "Brennock", "Options", nullptr, nullptr));
    EXPECT_EQ(RegReadInt("Vask", "Brennock", "Options", "Volume", 80), 80);
}

// Both files lie on disk after each write, so another program, or the next start, reads what this one wrote.
TEST_F(Settings, OutliveTheProgram) {
    const auto write = [] {
        const bool good = RegWriteInt("Vask", "Brennock", "Options", "Volume", 42) &&
                          IniWriteString("game.ini", "Debug", "Name", "kept");
        std::_Exit(good ? 0 : 1);
    };
    EXPECT_EXIT(write(), testing::ExitedWithCode(0), "");
    char buffer[8];
    EXPECT_EQ(RegReadInt("Vask", "Brennock", "Options", "Volume", 0), 42);
    EXPECT_TRUE(IniReadString("game.ini", "Debug", "Name", buffer, 8, nullptr));
    EXPECT_STREQ(buffer, "kept");
}

TEST_F(Settings, FindsWhereAProgramIsInstalled) {
    CStr path("old");
    EXPECT_FALSE(GetAppPath("BRENNOCK.EXE", path));
    HKEY key;
    ASSERT_EQ(
        RegCreateKeyExA(HKEY_LOCAL_MACHINE, "software\\Microsoft\\windows\\CurrentVersion\\App Paths\\BRENNOCK.EXE", 0,
                        nullptr, 0, KEY_ALL_ACCESS, nullptr, &key, nullptr),
        0);
    const std::string folder = "Z:\\" + std::string(300, 'x');
    RegSetValueExA(key, "Path", 0, REG_SZ, reinterpret_cast<const BYTE*>(folder.c_str()),
                   static_cast<DWORD>(folder.size() + 1));
    RegCloseKey(key);
    EXPECT_TRUE(GetAppPath("BRENNOCK.EXE", path));
    EXPECT_EQ(path.text, folder);
}

TEST_F(Settings, OnlyALivingProgramHoldsTheInstanceMarker) {
    // A program that takes the marker and is killed.
    EXPECT_EXIT(
        {
            if (!CheckSingleInstance("_TEST_")) {
                std::abort();
            }
        },
        testing::KilledBySignal(SIGABRT), "");
    EXPECT_FALSE(CheckSingleInstance("_TEST_"));
    EXPECT_EXIT(std::_Exit(CheckSingleInstance("_TEST_") ? 3 : 0), testing::ExitedWithCode(3), "");
    ReleaseSingleInstance();
    EXPECT_EXIT(std::_Exit(CheckSingleInstance("_TEST_") ? 3 : 0), testing::ExitedWithCode(0), "");
}

using System = Settings;

TEST_F(System, KnowsFoldersAndDrives) {
    EXPECT_TRUE(CreateFolder("new"));
    EXPECT_FALSE(CreateFolder("new"));
    EXPECT_TRUE(IsDirectory("NEW\\"));
    EXPECT_FALSE(IsDirectory("missing"));

    CStr text;
    EXPECT_TRUE(GetFullFolder("new\\file.txt", text));
    EXPECT_TRUE(text.Right(5) == "\\new\\");
    EXPECT_TRUE(text.Left(3) == "Z:\\");

    EXPECT_TRUE(FindFirstCdRomDrive(text));
    EXPECT_STREQ(text.text, "D:\\");
    EXPECT_TRUE(IsCdRomDrive("D:\\folder\\file"));
    EXPECT_FALSE(IsCdRomDrive("Z:\\folder"));
    EXPECT_FALSE(IsRemovableDrive("D:\\"));
    char label[32];
    EXPECT_FALSE(GetVolumeLabel("D:\\", label, sizeof(label)));
    box.Write("BRENNOCK1/x", "");
    plat::test::SetDisc((box.Folder() + "/BRENNOCK1").c_str());
    EXPECT_TRUE(GetVolumeLabel("D:\\", label, sizeof(label)));
    EXPECT_STREQ(label, "BRENNOCK1");
}

TEST_F(System, ATimeThatNeverWasIsTheEmptyText) {
    DateTime utc{0, 14, 3, 1999, 17, 5, 59};
    char text[64];
    EXPECT_TRUE(FormatLocalDate(utc, text, sizeof(text)));
    EXPECT_NE(std::string(text).find("99"), std::string::npos);
    EXPECT_TRUE(FormatLocalTime(utc, text, sizeof(text)));
    EXPECT_NE(std::string(text).find("59"), std::string::npos);
    utc.month = 65536 + 3;
    EXPECT_FALSE(FormatLocalDate(utc, text, sizeof(text)));
    EXPECT_STREQ(text, "");
}

}  // namespace
