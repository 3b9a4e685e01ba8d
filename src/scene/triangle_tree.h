// A tree of boxes over the faces of a collision mesh: finds the few faces near a box or a segment.
#pragma once

#include <cstdint>
#include <functional>
#include <span>
#include <vector>

#include "base/vector.h"
#include "scene/bounds.h"

class CMeshInstance;
struct TreeTriangle;

// Callers keep it from query to query, so that its storage lives on.
struct CTriangleTreeQuery {
    std::vector<uint16_t> Faces;           // what the last query found
    std::function<void(uint16_t)> OnFace;  // takes the faces instead, when it is set
};

class CTriangleTree {
public:
    // Over all faces of the mesh, in the place of what was there.
    void Build(const CMeshInstance& mesh, uint32_t leafSize = 1);

    // The faces of every leaf whose box meets the given one or the segment. Boxes that only touch meet.
    void QueryBox(CTriangleTreeQuery& query, const BoundingBox& box) const;
    void QuerySegment(CTriangleTreeQuery& query, const CVector3& a, const CVector3& b) const;

private:
    // Each node is followed by its left and then its right subtree.
    struct Node {
        BoundingBox box;
        uint32_t next;                  // the node after the subtree
        uint32_t firstFace, faceCount;  // in `faces`; inner nodes have none
    };

    void Split(std::span<TreeTriangle> triangles, const BoundingBox& box, uint32_t leafSize);
    template <class Meets>
    void Query(CTriangleTreeQuery& query, Meets meets) const;

    std::vector<Node> nodes;
    std::vector<uint16_t> faces;  // leaf after leaf
};
