// Finds the triangles that a ray meets: a tree of boxes, four of which are tested at once.
#pragma once

#include <array>
#include <span>
#include <vector>

#include "base/vector.h"

namespace scenery {

struct Ray {
    CVector3 from;
    CVector3 direction;

    CVector3 At(float way) const { return from + direction * way; }
};

struct Hit {
    float way;          // in lengths of the ray's direction
    int triangle = -1;  // none
    float second = 0;   // the shares of its second and third corner in the point
    float third = 0;

    explicit operator bool() const { return triangle >= 0; }
};

using Corners = std::array<CVector3, 3>;

// Triangles are met from both sides.
class CRayTree {
public:
    explicit CRayTree(std::span<const Corners> triangles);

    Hit Nearest(const Ray& ray, float limit) const { return Cast<false>(ray, limit); }
    bool Blocks(const Ray& ray, float limit) const { return static_cast<bool>(Cast<true>(ray, limit)); }

private:
    static constexpr int kLanes = 4;
    using Floats = float __attribute__((vector_size(kLanes * sizeof(float))));

    struct Node {
        Floats sides[2][3];    // the low and the high one along each axis
        int children[kLanes];  // a node, or the complement of a leaf's number
    };
    struct Leaf {
        Floats corner[3], toSecond[3], toThird[3];
        int triangles[kLanes];

        void Meet(const Ray& ray, Hit& hit) const;
    };
    struct Item;

    int AddNode(std::span<Item> items, std::span<const Corners> triangles);
    int AddLeaf(std::span<const Item> items, std::span<const Corners> triangles);
    template <bool kAnyWillDo>
    Hit Cast(const Ray& ray, float limit) const;

    std::vector<Node> nodes;
    std::vector<Leaf> leaves;
};

}  // namespace scenery
