// A door: whether it is open, locked or moving. What is seen of it is its leaf, an entity whose automaton has the
// states "open" and "close".
#pragma once

#include <cstdint>

#include "framework/waiter_token.h"

class CEntite;
struct DoorRecord;
struct DoorState;

class CPorte {
public:
    // The leaf must outlive it.
    CPorte(const DoorRecord& record, CEntite& leaf, int32_t approachAngle);
    CPorte(const CPorte&) = delete;
    CPorte& operator=(const CPorte&) = delete;
    ~CPorte();

    const int32_t id;
    const int32_t trigger;        // the game trigger from which it is opened
    const int32_t approachAngle;  // how many degrees the player may look past its handle
    CEntite& leaf;
    bool locked;
    CWaiterToken reach;  // for the player's hand to be at the handle

    // False when it is locked, moves, or is so already.
    bool Open(bool immediate) { return Swing(true, immediate); }
    bool Close(bool immediate) { return Swing(false, immediate); }
    // At once, whatever it was doing.
    void Reset(const DoorState& state);

    // While it moves, it still is what it was.
    bool IsOpen() const { return open; }
    bool IsMoving() const { return moving; }

    // The block "Porte". A door that moves is written as it will end.
    bool Save() const;

private:
    bool Swing(bool toOpen, bool immediate);
    void JumpTo(bool toOpen);
    void StopMoving();

    bool open = false;
    bool moving = false;
    CWaiterToken swing;
};
