// What the player does with each type of widget, and what the screen hears of it.
#include <gtest/gtest.h>

#include "framework/keys.h"
#include "support/interface_fixture.h"
#include "widgets/widget_bitmap.h"
#include "widgets/widget_bouton.h"
#include "widgets/widget_edit.h"
#include "widgets/widget_hyper.h"
#include "widgets/widget_listbox.h"
#include "widgets/widget_statique.h"
#include "widgets/widget_tab.h"

class WidgetTypes : public InterfaceTest {
protected:
    CTracedInterface* Open(const std::string& widgets) {
        WriteTemplate("Essai", "MAIN ecran 0 0 800 600 BITMAPS fond " + widgets + " END");
        screen = new CTracedInterface("Essai");
        Frame();
        screen->TakeEvents();
        return screen;
    }

    template <class Widget>
    Widget* Find(int32_t id) const {
        return screen->Find<Widget>(id);
    }

    CTracedInterface* screen = nullptr;
};

// ---- Buttons and switches ----

TEST_F(WidgetTypes, AButtonFiresWhenItIsReleasedInside) {
    Open("BOUTON B 5 100 100 0 0 BITMAPS leve appuye eteint");
    Press(110, 105);
    Frame();
    EXPECT_EQ(ShownAt(110, 105), 0xFFFF00u);
    EXPECT_EQ(screen->TakeEvents(), Events());
    Release(110, 105);
    Frame();
    EXPECT_EQ(ShownAt(110, 105), 0x00FF00u);
    EXPECT_EQ(screen->TakeEvents(), (Events{"5 1 110 105"}));

    Press(110, 105);
    MoveMouse(200, 200);
    Release(200, 200);
    Press(300, 300);
    MoveMouse(110, 105);
    Release(110, 105);
    EXPECT_EQ(screen->TakeEvents(), Events()) << "pressed or released elsewhere";

    Find<CWidgetBouton>(5)->SetEnabled(false);
    Click(110, 105);
    Frame();
    EXPECT_EQ(screen->TakeEvents(), Events());
    EXPECT_EQ(ShownAt(110, 105), 0x00FFFFu);
}

TEST_F(WidgetTypes, AButtonHasAnotherTextColourWhileItIsPressed) {
    Open("BOUTON B 5 100 100 40 20 TEXTE 1 10 20 30 arial 16 0 0 0 0 0 0 1 0 0 COLORAPP 40 50 60 BITMAPS leve 0 0");
    auto* button = Find<CWidgetBouton>(5);
    const std::pair<const char*, std::function<void()>> ends[] = {
        {"released", [] { Release(110, 105); }},
        {"left", [] { MoveMouse(1, 1); }},
        {"given another picture", [&] { button->SetSprites(CWidgetBouton::kNormal, "appuye"); }},
    };
    for (const auto& [what, end] : ends) {
        Press(110, 105);
        EXPECT_EQ(button->GetTextDraw()->textColor, 0xFF28323Cu);
        end();
        EXPECT_EQ(button->GetTextDraw()->textColor, 0xFF0A141Eu) << what;
    }
}

TEST_F(WidgetTypes, AHeldButtonRepeats) {
    Open("BOUTON B 5 100 100 40 20 PARAMS 1");
    Press(110, 105);
    for (int i = 0; i < 50; ++i) {
        Frame(0.02);
    }
    Release(110, 105);
    const size_t commands = screen->TakeEvents().size();
    EXPECT_TRUE(commands == 5 || commands == 6) << commands;  // one at once, then each 0.2 s of a second
}

TEST_F(WidgetTypes, TheFocusedButtonHearsEscapeAndReturn) {
    Open("BOUTON B 5 100 100 40 20");
    TapKey(Key::enter);
    Click(110, 105);
    screen->TakeEvents();
    for (const uint32_t key : {Key::escape, Key::enter, Key::numpadEnter, Key::space}) {
        TapKey(key);
    }
    EXPECT_EQ(screen->TakeEvents(), (Events{"5 2 0 0", "5 3 0 0", "5 3 0 0"}));
}

