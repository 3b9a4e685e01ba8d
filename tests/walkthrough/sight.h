// What the player may know of the game in progress. Each throws Stuck when there is no such thing.
#pragma once

#include <cstdint>
#include <string>

#include "base/vector.h"
#include "game/quest/quest.h"

class CEvent;

namespace sight {

IQuest& Quest();
CObjMan& Objects();
const CEvent& Event(int32_t id);
bool IsIn(QuestPhase phase);
int32_t Area();

// The view shows, no scene is played, and the heroine stands and would obey a key.
bool IsFree();
bool IsAtRest();
// Lines of a talk are being exchanged.
bool IsTalking();

CVector3 HeroinePlace();
CVector3 EntityPlace(int32_t id);
// Degrees from where she looks, positive to her left.
float Bearing(const CVector3& point);
float LevelDistance(const CVector3& a, const CVector3& b);

// For the message of a failure. Never throws.
std::string Whereabouts();

}  // namespace sight
