// A moment of play that the game database can show again.
#pragma once

#include <cstdint>
#include <string>

#include "adventure/adventure_types.h"
#include "scene/frame.h"

// The engine notes what happened, when, and who stood where. The quest task adds the side.
struct CBJInfo {
    struct Actor {
        int32_t id = kNone;
        std::string name = {};
        Placement place = {};  // in the world
    };

    int32_t event = kNone;  // or the combat, or the controller
    int32_t sub = kNone;    // a group's sub-event; of a dialogue the option's kind (high half) and id (low half)
    Actor player = {};
    Actor npc = {};
    bool fight = false;
    bool controller = false;

    bool paladin = false;
    StoryPosition position = {0, 0};
    int32_t target = 0;  // of the camera
    int32_t area = 0;
    int32_t module = 0;

    // The block "BJInfo". Places keep three decimals.
    bool Save() const;
    // From the block that the reader is in. What it lacks stays as it is; only the module becomes 1.
    bool Restore();
};
