// The events that move automata from state to state, and those that wait for an entity's next update.
#pragma once

#include <cstdint>

// The codes that the engine itself sends; the event file may name more. Of those with a height, add 0 (the ground)
// to 3.
namespace AutoEvent {
enum : int32_t {
    none = 0,  // also the code of the "default" transitions
    walk = 1,
    back = 2,
    turnLeft = 3,
    turnRight = 4,
    run = 5,
    openDoor = 7,  // to the leaf
    closeDoor = 8,
    pick = 9,  // and its height
    talk = 13,
    talkMore = 14,
    give = 17,  // and its height
    reachForDoor = 19,
    refuse = 21,
    found = 22,
    explore = 23,  // and its height
    searchCorpse = 27,
    ownBusiness = 28,
    attention = 29,
};
}

// Of all that is posted between two updates, the last order and one turn count.
class CPendingEvents {
public:
    void Post(int32_t event) {
        if (event == AutoEvent::turnLeft || event == AutoEvent::turnRight) {
            turn = turn == AutoEvent::turnLeft ? turn : event;
        } else if (event != AutoEvent::none) {
            order = event;
        }
    }

    // What the automaton is stepped with: a turn only when there is no other order.
    int32_t Event() const { return order != AutoEvent::none ? order : turn; }
    // turnLeft before turnRight, or none.
    int32_t Turn() const { return turn; }

private:
    int32_t order = AutoEvent::none;
    int32_t turn = AutoEvent::none;
};
