// A model while it is made: patches of surface on the joints of a rig, each with the paint that its texture gets.
#pragma once

#include <functional>
#include <optional>
#include <vector>

#include "sample/generator/cast/workshop/rig.h"

// A point of a patch. u runs round a tube from back to back, 0.5 in front; v runs along it, from 0 to 1.
struct Spot {
    float u, v;
    CVector3 at;
};
using Paint = std::function<CVector3(const Spot&)>;

struct Knot {
    CVector3 at;
    int joint = kRoot;
    CVector3 normal;
};

// A grid of knots. Outside is where the cross product of the way along a row and the way down a column points.
struct Patch {
    int columns;
    std::vector<Knot> knots;
    Paint paint;
    float detail = 1.0f;  // more gives it a larger share of the texture

    int Rows() const { return static_cast<int>(knots.size()) / columns; }
    const Knot& At(int column, int row) const { return knots[static_cast<size_t>(row * columns + column)]; }
};

struct Ring {
    CVector3 centre;
    float width;         // radius along x
    float depth = 0.0f;  // the other radius; 0 = the same
    int joint = -1;      // -1 = the joint of the ring before
};

struct Block {
    CVector3 low, high;
};

class CModel {
public:
    enum class Kind {
        Skinned,  // one mesh over bones
        Rigid,    // a mesh for each joint; a patch may not reach over two
    };

    CModel(Kind kind, Rig rig) : kind(kind), rig(std::move(rig)) {}

    // What follows is fixed to this joint, as long as its rings name no other.
    CModel& On(int newJoint);

    // All of these return a patch that stays valid until the next is added.
    Patch& AddSurface(int columns, int rows, const std::function<CVector3(float u, float v)>& surface, Paint paint);
    // Level rings from the top down, closed at both ends.
    Patch& AddStack(const std::vector<Ring>& rings, Paint paint, int sides = 10);
    // Rings across a path, closed at both ends.
    Patch& AddTube(const std::vector<Ring>& rings, Paint paint, int sides = 7);
    Patch& AddBall(const CVector3& centre, const CVector3& radii, Paint paint, int sides = 8);
    // A thin ring that stands upright, open toward the front.
    Patch& AddLoop(const CVector3& centre, float radius, float thickness, Paint paint);
    void AddBlock(const Block& block, const Paint& paint);

    Kind kind;
    Rig rig;
    std::vector<Patch> patches;
    // Of a rigid model: the box that nobody can walk through, in the space of its last joint that has a mesh.
    std::optional<Block> obstacle;

private:
    struct Axes {
        CVector3 across, behind;
    };
    Patch& AddRings(std::vector<Ring> rings, std::vector<Axes> axes, Paint paint, int sides);
    Patch& Add(Patch patch);

    int joint = kRoot;
};

// A rigid model with the one joint "body" under its root, to which all is fixed.
CModel PlainThing();
constexpr int kBody = 1;