TEST_F(WidgetTypes, OneSwitchOfAGroupStaysOn) {
    Open(
        "COMMUTATEUR A 1 0 0 40 20 COMMUTATEUR B 2 0 0 40 20 COMMUTATEUR C 3 0 0 40 20 "
        "GROUPECOMMUTATEURS G 4 100 100 60 100 COMMUTATEURS 4 1 A B X C");
    const auto states = [&] {
        std::string text;
        for (const int32_t id : {1, 2, 3}) {
            text += std::to_string(Find<CWidgetCommutateur>(id)->GetState());
        }
        return text;
    };
    EXPECT_EQ(states(), "211");
    // The gap counts the missing one, too: (100 - 3 * 20) / 5.
    EXPECT_EQ(Find<CWidgetCommutateur>(1)->GetPosition().y, 108);
    EXPECT_EQ(Find<CWidgetCommutateur>(3)->GetPosition().y, 164);
    Click(120, 110);
    EXPECT_EQ(states(), "211") << "a click on the selected one";
    Click(120, 170);
    EXPECT_EQ(states(), "112");
    EXPECT_EQ(screen->TakeEvents(), (Events{"1 8 20 10", "3 8 20 70"}));
}

TEST_F(WidgetTypes, ASwitchKeepsItsPictureWhereALookHasNone) {
    Open("COMMUTATEUR C 1 100 100 0 0 BITMAPS leve 0 0 BITMAPS2 appuye 0 eteint");
    auto* button = Find<CWidgetCommutateur>(1);
    button->SetEnabled(false);
    const uint32_t shown[] = {0x00FF00, 0x00FFFF};
    for (const int32_t state : {2, 1}) {
        button->SetState(state);
        Frame();
        EXPECT_EQ(ShownAt(110, 105), shown[state - 1]);
    }
}

TEST_F(WidgetTypes, ATabShowsThePageThatTheScreenAllows) {
    WriteTemplate("P1", "MAIN p 0 0 1 1 STATIQUE UN 21 0 0 10 10 END");
    WriteTemplate("P2", "MAIN p 0 0 1 1 STATIQUE DEUX 22 0 0 10 10 END");
    Open(
        "COMMUTATEUR A 1 0 0 40 20 COMMUTATEUR B 2 0 0 40 20 GROUPECOMMUTATEURS G 3 0 0 80 20 COMMUTATEURS 2 2 A B "
        "TAB T 4 100 100 200 100 COMMUTATEURS G PAGE 1 P1 PAGE 2 P2");
    const auto pages = [&] {
        return std::make_pair(screen->FindWidget(21)->IsVisible(), screen->FindWidget(22)->IsVisible());
    };
    EXPECT_EQ(pages(), std::make_pair(true, false));
    Click(150, 90);
    EXPECT_EQ(pages(), std::make_pair(false, true));
    EXPECT_EQ(screen->TakeEvents(), (Events{"4 11 0 1", "2 8 50 10"}));
    screen->answer = false;
    Click(110, 90);
    EXPECT_EQ(pages(), std::make_pair(false, true));
    EXPECT_EQ(Find<CWidgetTab>(4)->GetCurrentTab(), 0);
}

// ---- Sliders and lists ----

TEST_F(WidgetTypes, ASliderFollowsDragsPagesAndButtons) {
    Open(
        "BOUTON H 1 0 0 16 16 BOUTON B 2 0 0 16 16 "
        "SLIDER S 3 100 100 200 20 PARAMS 1 10 1 3 1 1 BITMAPS 0 pouce CURSORZONE 300 60 BOUTONHAUT H 1 BOUTONBAS B 2");
    auto* slider = Find<CWidgetSlider>(3);
    // 20 pixels a step, the thumb's middle at 110.
    const struct {
        const char* what;
        std::function<void()> act;
        int32_t value;
    } steps[] = {
        {"at the start", [] {}, 1},
        {"a click behind the thumb", [] { Click(290, 110); }, 4},
        {"a drag", [] { Press(170, 110), MoveMouse(251, 110), Release(251, 110); }, 8},
        {"a drag out of the zone", [] { Press(250, 110), MoveMouse(250, 200), MoveMouse(110, 110); }, 8},
        {"the button behind it", [] { Release(110, 110), Click(310, 110); }, 10},
        {"the button before it", [] { Click(90, 110); }, 9},
    };
    for (const auto& step : steps) {
        step.act();
        EXPECT_EQ(slider->GetValue(), step.value) << step.what;
    }
    Press(130, 110);
    EXPECT_EQ(slider->GetValue(), 6);
    for (int i = 0; i < 30; ++i) {
        Frame(0.02);
    }
    EXPECT_EQ(slider->GetValue(), 1) << "held: page by page until the thumb is there";
}

