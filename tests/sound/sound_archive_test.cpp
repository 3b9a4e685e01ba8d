#include "sound/sound_archive.h"

#include <gtest/gtest.h>

#include "base/data_file.h"
#include "sample/writers/wav_writer.h"
#include "support/sound_fixture.h"

namespace {

using Directory = SoundArchive::Directory;
using Entry = SoundArchive::Entry;

Entry FileEntry(const char* name, uint32_t size, uint32_t offset) {
    return {name, Entry::kFile, nullptr, {size, 0, offset}};
}

// "music" is a directory and a file; in it lie the letters and a wave file.
class Archive : public testing::Test {
protected:
    Archive() {
        const std::string letters = "0123456789abcdefghij";
        sandbox.Write("sounds.arc", "head" + letters + wave);
        const auto music = std::make_shared<Directory>();
        const auto waveBytes = static_cast<uint32_t>(wave.size());
        music->entries = {FileEntry("a.wav", waveBytes, 20), FileEntry("letters.txt", 20, 0)};
        const auto root = std::make_shared<Directory>();
        root->entries = {
            FileEntry("all.txt", 20, 0), FileEntry("MUSIC", 3, 0), {"music", Entry::kDirectory, music, {}}};
        archive = std::make_unique<SoundArchive>(OpenDataInput("sounds.arc"), root, 4);
    }

    std::string Read(int32_t handle, uint32_t count) {
        std::string bytes(count, '?');
        uint32_t got = 0;
        EXPECT_TRUE(archive->ArchiveRead(handle, bytes.data(), count, &got));
        return bytes.substr(0, got);
    }

    const std::string wave = WriteWav(MakeTone(1000, 100), kHeardRate, 1);
    plat::test::Sandbox sandbox;
    std::unique_ptr<SoundArchive> archive;
};

}  // namespace

TEST_F(Archive, EntriesReadLikeFiles) {
    int32_t handle = -1;
    ASSERT_TRUE(archive->ArchiveOpen("music\\LETTERS.txt", &handle, SoundArchive::kOpenBinary));
    EXPECT_EQ(Read(handle, 5), "01234");
    EXPECT_TRUE(archive->ArchiveSeek(handle, 4, 2));
    EXPECT_EQ(archive->ArchiveTell(handle), 16);
    EXPECT_FALSE(archive->ArchiveIsEnd(handle));
    EXPECT_EQ(Read(handle, 100), "ghij");
    EXPECT_TRUE(archive->ArchiveIsEnd(handle));
    EXPECT_FALSE(archive->ArchiveSeek(handle, 1, 1));
    EXPECT_FALSE(archive->ArchiveSeek(handle, 21, 2));
    EXPECT_TRUE(archive->ArchiveSeek(handle, -10, 1));
    EXPECT_FALSE(archive->ArchiveIsEnd(handle));
    EXPECT_EQ(Read(handle, 2), "ab");
    int32_t other = -1;
    EXPECT_TRUE(archive->ArchiveOpen("all.txt", &other, SoundArchive::kOpenText));
    EXPECT_EQ(Read(other, 1) + Read(handle, 1), "0c");
    EXPECT_TRUE(archive->ArchiveClose(handle));
    EXPECT_FALSE(archive->ArchiveClose(handle));
    EXPECT_FALSE(archive->ArchiveOpen("music\\none.txt", &handle, SoundArchive::kOpenBinary));
    EXPECT_FALSE(archive->ArchiveOpen("none\\a.wav", &handle, SoundArchive::kOpenBinary));
}

TEST_F(Archive, DirectoriesAreEnteredAndLeft) {
    EXPECT_TRUE(archive->FindFile("music"));
    EXPECT_TRUE(archive->ChangeDir("Music"));
    EXPECT_TRUE(archive->FindFile("a.wav"));
    EXPECT_FALSE(archive->ChangeDir("music"));
    EXPECT_TRUE(archive->FindFile("a.wav"));
    EXPECT_TRUE(archive->ChangeDir("/music/"));
    EXPECT_TRUE(archive->ChangeDir("\\"));
    EXPECT_TRUE(archive->FindFile("all.txt"));
    for (int i = 0; i < 256; ++i) {
        EXPECT_TRUE(archive->PushDir());
    }
    EXPECT_FALSE(archive->PushDir());
    EXPECT_EQ(archive->LastError().code, -5500);
    while (archive->PopDir()) {
    }
    EXPECT_EQ(archive->LastError().code, -5510);
}

TEST_F(Archive, SoundsComeOutOfIt) {
    plat::test::PullSound(0);
    SoundManager manager;
    manager.Open(kSoundLibraryVersion, false);
    ASSERT_TRUE(manager.SelectDevice(AnyWindow(), manager.GetDevice(0), kMode2D));
    EXPECT_EQ(manager.RewriteArchivePath("music\\a.wav"), "music\\a.wav");
    SmSound sound;
    EXPECT_FALSE(manager.LoadSound("music\\a.wav", &sound, 0));
    g_SoundArchive = archive.get();
    EXPECT_EQ(manager.RewriteArchivePath("music\\a.wav"), "music\\a.VBFM+wav");
    // The archive is still found when the samples are read later on.
    ASSERT_TRUE(manager.LoadSound("music\\a.wav", &sound, SmSound::kReadOnDemand));
    g_SoundArchive = nullptr;
    int32_t instance;
    EXPECT_TRUE(manager.Play2D(&sound, 0, &instance)) << manager.GetLastErrorText();
    EXPECT_NEAR(PeakOf(plat::test::PullSound(1000)).left, 10'000, 5);
    manager.FreeSound(&sound);
}
