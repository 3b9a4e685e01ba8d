// The two illustrated databases of a game, and the entries that the story unlocks in them.
#pragma once

#include "screens/databases/int_base_doc.h"
#include "screens/databases/int_base_jeu.h"

class CAEngine;

class CDatabases {
public:
    // The diary is a task from now on, asleep until it is opened.
    CDatabases(bool paladin, int32_t quest);

    CIntBaseDoc documents;
    CIntBaseJeu diary;

    // Each takes the engine's new entries, and tells whether there were any.
    bool UpdateDocDatabase(CAEngine& engine);
    bool UpdateGameDatabase(CAEngine& engine);

    bool Save() const { return documents.Save() && diary.Save(); }
    void Restore();
};
