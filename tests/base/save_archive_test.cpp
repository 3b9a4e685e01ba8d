#include "base/save_archive.h"

#include <gtest/gtest.h>

#include <csignal>

#include "platform/testing.h"
#include "support/damage.h"

namespace {

const char kFolder[] = "Archive\\";
const char kSlot3[] = "Archive/USER01/G03C.SAV";

// What every game writes first, and some records with nested blocks.
bool WriteRecords(uint32_t quest) {
    bool good = CSaveArchive::WriteSection("Int");
    good &= CSaveArchive::WriteUInt("Side", 1);
    good &= CSaveArchive::WriteUInt("Quest", quest);
    good &= CSaveArchive::WriteUInt("Chapt", 4);
    good &= CSaveArchive::WriteSection("Adv");
    good &= CSaveArchive::WriteBool("Paladin", false);
    good &= CSaveArchive::WriteInt3("Place", -1, 0, 5);
    good &= CSaveArchive::BeginBlock();
    good &= CSaveArchive::WriteString("Class", "FloatFX");
    good &= CSaveArchive::BeginBlock();
    good &= CSaveArchive::WriteString("Class", "FX");
    good &= CSaveArchive::WriteUInt("ID   ", 7);
    good &= CSaveArchive::EndBlock();
    good &= CSaveArchive::WriteUIntString("Name", 4294967295u, "a b");
    good &= CSaveArchive::EndBlock();
    return good;
}

struct SaveArchive : testing::Test {
    plat::test::Sandbox box;

    SaveArchive() {
        plat::test::SetUtc(1999, 3, 14, 17, 5, 59);
        g_SaveReader.reset();
    }
    ~SaveArchive() override { g_SaveReader.reset(); }

