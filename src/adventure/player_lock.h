// Keeps the keys from moving the player while an event, a talk, a combat, a controller or a scene does.
#pragma once

#include <cstdint>
#include <memory>

#include "objects/entity_lists.h"

class CObjMan;

// One share of a character's lock counter. It is given back exactly once, however its holder ends, and to the character
// that it was taken from, never to another who has his id after him. The world must outlive it.
class CPlayerLock {
public:
    CPlayerLock() = default;
    CPlayerLock(const CPlayerLock&) = delete;
    CPlayerLock& operator=(const CPlayerLock&) = delete;
    ~CPlayerLock() { Release(); }

    // Does nothing when it is held already, or when he is missing.
    void Take(CObjMan& objectManager, int32_t who = kPlayerEntity);
    // False when nobody has been set free.
    bool Release();
    bool IsHeld() const { return objects != nullptr; }

private:
    CObjMan* objects = nullptr;
    int32_t character = 0;
    std::weak_ptr<const CEntite> locked;  // one of his forms: they come and go together
};
