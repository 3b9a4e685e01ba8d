// Reading the two databases, unlocking their entries, and keeping both in a save.
#include <gtest/gtest.h>

#include "adventure/bj_info.h"
#include "sample/writers/apc_writer.h"
#include "sample/writers/wav_writer.h"
#include "screens/databases/int_base_doc.h"
#include "screens/databases/int_base_jeu.h"
#include "screens/databases/markup.h"
#include "sound/game_sound.h"
#include "sound/snd_stream.h"
#include "support/screen_fixture.h"

namespace {

enum Button : int32_t { kIndex = 100104, kPrevious, kNext, kUp, kBack, kForward, kClose, kFirstLink = 900000 };
constexpr const char* kSaveFile = "Archive/USER01/G01C.SAV";
constexpr int32_t kSecret = 100111;
constexpr int32_t kScrollDown = 100101, kScrollBar = 100102;

std::string Text(int id, int page, int top = 100, bool active = true, bool bold = false, int width = 400) {
    return FormatText(
        "BLOC_TEXTE %d page %d transp 1 taille 100 gras %d ital 0 soul 0 barre 0 x 0 ombre 0 r 240 v 230 b 300 fr 0 "
        "fv 0 fb 0 gauche 40 haut %d larg %d haut 90 horiz Gauche vert Haut actif %d fond Null\n",
        id, page, bold, top, width, active);
}

class Databases : public ScreenTest {
protected:
    void SetUp() override {
        ScreenTest::SetUp();
        plat::test::AdvancePerFrame(0);
        InitWidgetToolkit("", ".txt", "", "texts.cat", "arial", 12);
        std::string frame = "MAIN base 0 0 800 600 BITMAPS fond\n";
        for (int id = kIndex; id <= kClose; ++id) {
            frame += FormatText("BOUTON B %d %d 560 40 20 BITMAPS leve 0 0\n", id, (id - kIndex) * 50);
        }
        WriteTemplate("c8bdc", frame + "BOUTON SECRET 100111 760 0 40 20\nEND\n");
        WriteTemplate(
            "c8bje",
            frame +
                "BOUTON UP 100100 0 0 20 20\nBOUTON DOWN 100101 0 0 20 20\n"
                "SLIDER BAR 100102 0 0 20 360 PARAMS 1 2 1 1 0 1 BITMAPS 0 pouce BOUTONHAUT DOWN 1 BOUTONBAS UP 1\n"
                "STATIQUEMULTIHYPER BODY 100103 80 110 600 400 TEXTE 0 240 230 200 arial 18 0 0 0 0 "
                "0 1 1 0 0 0 2 PARAMS 0 1 ASCENSEUR BAR\nSTATIQUE TITLE 100111 80 40 600 40\nEND\n");
        g_Settings.language = 0;
        g_Settings.folders[kFolderLocale] = "Locale";
        sandbox.Write("Locale/english/Catalogs/bdoc.cat",
                      "VASK_CATALOG\n1 \"See @10,2[the old tower]\"\n2 \"@20[Boats]\"\n"
                      "3 \"mmmmmm mmmmmm mmmmmm @10[mmmmmm mmmmmm]\"\n");
        sandbox.Write("Locale/english/Catalogs/bjeu.cat",
                      "VASK_CATALOG\n1 \"@12[Third quest]\"\n1200 \"Title\"\n1201 \"One\"\n1202 \"Two\"\n");
        sandbox.Write("Doc/indexce.txt",
                      "SOMMAIRE 1 INDEX 2 THEME 10 FICHE 10 1 0 FICHE 11 1 0 FICHE 12 0 0 FICHE 13 1 0\n"
                      "THEME 20 FICHE 20 1 0 FICHE 21 0 0\n");
        sandbox.Write("Doc/800x600/fic_1.txt", Text(1, 1) + Text(2, 1, 200));
        sandbox.Write("Doc/800x600/fic_10.txt", Text(9, 1) + Text(9, 2));
        sandbox.Write("Doc/800x600/fic_11.txt", Text(9, 1) + Text(9, 3));
        sandbox.Write("Doc/800x600/fic_13.txt",
                      "BLOC_IMAGE 5 page 1 nom tower x 560 y 40 icone 0 larg 0 haut 0\n"
                      "BLOC_IMAGE 6 page 1 nom absent x 60 y 40 icone 1 larg 50 haut 50\n");
        sandbox.Write("Doc/800x600/Sprites/tower.spr", WriteSpr({{8, 8, std::vector<uint32_t>(64, 0xFFFF0000)}}));
        sandbox.Write("Diary/indexce.txt", "SOMMAIRE 100 FICHE 12 1 0\n");
        sandbox.Write("Diary/800x600/fic_100.txt", Text(1, 1));
        sandbox.Write("Diary/800x600/fic_12.txt",
                      Text(1200, 1, 0, false) + Text(1201, 1, 0, false, true) + Text(1202, 1, 0, false, true));
    }

