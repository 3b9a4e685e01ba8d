// Interfaces as tasks: what is drawn again, tooltips and hover, the focus, and boxes over screens over screens.
#include "widgets/widget_interface.h"

#include <gtest/gtest.h>

#include <array>
#include <functional>
#include <stdexcept>

#include "base/errors.h"
#include "framework/keys.h"
#include "shell/bulle_task.h"
#include "support/interface_fixture.h"
#include "widgets/message_box.h"
#include "widgets/template_reader.h"
#include "widgets/widget_bouton.h"
#include "widgets/widget_statique.h"

namespace {

// Counts how often it is drawn.
class CCountedWidget : public CWidgetObjet {
public:
    CCountedWidget(int32_t id, int32_t x) : CWidgetObjet(nullptr) { Create("counted", id, x, 10, 20, 20); }

    void DrawExtra(CImageBase*, HDC, DrawPass pass) override { draws += pass == kImagePass; }
    int TakeDraws() { return std::exchange(draws, 0); }

private:
    int draws = 0;
};

// Calls `onFrame` with the number of the frame.
class CScriptedInterface : public CWidgetInterface {
public:
    CScriptedInterface(const char* name, std::function<void(CScriptedInterface&, int)> script)
        : CWidgetInterface(name), script(std::move(script)) {}

    int32_t OnFrame() override {
        script(*this, ++frame);
        return kTaskContinue;
    }

private:
    std::function<void(CScriptedInterface&, int)> script;
    int frame = 0;
};

constexpr uint32_t kYesOrNo = kBoxQuestion | kBoxYesNo;

}  // namespace

class Interfaces : public InterfaceTest {
protected:
    void SetUp() override {
        InterfaceTest::SetUp();
        WriteTemplate("Vide", "MAIN ecran 0 0 800 600 BITMAPS fond END");
        sandbox.Write(
            "texts.cat",
            "VASK_CATALOG\n1 \"First\"\n500 \"Leave?\"\n501 \"OK\"\n502 \"Cancel\"\n503 \"Yes\"\n504 \"No\"\n");
        g_TextCatalog.Load("texts.cat");
        WriteSprite("question", 32, 32, 0xFFFFFFFF);
        WriteTemplate("Boite",
                      "MAIN boite 200 200 320 96 PATTERNS tuile tuile tuile tuile tuile tuile tuile tuile tuile "
                      "STATIQUE ICONE 1 0 0 32 32 BITMAPS question "
                      "STATIQUE MESSAGE 2 0 0 320 60 TEXTE 0 201 216 227 arial 18 0 0 0 0 0 1 1 0 0 0 1 0 "
                      "BOUTON OUI 3 0 0 0 0 BITMAPS leve appuye 0 BULLE 503 BOUTON NON 4 0 0 0 0 BITMAPS leve 0 0 END");
        AddVitalGameTask(std::make_unique<CMouseTask>(), UnderModal::kKeepsRunning);
    }
};

TEST_F(Interfaces, DrawOnlyWhatHasChanged) {
    auto* screen = new CTracedInterface("Vide");
    auto* still = new CCountedWidget(1, 10);
    auto* changing = new CCountedWidget(2, 40);
    auto* part = new CCountedWidget(3, 45);
    screen->AddWidget(still);
    screen->AddWidget(changing);
    changing->AddChild(part);
    const auto draws = [&] { return std::array{still->TakeDraws(), changing->TakeDraws(), part->TakeDraws()}; };
    const struct {
        const char* what;
        std::function<void()> act;
        std::array<int, 3> draws;
    } steps[] = {
        {"the first frame", [] {}, {1, 1, 1}},
        {"nothing", [] {}, {0, 0, 0}},
        {"the mouse over them", [] { MoveMouse(15, 15), MoveMouse(45, 15); }, {0, 0, 0}},
        {"a part changes", [&] { part->Invalidate(); }, {0, 1, 1}},
        {"one moves",
         [&] {
             still->MoveTo({100, 100}, false);
         },
         {1, 0, 0}},
        {"one is hidden", [&] { changing->Hide(); }, {0, 0, 0}},
        {"a change out of sight", [&] { part->Invalidate(); }, {0, 0, 0}},
        {"it shows again", [&] { changing->Show(); }, {0, 1, 1}},
        {"a widget less",
         [&] { screen->GetRoot()->DeleteChild(std::exchange(still, new CCountedWidget(9, 200))); },
         {0, 1, 1}},
        {"a new widget", [&] { screen->AddWidget(still); }, {1, 0, 0}},
    };
    for (const auto& step : steps) {
        step.act();
        Frame();
        EXPECT_EQ(draws(), step.draws) << step.what;
    }
}

