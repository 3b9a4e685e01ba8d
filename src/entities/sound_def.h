// A sound that an entity carries, as the entity database describes it.
#pragma once

#include <cstdint>
#include <string>

// The database holds these numbers.
enum class EntitySoundKind : int32_t {
    kAmbient = 0,       // by chance, at intervals
    kRandomSet = 1,     // one of all these at a time
    kStateAmbient = 2,  // the same two, only during their state
    kStateRandomSet = 3,
    kTransition = 4,  // when its state begins or ends
};

struct EntitySoundDef {
    EntitySoundKind kind = EntitySoundKind::kAmbient;
    int32_t id = 0;
    std::string file;           // without ".wav"
    int32_t volume = 100;       // 0 to 100
    int32_t probability = 100;  // percent; in a set, its weight
    int32_t interval = 0;       // seconds; in a set, the silence after it
    bool enabled = true;
    std::string state = {};
    bool onEnter = false;   // a transition sound: as its state begins, else as the animation ends
    bool loopMode = false;  // a transition sound: an interval of 1 means that it loops
};
