// What the engine has to tell the quest task.
#pragma once

#include <cstdint>
#include <vector>

#include "adventure/engine_request.h"

struct Notifications {
    struct AddedItem {
        InventoryItem item;
        bool quiet;  // without the sound of a new item

        bool operator==(const AddedItem&) const = default;
    };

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
    std::vector<AddedItem> addedItems;
    std::vector<InventoryItem> removedItems;
    std::vector<request::SetItemState> itemStates;
    std::vector<request::InterfaceCommand> interfaceCommands;
    std::vector<int32_t> docEntries;
    std::vector<request::RecordGameEntry> gameEntries;

    Frame frame;

    // The quest task clears these when it has acted.
    bool replayDone = false;
    bool playerClosed = false;  // the player's character has ended with its chapter or quest
};
