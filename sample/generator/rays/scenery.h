// All that is painted of a place: triangles, what they are made of, and the light.
//
// Metres; y up, z towards the sunset, x to the right of it. Colours are even steps of light, not as a screen shows
// them.
#pragma once

#include <functional>
#include <vector>

#include "sample/generator/paint/shapes.h"
#include "sample/generator/rays/ray_tree.h"

namespace scenery {

// A point of a surface, as its pattern needs it.
struct Spot {
    CVector3 point;
    Point2 place;  // on the surface, in metres; on an upright one y is up
    float seed;    // 0 to 1, another for each shape
};

enum class Finish {
    Matt,
    Grained,  // the same, but x of a spot's place runs along the longer side
    Glowing,  // the colour is light of its own, which lights nothing else
    Water,    // mirrors
};

struct Material {
    CVector3 colour;
    std::function<CVector3(const Spot&, const CVector3& colour)> pattern = nullptr;
    Finish finish = Finish::Matt;

    Material Dyed(const CVector3& newColour) const { return {newColour, pattern, finish}; }
};

struct Triangles {
    struct Skin {
        Corners normals;
        std::array<Point2, 3> places;
        size_t material;
    };
    std::vector<Corners> corners;
    std::vector<Skin> skins;
};

struct Lamp {
    CVector3 position;
    CVector3 colour;      // of its light one metre away
    float reach;          // none arrives beyond
    float radius = 0.1f;  // the larger, the softer its shadows
    float halo = 0;       // how much the air around it shines
};

// Where the last sunlight comes from, and its colour.
constexpr CVector3 kToSun{0.41f, 0.21f, 0.887f};
constexpr CVector3 kSunlight{1.15f, 0.46f, 0.19f};

struct Scenery {
    std::vector<Material> materials;
    Triangles bodies;
    // Grass, flames, panes: they throw no shadow, hide no character, and take the light of what lies behind them.
    Triangles trimmings;
    // They throw a shadow, and nothing else: models stand in their place.
    Triangles unseen;
    std::vector<Lamp> lamps;
    std::vector<CVector3> smokes;  // where each rises from
    CVector3 fill;                 // light that has been thrown back so often that it comes from everywhere
    float mistLevel = -100;        // mist lies a few metres deep on this height
};

}  // namespace scenery
