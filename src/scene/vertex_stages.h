// The loops of the vertex pipeline over positions, faces and normals. There are two forms with the same results: a
// plain one and one for the vector unit, which rounds unit normals to about 12 bits.
#pragma once

#include <cstdint>
#include <span>

#include "scene/camera.h"
#include "scene/mesh_instance.h"
#include "scene/vertex_pipeline.h"

// The AND and the OR of clip codes.
struct CodeSummary {
    uint8_t all = 0xFF;
    uint8_t any = 0;

    void Add(uint8_t code) {
        all &= code;
        any |= code;
    }
};

struct VertexStages {
    // The clip codes of a rigid mesh. `planes` has the bits of the view's planes that its box crosses; nothing can be
    // outside the others.
    CodeSummary (*CodeVertices)(const CameraProjection& view, const RelativePlacement& toCamera,
                                const CMeshInstance& mesh, uint32_t planes, uint8_t* clipCodes);
    // Its positions to camera space.
    void (*TransformVertices)(const RelativePlacement& toCamera, const CMeshInstance& mesh, ViewVertex* viewVerts);
    // Both at once, for a run of positions that hangs on one bone.
    CodeSummary (*TransformSkinnedVertices)(const CameraProjection& view, const RelativePlacement& toCamera,
                                            std::span<const CVector3> positions, ViewVertex* viewVerts,
                                            uint8_t* clipCodes);

    // The codes of the faces, by their stored planes and the eye in the mesh's space or by their positions in camera
    // space. Visible faces set their positions' `marks` to kClipUsed. The unclipped forms are for meshes inside the
    // view.
    using ClassifyByPlane = void(const CVector3& eye, const CMeshInstance& mesh, const uint8_t* clipCodes,
                                 uint8_t* marks, uint8_t* faceCodes);
    using ClassifyByView = void(const ViewVertex* viewVerts, const CMeshInstance& mesh, const uint8_t* clipCodes,
                                uint8_t* marks, uint8_t* faceCodes, ViewVertex* faceNormals);
    ClassifyByPlane* ClassifyFaces;
    ClassifyByPlane* ClassifyFacesUnclipped;
    ClassifyByView* ClassifyFacesInView;
    ClassifyByView* ClassifyFacesInViewUnclipped;

    // The used positions to the screen, as far as they are beyond the near plane, and how many they are. Screen records
    // of other positions may be overwritten. The first takes them from camera space, the second all the way.
    uint32_t (*ProjectVertices)(const CameraProjection& view, const ViewVertex* viewVerts, const uint8_t* clipCodes,
                                uint32_t count, ScreenVertex* screenVerts);
    uint32_t (*TransformAndProject)(const CameraProjection& view, const RelativePlacement& toCamera,
                                    const CMeshInstance& mesh, const uint8_t* clipCodes, ScreenVertex* screenVerts);

    // The unit normals of the corners in camera space, from those of the visible faces and, at used positions, of the
    // others.
    void (*RebuildVertexNormals)(const ViewVertex* faceNormals, const uint8_t* faceCodes, const uint8_t* clipCodes,
                                 const CMeshInstance& mesh, VertexNormal* vertexNormals);
};

// Gives a front face its code, unless all of it is outside one plane. Codes and marks are bytes of their own: a face
// would else wait for those that the one before it has just written.
template <bool clipped>
inline void MarkFace(const uint16_t* corners, const uint8_t* clipCodes, uint8_t* marks, uint8_t& faceCode) {
    uint8_t code = 0;
    if constexpr (clipped) {
        const uint8_t a = clipCodes[corners[0]];
        const uint8_t b = clipCodes[corners[1]];
        const uint8_t c = clipCodes[corners[2]];
        if ((a & b & c) != 0) {
            return;
        }
        code = a | b | c;
    }
    faceCode = code;
    marks[corners[0]] = marks[corners[1]] = marks[corners[2]] = kClipUsed;
}

extern const VertexStages g_PlainStages;
extern const VertexStages g_VectorStages;

// By g_CpuFeatures.
const VertexStages& PickVertexStages();
