// What the databases are made of: fiches of numbered pages, with blocks of text and pictures on them.
#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "base/rect.h"
#include "base/str.h"
#include "widgets/text_values.h"

struct CBJInfo;

// What the game changes in a text block, and a save keeps.
struct BlocState {
    BlocState();
    BlocState(bool active, std::unique_ptr<CBJInfo> entry);
    BlocState(BlocState&&) noexcept;
    BlocState& operator=(BlocState&&) noexcept;
    ~BlocState();

    bool active = false;
    std::unique_ptr<CBJInfo> entry;  // the moment of play that the block tells of, or null
};

struct CBDBlocTexte {
    int32_t id = 0;  // also that of its text in the catalog
    CRect rect;
    int32_t fontPercent = 100;  // of the database's font
    TextFlags flags;            // in the game base's ordinary pages, bold gives a bullet
    uint32_t colour = 0;        // 0xAARRGGBB
    uint32_t background = 0;    // unless transparent
    bool transparent = true;
    TextAlignment alignment = kAlignLeft;
    CStr bitmap;  // behind the text; empty for none
    BlocState state;
};

struct CBDBlocImage {
    int32_t id = 0;
    CStr sprite;
    int32_t x = 0;
    int32_t y = 0;
    bool icon = false;  // centred in a frame of the next size; else it has its own
    int32_t width = 0;
    int32_t height = 0;
};

struct CBDPage {
    int32_t number = 0;
    bool viewed = false;
    std::vector<CBDBlocTexte> texts = {};
    std::vector<CBDBlocImage> images = {};
};

constexpr int32_t kNoFiche = -1;
constexpr int32_t kNoPage = -1;

struct CBDFiche {
    CBDPage* FindPage(int32_t number);
    CBDPage& NeedPage(int32_t number);  // makes it when there is none
    CBDBlocTexte* FindBlocTexte(int32_t blockId);
    bool IsPageViewed(int32_t number) const;
    bool HasActiveBlocTexte() const;

    // Each kNoPage when there is none. Turning forward never goes beyond page 10.
    int32_t NextPageNumber(int32_t from) const;
    int32_t PreviousPageNumber(int32_t from) const;
    int32_t LastPageNumber() const;

    int32_t id = 0;
    bool active = true;  // its own flag: CIntBD::IsFicheActive tells whether the reader gets there
    bool underlineLinks = false;
    bool loaded = false;  // its layout file has been read
    std::vector<CBDPage> pages = {};

    // In the document base.
    int32_t theme = 0;
    bool main = false;  // the first of its theme, the summary or the index

    // In the game base.
    bool bulletsDisabled = false;
};
