// How the game bar shows the things of the player's inventories.
#pragma once

#include <string>

#include "adventure/adventure_types.h"
#include "base/catalog.h"
#include "shell/icon_table.h"

class CItemIcons {
public:
    // The side's icon table and the three catalogs of captions. False, after a warning, when one of them is missing.
    bool Load(bool paladin);

    std::string SpriteName(InventoryItem item) const;
    CWStr Caption(InventoryItem item) const;  // empty for an item that has none

private:
    CIconTable table;
    CCatalog captions[CIconTable::kPageCount];
};