    static DatabaseSetup In(const char* folder, bool fades = false) {
        return {.folder = folder, .fontName = "arial", .fontSize = 18, .fades = fades};
    }
    static FichePage Use(CIntBD& base, int32_t widgetId) {
        if (const CWidgetObjet* widget = base.FindWidget(widgetId)) {
            ClickOn(*widget);
        } else {
            ADD_FAILURE() << "There is no widget " << widgetId << ".";
        }
        Frame();
        return base.GetShownPage();
    }
    bool Save(const CIntBD& documents, const CIntBD& diary) const {
        return CSaveArchive::OpenArchive(SaveFolder().c_str(), 1, 1, 'C', false) && CSaveArchive::WriteSection("Int") &&
               CSaveArchive::WriteUInt("Side", 0) && CSaveArchive::WriteUInt("Quest", 0) &&
               CSaveArchive::WriteUInt("Chapt", 1) && documents.Save() && diary.Save() && CSaveArchive::Close();
    }
    // The text of the error; empty when both came back.
    std::string Restore(CIntBD& documents, CIntBD& diary) const {
        std::string error;
        try {
            EXPECT_TRUE(CSaveArchive::OpenRead(SaveFolder().c_str(), 1, 1, 'C', false));
            documents.Restore();
            diary.Restore();
        } catch (const std::domain_error& raised) {
            error = raised.what();
        }
        g_SaveReader.reset();
        return error;
    }
    std::string SaveFolder() const { return sandbox.Folder() + "/Archive/"; }
    static std::unique_ptr<CBJInfo> Entry(int32_t event) { return std::make_unique<CBJInfo>(CBJInfo{.event = event}); }
};

}  // namespace

TEST_F(Databases, AReaderTurnsPagesFollowsLinksAndGoesBack) {
    CIntBaseDoc base(In("Doc\\"));
    base.Show();
    const struct {
        int32_t button;
        FichePage reached;
    } steps[] = {{kFirstLink, {10, 2}}, {kNext, {10, 2}}, {kPrevious, {10, 1}}, {kUp, {1, 1}},
                 {kIndex, {2, 1}},      {kBack, {1, 1}},  {kBack, {10, 1}},     {kForward, {1, 1}}};
    for (const auto& step : steps) {
        EXPECT_EQ(Use(base, step.button), step.reached) << &step - steps;
    }

    base.ShowFiche(11);
    EXPECT_EQ(Use(base, kForward), (FichePage{11, 1})) << "what lay ahead is forgotten";
    EXPECT_EQ(Use(base, kNext), (FichePage{11, 3}));
    EXPECT_EQ(Use(base, kNext), (FichePage{13, 1})) << "12 is locked";
    EXPECT_EQ(ShownAt(563, 43), 0xFF0000u);
    EXPECT_EQ(Use(base, kNext), (FichePage{13, 1})) << "the theme ends here";
    EXPECT_EQ(Use(base, kPrevious), (FichePage{11, 3}));
    EXPECT_NE(ShownAt(563, 43), 0xFF0000u);
    EXPECT_EQ(Use(base, kUp), (FichePage{10, 1}));

    EXPECT_FALSE(base.IsFicheActive(20));
    base.SetFicheActive(21, true);
    base.ShowFiche(10, 2);
    EXPECT_EQ(Use(base, kNext), (FichePage{20, 1}));
}

