// Turns the blocks of one page into widgets of a database.
#pragma once

#include <vector>

#include "screens/databases/fiche.h"

class CCatalog;
class CIntBD;
class CWidgetObjet;
class CWidgetStatiqueMultiHyper;
struct DatabaseSetup;
struct HyperLinkStyle;

HyperLinkStyle MakeLinkStyle(bool underline);

// Sprites that are missing are left out.
class CPageBuilder {
public:
    struct TextLook {
        bool underlineLinks;
        bool plain;          // without smoothing, shadows and bitmaps
        bool hideDeadLinks;  // a block does not show when all its links lead to locked fiches
    };

    // The widgets that join the database's root are noted in `made`.
    CPageBuilder(CIntBD& base, const DatabaseSetup& setup, const CCatalog& catalog, std::vector<CWidgetObjet*>& made)
        : base(base), setup(setup), catalog(catalog), made(made) {}

    // Each active block in its own rectangle, with its links.
    void PlaceTexts(const CBDPage& page, const TextLook& look);
    // The first block is the title; the others follow each other in the body, a locked one as lines of dots. Either
    // widget may be null.
    void FlowTexts(const CBDPage& page, CWidgetObjet* title, CWidgetStatiqueMultiHyper* body, bool bulletsEnabled);
    void PlacePictures(const CBDPage& page, const char* folder);  // null: the toolkit's

private:
    CWStr GetText(const CBDBlocTexte& block) const;
    void PlaceText(const CBDBlocTexte& block, const TextLook& look);
    CWidgetObjet* MakeBullet(const CBDBlocTexte& block, int32_t x, int32_t y, bool enabled) const;
    void Add(CWidgetObjet* widget);

    CIntBD& base;
    const DatabaseSetup& setup;
    const CCatalog& catalog;
    std::vector<CWidgetObjet*>& made;
};
