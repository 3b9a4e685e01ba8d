// The placed entities, in a list for each kind.
#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <vector>

class CEntite;

constexpr int32_t kPlayerEntity = -1;

// Saves hold these numbers.
enum class EntityList : int32_t {
    kCharacters = 0,  // the first is the player
    kDecorObjects = 1,
    kLayerObjects = 2,       // the life of a place: present by chance, driven by a program
    kFixedDecorObjects = 3,  // drawn into the panorama
    kObjects = 4,            // what hands can hold
    kDoorLeaves = 5,
    kAlterEgos = 6,  // the forms that characters do not have just now; never searched, stepped or drawn
};

// In the order in which they are searched and stepped.
constexpr EntityList kPlacedLists[] = {EntityList::kCharacters,   EntityList::kDecorObjects,
                                       EntityList::kLayerObjects, EntityList::kFixedDecorObjects,
                                       EntityList::kObjects,      EntityList::kDoorLeaves};

// The id of an entity that a line of the decor script has placed. Those of the database lie below all of them.
constexpr int32_t DecorEntityId(EntityList list, int32_t lineId) {
    return static_cast<int32_t>(100000u * static_cast<uint32_t>(list) + static_cast<uint32_t>(lineId));
}

using EntityVector = std::vector<std::unique_ptr<CEntite>>;

class CEntityLists {
public:
    CEntityLists();
    ~CEntityLists();

    const EntityVector& operator[](EntityList list) const { return lists[static_cast<size_t>(list)]; }

    CEntite* Player() const;
    // Both know kPlayerEntity.
    CEntite* Find(int32_t id) const;
    CEntite* FindIn(EntityList list, int32_t id) const;
    CEntite* FindByName(const char* name) const;  // in any case

    CEntite& Add(EntityList list, std::unique_ptr<CEntite> entity);
    // These take entities that stand in the lists which they speak of.
    void Delete(EntityList list, const CEntite& entity);
    void MakePlayer(const CEntite& character);
    void SwapForms(const CEntite& character, const CEntite& alterEgo);

    // The placed entities, for a walk during which waiters may add and delete. Until its end, one that is deleted only
    // leaves its list and is switched off: colliders and callers still point into it.
    std::vector<CEntite*> BeginWalk();
    void EndWalk();

private:
    EntityVector& List(EntityList list) { return lists[static_cast<size_t>(list)]; }
    EntityVector::iterator Position(EntityList list, const CEntite& entity);

    std::array<EntityVector, 7> lists;
    bool isWalked = false;
    EntityVector deleted;
};