TEST_F(Databases, APageButtonThatIsEnabledLeadsOnEvenOutOfTheTheme) {
    sandbox.Write("Doc/800x600/fic_13.txt", Text(9, 1) + Text(9, 12));  // no turning reaches page 12
    sandbox.Write("Doc/800x600/fic_21.txt", Text(9, 2));
    CIntBaseDoc base(In("Doc\\"));
    base.Show();
    base.SetFicheActive(21, true);
    base.ShowFiche(13);
    EXPECT_EQ(Use(base, kNext), (FichePage{20, 1}));
    base.ShowFiche(21, 2);
    EXPECT_EQ(Use(base, kPrevious).fiche, 20);
    base.ShowFiche(13, 12);
    EXPECT_FALSE(base.FindWidget(kNext)->IsEnabled());
}

TEST_F(Databases, ALinkStandsOnItsOwnWordsWhereverTheLinesBreak) {
    for (int width = 220; width <= 400; width += 60) {
        sandbox.Write("Doc/800x600/fic_1.txt", Text(3, 1, 100, true, false, width));
        CIntBaseDoc base(In("Doc\\"));
        base.Show();
        const CWidgetObjet* link = base.FindWidget(kFirstLink);
        ASSERT_TRUE(link) << width;
        EXPECT_GT(link->GetRect().top, 105) << width;
    }
}

TEST_F(Databases, TheDiaryUnlocksItsLinesAndFadesInAndOut) {
    CIntBaseJeu base(In("Diary\\", true));
    base.Show();
    base.Suspend();
    EXPECT_FALSE(base.FindWidget(kFirstLink));
    EXPECT_TRUE(base.SetBlocTexteState(2, 2, true, Entry(7)));
    EXPECT_FALSE(base.SetBlocTexteState(2, 2, true, Entry(8)));

    base.Open();
    Frame();
    Frame(0.25);
    EXPECT_GT(ShownAt(10, 570) & 0xFF00, 0x4000u);
    EXPECT_LT(ShownAt(10, 570) & 0xFF00, 0xC000u);
    EXPECT_EQ(Use(base, kFirstLink).fiche, 100) << "no input during the fade";
    Frame(0.3);
    Frame();
    EXPECT_EQ(Use(base, kFirstLink).fiche, 12);
    EXPECT_EQ(base.FindWidget(100111)->GetText(), u"Title");
    EXPECT_EQ(base.FindWidget(100103)->GetText(), u"..........\n\nTwo");
    EXPECT_TRUE(base.FindWidget(501202) && !base.FindWidget(501201));

    Use(base, kClose);
    EXPECT_FALSE(base.TakeClosed());
    for (int i = 0; i < 3; ++i) {
        Frame(0.3);
    }
    EXPECT_NE(ShownAt(10, 570), 0x00FF00u);
    EXPECT_TRUE(base.TakeClosed());
    EXPECT_FALSE(base.TakeClosed());
}

TEST_F(Databases, TheDiaryScrollsWithItsBulletsAndEachPageBeginsAtItsTop) {
    WriteSprite("maind", 10, 10, 0xFF0000FF);
    std::string layout;
    for (int block = 1200; block < 1220; ++block) {
        layout += Text(block, 1, 0, block == 1202, true);
    }
    sandbox.Write("Diary/800x600/fic_12.txt", layout + Text(1201, 2));
    CIntBaseJeu base(In("Diary\\"));
    base.Show();
    const auto bulletTop = [&] { return base.FindWidget(501202)->GetRect().top; };
    const auto hasScrollBar = [&] { return base.FindWidget(kScrollBar)->IsVisible(); };

    Use(base, kFirstLink);
    ASSERT_TRUE(hasScrollBar());
    const int32_t top = bulletTop();
    const int32_t line = (top - 110) / 2;  // a locked line and a blank one stand above it
    Use(base, kScrollDown);
    EXPECT_EQ(bulletTop(), top - line);
    EXPECT_EQ(ShownAt(80, top - line), 0x0000FFu) << "its corner, which the text leaves free";
    Use(base, kScrollDown);
    Use(base, kScrollDown);
    EXPECT_FALSE(base.FindWidget(501202)->IsVisible());

    Use(base, kNext);
    EXPECT_FALSE(hasScrollBar()) << "this page fits";
    Use(base, kPrevious);
    EXPECT_TRUE(hasScrollBar());
    EXPECT_EQ(bulletTop(), top);

    base.ShowFiche(12);
    base.ShowFiche(100);
    Frame();
    EXPECT_FALSE(hasScrollBar()) << "the summary has no body";
}

