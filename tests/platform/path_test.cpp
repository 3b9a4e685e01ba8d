#include <gtest/gtest.h>

#include <chrono>
#include <filesystem>
#include <thread>

#include "platform/crt.h"
#include "platform/kernel.h"
#include "platform/testing.h"

namespace {

std::string FullPath(const char* name) {
    char buffer[MAX_PATH];
    return GetFullPathNameA(name, sizeof buffer, buffer, nullptr) ? buffer : "";
}

}  // namespace

TEST(Path, FindsTheNameOnThisMachine) {
    const plat::test::Sandbox sandbox;
    const std::string home = sandbox.Folder();
    sandbox.Write("locale/english/install.cat", "x");
    sandbox.Write("locale/B.txt", "x");
    sandbox.Write("locale/b.TXT", "x");
    sandbox.Write("Disc1/start.tgp", "x");
    plat::test::SetDisc((home + "/Disc1").c_str());

    const struct {
        std::string path, host;
    } cases[] = {
        {"Locale\\English\\Install.cat", "locale/english/install.cat"},
        {".\\locale//english\\\\install.cat", "locale/english/install.cat"},
        {"LOCALE\\", "locale"},
        {"locale\\english\\..\\b.txt", "locale/B.txt"},
        {"locale\\b.TXT", "locale/b.TXT"},
        {"Locale\\New\\File.sav", "locale/New/File.sav"},
        {"z:" + home + "\\LOCALE", home + "/locale"},
        {home + "/Locale", home + "/locale"},
        {"D:\\Start.TGP", home + "/Disc1/start.tgp"},
        {"D:\\..\\..\\start.tgp", home + "/Disc1/start.tgp"},
        {"Z:\\", "/"},
        {"C:\\anything", ""},
        {"", ""},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(plat::HostPath(c.path.c_str()), c.host) << c.path;
    }
    plat::test::SetDisc(nullptr);
    EXPECT_EQ(plat::HostPath("D:\\start.tgp"), "");
}

// Links lead to the game's folder, and from it to saves; a neighbour's name begins with its own.
TEST(Path, GoesUpOnlyInsideTheGame) {
    const plat::test::Sandbox sandbox;
    const std::string home = sandbox.Folder();
    sandbox.Write("game/Mesh/a.db", "x");
    sandbox.Write("game2/a.db", "x");
    std::filesystem::create_directory_symlink("game", "link");
    std::filesystem::create_directory_symlink("../game2", "game/Archive");
    const struct {
        std::string folder, path;
        bool isThere;
    } cases[] = {
        {".", "game\\Anim\\..\\mesh\\a.db", true},
        {".", "game\\..\\..\\x", false},
        {".", "..", false},
        {"link", "z:" + home + "\\game\\Anim\\..\\Mesh\\new.db", true},
        {"link", home + "/link/Archive/../Mesh/a.db", true},
        {"game", home + "/link/Archive\\a.db", true},
        {"game", home + "/game/Mesh/../../game2/a.db", false},
        {"game", home + "/game/Mesh/..\\..\\..\\..\\..\\..\\dev\\zero", false},
        {"game", home + "/game2/a..b", true},
    };
    for (const auto& c : cases) {
        plat::SetGameFolder(c.folder.c_str());
        EXPECT_EQ(!plat::HostPath(c.path.c_str()).empty(), c.isThere) << c.path;
    }
    WIN32_FIND_DATAA found;
    EXPECT_EQ(FindFirstFileA("game\\..\\game2\\*.db", &found), INVALID_HANDLE_VALUE);
}

// Scripts name files in Windows-1252, whatever the player speaks. Copies on Linux have UTF-8 names, and those from a
// Mac the accents behind their letters.
TEST(Path, FindsAnAccentInEverySpelling) {
    const plat::test::Sandbox sandbox;
    sandbox.Write("Forêt/Été.db", "x");
    sandbox.Write("Forêt/h\xEAtre.db", "x");
    sandbox.Write("Forêt/E\u0301le\u0300ve.db", "x");
    sandbox.Write("Forêt/łoś.db", "x");
    for (const int codePage : {1252, 1250}) {
        plat::SetCodePage(codePage);
        EXPECT_EQ(plat::HostPath("for\xEAt\\\xE9t\xE9.db"), "Forêt/Été.db");
        EXPECT_EQ(plat::HostPath("FOR\xCAT\\H\xCATRE.db"), "Forêt/h\xEAtre.db");
        EXPECT_EQ(plat::HostPath("Fore\u0302t\\\xC9l\xE8ve.db"), "Forêt/E\u0301le\u0300ve.db");
        EXPECT_EQ(plat::HostPath("For\xEAt\\\xE9t.db"), "Forêt/\xE9t.db");
    }
    EXPECT_EQ(plat::HostPath("Forêt\\\xA3O\x8C.db"), "Forêt/łoś.db");
}

