// One turn of a conversation.
#pragma once

#include <cstdint>
#include <vector>

#include "adventure/adventure_types.h"

struct CDialExchange {
    int32_t line = kNone;   // the player's, in the chapter's catalog
    int32_t reply = kNone;  // the partner's
    std::vector<InventoryItem> gifts = {};
};