TEST_F(Databases, TheSecretUnlocksEverythingAfterExactlyOneOtherPage) {
    for (const int excursions : {0, 1, 2}) {
        CIntBaseDoc base(In("Doc\\"));
        base.Show();
        for (int i = 0; i < excursions; ++i) {
            Use(base, kIndex);
            Use(base, kUp);
        }
        Use(base, kSecret);
        EXPECT_EQ(base.IsFicheActive(21), excursions == 1) << excursions;
    }
}

TEST_F(Databases, TheDocumentsPlayTheirMusicUntilTheyHaveClosed) {
    ASSERT_TRUE(InitSound(1, 10, 1) && SelectSoundDevice(g_Screen.Window(), 0, false) && InitSndStreams());
    const std::vector<int16_t> hum(22050, 5000);
    sandbox.Write("Doc/Sounds/BDCeltiq.APC", WriteApc(hum, 22050, false));
    sandbox.Write("Sounds/photo.wav", WriteWav(hum, 22050, 1));
    const auto playing = [] {
        return std::ranges::count(plat::test::SoundBuffers(), true, &plat::test::SoundBuffer::playing);
    };
    {
        CIntBaseDoc base(In("Doc\\"));
        base.Show();
        Frame(3);
        EXPECT_EQ(playing(), 1);
        Use(base, kFirstLink);
        EXPECT_EQ(playing(), 2) << "a link has its sound";

        Use(base, kClose);
        EXPECT_FALSE(base.TakeClosed()) << "the music fades out";
        EXPECT_EQ(Use(base, kUp).fiche, 10) << "and nobody reads meanwhile";
        for (int i = 0; i < 10; ++i) {
            Frame(0.3);
        }
        EXPECT_TRUE(base.TakeClosed());
        EXPECT_FALSE(g_SndStreams[0] || FindGameTask("MusicTask"));
    }
    DeleteGameTasks();
    ShutdownSound();
}

TEST_F(Databases, TheDocumentsRunModallyAndOpenAgainOnTheLastFiche) {
    plat::test::AdvancePerFrame(0.02);
    CIntBaseDoc base(In("Doc\\"));
    for (const std::vector<int32_t>& clicks : {std::vector<int32_t>{kFirstLink, kClose}, {kClose}}) {
        Play(clicks);
        base.DoModal();
    }
    EXPECT_EQ(base.GetShownPage(), (FichePage{10, 1}));

    Play({kUp, kBack, kClose});
    base.DoModal();
    base.Show();
    EXPECT_FALSE(base.FindWidget(kForward)->IsEnabled());
}

TEST_F(Databases, ClosingTheWindowInTheMiddleOfAFadeEndsTheProgram) {
    const auto read = [] {
        SetAppExitCallback([](CApplication&) { DeleteGameTasks(); });
        CIntBaseDoc base(In("Doc\\", true));
        plat::test::OnFrame([](int) { plat::test::CloseWindow(); });
        base.DoModal();
    };
    EXPECT_EXIT(read(), testing::ExitedWithCode(0), "");
}

TEST_F(Databases, BothComeBackFromASave) {
    auto documents = std::make_unique<CIntBaseDoc>(In("Doc\\"));
    auto diary = std::make_unique<CIntBaseJeu>(In("Diary\\"));
    documents->Show();
    documents->ShowFiche(11, 3);
    documents->SetFicheActive(12, true);
    diary->SetBlocTexteState(1, 2, true, Entry(7));
    diary->SetBlocTexteState(55, 2, true, Entry(8));  // of no layout
    for (int round = 0; round < 2; ++round) {         // the second one saves what is still pending
        ASSERT_TRUE(Save(*documents, *diary));
        documents = std::make_unique<CIntBaseDoc>(In("Doc\\"));
        diary = std::make_unique<CIntBaseJeu>(In("Diary\\"));
        ASSERT_EQ(Restore(*documents, *diary), "");
    }
    documents->Show();
    documents->ShowFiche(11);
    EXPECT_TRUE(documents->IsFicheActive(12));
    EXPECT_TRUE(documents->FindFiche(11)->IsPageViewed(3));
    ASSERT_TRUE(diary->FindBlocTexte(1201)->state.entry);
    EXPECT_EQ(diary->FindBlocTexte(1201)->state.entry->event, 7);
    EXPECT_FALSE(diary->FindBlocTexte(1202)->state.active);
    EXPECT_NE(sandbox.Read(kSaveFile).find("1255"), std::string::npos);
}

