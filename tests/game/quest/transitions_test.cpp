// What the player sees between two views.
#include "decor/dec_man.h"
#include "quest_fixture.h"

using namespace story;

class Transitions : public QuestTest {
protected:
    // The two views differ in `spot`. The first picture is shown, and it takes a second. Mixing costs a little light.
    static void ExpectCrossFadeFrom(int before, const CRect& spot, const char* name) {
        const int first = Brightness(spot);
        Frame(5);
        Look(name);
        const int halfway = Brightness(spot);
        Frame(7);
        const int after = Brightness(spot);
        ASSERT_GT(std::abs(after - before), 35);
        EXPECT_NEAR(first, before, 12);
        EXPECT_NEAR(halfway, (before + after) / 2, 12);
    }
};

TEST_F(Transitions, AnAreasPictureFadesInAndOutWhileTheGameStandsStill) {
    ASSERT_TRUE(BeginStory());
    std::vector<int> shown;
    plat::test::OnFrame([&](int) {
        if (Quest().World().IsPaused()) {
            shown.push_back(Brightness());
            if (shown.size() == 17) {
                Look("area_picture");
            }
        }
    });
    Give(Cue::kGoToShore);
    ASSERT_GT(shown.size(), 30u) << "two fades of a second and a half";
    const auto brightest = std::ranges::max_element(shown);
    EXPECT_GT(*brightest, 30);
    EXPECT_TRUE(std::is_sorted(shown.begin(), brightest) && std::is_sorted(brightest, shown.end(), std::greater()));
    EXPECT_LT(shown.front() + shown.back(), 10);
    Frame();
    Look("area_entered");
    EXPECT_GT(Brightness(), 10);
}

TEST_F(Transitions, ATeleportFadesFromTheOldViewWhileTheGameGoesOn) {
    constexpr int32_t kChapel = 4, kBeforeTheLadder = 3;  // with her back to it
    constexpr int kDown = 208;
    const CRect edge = {600, 200, 639, 299};
    Replace("Decor/Q000.sdc", "TELEP 1 2 2 0", "TELEP 1 2 2 1");
    ASSERT_TRUE(BeginStory());
    CObjMan& objects = Quest().World().ObjMan();
    objects.RequestExitToZI(kChapel, kBeforeTheLadder, false);
    Frame(4);
    ASSERT_EQ(Quest().World().DecMan().CurrentAreaId(), kChapel);
    plat::test::Key(kDown, true);
    int nave = 0;
    ASSERT_TRUE(RunUntil([&] {
        const bool isAloft = HeroPlace().y < -4;
        nave = isAloft ? nave : Brightness(edge);
        return isAloft;
    }));
    plat::test::Key(kDown, false);
    EXPECT_FALSE(Quest().World().IsPaused() || Quest().IsInTransition());
    ExpectCrossFadeFrom(nave, edge, "teleport");
}

TEST_F(Transitions, AQuietChangeOfAreaFadesFromTheOldView) {
    ASSERT_TRUE(BeginStory());
    SetVariable("PUB4", 1);
    const CRect corner = {540, 0, 639, 99};
    const int hall = Brightness(corner);
    SetVariable("cue", static_cast<int32_t>(Cue::kGoToShore));
    ASSERT_TRUE(RunUntil([] { return Quest().IsInTransition(); }, 1));
    ExpectCrossFadeFrom(hall, corner, "quiet_change");
}

TEST_F(Transitions, AFilmPlaysBeforeTheDuelUntilAKeyEndsIt) {
    std::filesystem::create_directory(folder / "Movies");
    std::filesystem::create_symlink(SampleFolder() + "/Movies/Duel_C.vxm", folder / "Movies/Duel_C.vxm");
    ASSERT_TRUE(BeginStory());
    Give(Cue::kEndQuest);
    Frame(3);
    int pictures = 0, brightest = 0;
    plat::test::OnFrame([&](int) {
        if (IsIn(QuestPhase::kPlaying) && Quest().World().IsPaused()) {
            brightest = std::max(brightest, Brightness());
            if (++pictures == 30) {
                Look("film");
                Type(kSpace);
            }
        }
    });
    Give(Cue::kEndQuest);
    EXPECT_GE(pictures, 30);
    EXPECT_LT(pictures, 100);
    EXPECT_GT(brightest, 10);
    ASSERT_TRUE(IsIn(QuestPhase::kDuel));
    EXPECT_TRUE(RunUntil([] { return Quest().Engine().CurrentLine() == 1; }, 5));
}