TEST_F(Interfaces, DrawAgainWhatSharesThePlaceOfAChange) {
    auto* screen = new CTracedInterface("Vide");
    CCountedWidget* row[4];
    for (int i = 0; i < 4; ++i) {
        screen->AddWidget(row[i] = new CCountedWidget(i, i < 3 ? 10 + 15 * i : 200));
    }
    Frame();
    for (CCountedWidget* widget : row) {
        widget->TakeDraws();
    }
    row[0]->Invalidate();
    Frame();
    const int draws[] = {row[0]->TakeDraws(), row[1]->TakeDraws(), row[2]->TakeDraws(), row[3]->TakeDraws()};
    EXPECT_EQ(std::to_array(draws), (std::array{1, 1, 1, 0})) << "from neighbour to neighbour";
}

TEST_F(Interfaces, LeaveNothingBehindAWidgetThatMoves) {
    auto* screen = new CTracedInterface("Vide");
    auto* button = screen->CreateBouton("b", 5, 100, 100, 0, 0, nullptr, TextValues(), "leve");
    screen->AddWidget(button);
    Frame();
    const uint32_t background = ShownAt(10, 10);
    EXPECT_EQ(ShownAt(110, 110), 0x00FF00u);
    button->SetBorder(true, 0xFFFF0000, 4);
    Frame();
    EXPECT_EQ(ShownAt(97, 97), 0xFF0000u);
    button->MoveTo({300, 300}, false);
    Frame();
    EXPECT_EQ(ShownAt(110, 110), background);
    EXPECT_EQ(ShownAt(97, 97), background);
    EXPECT_EQ(ShownAt(310, 310), 0x00FF00u);
    button->SetSize(20, 10);
    Frame();
    EXPECT_EQ(ShownAt(335, 315), background) << "it has become smaller";
    button->DeleteLater();
    screen->Redraw();
    Frame();
    EXPECT_EQ(ShownAt(310, 305), background);
    EXPECT_FALSE(screen->FindWidget(5));
}

TEST_F(Interfaces, ShowThroughWhereTheyAreMagentaAndStayOnTheScreen) {
    WriteSprite("magenta", 100, 100, 0xFFFF00FF);
    WriteTemplate("Trou", "MAIN trou 0 0 100 100 BITMAPS magenta BOUTON B 1 10 10 0 0 BITMAPS leve 0 0 END");
    auto* above = new CTracedInterface("Trou");  // of one layer, the first stands above
    new CTracedInterface("Vide");
    above->SetOffset({-20, -20});
    Frame();
    EXPECT_EQ(ShownAt(5, 5), 0x00FF00u);
    EXPECT_EQ(ShownAt(50, 50), ShownAt(700, 500));
}

