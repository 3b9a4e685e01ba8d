// What passes between the event server and its events.
#pragma once

#include "adventure/adventure_types.h"
#include "adventure/engine_request.h"

class CDialInfos;
class CEng;
class CObjMan;
class CPerso;
class CSndBank;

// What events act through. The server's, and alive as long as any of them.
struct EventServices {
    CEng& world;
    CObjMan& objects;
    CSndBank* soundBank;  // null without sound
    RequestQueue& requests;
    const StoryPosition& position;
};

// What events see of one frame.
struct EventFrame {
    const CPerso* player = nullptr;         // null when he is not in the area; no event is tested then
    const CDialInfos* dialInfos = nullptr;  // the chapter's, or null
    float elapsed = 0.0f;                   // seconds
    bool isPlayerFree = false;              // neither locked nor in a fight; else there is no action key
    bool actionKey = false;
    bool returnKey = false;
    Selection selection = kNoSelection;
};

enum class EventResult {
    kIdle,
    kInProgress,  // the event keeps the focus
    kReplayDone,
};
