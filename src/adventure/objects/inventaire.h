// What a character carries.
#pragma once

#include <cstdint>
#include <vector>

// One of a character's inventories: his objects, his subjects of talk, the places that he can travel to.
struct CInventaire {
    int32_t id;
    std::vector<int32_t> objects = {};  // in order of arrival; an object may be there twice

    bool Has(int32_t object) const;
    // The first of that id, when there is one.
    void Remove(int32_t object);

    // The block "Inventaire".
    void Save() const;
    // From the block that the reader is in.
    bool Restore();
};
