// The first room of the sample adventure: a hall of the village, built of boxes. The panoramas are painted by casting
// rays at them, and the module's scene file makes walls of them that the characters bump into.
//
// Metres, y down, the floor at y = 0; x from -5 to 5 and z from -4 to 4 between the walls.
#pragma once

#include <string>
#include <vector>

#include "base/vector.h"

enum class RoomPattern {
    Plain,
    Stones,   // cut blocks with mortar between them
    Flags,    // the floor's large slabs
    Planks,   // along the box's longest side
    Plaster,  // whitewash, a little uneven
    Cloth,    // stripes and a border
    Glow,     // shines by itself and needs no light: sky, fire, candles
};

struct RoomBox {
    CVector3 low;
    CVector3 high;
    CVector3 colour;  // red, green and blue, 0 to 1
    RoomPattern pattern = RoomPattern::Plain;
    bool solid = true;  // characters bump into it
};

// Full strength up to `start`, none from `end` on.
struct RoomLamp {
    CVector3 position;
    CVector3 colour;
    float start;
    float end;
};

const std::vector<RoomBox>& RoomBoxes();
const std::vector<RoomLamp>& RoomLamps();

// What the lamps leave in the shade gets this much.
constexpr CVector3 kRoomAmbient{0.20f, 0.19f, 0.22f};

// The eye of the room's camera; the panorama is painted from here.
constexpr CVector3 kRoomEye{-1.2f, -1.75f, -1.0f};

// The unlit colour of a point on the box's surface, with its pattern.
CVector3 RoomColour(const RoomBox& box, const CVector3& point);

// The module's scene file: walls, zone and trigger volumes, waypoints, lamps and the camera, by the names that the
// world looks for.
std::string WriteRoomScene();
