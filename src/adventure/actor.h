// Who stands where, for the game database.
#pragma once

#include "adventure/bj_info.h"

class CEng;
class CObjMan;

// Without a name. One that is not in the world stands at its origin.
CBJInfo::Actor ActorOf(const CObjMan& objects, int32_t entity);

// Adds what a replay needs to find its way back to this moment. That cannot wait for the database: a script may end
// the quest in the same frame.
CBJInfo WithContext(CBJInfo moment, const CEng& world, StoryPosition position);
