// Puts shapes into a place. A builder is a small value that stands somewhere in the place and looks along its own z.
#pragma once

#include <cstdint>
#include <initializer_list>

#include "sample/generator/building/place.h"

namespace scenery {

// A hole in a wall.
struct Opening {
    float x;  // of its middle
    float width;
    float sill, top;
    bool arched = false;
};

class CBuilder {
public:
    explicit CBuilder(Place& place) : place(&place) {}

    CBuilder At(const CVector3& position, float heading = kNorth) const;
    // Leaning back by that many degrees.
    CBuilder Tilted(float degrees) const;
    // Its boxes, walls and lathes also stop walkers, whatever their height.
    CBuilder Solid() const;
    // Its shapes are trimmings of the scenery.
    CBuilder Trimming() const;
    // Its shapes only throw a shadow.
    CBuilder Unseen() const;

    void Box(const CVector3& low, const CVector3& high, const Material& material) const;
    // A box whose top can be walked on.
    void Floor(const CVector3& low, const CVector3& high, const Material& material) const;
    // Along x.
    void Wall(const CVector3& low, const CVector3& high, const Material& material,
              std::initializer_list<Opening> openings = {}) const;
    // A convex outline in x and y, from one z to another.
    void Prism(const std::vector<Point2>& outline, float from, float to, const Material& material) const;
    // Squared timber.
    void Beam(const CVector3& from, const CVector3& to, float width, const Material& material) const;
    void Rod(const CVector3& from, const CVector3& to, float fromRadius, float toRadius,
             const Material& material) const;
    // Turned about the upright; each point of the profile is (radius, height).
    void Lathe(const CVector3& foot, const std::vector<Point2>& profile, const Material& material) const;
    // A ball, dented by up to `rough` of its size; `detail` rings from pole to pole.
    void Lump(const CVector3& middle, const CVector3& radii, float rough, const Material& material,
              int detail = 6) const;

    struct Knot {
        CVector3 point;
        Point2 place;
    };
    // A smooth surface through knot(column, row), each from 0 to its count.
    void Sheet(int columns, int rows, const std::function<Knot(int, int)>& knot, const Material& material) const;
    // Loose flat triangles. A spot's place is (a random number for each triangle, 0 at its base to 1 at its last
    // corner).
    void Shreds(const std::vector<Corners>& shreds, const Material& material) const;

    // With a number it also lights the characters, as the lamp of that number.
    void Light(const Lamp& lamp, int number = 0) const;
    void Smoke(const CVector3& from) const;
    // Keeps walkers out, and is not painted.
    void Block(const Patch& patch) const;
    void Enclose(const std::vector<Point2>& clockwise) const;
    void WalkOn(const Corners& corners) const;

    CVector3 ToPlace(const CVector3& point) const { return origin + Turned(point); }
    // 0 to 1, and another after each shape.
    float Chance(uint32_t which) const;

private:
    CVector3 Turned(const CVector3& v) const { return axes[0] * v.x + axes[1] * v.y + axes[2] * v.z; }
    size_t Use(const Material& material) const;
    void Add(const Corners& corners, Triangles::Skin skin) const;
    void Polygon(const std::vector<CVector3>& corners, size_t material) const;
    void Arch(const Opening& opening, float from, float to, const Material& material) const;

    Place* place;
    CVector3 origin;
    Corners axes{{{1, 0, 0}, {0, 1, 0}, {0, 0, 1}}};
    bool solid = false;
    Triangles Scenery::*part = &Scenery::bodies;
};

}  // namespace scenery
