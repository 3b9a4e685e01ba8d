// The events that move automata from state to state. Automata and programs call them by the names of the event file;
// the engine sends them by code.
#pragma once

#include <cstdint>

class CNodeList;

// The codes that the engine itself sends. Of those with a height, add 0 (the ground) to 3.
namespace AutoEvent {
enum : int32_t {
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

// Appends a node for each line `EVENT code "name"`. A missing file or a bad line is a warning, and false.
bool ReadEventNames(const char* path, CNodeList& names);