TEST_F(Interfaces, ReportTheWidgetUnderThePointer) {
    WriteTemplate("Survol",
                  "MAIN m 0 0 800 600 BITMAPS fond BOUTON A 1 5 5 50 50 ROLLOVER 104 BOUTON B 2 60 0 50 50 END");
    auto* screen = new CTracedInterface("Survol");
    auto* button = screen->FindWidget(1);
    Frame();
    screen->TakeEvents();
    const struct {
        const char* what;
        std::function<void()> act;
        Events events;
    } steps[] = {
        {"enter", [] { MoveMouse(8, 8); }, {"1 0 104 1"}},
        {"stay", [] { MoveMouse(6, 6); }, {}},
        {"another cursor", [&] { button->SetCursor(true, 106); }, {"1 0 106 1"}},
        {"leave", [] { MoveMouse(70, 5); }, {"1 0 106 0"}},
        {"back", [] { MoveMouse(8, 8); }, {"1 0 106 1"}},
        {"hidden", [&] { button->Hide(); }, {"1 0 106 0"}},
        {"still hidden", [&] { button->Hide(); }, {}},
        {"shown under the pointer", [&] { button->Show(); }, {"1 0 106 1"}},
        {"deleted", [&] { screen->GetRoot()->DeleteChild(button); }, {"1 0 106 0"}},
    };
    for (const auto& step : steps) {
        step.act();
        Frame();
        EXPECT_EQ(screen->TakeEvents(), step.events) << step.what;
    }
    EXPECT_FALSE(g_HoverWidget);
}

TEST_F(Interfaces, ShowATooltipOnceThePointerRests) {
    const std::string bulle = " BULLE 1 0 0 0 0 0 0 0 0 0 1 0 0 1 1 ";
    WriteTemplate("Bulle", "MAIN m 0 0 800 600 BITMAPS fond BOUTON A 1 0 0 50 50" + bulle + "BOUTON B 2 750 550 50 50" +
                               bulle + "END");
    auto* screen = new CTracedInterface("Bulle");
    for (int i = 0; i < 40; ++i) {
        MoveMouse(5 + i, 5);
        Frame();
    }
    EXPECT_FALSE(g_Tooltip.shown) << "while it moves";
    Frame(0.6);
    ASSERT_TRUE(g_Tooltip.shown);
    EXPECT_TRUE(g_Tooltip.text->text == u"First");
    EXPECT_EQ(g_Tooltip.box.left, 44 + 3 - 4);
    for (const bool isPointerVisible : {false, true}) {
        SetMouseVisible(isPointerVisible);
        Frame(0.6);
        Frame(0.6);
        EXPECT_FALSE(g_Tooltip.shown) << "only a move brings it back";
    }
    MoveMouse(43, 5);
    Frame(0.6);
    ASSERT_TRUE(g_Tooltip.shown);
    MoveMouse(60, 5);
    EXPECT_FALSE(g_Tooltip.shown);

    MoveMouse(790, 590);
    Frame(0.6);
    ASSERT_TRUE(g_Tooltip.shown);
    EXPECT_LT(g_Tooltip.box.right, kWidth);
    EXPECT_LT(g_Tooltip.box.bottom, 590);
    screen->SetActive(false);
    EXPECT_FALSE(g_Tooltip.shown) << "asleep";
    screen->SetActive(true);
    MoveMouse(791, 590);
    Frame(0.6);
    EXPECT_TRUE(g_Tooltip.shown);
    delete screen;
    EXPECT_FALSE(g_Tooltip.shown);
}

TEST_F(Interfaces, GiveTheFocusToTheClickedWidgetUnlessItIsHeld) {
    auto* screen = new CTracedInterface("Vide");
    auto* first = new CCountedWidget(1, 10);
    auto* second = new CCountedWidget(2, 40);
    screen->AddWidget(first);
    screen->AddWidget(second);
    Click(15, 15);
    EXPECT_TRUE(first->HasFocus());
    second->ForceFocus();
    Click(15, 15);
    EXPECT_TRUE(second->HasFocus());
    second->ReleaseFocus();
    Click(15, 15);
    EXPECT_TRUE(first->HasFocus());
    screen->GetRoot()->DeleteChild(first);
    EXPECT_FALSE(g_FocusWidget);
}

