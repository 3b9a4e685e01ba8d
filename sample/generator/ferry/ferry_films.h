// The story's films, all of the ferry on the loch.
#pragma once

#include "sample/generator/reel/film.h"

// Dunnic calls, nothing answers, and the mist takes him.
Film FerryLost();
CMix PlayFerryLost(float seconds);

// The sound spreads over the water, and he comes home to those who wait on the jetty.
enum class Beacon { Stone, Bell };
Film FerryHome(Beacon beacon);
CMix PlayStoneCall(float seconds);
CMix PlayBellCall(float seconds);
