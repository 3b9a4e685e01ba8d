// What a script says about an event. Words in capitals are the script's keywords.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "adventure/adventure_types.h"
#include "adventure/events/trigger.h"

// Where the player reaches: "HS", "H0", "H1", "H2". The number is part of his animations' names.
enum class Height : int32_t { kGround = 0, kLow = 1, kMiddle = 2, kHigh = 3 };

struct SoundDesc {
    std::string name = {};  // empty: silence
    int32_t volume = 100;   // 0 to 100
};

// ANIM: the event that sets the player's automaton going, and the state with which he is done.
struct AnimationDesc {
    int32_t event = kNone;  // -1 for a name that no event has
    std::string lastState = {};

    bool Exists() const { return event >= 0 && event != kNone && !lastState.empty(); }
};

// What happens at which of the player's states while he uses something. An empty state means the beginning, and for
// what lets go or stops the end.
struct UseTiming {
    std::string takeState = {};  // SYNC: the thing is in his right hand between these two
    std::string releaseState = {};
    std::string effectStartState = {};  // FXSYNC
    std::string effectStopState = {};
    std::string soundState = {};     // SOUND's third value
    std::string effectFrame = {};    // FXFRAME; empty: the entity itself
    bool effectOnAccessory = false;  // FX's ACCESS: it follows the thing in his hand, not him
};

// One for all kinds: each kind takes what it has a use for and ignores the rest.
struct EventDesc {
    Scope scope = Scope::kChapter;
    int32_t id = kNone;
    int32_t area = kNone;
    int32_t camera = kNone;       // forced while the trigger holds
    CEvtTrigger trigger = {};     // PRIMTRIG; one that names no place always holds
    bool active = true;           // STATUS
    bool needsActionKey = false;  // ACTION
    bool persist = false;         // it can happen again
    int32_t chance = 100;         // RANDOM: percent of the tries that succeed
    int32_t delay = 0;            // seconds between two tries

    int32_t comment = kNone;
    bool commentFirst = false;  // COMMENT's PRE: a USE speaks at its beginning, not at its end
    SoundDesc sound = {};
    int32_t effect = kNone;
    int32_t gameEntry = kNone;  // BASEJEU
    int32_t docEntry = kNone;   // BASEDOC

    int32_t entity = kNone;                 // the thing that lies there; of a USE the thing in the player's hand
    std::vector<InventoryItem> items = {};  // what he gets; of a GIVE or USE the first is what he must select
    Height height = Height::kMiddle;
    AnimationDesc animation = {};  // of an ACTION or USE
    bool pause = false;            // an ACTION waits until he is at rest, even without an animation
    UseTiming timing = {};
};

struct DialogueDesc {
    Scope scope = Scope::kChapter;
    int32_t id = kNone;
    int32_t area = kNone;
    int32_t camera = kNone;
    int32_t entity = kNone;     // whom the game database shows; also the partner, when the trigger names nobody
    CEvtTrigger trigger = {};   // PRIMTRIG: here its entity, the partner, attends to the player
    CEvtTrigger talkZone = {};  // SECTRIG: here the player can talk. Its entity is always the partner
    bool active = true;
};
