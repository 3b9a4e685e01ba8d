// What a character carries.
#pragma once

#include <cstdint>
#include <vector>

#include "adventure/adventure_types.h"

// One of a character's inventories: his objects, his subjects of talk, the places that he can travel to.
struct CInventaire {
    int32_t id;
    Scope giver;                        // it is taken back when that ends
    std::vector<int32_t> objects = {};  // in order of arrival; an object may be there twice

    bool Has(int32_t object) const;
    // The first of that id, when there is one.
    void Remove(int32_t object);

    // The block "Inventaire".
    void Save() const;
    // From the block that the reader is in: what that has and he has not yet.
    bool Restore();
};
