#include "shell/settings.h"

#include <gtest/gtest.h>

#include "platform/testing.h"

namespace {

class Settings : public testing::Test {
protected:
    void Read(const std::string& ini) {
        sandbox.Write("System/BRENNOCK.INI", ini);
        g_InstallRoot = (sandbox.Folder() + "\\").c_str();
        g_DataRoot = (sandbox.Folder() + "\\disc\\").c_str();
        ReadGameSettings();
    }

    plat::test::Sandbox sandbox;
};

}  // namespace

TEST_F(Settings, MissingKeysGiveTheDefaults) {
    Read("");
    EXPECT_STREQ(g_Settings.displayDriver.text, "display");
    EXPECT_EQ(g_Settings.width, 640);
    EXPECT_TRUE(g_Settings.fullscreen);
    EXPECT_STREQ(g_Settings.interfaceFont.name.text, "arial");
    EXPECT_EQ(g_Settings.interfaceFont.size640, 18);
    EXPECT_EQ(g_InstallType, kInstallFlat);
    EXPECT_EQ(g_Settings.language, 0);
    EXPECT_EQ(g_User, 1);
}

TEST_F(Settings, TheInstallTypeHasOnlyItsSpellings) {
    const struct {
        const char* text;
        InstallType type;
    } cases[] = {{"cd", kInstallCd}, {"Cd", kInstallFlat}, {"DVD", kInstallDvd}, {"Volatile", kInstallVolatile}};
    for (const auto& c : cases) {
        Read(std::string("[Install]\nType=") + c.text + "\n");
        EXPECT_EQ(g_InstallType, c.type) << c.text;
    }
}

TEST_F(Settings, ALanguageMustBeInstalled) {
    sandbox.Write("disc/Locale/german/x", "");
    Read("[Paths]\nLocale=Locale\n[Locale]\nPreset=3\n");
    EXPECT_EQ(g_Settings.language, 2);  // found on the disc
    sandbox.Write("disc/Locale/italian/x", "");
    Read("[Paths]\nLocale=Locale\n[Locale]\nPreset=3\n");
    EXPECT_EQ(g_Settings.language, 3);
    sandbox.Write("Locale/italian/x", "");
    sandbox.Write("Locale/polish/x", "");
    Read("[Paths]\nLocale=Locale\n[Locale]\nPreset=9\n");
    EXPECT_EQ(g_Settings.language, 9);
    Read("[Paths]\nLocale=Locale\n[Locale]\nPreset=1\n");
    EXPECT_EQ(g_Settings.language, 3);
    EXPECT_STREQ(GetCatalogPath().text, (sandbox.Folder() + "\\disc\\Locale\\italian\\Catalogs\\").c_str());
}

TEST_F(Settings, TheLanguageSaysWhatTheBytesOfATextMean) {
    const struct {
        const char *preset, *folder, *text;
        const char16_t* read;
    } cases[] = {
        {"8", "russian", "\xC7\xE0\xE3\xF0\xF3\xE7\xE8\xF2\xFC", u"Загрузить"},
        {"9", "polish", "\xA3\xF3\x9F", u"Łóź"},
        {"10", "hungaria", "t\xFBz", u"tűz"},
        {"11", "czech", "\x9Eivot", u"život"},
        {"13", "hebrew", "\xF9\xEC\xE5\xED", u"שלום"},
        {"1", "french", "Qu\xEAte", u"Quête"},
    };
    for (const auto& c : cases) {
        sandbox.Write(std::string("Locale/") + c.folder + "/x", "");
        Read(std::string("[Paths]\nLocale=Locale\n[Locale]\nPreset=") + c.preset + "\n");
        EXPECT_EQ(std::u16string(CWStr(c.text).text), c.read) << c.folder;
    }
}
