// What templates make, and what becomes of templates that are wrong.
#include <gtest/gtest.h>

#include <stdexcept>
#include <string>
#include <vector>

#include "base/errors.h"
#include "support/interface_fixture.h"

namespace {

// Every type of widget, each with all its keywords.
const std::string kEveryType = R"(
MAIN ecran 10 20 700 500 BITMAPS fond
BOUTON HAUT 1 0 0 16 16 BITMAPS pouce 0 0
BOUTON BAS 2 0 0 16 16 BITMAPS pouce 0 0
SLIDER GLISSE 3 100 100 120 16 PARAMS 1 10 1 3 1 1 BITMAPS 0 pouce CURSORZONE 400 64 BOUTONHAUT HAUT 1 BOUTONBAS BAS 1
BOUTON OK 4 5 5 0 0 TEXTE 1 201 216 227 arial 20 0 0 0 0 0 1 1 1 0 BITMAPS leve appuye eteint
 ICONES 0 0 PARAMS 0 COLORAPP 1 2 3 ROLLOVER 104 ANIMS 0 1 15 BULLE 2 0 0 0 0 0 0 0 0 0 1 0 0 1 1 0 0 0 0 0 0
STATIQUE TITRE 5 10 40 200 30 TEXTE 2 201 216 227 arial 20 0 0 0 0 0 1 1 1 0 1 0 2 BORDER 255 0 0 2
SLIDER BARRE 6 0 0 16 100 PARAMS 1 2 1 1 0 1 BITMAPS 0 pouce
STATIQUEMULTI LONG 7 10 200 200 100 TEXTE 3 201 216 227 arial 20 0 0 0 0 0 1 1 0 0 0 2 PARAMS 0 0 ASCENSEUR BARRE
STATIQUEMULTIHYPER LIENS 8 300 200 200 100 TEXTE 3 201 216 227 arial 20 0 0 0 0 0 1 1 0 0 0 2
SLIDER LISTBAR 9 0 0 16 100 PARAMS 1 2 1 1 0 1 BITMAPS 0 pouce
LISTBOX LISTE 10 10 320 200 100 FORMATLIGNE 4 4 0 20 2 COLONNES 0 100 SELECTION 255 200 80 PARAMS 0 ASCENSEUR LISTBAR
SLIDER SPIN 11 0 0 16 30 PARAMS 1 250 1 1 0 1
COMMUTATEUR UN 13 0 0 40 20 BITMAPS leve appuye eteint BITMAPS2 appuye leve eteint TEXTE2 2
COMMUTATEUR DEUX 14 0 0 40 20 BITMAPS leve appuye eteint BITMAPS2 appuye leve eteint
GROUPECOMMUTATEURS ONGLETS 15 0 0 120 24 COMMUTATEURS 2 2 UN DEUX
TAB PAGES 16 300 400 300 80 COMMUTATEURS ONGLETS PAGE 1 Page1 PAGE 2 Page2 PARAMS 1
BITMAP IMAGE 17 600 5 64 48
EDIT NOM 12 10 440 100 30 TEXTE 1 201 216 227 arial 20 0 0 0 0 0 1 1 0 0 0 PARAMS 1 12 CURSOR 255 255 255 20 SPIN SPIN
END
)";

}  // namespace

class Templates : public InterfaceTest {
protected:
    void WritePages() const {
        WriteTemplate("Page1", "MAIN page 0 0 1 1 BOUTON A 21 5 6 0 0 BITMAPS pouce 0 0 END");
        WriteTemplate("Page2", "MAIN page 0 0 1 1 BOUTON B 22 7 8 0 0 BITMAPS pouce 0 0 END");
    }

    // The ids of the widgets that the template makes.
    std::vector<int32_t> WidgetsOf(const std::string& content) const {
        WriteTemplate("Essai", content);
        CWidgetInterface screen("Essai");
        screen.Init();
        std::vector<int32_t> ids;
        for (const CWidgetObjet& widget : screen.GetRoot()->Children()) {
            ids.push_back(widget.GetId());
        }
        return ids;
    }
};

TEST_F(Templates, PlaceEveryTypeOfWidget) {
    WriteTemplate("Tout", kEveryType);
    WritePages();
    auto* screen = new CTracedInterface("Tout");
    const struct {
        int32_t id;
        CRect rect;
    } widgets[] = {
        {0, {10, 20, 709, 519}},                                 // the root's id; its children count from its corner
        {1, {94, 120, 109, 135}},                                // left of the slider
        {2, {229, 120, 244, 135}},                               // right of it
        {3, {110, 120, 229, 135}},                               //
        {4, {15, 25, 54, 44}},                                   // the size of its picture
        {5, {20, 60, 219, 89}},                                  //
        {6, {219, 219, 234, 318}},                               // beside the text
        {7, {20, 220, 219, 319}},                                //
        {8, {310, 220, 509, 319}},                               //
        {9, {219, 339, 234, 438}},                               // beside the list
        {10, {20, 340, 219, 439}},                               //
        {11, {119, 459, 134, 488}},                              // beside the edit field
        {12, {20, 460, 119, 489}},  {13, {323, 398, 362, 417}},  // spread over the group
        {14, {376, 398, 415, 417}}, {15, {310, 396, 429, 419}},  // above the pages
        {16, {310, 420, 609, 499}}, {17, {610, 25, 673, 72}},
        {21, {315, 426, 334, 435}},  // on a page: counted from the tab's corner
        {22, {317, 428, 336, 437}},
    };
    for (const auto& widget : widgets) {
        const CWidgetObjet* found = screen->FindWidget(widget.id);
        ASSERT_TRUE(found) << widget.id;
        const CRect& r = found->GetRect();
        EXPECT_EQ(r, widget.rect) << "widget " << widget.id << ": " << r.left << " " << r.top << " " << r.right << " "
                                  << r.bottom;
    }
    Frame();
}