// A disc in capitals was copied over an installation in mixed case.
TEST(Path, FoldersThatDifferOnlyInCaseCountAsOne) {
    const plat::test::Sandbox sandbox;
    sandbox.Write("Decor/Modules/Green.db", "x");
    sandbox.Write("Decor/b.txt", "x");
    sandbox.Write("DECOR/MODULES/HALL.DB", "x");
    sandbox.Write("DECOR/a.txt", "x");
    sandbox.Write("DECOR/SAVES/x", "x");

    const struct {
        const char *path, *host;
    } cases[] = {
        {"Decor\\Modules\\Hall.db", "DECOR/MODULES/HALL.DB"},
        {"DECOR\\MODULES\\GREEN.DB", "Decor/Modules/Green.db"},
        {"Decor\\Saves\\New.sav", "DECOR/SAVES/New.sav"},
        {"Decor\\Modules\\New.db", "Decor/Modules/New.db"},
        {"Decor\\New.txt", "Decor/New.txt"},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(plat::HostPath(c.path), c.host) << c.path;
    }
    WIN32_FIND_DATAA found;
    EXPECT_TRUE(FindClose(FindFirstFileA("Decor\\*.txt", &found)));
    EXPECT_STREQ(found.cFileName, "a.txt");

    // Another installation beside this one is no part of it.
    std::filesystem::current_path("Decor");
    EXPECT_EQ(plat::HostPath((sandbox.Folder() + "/Decor/a.txt").c_str()), sandbox.Folder() + "/Decor/a.txt");
}

TEST(Path, IsShownOnTheDriveThatHoldsIt) {
    const plat::test::Sandbox sandbox;
    sandbox.Write("BRENNOCK1/Movies/LogoC.vxm", "x");
    std::string home = "Z:" + sandbox.Folder();
    std::replace(home.begin(), home.end(), '/', '\\');
    EXPECT_EQ(FullPath("BRENNOCK.EXE"), home + "\\BRENNOCK.EXE");
    EXPECT_EQ(FullPath("a\\.\\..\\b\\"), home + "\\b\\");
    EXPECT_EQ(FullPath("D:\\x\\..\\..\\y"), "D:\\y");

    plat::test::SetDisc((sandbox.Folder() + "/BRENNOCK1").c_str());
    std::filesystem::current_path("BRENNOCK1/Movies");
    EXPECT_EQ(FullPath("BRENNOCK.EXE"), "D:\\Movies\\BRENNOCK.EXE");
    EXPECT_EQ(FullPath("..\\..\\x"), home + "\\x");
}

TEST(Drives, ListTheDiscDriveAlsoWhenItIsEmpty) {
    const plat::test::Sandbox sandbox;
    char roots[512], label[32];
    EXPECT_EQ(GetLogicalDriveStringsA(sizeof roots, roots), 8u);
    EXPECT_EQ(std::string(roots, 9), std::string("D:\\\0Z:\\\0\0", 9));
    EXPECT_EQ(GetDriveTypeA("D:\\"), DRIVE_CDROM);
    EXPECT_EQ(GetDriveTypeA("z:\\"), DRIVE_FIXED);
    EXPECT_EQ(GetDriveTypeA("C:\\"), DRIVE_NO_ROOT_DIR);

    EXPECT_FALSE(GetVolumeInformationA("D:\\", label, sizeof label, nullptr, nullptr, nullptr, nullptr, 0));
    EXPECT_EQ(GetLastError(), ERROR_NOT_READY);
    sandbox.Write("BRENNOCK1/x", "");
    plat::test::SetDisc("BRENNOCK1");
    EXPECT_TRUE(GetVolumeInformationA("D:\\", label, sizeof label, nullptr, nullptr, nullptr, nullptr, 0));
    EXPECT_STREQ(label, "BRENNOCK1");
}

TEST(Drives, HoldTheDiscMountedLastUnlessThePlayerNamesAFolder) {
    const plat::test::Sandbox sandbox;
    const std::string home = sandbox.Folder();
    for (const char* file : {"media/BRENNOCK 1/one", "media/cdrom0/two", "BRENNOCK3/three", "BRENNOCK4/four"}) {
        sandbox.Write(file, "");
    }
    // Every system has this device: it is the drive. Its number stands in the second line of the table.
    sandbox.Write("dev/disk/by-label/other", "");
    std::filesystem::create_symlink("/dev/zero", "dev/disk/by-label/BRENNOCK");
    std::filesystem::create_symlink("/dev/null", "dev/disk/by-label/BRENNOCK2");
    plat::test::SetSystemRoot(home.c_str());

    const std::string disk = "22 1 8:1 / / rw,relatime shared:1 - ext4 /dev/sda1 rw\n";
    const std::string first = "40 22 7:0 / " + home + "/media/BRENNOCK\\0401 ro,nosuid - iso9660 /dev/loop0 ro\n";
    const std::string second = "39 22 1:3 / " + home + "/media/cdrom0 ro shared:9 master:2 - udf /dev/sr0 ro\n";
    const struct {
        std::string table, folder;  // PLAT_CDROM
        const char *label, *file;
    } cases[] = {
        {disk, "", nullptr, ""},
        {disk + first, "", "BRENNOCK 1", "one"},
        {disk + first + second + disk, "", "BRENNOCK2", "two"},
        {disk + first, home + "/BRENNOCK3", "BRENNOCK3", "three"},
        {disk + first, home + "/BRENNOCK4", "BRENNOCK4", "four"},
        {disk + first, home + "/missing", nullptr, ""},
        {disk, "", nullptr, ""},
    };
    for (const auto& c : cases) {
        sandbox.Write("proc/self/mountinfo", c.table);
        std::error_code ignored;
        std::filesystem::remove("link");
        std::filesystem::create_symlink(c.folder, "link", ignored);
        setenv("PLAT_CDROM", c.folder.empty() ? "" : "link", 1);
        char label[32];
        const BOOL isIn = GetVolumeInformationA("D:\\", label, sizeof label, nullptr, nullptr, nullptr, nullptr, 0);
        EXPECT_STREQ(isIn ? label : nullptr, c.label) << c.table;
        EXPECT_EQ(GetFileAttributesA((std::string("D:\\") + c.file).c_str()) != INVALID_FILE_ATTRIBUTES, isIn);
    }
}

