// What a script says about its fights.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "adventure/adventure_types.h"

struct CFighter {
    int32_t id;  // of the entity; the first fighter of a combat is always the player, whatever stands here
    int32_t box;
    int32_t leftWeapon = kNone;
    int32_t rightWeapon = kNone;
    std::string state = {};  // of his automaton: he is sent there, and the combat waits for its end
    bool dies = false;
    std::string sound = {};
    int32_t volume = 100;
};

struct CombatDesc {
    Scope scope;
    int32_t id;
    int32_t area;
    std::vector<CFighter> fighters;
    int32_t camera = kNone;
    int32_t target = kNone;  // whom that camera follows
};

// Picking the object starts the combat, with the weapon in the player's right hand.
struct CFightChoice {
    int32_t object;
    int32_t combat;
    int32_t weapon = kNone;
};
