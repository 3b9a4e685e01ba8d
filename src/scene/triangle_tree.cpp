#include "scene/triangle_tree.h"

#include <algorithm>
#include <cstdlib>

#include "scene/collide.h"
#include "scene/mesh_instance.h"

// A face while the tree is built.
struct TreeTriangle {
    CVector3 corners[3];
    CVector3 centroid;
    uint16_t face;
    bool isLeft;
};

namespace {

// The normals of the planes that may cut a set of triangles in two. Only the sides matter, not the lengths.
constexpr CVector3 kDirections[] = {{1, 0, 0}, {0, 1, 0},  {0, 0, 1}, {1, 1, 0}, {1, -1, 0},
                                    {1, 0, 1}, {1, 0, -1}, {0, 1, 1}, {0, 1, -1}};

// Chooses the plane through the middle of the triangles that leaves the most equal halves, and puts the left half
// first. Triangles that no plane separates are dealt out in turn. The result is the size of the left half.
size_t Halve(std::span<TreeTriangle> triangles) {
    CVector3 sum;
    for (const TreeTriangle& triangle : triangles) {
        sum = sum + triangle.centroid;
    }
    const CVector3 middle = sum / static_cast<float>(triangles.size());
    const auto isLeftOf = [&middle](const CVector3& direction) {
        return [&middle, &direction](const TreeTriangle& triangle) {
            return Dot(triangle.centroid - middle, direction) < 0.0f;
        };
    };

    const auto all = static_cast<ptrdiff_t>(triangles.size());
    const CVector3* best = nullptr;
    ptrdiff_t leastImbalance = all;  // with one side empty
    for (const CVector3& direction : kDirections) {
        const ptrdiff_t left = std::count_if(triangles.begin(), triangles.end(), isLeftOf(direction));
        const ptrdiff_t imbalance = std::abs(all - 2 * left);
        if (imbalance < leastImbalance) {
            leastImbalance = imbalance;
            best = &direction;
        }
    }

    bool dealtLeft = false;
    for (TreeTriangle& triangle : triangles) {
        triangle.isLeft = best != nullptr ? isLeftOf(*best)(triangle) : (dealtLeft = !dealtLeft);
    }
    const auto right = std::stable_partition(triangles.begin(), triangles.end(),
                                             [](const TreeTriangle& triangle) { return triangle.isLeft; });
    return static_cast<size_t>(right - triangles.begin());
}

BoundingBox BoxAround(std::span<TreeTriangle> triangles) {
    BoundingBox box;
    for (const TreeTriangle& triangle : triangles) {
        for (const CVector3& corner : triangle.corners) {
            box.Grow(corner);
        }
    }
    return box;
}

}  // namespace

void CTriangleTree::Build(const CMeshInstance& mesh, uint32_t leafSize) {
    nodes.clear();
    faces.clear();
    std::vector<TreeTriangle> triangles(mesh.FaceCount);
    for (size_t face = 0; face < triangles.size(); ++face) {
        const uint16_t* corners = &mesh.FaceIndices[3 * face];
        const CVector3 a = mesh.Positions[corners[0]];
        const CVector3 b = mesh.Positions[corners[1]];
        const CVector3 c = mesh.Positions[corners[2]];
        triangles[face] = {{a, b, c}, (a + b + c) * 0.33333334f, static_cast<uint16_t>(face), false};
    }
    Split(triangles, ComputeBoundingBox({mesh.Positions.data(), mesh.PositionCount}), std::max(leafSize, 1u));
}

void CTriangleTree::Split(std::span<TreeTriangle> triangles, const BoundingBox& box, uint32_t leafSize) {
    const size_t node = nodes.size();
    nodes.push_back({box, 0, static_cast<uint32_t>(faces.size()), 0});
    if (triangles.size() <= leafSize) {
        nodes[node].faceCount = static_cast<uint32_t>(triangles.size());
        for (const TreeTriangle& triangle : triangles) {
            faces.push_back(triangle.face);
        }
    } else {
        const size_t leftCount = Halve(triangles);
        for (const std::span<TreeTriangle> half : {triangles.first(leftCount), triangles.subspan(leftCount)}) {
            Split(half, BoxAround(half), leafSize);
        }
    }
    nodes[node].next = static_cast<uint32_t>(nodes.size());
}

template <class Meets>
void CTriangleTree::Query(CTriangleTreeQuery& query, Meets meets) const {
    query.Faces.clear();
    for (size_t i = 0; i < nodes.size();) {
        const Node& node = nodes[i];
        if (!meets(node.box)) {
            i = node.next;
            continue;
        }
        const std::span<const uint16_t> found(faces.data() + node.firstFace, node.faceCount);
        if (query.OnFace) {
            std::for_each(found.begin(), found.end(), query.OnFace);
        } else {
            query.Faces.insert(query.Faces.end(), found.begin(), found.end());
        }
        ++i;
    }
}

void CTriangleTree::QueryBox(CTriangleTreeQuery& query, const BoundingBox& box) const {
    Query(query, [&box](const BoundingBox& other) {
        return !(other.maximum.x < box.minimum.x || other.minimum.x > box.maximum.x ||  //
                 other.maximum.y < box.minimum.y || other.minimum.y > box.maximum.y ||  //
                 other.maximum.z < box.minimum.z || other.minimum.z > box.maximum.z);
    });
}

void CTriangleTree::QuerySegment(CTriangleTreeQuery& query, const CVector3& a, const CVector3& b) const {
    Query(query, [&](const BoundingBox& box) { return SegmentOverlapsBox(a, b, box); });
}
