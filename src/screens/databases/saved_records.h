// The blocks that the databases write into a save. Each answers whether all went well so far.
#pragma once

#include "screens/databases/pending_states.h"

// The classes of the blocks that are read again by name.
constexpr const char* kDocFicheClass = "CBDFicheBaseDoc";
constexpr const char* kGameFicheClass = "CBDFicheBaseJeu";
constexpr const char* kPendingPageClass = "CPageInfos";
constexpr const char* kPendingBlockClass = "CBlocTexteInfos";

bool SaveDocFiche(const CBDFiche& fiche);   // with its pages
bool SaveGameFiche(const CBDFiche& fiche);  // with its pages, their blocks of text and their entries
bool SavePendingPage(const CPageInfos& state);
bool SavePendingBlock(int32_t blockId, const BlocState& state);