TEST_F(WidgetTypes, SlidersCountInTheirDirection) {
    Open("SLIDER S 1 0 0 100 20 PARAMS 1 5 1 1 1 0 SLIDER T 2 0 40 100 20 PARAMS 7 7 7 1 1 1 BITMAPS 0 pouce");
    auto* falling = Find<CWidgetSlider>(1);
    EXPECT_EQ(falling->GetValue(), 5);
    falling->SetPos(4);
    falling->SetPos(4);
    EXPECT_EQ(falling->GetValue(), 1);
    EXPECT_EQ(screen->TakeEvents(), (Events{"1 4 1 0"}));
    falling->SetRange(4, 1, 2);
    falling->SetRange(4, 1, 2);
    EXPECT_EQ(screen->TakeEvents(), (Events{"1 4 2 0", "1 4 2 0"})) << "a new range is always reported";

    auto* single = Find<CWidgetSlider>(2);  // only one position
    Click(80, 50);
    Press(10, 45);
    MoveMouse(50, 50);
    EXPECT_EQ(single->GetValue(), 7);
    single->SetMax(9);
    EXPECT_EQ(single->GetValue(), 7);
}

TEST_F(WidgetTypes, AListScrollsToItsSelection) {
    Open(
        "SLIDER S 1 0 0 16 110 PARAMS 1 2 1 1 0 1 LISTBOX L 2 100 100 200 110 FORMATLIGNE 0 10 0 20 2 COLONNES 0 50 "
        "SELECTION 1 2 3 PARAMS 1 ASCENSEUR S");
    auto* list = Find<CWidgetListBox>(2);
    TapKey(Key::down);
    EXPECT_EQ(list->GetSelection(), -1) << "an empty list";
    TextValues values;
    values.face = "arial";
    values.colour = 0xFF102030;
    std::vector<CWidgetStatique*> cells;
    for (int i = 0; i < 12; ++i) {
        ASSERT_EQ(list->AddLine(), i);
        cells.push_back(screen->CreateStatique("cell", 100 + i, 0, 0, 40, 20, u"x", values));
        list->SetCell(i, 1, cells.back());
    }
    EXPECT_EQ(cells[2]->GetPosition().x, 150);
    EXPECT_EQ(cells[2]->GetPosition().y, 150);
    EXPECT_EQ(Find<CWidgetSlider>(1)->GetMax(), 8);
    screen->TakeEvents();

    // The visible lines and the selected one.
    const auto view = [&] {
        std::string lines;
        for (const CWidgetStatique* cell : cells) {
            lines += cell->GetParent()->IsVisible() ? std::to_string(cell->GetId() - 100) + " " : "";
        }
        return lines + "/ " + std::to_string(list->GetSelection());
    };
    const struct {
        uint32_t key;
        const char* view;
    } keys[] = {{Key::down, "0 1 2 3 4 / 0"},   {Key::pageDown, "0 1 2 3 4 / 4"}, {Key::down, "5 6 7 8 9 / 5"},
                {Key::end, "7 8 9 10 11 / 11"}, {Key::pageUp, "7 8 9 10 11 / 7"}, {Key::up, "6 7 8 9 10 / 6"},
                {Key::home, "0 1 2 3 4 / 0"},   {Key::space, "0 1 2 3 4 / 0"}};
    for (const auto& key : keys) {
        TapKey(key.key);
        EXPECT_EQ(view(), key.view);
    }
    screen->TakeEvents();
    Click(120, 155);
    Click(120, 105);  // above the first line
    EXPECT_EQ(screen->TakeEvents(), (Events{"2 9 2 0"}));
    Click(120, 155);
    EXPECT_EQ(list->GetSelection(), 2);
}

// ---- Texts ----