TEST_F(Interfaces, FitAFrameOfTilesAroundTheirSize) {
    WriteTemplate("Cadre", "MAIN m 300 200 100 50 PATTERNS tuile 0 0 0 0 0 0 0 0 END");
    CWidgetInterface screen("Cadre");
    screen.Init();
    EXPECT_EQ(screen.GetRect(), CRect(300 - 14 - 32, 200 - 7 - 32, 300 - 14 - 32 + 191, 200 - 7 - 32 + 127));
}

TEST_F(Interfaces, SleepAndWakeUp) {
    auto* screen = new CTracedInterface("Vide");
    auto* button = screen->CreateBouton("b", 5, 100, 100, 40, 20, nullptr, TextValues());
    screen->AddWidget(button);
    screen->SetActive(false);
    screen->SetActive(false);
    Click(110, 110);
    EXPECT_EQ(screen->TakeEvents(), Events());
    screen->SetActive(true);
    screen->LockInput(true);
    Click(110, 110);
    EXPECT_EQ(screen->TakeEvents(), Events());
    screen->LockInput(false);
    Click(110, 110);
    EXPECT_EQ(screen->TakeEvents(), (Events{"5 1 110 110"}));
}

// ---- Modal ----

TEST_F(Interfaces, AMessageBoxAnswersOverScreensOverScreens) {
    const struct {
        const char* what;
        uint32_t flags;
        std::function<void(const CWidgetMessageBox&)> act;
        int32_t answer;
    } cases[] = {
        {"Return", kYesOrNo, [](auto&) { TapKey(Key::enter); }, 1},
        {"Escape", kYesOrNo, [](auto&) { TapKey(Key::escape); }, 0},
        {"the first button", kYesOrNo, [](auto& box) { ClickOn(*box.FindWidget(3)); }, 1},
        {"the second button", kBoxQuestion | kBoxOkCancel, [](auto& box) { ClickOn(*box.FindWidget(4)); }, 0},
        {"one button", kBoxOk,
         [](auto& box) {
             EXPECT_FALSE(box.FindWidget(4)->IsVisible());
             EXPECT_NEAR(box.FindWidget(3)->GetCenter().x, kWidth / 2, 1);
             ClickOn(*box.FindWidget(3));
         },
         1},
    };
    auto* below = new CTracedInterface("Vide");
    below->AddWidget(below->CreateBouton("b", 5, 0, 0, 800, 600, nullptr, TextValues()));
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        int32_t answer = -1;
        CScriptedInterface screen("Vide", [&](CScriptedInterface& self, int frame) {
            if (frame < 2) {
                return;
            }
            CWidgetMessageBox box("Boite", 500, c.flags);
            int shown = 0;
            // Input goes to the topmost alone, and it is drawn last.
            plat::test::OnFrame([&](int) {
                if (++shown == 3) {
                    EXPECT_EQ(ShownAt(kWidth / 2, box.GetRect().top + 2), 0x0000FFu);
                    Click(1, 1);
                    EXPECT_FALSE(box.modalDone);
                    c.act(box);
                }
            });
            answer = box.DoModal();
            plat::test::OnFrame(nullptr);
            self.modalResult = 7;
            self.modalDone = true;
        });
        EXPECT_EQ(screen.DoModal(), 7);
        EXPECT_EQ(answer, c.answer);
    }
    EXPECT_EQ(below->TakeEvents(), Events());
    Click(1, 1);
    EXPECT_EQ(below->TakeEvents(), (Events{"5 1 1 1"})) << "closing gives the input back";
}

