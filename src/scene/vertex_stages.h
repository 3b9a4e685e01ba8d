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
};

struct VertexStages {
    // Positions to camera space, with a clip code for each: those of a rigid mesh, and a run that hangs on one bone.
    CodeSummary (*TransformVertices)(const CameraProjection& view, const RelativePlacement& toCamera,
                                     const CMeshInstance& mesh, ViewVertex* viewVerts, uint8_t* clipCodes);
    CodeSummary (*TransformSkinnedVertices)(const CameraProjection& view, const RelativePlacement& toCamera,
                                            std::span<const CVector3> positions, ViewVertex* viewVerts,
                                            uint8_t* clipCodes);

    // The codes of the faces, by their stored planes and the eye in the mesh's space or by their positions in camera
    // space. Visible faces mark their positions with kClipUsed. The unclipped forms are for meshes inside the view.
    using ClassifyByPlane = void(const CVector3& eye, const CMeshInstance& mesh, uint8_t* clipCodes,
                                 uint8_t* faceCodes);
    using ClassifyByView = void(const ViewVertex* viewVerts, const CMeshInstance& mesh, uint8_t* clipCodes,
                                uint8_t* faceCodes, ViewVertex* faceNormals);
    ClassifyByPlane* ClassifyFaces;
    ClassifyByPlane* ClassifyFacesUnclipped;
    ClassifyByView* ClassifyFacesInView;
    ClassifyByView* ClassifyFacesInViewUnclipped;

    // The used positions to the screen, as far as they are beyond the near plane, and how many they are. Screen records
    // of other positions may be overwritten. The first takes them from camera space, the second all the way: it is for
    // meshes inside the view.
    uint32_t (*ProjectVertices)(const CameraProjection& view, const ViewVertex* viewVerts, const uint8_t* clipCodes,
                                uint32_t count, ScreenVertex* screenVerts);
    uint32_t (*TransformAndProject)(const CameraProjection& view, const RelativePlacement& toCamera,
                                    const CMeshInstance& mesh, const uint8_t* clipCodes, ScreenVertex* screenVerts);

    // The unit normals of the corners in camera space, from those of the visible faces and, at used positions, of the
    // others.
    void (*RebuildVertexNormals)(const ViewVertex* faceNormals, const uint8_t* faceCodes, const uint8_t* clipCodes,
                                 const CMeshInstance& mesh, VertexNormal* vertexNormals);
};

// A front face of a mesh inside the view.
inline void MarkFaceUnclipped(const uint16_t* corners, uint8_t* clipCodes, uint8_t& faceCode) {
    faceCode = 0;
    clipCodes[corners[0]] = clipCodes[corners[1]] = clipCodes[corners[2]] = kClipUsed;
}

// A front face that may lie outside one of the view's planes as a whole.
inline void MarkFace(const uint16_t* corners, uint8_t* clipCodes, uint8_t& faceCode) {
    uint8_t& a = clipCodes[corners[0]];
    uint8_t& b = clipCodes[corners[1]];
    uint8_t& c = clipCodes[corners[2]];
    if ((a & b & c & kClipPlanes) != 0) {
        faceCode = kClipOutside;
        return;
    }
    faceCode = a | b | c;
    a |= kClipUsed;
    b |= kClipUsed;
    c |= kClipUsed;
}

extern const VertexStages g_PlainStages;
extern const VertexStages g_VectorStages;

// By g_CpuFeatures.
const VertexStages& PickVertexStages();
