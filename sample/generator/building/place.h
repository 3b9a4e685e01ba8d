// One place of the sample adventure, which the game knows as a module: what is painted of it, what stops a walker, and
// the boxes, triggers and cameras that the decor scripts name by their numbers.
//
// The space is the scenery's. A Point2 is a place on the map, (x, z). Headings are degrees clockwise from +z, the
// north.
#pragma once

#include <string>
#include <vector>

#include "sample/generator/rays/scenery.h"

namespace scenery {

constexpr float kNorth = 0, kEast = 90, kSouth = 180, kWest = 270;

// A rectangle of the map.
struct Patch {
    Point2 low, high;

    bool Holds(Point2 p) const { return p.x >= low.x && p.x <= high.x && p.y >= low.y && p.y <= high.y; }
};

// Upright walls along a closed line, about `level`. Walkers stay on its left: inside when it runs counter-clockwise.
struct Barrier {
    std::vector<Point2> line;
    float level;
    int number = 0;  // that of a COLLI line, for those that scripts switch together
};

// A patch from the floor to above a walker's head.
struct Volume {
    int number;
    Patch patch;
    float level = 0;
};

struct Box {
    int number;
    CVector3 position;
    float heading = kSouth;
};

struct Camera {
    int number;
    CVector3 eye;
    CVector3 target;  // what it looks at while it follows nobody
    bool packed = false;
};

struct Waypoint {
    int number;
    CVector3 position;
    std::vector<int> links = {};  // each also leads back
    std::string module = {};      // for the stand-in of another module's waypoint
};

// What lights the characters.
struct StageLamp {
    int number;
    Lamp lamp;
};

// Stops the light of the lamps that a decor script names by SLIGHT.
struct Screen {
    CVector3 low, high;
};

struct Place {
    std::string name;
    Scenery scenery = {};

    std::vector<Corners> floors = {};
    std::vector<Barrier> barriers = {};
    // The collision mesh holds only the floors and barriers that reach into this.
    Patch extent{{-100, -100}, {100, 100}};

    std::vector<Camera> cameras = {};
    std::vector<Volume> zones = {};  // of the camera with that number; it may have several
    std::vector<Volume> triggers = {};
    std::vector<Box> boxes = {};
    std::vector<Waypoint> waypoints = {};

    CVector3 ambient = {};  // on the characters, as a screen shows it: lamp 1
    std::vector<StageLamp> stageLamps = {};
    CVector3 shadowDirection{0.3f, -1, 0.3f};
    std::vector<Screen> screens = {};
    std::vector<Patch> shades = {};  // where characters go dark
};

}  // namespace scenery
