// What is somebody's own, wherever he is met and however many scripts have loaded him.
#pragma once

#include <cstdint>
#include <vector>

#include "adventure/objects/perso_effects.h"

class CObjMan;
class CStr;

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

// His inventories, his effects and his entity. The world has that while he is in the current area.
class CPersona {
public:
    CPersona(CObjMan& objects, int32_t id) : effects(objects, id), objects(objects), id(id) {}
    CPersona(const CPersona&) = delete;
    CPersona& operator=(const CPersona&) = delete;
    ~CPersona() { Leave(); }

    CPersoEffects effects;
    uint32_t lastPlayed = 0;  // the higher, the later a script has named him as the player; 0: never

    // Null without it. He has one of each id.
    CInventaire* FindInventory(int32_t inventory);
    // The one that he has, or a new one. It is his until `giver` ends.
    CInventaire& AddInventory(Scope giver, int32_t inventory);
    void RemoveInventory(int32_t inventory);
    // Inventories and effects.
    void TakeBack(Scope giver);

    bool IsHere() const { return isHere; }
    // False when the area has no place for him.
    bool Enter(int32_t box, int32_t area);
    void Leave();

    // Into one of his records.
    void Save() const;
    // From a record that a script of that scope has made. In older saves several may have their share.
    bool Restore(Scope scope);

private:
    bool RestoreBlock(const CStr& className, Scope scope);

    CObjMan& objects;
    const int32_t id;
    std::vector<CInventaire> inventories;
    bool isHere = false;
};
