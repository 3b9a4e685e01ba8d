// The whole village under the open sky. Its three modules see each other, so they share one scenery and one space:
//
//     z  35 to  45   the shore, 5 m below the green: cottage in the west, jetty, shallows, reed bed in the east
//     z  -4 to   5   the green: hall in the west, well, woodshed and the gate to the shore in the north
//     z -14 to  -4   the lane that climbs from it, at x = 3.6
//     z -22 to -14   the hill, 2.2 m above the green: standing stone in the west, chapel and cabbages in the east
#pragma once

#include "sample/generator/outdoors/land.h"

namespace scenery {

constexpr float kHillLevel = 2.2f;
constexpr float kShoreLevel = -5;
constexpr float kLoch = -5.3f;
constexpr Point2 kStoneFoot{-4.2f, -15.8f};
constexpr Point2 kChapelDoor{8.5f, -17.5f};

CVector3 OnGround(float x, float z);

// All but the chapel, from whose belfry the rest is seen too.
void BuildAroundChapel(const CBuilder& at);

// A place with all of it, and the dusk on its characters. Their lamps: 2 the sunset, 3 the eastern sky; on the green
// 4 the hall, 5 the gate, 6 the lane; on the hill 7 the stone, 8 the chapel; at the shore 9 the cottage, 10 the jetty,
// 11 the gate.
Place OutdoorPlace(const std::string& name, const Patch& extent);

}  // namespace scenery