    bool Save(uint32_t quest) {
        return CSaveArchive::OpenArchive(kFolder, 1, 3, 'C', false) && WriteRecords(quest) && CSaveArchive::Close();
    }
};

TEST_F(SaveArchive, IsWrittenByteForByte) {
    ASSERT_TRUE(Save(2));
    EXPECT_EQ(box.Read(kSlot3),
              "TOC_ARC_FILE\r\n\r\n[HEAD]\r\n\r\n"
              "    VERSION\t1\r\n"
              "    UTC\t\t0 14 3 1999 17 5 59\r\n"
              "    USER\t1\r\n"
              "    SLOT\t3\r\n"
              "\r\n[Int]\r\n\r\n"
              "    Side\t\t1\r\n"
              "    Quest\t\t2\r\n"
              "    Chapt\t\t4\r\n"
              "\r\n[Adv]\r\n\r\n"
              "    Paladin\t\tfalse\r\n"
              "    Place\t\t-1 0 5\r\n"
              "\r\n    {\r\n"
              "        Class\t\t\"FloatFX\"\r\n"
              "\r\n        {\r\n"
              "            Class\t\t\"FX\"\r\n"
              "            ID   \t\t7\r\n"
              "        }\r\n"
              "        Name\t\t4294967295 \"a b\"\r\n"
              "    }\r\n");
}

TEST_F(SaveArchive, IsReadBack) {
    ASSERT_TRUE(Save(2));
    EXPECT_TRUE(CSaveArchive::Exists(kFolder, 1, 3, 'C', false));
    ASSERT_TRUE(CSaveArchive::OpenRead(kFolder, 1, 3, 'C', false));
    EXPECT_EQ(g_SaveHeader.slot, 3u);
    EXPECT_EQ(g_SaveHeader.quest, 2u);
    EXPECT_EQ(g_SaveHeader.chapter, 4u);
    EXPECT_EQ(g_SaveHeader.year, 1999u);
    EXPECT_GT(g_SaveHeader.dateText.length, 0);
    EXPECT_STREQ(CSaveArchive::PicturePath().text, "Archive\\USER01\\G03C.tga");

    ASSERT_TRUE(CSaveArchive::SeekSection("Adv", false));
    Value values[3];
    int count;
    ASSERT_TRUE(CSaveArchive::ReadKey("Place", "ddd", values, count));
    EXPECT_EQ(values[0].i, -1);
    EXPECT_EQ(values[2].i, 5);

    CStr name;
    uint32_t id = 0;
    ASSERT_TRUE(CSaveArchive::NextBlock(false, name, id));
    EXPECT_STREQ(name.text, "FloatFX");
    EXPECT_FALSE(CSaveArchive::ReadKey("Name", "us", values, count));  // behind the nested block
    CSaveArchive::PushPosition();
    ASSERT_TRUE(CSaveArchive::NextBlock(true, name, id));
    EXPECT_STREQ(name.text, "FX");
    EXPECT_EQ(id, 7u);
    ASSERT_TRUE(CSaveArchive::SkipBlock());
    ASSERT_TRUE(CSaveArchive::ReadKey("Name", "us", values, count));
    EXPECT_EQ(values[0].u, 4294967295u);
    EXPECT_STREQ(values[1].s, "a b");
    CSaveArchive::FreeValues(values, "us");
    EXPECT_FALSE(CSaveArchive::NextBlock(false, name, id));
    CSaveArchive::PopPosition();

    CStr key;
    CStr value;
    bool end = false;
    ASSERT_TRUE(CSaveArchive::ReadNextKey(key, value, end));
    EXPECT_STREQ(key.text, "Class");
    ASSERT_TRUE(CSaveArchive::ReadNextKey(key, value, end));
    EXPECT_STREQ(key.text, "Name");
    EXPECT_FALSE(end);
    ASSERT_TRUE(CSaveArchive::ReadNextKey(key, value, end));
    EXPECT_TRUE(end);
    EXPECT_FALSE(CSaveArchive::ReadNextKey(key, value, end));
}

TEST_F(SaveArchive, NamesItsFiles) {
    const struct {
        uint32_t user, slot;
        char side;
        bool automatic;
        const char* file;  // null when refused
    } cases[] = {
        {2, 12, 'P', false, "Archive/USER02/G12P.SAV"},
        {2, 100, 'P', false, "Archive/USER02/G100P.SAV"},
        {123, 0, 'c', true, "Archive/USER123/AUTOc.SAV"},
        {1, 1, 'x', false, nullptr},
        {1, 1, '\0', false, nullptr},
    };
    for (const auto& c : cases) {
        ASSERT_EQ(CSaveArchive::OpenArchive(kFolder, c.user, c.slot, c.side, c.automatic), c.file != nullptr);
        if (c.file) {
            ASSERT_TRUE(WriteRecords(1) && CSaveArchive::Close());
            const std::string content = box.Read(c.file);
            EXPECT_EQ(content.find("SLOT") == std::string::npos, c.automatic);
            ASSERT_TRUE(CSaveArchive::OpenRead(kFolder, c.user, c.slot, c.side, c.automatic));
            EXPECT_EQ(g_SaveHeader.slot, c.automatic ? SaveHeader::kAutomaticSlot : c.slot);
        }
    }
    EXPECT_FALSE(FileExists("Archive\\USER01"));
}

TEST_F(SaveArchive, AFullDiskLeavesTheOldSave) {
    ASSERT_TRUE(Save(2));
    box.Write("Archive/USER01/G03C.tga", "old picture");
    const std::string old = box.Read(kSlot3);
    int failures = 0;
    for (bool saved = false; !saved; ++failures) {
        ASSERT_LT(failures, 100);
        plat::test::FailNext("WriteFile", 0, 1, failures);
        // The game writes all its records and only then asks.
        CSaveArchive::OpenArchive(kFolder, 1, 3, 'C', false);
        box.Write("Archive/USER01/G03C.tga.tmp", "new picture");
        WriteRecords(3);
        saved = CSaveArchive::Close();
        EXPECT_EQ(box.Read(kSlot3) == old, !saved) << "write " << failures;
        EXPECT_EQ(box.Read("Archive/USER01/G03C.tga"), saved ? "new picture" : "old picture");
        EXPECT_FALSE(FileExists("Archive\\USER01\\*.tmp"));
    }
    EXPECT_GT(failures, 15);
    for (const char* call : {"CreateFileA", "CloseHandle", "MoveFileExA"}) {
        const std::string before = box.Read(kSlot3);
        plat::test::FailNext(call, 0);
        EXPECT_FALSE(Save(9)) << call;
        EXPECT_EQ(box.Read(kSlot3), before) << call;
    }
}

TEST_F(SaveArchive, AProgramThatEndsHalfWayLeavesTheOldSave) {
    ASSERT_TRUE(Save(2));
    const std::string old = box.Read(kSlot3);
    EXPECT_EXIT(
        {
            CSaveArchive::OpenArchive(kFolder, 1, 3, 'C', false);
            WriteRecords(3);
            std::abort();
        },
        testing::KilledBySignal(SIGABRT), "");
    EXPECT_EQ(box.Read(kSlot3), old);

    // Shutting down after a fatal error gives the unfinished save up too.
    ASSERT_TRUE(CSaveArchive::OpenArchive(kFolder, 1, 3, 'C', false));
    CSaveArchive::CloseIfOpen();
    CSaveArchive::CloseIfOpen();
    EXPECT_EQ(box.Read(kSlot3), old);
    EXPECT_FALSE(FileExists("Archive\\USER01\\*.tmp"));
    EXPECT_FALSE(CSaveArchive::WriteUInt("Late", 1));
}

TEST_F(SaveArchive, ASaveWithoutPictureDropsTheOldOne) {
    box.Write("Archive/USER01/G03C.tga", "old picture");
    ASSERT_TRUE(Save(2));
    EXPECT_FALSE(FileExists("Archive\\USER01\\G03C.tga"));
}

TEST_F(SaveArchive, RefusesAHeaderThatIsNotWhole) {
    ASSERT_TRUE(Save(2));
    const std::string good = box.Read(kSlot3);
    for (const std::string part : {"TOC_ARC_FILE", "VERSION", "UTC", "USER", "SLOT", "[Int]", "Quest", "59"}) {
        std::string bad = good;
        bad.replace(bad.find(part), part.size(), std::string(part.size(), 'x'));
        box.Write(kSlot3, bad);
        EXPECT_FALSE(CSaveArchive::OpenRead(kFolder, 1, 3, 'C', false)) << part;
        EXPECT_EQ(g_SaveReader, nullptr) << part;
    }
}

TEST(SaveValues, AreParsedByTheirLetters) {
    const struct {
        const char* text;
        const char* letters;
        bool good;
        int count;
    } cases[] = {
        {"FX", "s", false, 0},   {"\"a b\" 7", "su", true, 2}, {"1 2", "uuu", false, 2},
        {"1 2 3", "u", true, 1}, {"TRUE", "b", false, 0},      {"true false", "bb", true, 2},
        {"-5", "u", false, 0},   {"-5", "d", true, 1},         {"\"a\" x", "ss", false, 1},
        {"", "", true, 0},       {"", "u", false, 0},          {"\"a", "s", false, 0},
    };
    for (const auto& c : cases) {
        Value values[3];
        int count;
        EXPECT_EQ(CSaveArchive::ParseValues(c.text, c.letters, values, count), c.good) << c.text;
        EXPECT_EQ(count, c.count) << c.text;
        CSaveArchive::FreeValues(values, c.letters);
    }
}

// Walks a save as the records do, whatever its lines hold.
void Restore() {
    CStr name;
    CStr value;
    uint32_t id;
    bool end = false;
    if (!CSaveArchive::SeekSection("Adv", false)) {
        return;
    }
    Value values[3];
    int count;
    CSaveArchive::ReadKey("Place", "ddd", values, count);
    while (CSaveArchive::NextBlock(false, name, id)) {
        if (CSaveArchive::NextBlock(true, name, id)) {
            CSaveArchive::SkipBlock();
        }
        CSaveArchive::ReadKey("Name", "us", values, count);
        CSaveArchive::FreeValues(values, "us");
        while (CSaveArchive::ReadNextKey(name, value, end) && !end) {
        }
    }
}

TEST_F(SaveArchive, ADamagedSaveIsReadOrRefused) {
    ASSERT_TRUE(Save(2));
    ForEachDamage(box.Read(kSlot3), [this](const std::string& bytes) {
        box.Write(kSlot3, bytes);
        if (CSaveArchive::OpenRead(kFolder, 1, 3, 'C', false)) {
            Restore();
        }
    });
}

}  // namespace
