// What a save or the game has said about pages and blocks that no layout file has made yet.
#pragma once

#include <map>
#include <vector>

#include "screens/databases/fiche.h"

struct CPageInfos {
    int32_t fiche;
    int32_t page;
    bool viewed;
};

struct PendingStates {
    // Hands a fiche that has just been read its states, and forgets them.
    void ApplyTo(CBDFiche& fiche);

    std::vector<CPageInfos> pages;        // of two for one page the first counts
    std::map<int32_t, BlocState> blocks;  // by the block's id
};
