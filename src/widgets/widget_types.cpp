#include "widgets/widget_types.h"

#include <algorithm>
#include <iterator>

#include "base/str.h"
#include "widgets/widget_bitmap.h"
#include "widgets/widget_bouton.h"
#include "widgets/widget_commutateur.h"
#include "widgets/widget_edit.h"
#include "widgets/widget_groupe.h"
#include "widgets/widget_hyper.h"
#include "widgets/widget_listbox.h"
#include "widgets/widget_multi.h"
#include "widgets/widget_slider.h"
#include "widgets/widget_statique.h"
#include "widgets/widget_tab.h"

namespace {

template <class Widget>
CWidgetObjet* Make(CSndBank* soundBank) {
    return new Widget(soundBank);
}

constexpr WidgetType kTypes[] = {
    {"BOUTON", Make<CWidgetBouton>},
    {"STATIQUE", Make<CWidgetStatique>},
    {"COMMUTATEUR", Make<CWidgetCommutateur>},
    {"EDIT", Make<CWidgetEdit>},
    {"SLIDER", Make<CWidgetSlider>},
    {"STATIQUEMULTI", Make<CWidgetStatiqueMulti>},
    {"GROUPECOMMUTATEURS", Make<CWidgetGroupeCommutateurs>},
    {"LISTBOX", Make<CWidgetListBox>},
    {"TAB", Make<CWidgetTab>},
    {"STATIQUEMULTIHYPER", Make<CWidgetStatiqueMultiHyper>},
    {"BITMAP", Make<CWidgetBitmap>},
};

}  // namespace

const WidgetType* FindWidgetType(std::string_view keyword) {
    const auto* type = std::find_if(std::begin(kTypes), std::end(kTypes), [=](const WidgetType& candidate) {
        return EqualIgnoringCase(candidate.keyword, keyword);
    });
    return type != std::end(kTypes) ? type : nullptr;
}