TEST_F(Databases, ADamagedSectionIsAnErrorThatNamesIt) {
    CIntBaseDoc documents(In("Doc\\"));
    CIntBaseJeu diary(In("Diary\\"));
    diary.SetBlocTexteState(1, 2, true, Entry(7));
    ASSERT_TRUE(Save(documents, diary));
    const std::string good = sandbox.Read(kSaveFile);
    const auto errorOf = [&](const std::string& save) {
        sandbox.Write(kSaveFile, save);
        return Restore(documents, diary);
    };

    const struct {
        const char* section;
        std::string word;
        const char* damaged;
        const char* error;
    } cases[] = {{"[BDoc]", "BDoc", "Else", "section 'BDoc' introuvable"},
                 {"[BDoc]", "13", "14", "fiche 14 inexistante"},
                 {"[BDoc]", "Active", "Other", "'Active'... (fiche 1)"},
                 {"[BJeu]", "BJeu", "Else", "section 'BJeu' introuvable"},
                 {"[BJeu]", "100", "101", "fiche 101 inexistante"},
                 {"[BJeu]", "Vue", "Nue", "section 'BJeu' incompl"}};
    for (const auto& c : cases) {
        const size_t place = good.find(c.word, good.find(c.section));
        const std::string error = errorOf(std::string(good).replace(place, c.word.size(), c.damaged));
        EXPECT_NE(error.find(c.error), std::string::npos) << c.word << ": " << error;
    }
    const size_t lastFiche = good.rfind("CBDFicheBaseJeu");
    for (size_t length = lastFiche; length < good.rfind('}'); length += 17) {
        EXPECT_NE(errorOf(good.substr(0, length)), "") << "cut off after " << length;
    }
}

TEST_F(Databases, CutOffFilesAndBareTemplatesStillOpen) {
    WriteTemplate("c8bdc", "MAIN base 0 0 800 600\nBOUTON X 1 0 0 9 9\nEND\n");
    sandbox.Write("Doc/indexce.txt", "SOMMAIRE 1 FICHE 5 1 0 THEME 10 FICHE 10");
    const std::string layout = Text(1, 1);
    for (size_t length = 0; length < layout.size(); length += 13) {
        sandbox.Write("Doc/800x600/fic_5.txt", layout.substr(0, length));
        CIntBaseDoc base(In("Doc\\"));
        base.Show();
        base.ShowFiche(5);  // of no theme
        Frame();
        EXPECT_FALSE(base.IsFicheActive(10));
    }
    sandbox.Write("Doc/indexce.txt", "");
    EXPECT_THROW(CIntBaseDoc(In("Doc\\")).Show(), std::domain_error);
}

TEST(FicheMarkup, MakesLinksOfWhatIsWholeAndShowsTheRest) {
    const struct {
        const char16_t* markup;
        const char16_t* text;
        std::vector<FichePage> targets;
    } cases[] = {{u"@12,3[le roi]!", u"le#roi!", {{12, 3}}},
                 {u"@12,,3[x] @[voir] @ +4,-2[y]", u"x voir y", {{12, 1}, {-1, 1}, {4, 1}}},
                 {u"a@12[]b", u"ab", {}},
                 {u"@1[a] @2[b", u"a @2[b", {{1, 1}}},
                 {u"] a@b", u"] a@b", {}}};
    for (const auto& c : cases) {
        std::vector<FichePage> targets;
        const FicheText parsed = ParseFicheMarkup(c.markup, [&](FichePage target) {
            targets.push_back(target);
            return LinkState{};
        });
        EXPECT_TRUE(parsed.text == c.text && targets == c.targets) << &c - cases;
    }
}

TEST(History, KeepsTwentyPagesAndStepsOverLockedOnes) {
    CHistory history;
    for (int32_t fiche = 1; fiche <= 21; ++fiche) {
        history.Record({fiche, 1});
    }
    EXPECT_EQ(history.Go(CHistory::kBack, [](int32_t fiche) { return fiche == 1; }), std::nullopt);
    EXPECT_EQ(history.Go(CHistory::kBack, [](int32_t fiche) { return fiche == 2; }), (FichePage{2, 1}));
    EXPECT_FALSE(history.HasOlder());
}