TEST_F(Interfaces, TheCursorIsBusyOutsideAMessageBox) {
    WriteTemplate("Survol", "MAIN m 0 0 800 600 BITMAPS fond BOUTON A 1 0 0 50 50 ROLLOVER 104 END");
    auto* screen = new CTracedInterface("Survol");
    const CMouseTask* mouse = FindMouseTask();
    MoveMouse(10, 10);
    Frame();
    {
        CWidgetMessageBox box("Boite", 500, kYesOrNo);
        int shown = 0;
        plat::test::OnFrame([&](int) {
            if (++shown == 1) {
                EXPECT_EQ(mouse->kind, kCursorBusy);
                const POINT yes = box.FindWidget(3)->GetCenter();
                MoveMouse(yes.x, yes.y);
            } else if (shown == 3) {
                EXPECT_EQ(mouse->kind, kCursorHand);
                MoveMouse(kWidth / 2, 100);
                EXPECT_EQ(mouse->kind, kCursorBusy);
                TapKey(Key::escape);
            }
        });
        box.DoModal();
        plat::test::OnFrame(nullptr);
    }
    Frame();
    EXPECT_EQ(mouse->kind, kCursorNormal);
    EXPECT_EQ(screen->TakeEvents(), (Events{"1 0 104 1", "1 0 104 0"})) << "the pointer is no longer over the button";
}

TEST_F(Interfaces, AMessageBoxIsAsLargeAsItsText) {
    CWidgetMessageBox box("Boite", u"One line", kYesOrNo);
    box.Init();
    SIZE line;
    CWidgetTextSprite* text = box.FindWidget(2)->GetTextSprite();
    text->GetLineSize(line, 0);
    EXPECT_EQ(text->GetLineCount(), 1);
    EXPECT_EQ(box.FindWidget(2)->GetWidth(), line.cx);
    EXPECT_NEAR(box.GetRoot()->GetCenter().x, kWidth / 2, 1);
    EXPECT_NEAR(box.GetRoot()->GetCenter().y, kHeight / 2, 1);

    EXPECT_THROW(CWidgetMessageBox("Boite", 999, 0), std::domain_error);
    EXPECT_STREQ(g_ErrorText.text, "CWidgetMessageBox::CWidgetMessageBox - Id inconnu 999 !");
}

TEST_F(Interfaces, AMessageBoxWithoutItsWidgetsAnswersNo) {
    EXPECT_EQ(CWidgetMessageBox("Absent", 500, kYesOrNo).DoModal(), 0);
}

// ---- The toolkit ----

TEST_F(Interfaces, KnowThreeResolutions) {
    const struct {
        int32_t asked, width, height;
        const char* folder;
    } cases[] = {{1024, 1024, 768, "1024X768\\"},
                 {512, 1024, 768, "1024X768\\"},
                 {640, 640, 480, "640X480\\"},
                 {-1, 800, 600, "800X600\\"}};
    for (const auto& c : cases) {
        SetInterfaceResolution(c.asked);
        EXPECT_EQ(g_InterfaceWidth, c.width);
        EXPECT_EQ(g_InterfaceHeight, c.height);
        EXPECT_STREQ(g_ResolutionFolder.text, c.folder);
    }
}

TEST_F(Interfaces, ReadIndexFilesWordByWord) {
    sandbox.Write("index.txt", "SOMMAIRE 12, -5 // no\n\n True vrai\n 1 2 Vrai last");
    CTemplateReader reader("index.txt");
    EXPECT_STREQ(reader.ReadString().text, "SOMMAIRE");
    EXPECT_EQ(reader.ReadInt(), 12);
    EXPECT_EQ(reader.ReadInt(), 0);
    for (const bool expected : {true, false, true, false, true}) {
        EXPECT_EQ(reader.ReadBool(), expected);
    }
    EXPECT_STREQ(reader.ReadString().text, "last");
    EXPECT_FALSE(reader.endReached);
    EXPECT_STREQ(reader.ReadString(true).text, "");
    EXPECT_TRUE(reader.endReached);
    CTemplateReader missing("missing.txt");
    EXPECT_EQ(missing.ReadInt(), 0);
    EXPECT_TRUE(missing.endReached);
}
