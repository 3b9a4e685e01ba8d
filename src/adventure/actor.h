// Who stands where, for the game database.
#pragma once

#include "adventure/bj_info.h"

class CObjMan;

// Without a name. One that is not in the world stands at its origin.
CBJInfo::Actor ActorOf(const CObjMan& objects, int32_t entity);
