// Keeps the keys from moving the player while an event, a talk, a combat or a controller does.
#pragma once

#include <cstdint>

class CObjMan;

// One share of the player's lock counter. It is given back exactly once, however its holder ends, and to the character
// that it was taken from. The world must outlive it.
class CPlayerLock {
public:
    CPlayerLock() = default;
    CPlayerLock(const CPlayerLock&) = delete;
    CPlayerLock& operator=(const CPlayerLock&) = delete;
    ~CPlayerLock() { Release(); }

    // Does nothing when it is held already, or without a player.
    void Take(CObjMan& objectManager);
    void Release();
    bool IsHeld() const { return objects != nullptr; }

private:
    CObjMan* objects = nullptr;
    int32_t character = 0;
};
