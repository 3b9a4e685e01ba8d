// The files of a small world. Places are (x, z) in metres; "north" is -z, which an unturned box faces.
//
// kVillage, a landscape of two modules
//   kYard, from (-10, -10) to (10, 10). Camera 1 has the zone south of z = -1, camera 2 the one north of z = 1; camera
//   3 has none and is disabled.
//     entries    1 (0, 5) north; 2 (-3, -4) south, from the hall; 5 (7, 0) west
//     boxes      1 (0, 5) north; 2 (0, 2) south, facing 1; 3 (3, 5) north; 4 (-3, 5) north; 5 (0, 4.2), at arm's
//                length before 1; 6 (-5, 5) west, before the teleport; 7 (8, 0) east, before the passage; 8 (0, -5)
//                north, before the door; 9 (0, 0) north, in trigger 1
//     trigger 1 from (-1, -1) to (1, 1); trigger 2 on both sides of the door
//     door 1, shut, in a wall along z = -6; behind it, from z = -8.5 on, zone exit 1 to the hall
//     module exit 1, an open passage to the lane at x = 10; teleport 1, west of x = -7, to entry 4
//     decor object 1, a crate at (-6, 0); fixed decor object 2, a crate at (6, -3); obstacle 1, a pillar at (6, 8)
//   kLane, from (10, -5) to (30, 10). Camera 1 has all of it.
//     entries    3 (13, 0) east; 4 (25, 5) north
//     boxes      21 (20, 0) west; 22 (26, 0) east, before module exit 3
//     module exit 2, the open passage back; module exit 3, east of x = 28, puts the walker on entry 1
//   Destination 1 leads to the moor; destination 2 does too, and is disabled.
// kHall (an interior in the village), kMoor (a landscape) and kFightZone share one room of one module, with camera 1:
//     entry      1 (0, 2) north; in the fight zone it is entry 3
//     boxes      1 (0, 2) north; 2 (0, -1) south; 3 (3, 0) north; 4 (0, 2.5) south; trigger 1 around (0, -1)
//     in the hall, south of z = 4, landscape exit 1 to entry 2 of the village
//
// Who and what can be placed: support/figure_files.h, and the walkers kFightZonePeople. The panoramas are black and far
// away, and take next to no time to read.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "support/figure_files.h"

struct WorldSetup;

namespace place {

constexpr int32_t kVillage = 2;  // where a quest starts
constexpr int32_t kMoor = 3;
constexpr int32_t kHall = 5;
constexpr int32_t kFightZone = 112;
constexpr int32_t kFightZonePeople[] = {108, 109, 540, 600};

// Modules.
constexpr int32_t kYard = 1;
constexpr int32_t kLane = 2;
constexpr int32_t kRoom = 1;

}  // namespace place

struct WorldExtras {
    std::vector<int32_t> quests = {0};  // all have the same decor
    std::string entitySections = {};    // for the end of "Objets/Entite.cfg"
    std::string yardLines = {};         // for the yard's entry in the decor script
    std::string decorSections = {};     // for the end of it; the modules' files are "YARD", "LANE" and "ROOM"
    // From the yard's middle round by (5, 5) to the lane's. Without them every walk is straight.
    bool waypoints = false;
};

// Into "Decor/", "Warps/" and "Objets/" of the sandbox. What it returns makes a CEng on them.
WorldSetup WriteWorldFiles(const plat::test::Sandbox& sandbox, const WorldExtras& extras = {});
