// What the engine has to tell the quest task.
#pragma once

#include <cstdint>
#include <vector>

#include "adventure/engine_request.h"

struct Notifications {
    // These hold for one update.
    struct Frame {
        bool exchangeBegun = false;
        bool exchangeEnded = false;
        bool dialogueOpened = false;
        bool dialogueClosed = false;
        int32_t dialoguePartner = kNone;  // of the dialogue that opened
        bool saveRequested = false;
    };

    // The quest task empties the lists after each update.
    std::vector<InventoryItem> newItems;  // to be announced; what the player has is read from PlayerItems
    std::vector<request::SetItemState> itemStates;
    std::vector<int32_t> shownInventories;
    std::vector<int32_t> docEntries;
    std::vector<request::RecordGameEntry> gameEntries;

    Frame frame;

    // The quest task clears it when it has acted.
    bool replayDone = false;
};
