// What templates make, and what becomes of templates that are wrong.
#include <gtest/gtest.h>

#include <stdexcept>

#include "support/damage.h"
#include "support/interface_fixture.h"
#include "widgets/interface_template.h"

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
EDIT NOM 12 10 440 100 30 TEXTE 1 201 216 227 arial 20 0 0 0 0 0 1 1 0 0 0 PARAMS 1 12 CURSOR 255 255 255 20 SPIN SPIN
END
)";

}  // namespace

class Templates : public InterfaceTest {};

TEST_F(Templates, PlaceEveryTypeOfWidget) {
    WriteTemplate("Tout", kEveryType);
    auto* screen = new CTracedInterface("Tout");
    const struct {
        int32_t id;
        CRect rect;
    } widgets[] = {
        {0, {10, 20, 709, 519}},     // the root's id; its children count from its corner
        {1, {94, 120, 109, 135}},    // left of the slider
        {2, {229, 120, 244, 135}},   // right of it
        {3, {110, 120, 229, 135}},   //
        {4, {15, 25, 54, 44}},       // the size of its picture
        {5, {20, 60, 219, 89}},      //
        {6, {219, 219, 234, 318}},   // beside the text
        {7, {20, 220, 219, 319}},    //
        {8, {310, 220, 509, 319}},   //
        {9, {219, 339, 234, 438}},   // beside the list
        {10, {20, 340, 219, 439}},   //
        {11, {119, 459, 134, 488}},  // beside the edit field
        {12, {20, 460, 119, 489}},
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
