// The links in a fiche's texts: "@12,3[the old tower]" leads to page 3 of fiche 12. Without a page it is page 1.
#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "screens/databases/history.h"
#include "widgets/widget_hyper.h"

struct LinkState {
    bool active = false;  // the reader may go there
    bool visited = false;
};

// What a hypertext widget needs.
struct FicheText {
    bool HasOnlyDeadLinks() const;  // false without any

    std::u16string text;  // the words of a link are joined by '#'
    std::vector<HyperLinkDescriptor> links;
};

// A link with nothing between its brackets vanishes. From an '@' that lacks a bracket on, the text is plain.
FicheText ParseFicheMarkup(std::u16string_view markup, const std::function<LinkState(FichePage)>& lookUp);