TEST_F(Templates, EndAndBeginSectionsAtKeywords) {
    using Ids = std::vector<int32_t>;
    const struct {
        const char* content;
        Ids ids;
    } cases[] = {
        {"MAIN m 0 0 9 9 STATIQUE A 1 0 0 9 9 STATIQUE B 2 0 0 9 9 END", {1, 2}},
        {"MAIN m 0 0 9 9 STATIQUE A 1 0 0 9 9 STATIQUE B 2 0 0 9 9", {1}},  // B was never closed
        {"main m 0 0 9 9 statique A 1 0 0 9 9 End STATIQUE B 2 0 0 9 9 END", {1}},
        {"MAIN m 0 0 9 9 REM STATIQUE A 1\n END STATIQUE X 3 REM 5 6 STATIQUE B 2 0 0 9 9 END", {2}},
        {"STATIQUE Edit 1 7 0 9 9 END", {7}},  // a name that is a keyword: an edit field called "1"
        {"STATIQUE A 1 // STATIQUE B 2\nSTATIQUE -5 3 END", {1, 3}},
        {"INCONNU A 1 STATIQUE A 2 INCONNU 7 BITMAPS 0 TEXTE END", {2}},
        {"STATIQUE END", {}},
        {"", {}},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(WidgetsOf(c.content), c.ids) << c.content;
    }
    EXPECT_TRUE(plat::test::Boxes().empty());
}

// A widget that another one names must exist, have the right type and not hold that other one already.
TEST_F(Templates, TakeOnlyWidgetsThatFitAsParts) {
    const struct {
        const char* content;
        std::vector<int32_t> ids;
    } cases[] = {
        {"SLIDER S 1 0 0 9 9 LISTBOX L 2 0 0 9 9 ASCENSEUR S END", {2}},
        {"BOUTON S 1 0 0 9 9 LISTBOX L 2 0 0 9 9 ASCENSEUR S END", {1, 2}},
        {"BOUTON S 1 0 0 9 9 STATIQUEMULTI L 2 0 0 9 9 ASCENSEUR T END", {1, 2}},
        {"MAIN m 0 0 9 9 SLIDER S 1 0 0 9 9 BOUTONHAUT S 1 BOUTONBAS m 1 END", {1}},
        {"BOUTON S 1 0 0 9 9 TAB T 2 0 0 9 9 COMMUTATEURS S END", {1, 2}},
        {"BOUTON S 1 0 0 9 9 GROUPECOMMUTATEURS G 2 0 0 9 9 COMMUTATEURS 99999999 1 S X END", {1, 2}},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(WidgetsOf(c.content), c.ids) << c.content;
    }
}

TEST_F(Templates, SayWhatIsMissing) {
    CWidgetInterface missing("Absent");
    missing.Init();
    ASSERT_EQ(plat::test::Boxes().size(), 1u);
    EXPECT_NE(plat::test::Boxes()[0].text.find(u"Template non trouvé (nom:IntAbsent.txt)"), std::u16string::npos);
    EXPECT_EQ(missing.GetRect(), CRect(0, 0, 0, 0));

    EXPECT_THROW(WidgetsOf("STATIQUE A 7 0 0 9 9 BITMAPS absent END"), std::domain_error);
    EXPECT_STREQ(g_ErrorText.text, "CWidgetObjet::AddSprite : Sprite non trouvé (nom:absent;id_widget:7;id:1) !");

    sandbox.Write("800X600/other.spr", "SPRVASK1 in another form");
    EXPECT_THROW(WidgetsOf("STATIQUE A 7 0 0 9 9 BITMAPS other END"), std::domain_error);
    EXPECT_NE(std::string(g_ErrorText.text).find("in a form that the game does not read"), std::string::npos);
}

TEST_F(Templates, APageCannotHoldItself) {
    WriteTemplate("Page", "MAIN p 0 0 9 9 TAB T 1 0 0 9 9 PAGE 1 Page END");
    CWidgetInterface screen("Page");
    screen.Init();
    EXPECT_EQ(plat::test::Boxes().size(), 1u);
}

// Whatever is cut off or changed in a template: the stated message, or a widget less.
TEST_F(Templates, SurviveDamage) {
    WritePages();
    std::string good = kEveryType;
    good.erase(good.find(" BITMAPS fond"), 13);  // it takes long to load
    int count = 0;
    const auto tryOut = [&](const std::string& content) {
        WriteTemplate("Casse", content);
        CWidgetInterface screen("Casse");
        try {
            screen.Init();
            screen.Run();
            screen.DrawTo(nullptr);
            ++count;
        } catch (const std::domain_error&) {  // a sprite that does not exist
        }
    };
    for (size_t length = 0; length < good.size(); length += 9) {
        tryOut(good.substr(0, length) + " END");
    }
    for (size_t i = 0; i < good.size(); i += 13) {
        std::string content = good;
        content[i] = "9 _-"[i / 13 % 4];
        tryOut(content);
    }
    EXPECT_GT(count, 100);
}