TEST_F(WidgetTypes, ALongTextScrollsByWholeLines) {
    Open(
        "SLIDER S 1 0 0 16 100 PARAMS 1 2 1 1 0 1 "
        "STATIQUEMULTI T 2 100 100 200 100 TEXTE 0 1 2 3 arial 16 0 0 0 0 0 0 1 1 0 0 2 PARAMS 0 1 ASCENSEUR S");
    auto* label = Find<CWidgetStatiqueMulti>(2);
    auto* bar = Find<CWidgetSlider>(1);
    const int32_t lineHeight = label->GetLineSize().cy;
    const int32_t visible = 94 / lineHeight;
    std::u16string text = u"line";
    label->SetText(text.c_str());
    Frame();
    EXPECT_FALSE(bar->IsVisible());
    for (int i = 1; i < 25; ++i) {
        text += u"\nline";
    }
    label->SetText(text.c_str());
    Frame();
    EXPECT_TRUE(bar->IsVisible());
    EXPECT_EQ(bar->GetMax(), 25 - visible + 1);
    label->SetScrollValue(5);
    EXPECT_EQ(label->GetTextSprite()->box.top, 100 - 4 * lineHeight);
    EXPECT_EQ(label->GetTextSprite()->clip, CRect(102, 100, 299, 99 + visible * lineHeight));
    label->SetText(text.c_str());
    Frame();
    EXPECT_EQ(bar->GetValue(), 4) << "a new text goes back by one line";
}

TEST_F(WidgetTypes, LinksLieOverTheirWordsAndScrollAlong) {
    Open(
        "SLIDER S 1 0 0 16 100 PARAMS 1 2 1 1 0 1 "
        "STATIQUEMULTIHYPER T 2 100 100 200 100 TEXTE 0 1 2 3 arial 16 0 0 0 0 0 0 1 0 0 0 2 ASCENSEUR S");
    auto* page = Find<CWidgetStatiqueMultiHyper>(2);
    const int32_t lineHeight = page->GetLineSize().cy;
    HyperLinkDescriptor tower{.target = {10, 1}, .text = u"the tower"};
    HyperLinkDescriptor closed{.active = false, .target = {11, 1}, .text = u"door"};
    HyperLinkDescriptor again{.target = {12, 3}, .text = u"the tower"};
    HyperLinkDescriptor below{.target = {13, 1}, .text = u"6"};
    page->SetHyperText(u"See the#tower\nand the door\n\nof the#tower\n5\n6\n7\n8\n9\n10\n11",
                       {tower, closed, again, below});
    Frame();
    ASSERT_EQ(94 / lineHeight, 5);
    EXPECT_FALSE(page->FindById(900003)->IsVisible()) << "its line is cut off, and so not shown";
    EXPECT_FALSE(page->FindById(900001));
    CWidgetObjet* first = page->FindById(900000);
    CWidgetObjet* second = page->FindById(900002);
    ASSERT_TRUE(first && second);
    EXPECT_EQ(first->GetPosition().y, 100);
    EXPECT_EQ(second->GetPosition().y, 100 + 3 * lineHeight);
    screen->TakeEvents();
    ClickOn(*second);
    EXPECT_EQ(screen->TakeEvents(), (Events{"2 12 12 3"}));

    page->SetScrollValue(3);
    EXPECT_FALSE(first->IsVisible());
    EXPECT_EQ(second->GetPosition().y, 100 + lineHeight);
    page->Hide();
    page->Show();
    Frame();
    EXPECT_FALSE(first->IsVisible()) << "it is still scrolled out";
    page->SetScrollValue(1);
    EXPECT_TRUE(first->IsVisible());
    EXPECT_EQ(first->GetPosition().y, 100);
}

