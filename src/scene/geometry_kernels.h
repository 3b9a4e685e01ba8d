// The vector forms of the vertex pipeline's loops (SSE). Each leaves what the plain stage leaves, except that 1/z and
// unit normals have the precision of the processor's approximations. The pipeline's buffers hold whole groups of
// eight positions and four faces, so the kernels may write past the last one up to there.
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

// The clip code of a mesh's box; the same as CCamera::ClassifyBox.
uint8_t BoxCodeKernel(const CameraProjection& view, const RelativePlacement& toCamera, const CMeshInstance& mesh);

// Positions to camera space, with a clip code for each.
CodeSummary TransformClipKernel(const CameraProjection& view, const RelativePlacement& toCamera,
                                std::span<const CVector3> positions, ViewVertex* viewVerts, uint8_t* clipCodes);

// Positions of a mesh wholly inside the view straight to the screen, where their code has kClipUsed.
void TransformProjectKernel(const CameraProjection& view, const RelativePlacement& toCamera,
                            std::span<const CVector3> positions, const uint8_t* clipCodes, ScreenVertex* screenVerts);

// Faces by their stored planes, seen from `eye` in the mesh's space. The plain form takes clip codes into account;
// the other is for meshes wholly inside the view.
void FacePlaneKernel(const CVector3& eye, const CMeshInstance& mesh, uint8_t* clipCodes, uint8_t* faceCodes);
void FacePlaneNoClipKernel(const CVector3& eye, const CMeshInstance& mesh, uint8_t* clipCodes, uint8_t* faceCodes);

// Faces by their positions in camera space; also writes the face normals.
void FaceViewKernel(const ViewVertex* viewVerts, const CMeshInstance& mesh, uint8_t* clipCodes, uint8_t* faceCodes,
                    ViewVertex* faceNormals);
void FaceViewNoClipKernel(const ViewVertex* viewVerts, const CMeshInstance& mesh, uint8_t* clipCodes,
                          uint8_t* faceCodes, ViewVertex* faceNormals);

// The positions whose code has kClipUsed and not kClipNear to the screen.
void ProjectKernel(const CameraProjection& view, const ViewVertex* viewVerts, const uint8_t* clipCodes, uint32_t count,
                   ScreenVertex* screenVerts);

// Unit normals of the corners from those of the faces. `vertexNormals` comes in cleared.
void NormalKernel(const ViewVertex* faceNormals, const uint8_t* faceCodes, const uint8_t* clipCodes,
                  const CMeshInstance& mesh, VertexNormal* vertexNormals);
