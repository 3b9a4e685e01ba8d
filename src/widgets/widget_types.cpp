#include "widgets/widget_types.h"

#include <algorithm>
#include <iterator>

#include "base/str.h"
#include "widgets/widget_bouton.h"
#include "widgets/widget_edit.h"
#include "widgets/widget_hyper.h"
#include "widgets/widget_listbox.h"
#include "widgets/widget_multi.h"
#include "widgets/widget_slider.h"
#include "widgets/widget_statique.h"

namespace {

template <class Widget>
CWidgetObjet* Make(CSndBank* soundBank) {
    return new Widget(soundBank);
}

constexpr WidgetType kTypes[] = {
    {"BOUTON", Make<CWidgetBouton>},
    {"STATIQUE", Make<CWidgetStatique>},
    {"EDIT", Make<CWidgetEdit>},
    {"SLIDER", Make<CWidgetSlider>},
    {"STATIQUEMULTI", Make<CWidgetStatiqueMulti>},
    {"LISTBOX", Make<CWidgetListBox>},
    {"STATIQUEMULTIHYPER", Make<CWidgetStatiqueMultiHyper>},
};

}  // namespace

const WidgetType* FindWidgetType(std::string_view keyword) {
    const auto* type = std::find_if(std::begin(kTypes), std::end(kTypes), [=](const WidgetType& candidate) {
        return EqualIgnoringCase(candidate.keyword, keyword);
    });
    return type != std::end(kTypes) ? type : nullptr;
}