TEST_F(WidgetTypes, AnEditFieldTakesWhatItMay) {
    Open(
        "SLIDER S 1 0 0 16 30 PARAMS 1 250 1 1 0 1 "
        "EDIT E 2 100 100 200 30 TEXTE 0 1 2 3 arial 16 0 0 0 0 0 0 1 0 0 0 PARAMS 1 4 CURSOR 255 255 255 20 "
        "EDIT N 3 100 200 200 30 TEXTE 0 1 2 3 arial 16 0 0 0 0 0 0 1 0 0 0 SPIN S");
    auto* edit = Find<CWidgetEdit>(2);
    TapKey(Key::a, 'a');
    EXPECT_EQ(edit->GetText().length, 0) << "without the focus";
    Click(150, 110);
    const struct {
        uint32_t key;
        char character;
        const char16_t* text;
    } keys[] = {{Key::a, 'a', u"a"},          {Key::b, 'b', u"ab"},          {Key::left, 0, u"ab"},
                {Key::c, 'c', u"acb"},        {Key::numpadZero, 0, u"ac0b"}, {Key::d, 'd', u"ac0b"},
                {Key::home, 0, u"ac0b"},      {Key::backspace, 0, u"ac0b"},  {Key::erase, 0, u"c0b"},
                {Key::end, 0, u"c0b"},        {Key::erase, 0, u"c0b"},       {Key::backspace, 0, u"c0"},
                {Key::e, '\xE9', u"c0\u00E9"}};
    screen->TakeEvents();
    for (const auto& key : keys) {
        TapKey(key.key, key.character);
        EXPECT_TRUE(edit->GetText() == key.text) << "key " << key.key;
    }
    EXPECT_EQ(screen->TakeEvents(), Events(7, "2 5 0 0"));
    edit->SetText(u"");  // shorter than the caret's place
    TapKey(Key::x, 'x');
    TapKey(Key::enter);
    TapKey(Key::y, 'y');
    EXPECT_TRUE(edit->GetText() == u"x");
    EXPECT_EQ(screen->TakeEvents(), (Events{"2 5 0 0", "2 7 0 0"}));

    auto* number = Find<CWidgetEdit>(3);
    auto* spin = Find<CWidgetSlider>(1);
    Click(150, 210);
    EXPECT_TRUE(number->GetText() == u"1") << "the spin control's";
    TapKey(Key::backspace);
    for (const char c : std::string("0x1205")) {
        TapKey(Key::none, c);
    }
    EXPECT_TRUE(number->GetText() == u"120");
    EXPECT_EQ(spin->GetValue(), 120);
    screen->TakeEvents();
    spin->SetValue(37);
    EXPECT_EQ(number->GetNumber(), 37);
    EXPECT_EQ(screen->TakeEvents(), (Events{"1 4 37 0"}));
}

// ---- Pictures ----

TEST_F(WidgetTypes, APictureIsScaledToItsWidget) {
    Open("BITMAP B 5 100 100 4 4");
    auto* bitmap = Find<CWidgetBitmap>(5);
    CImage picture;
    picture.Create(2, 2, CPixelFormat().SetFromCode(kFormatX8R8G8B8));
    const uint32_t pixels[] = {0xFF0000, 0xFF00FF, 0x0000FF, 0x00FF00};
    std::copy_n(pixels, 4, picture.RowAs<uint32_t>(0));
    bitmap->SetImage(picture);
    Frame();
    const uint32_t background = ShownAt(99, 99);
    EXPECT_EQ(ShownAt(101, 101), 0xFF0000u);
    EXPECT_EQ(ShownAt(102, 101), background) << "magenta is see-through";
    EXPECT_EQ(ShownAt(101, 102), 0x0000FFu);
    EXPECT_EQ(ShownAt(103, 103), 0x00FF00u);
    bitmap->ClearImage();
    Frame();
    EXPECT_EQ(ShownAt(101, 101), background);
}

TEST_F(WidgetTypes, RawPicturesAreReadWhole) {
    Open("");
    const struct {
        std::string file;
        bool shows;
    } cases[] = {{std::string("\2\0\1\0\x12\x34\x56\x78", 8), true},
                 {std::string("\2\0\1\0\x12\x34\x56", 7), false},
                 {std::string("\0\0\1\0", 4), false},
                 {std::string("\2"), false}};
    for (const auto& c : cases) {
        sandbox.Write("carte.raw", c.file);
        plat::test::Boxes().clear();
        CTemplateLine line;
        for (const char* word : {"B", "5", "0", "0", "2", "1", "BITMAP", "carte"}) {
            line.Add(word);
        }
        CWidgetBitmap bitmap(nullptr);
        bitmap.Parse(line);
        bitmap.LoadSprites();
        EXPECT_EQ(bitmap.HasImage(), c.shows);
        EXPECT_EQ(plat::test::Boxes().size(), c.shows ? 0u : 1u);
    }
}

TEST_F(WidgetTypes, ATemplateNamesARawPicture) {
    sandbox.Write("carte.raw", std::string("\2\0\1\0\x12\x34\x56\x78", 8));
    Open("BITMAP A 5 0 0 2 1 BITMAP carte BITMAP B 6 10 0 2 1 BITMAP C 7 20 0 2 1 BITMAP carte");
    EXPECT_TRUE(Find<CWidgetBitmap>(5)->HasImage());
    EXPECT_FALSE(Find<CWidgetBitmap>(6)->HasImage());
    EXPECT_TRUE(Find<CWidgetBitmap>(7)->HasImage());
}