// Until the program asks for a label, no other disc is of use to it.
TEST(Drives, AskForTheDiscThatWasTakenOut) {
    const plat::test::Sandbox sandbox;
    std::filesystem::create_directories("dev/disk/by-label");
    std::filesystem::create_symlink("/dev/null", "dev/disk/by-label/BRENNOCK1");
    std::filesystem::create_symlink("/dev/zero", "dev/disk/by-label/BRENNOCK2");
    plat::test::SetSystemRoot(sandbox.Folder().c_str());
    const auto remove = [&] {
        sandbox.Write("proc/self/mountinfo", "");
        std::filesystem::remove_all("media/cdrom0");
    };
    const auto insert = [&](const std::string& file, const std::string& device) {
        remove();
        sandbox.Write("media/cdrom0/" + file, "");
        sandbox.Write("proc/self/mountinfo",
                      "39 22 " + device + " / " + sandbox.Folder() + "/media/cdrom0 ro - udf /dev/sr0 ro\n");
    };
    const auto isThere = [](const char* path) { return GetFileAttributesA(path) != INVALID_FILE_ATTRIBUTES; };
    const auto holdsDisc = [] {
        char label[32];
        return GetVolumeInformationA("D:\\", label, sizeof label, nullptr, nullptr, nullptr, nullptr, 0) != FALSE;
    };

    insert("one", "1:3");
    ASSERT_TRUE(holdsDisc());
    insert("two", "1:5");
    setenv("PLAT_MSGBOX", "ok", 1);
    std::thread player([&] {
        std::this_thread::sleep_for(std::chrono::milliseconds(50));
        insert("one", "1:3");
    });
    EXPECT_TRUE(isThere("D:\\one"));
    player.join();
    insert("two", "1:5");
    ASSERT_TRUE(holdsDisc());
    EXPECT_TRUE(isThere("D:\\two"));

    // Whoever refuses is not asked again.
    remove();
    setenv("PLAT_MSGBOX", "cancel", 1);
    plat::test::Boxes().clear();
    EXPECT_FALSE(isThere("D:\\two"));
    EXPECT_FALSE(isThere("D:\\two"));
    ASSERT_EQ(plat::test::Boxes().size(), 1u);
    EXPECT_NE(plat::test::Boxes()[0].text.find(u"BRENNOCK2"), std::u16string::npos);
}

// He may turn the link to the next disc before the game asks for it.
TEST(Drives, KeepThePlayersFolderUntilItIsGone) {
    const plat::test::Sandbox sandbox;
    sandbox.Write("BRENNOCK1/one", "");
    sandbox.Write("BRENNOCK2/two", "");
    std::filesystem::create_symlink("BRENNOCK1", "drive");
    setenv("PLAT_CDROM", "drive", 1);
    plat::test::SetSystemRoot("");
    EXPECT_EQ(plat::HostPath("D:\\one"), sandbox.Folder() + "/BRENNOCK1/one");
    std::filesystem::remove("drive");
    std::filesystem::create_symlink("BRENNOCK2", "drive");
    EXPECT_EQ(plat::HostPath("D:\\one"), sandbox.Folder() + "/BRENNOCK1/one");

    // An unmounted disc leaves its folder behind.
    std::filesystem::remove("BRENNOCK1/one");
    EXPECT_EQ(plat::HostPath("D:\\two"), "");
    EXPECT_EQ(plat::test::Boxes().size(), 1u);
    EXPECT_EQ(plat::HostPath("D:\\two"), sandbox.Folder() + "/BRENNOCK2/two");

    // Nobody misses a disc that was never in.
    setenv("PLAT_CDROM", "BRENNOCK1", 1);
    plat::test::SetSystemRoot("");
    EXPECT_EQ(plat::HostPath("D:\\one"), "");
    EXPECT_EQ(plat::test::Boxes().size(), 1u);
}
