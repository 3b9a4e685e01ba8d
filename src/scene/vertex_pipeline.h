// Turns a mesh into what the face emitters draw for one camera: clip codes, culled faces, screen positions, texture
// coordinates and lit colours.
#pragma once

#include <cstdint>
#include <vector>

#include "base/aligned.h"
#include "base/vector.h"
#include "scene/camera.h"
#include "scene/light.h"
#include "scene/material.h"
#include "scene/mesh_instance.h"
#include "scene/skeleton.h"

// The word that travels with a draw: the renderer fills the upper bits and adds those that the stages return.
enum RenderFlag : uint32_t {
    kRenderTexture0 = 0x1,
    kRenderTexture1 = 0x2,
    kRenderColours = 0x20000,       // the vertices have diffuse colours
    kRenderSpecular = 0x40000,      // and specular ones
    kRenderTransform = 0x100000,    // always set
    kRenderLighting = 0x400000,     // lighting is asked for
    kRenderCameraSpace = 0x1000000  // skinned meshes: faces and lights are tested in camera space
};

struct alignas(16) ViewVertex {
    float x = 0.0f, y = 0.0f, z = 0.0f;
    float unused = 0.0f;
};

struct alignas(16) VertexNormal {
    float x = 0.0f, y = 0.0f, z = 0.0f;
    float uses = 0.0f;  // how many faces added theirs
};

// One light in the space where a mesh is lit: its own, or camera space for a skinned one. Colours are 0 to 255.
struct LightRecord {
    CVector3 position;
    CVector3 direction;  // from the lit point toward the light
    uint32_t flags = 0;
    CVector4 diffuse;  // times the diffuse colour of the material at hand
    float rangeStart = 0.0f, rangeEnd = 0.0f;
    float innerCone = 0.0f;  // its cosine; for point lights with a range 1 / the width of the fall-off
    float exponent = 0.0f;   // of the cone; for spots with a range 1 / the width of its soft edge
    CVector4 ambient;
    CVector4 diffuseColour;
    float inverseRangeEnd = 0.0f;
    float coneCosine = 0.0f;
};

enum TexCoordMode : uint32_t {
    kTexCoordsOfMesh = 0,
    kTexCoordsScaled = 2,  // u, v * scale + offset
    kTexCoordsNone = 0x10000000,
};

// Seconds spent in a stage since the start.
struct StageTime {
    double start = 0.0;
    double total = 0.0;
};

// Holds the results of one mesh at a time, in buffers that live on from mesh to mesh. The draw of a mesh goes:
//   Transform or TransformSkinned; nothing more when it IsOutsideView
//   ComputeTexCoords
//   PrepareLights and LightVertices, whose result goes into DiffuseArray, when the mesh has kMeshRenderVertices
//   the face emitter, which reads what stands here
//   ResetStages
//
// The heavy stages have a plain and a vector form; both leave the same results, the vector form to about 12 bits where
// it takes reciprocals.
class CVertexPipeline {
public:
    CVertexPipeline(uint32_t positions, uint32_t faces, uint32_t lights);

    // Buffers whose size changes start anew.
    void Resize(uint32_t positions, uint32_t faces, uint32_t renderVerts, uint32_t lights);
    void EnsureCapacity(const CMeshInstance& mesh);

    // A rigid mesh, placed by `frame`.
    void Transform(const CCamera& camera, const CFrame& frame, const CMeshInstance& mesh);
    // A mesh bound to a skeleton.
    void TransformSkinned(const CCamera& camera, const Skeleton& skeleton, const CMeshInstance& mesh);
    // Whether the mesh of the last transform lies wholly beyond one side of the view.
    bool IsOutsideView() const { return (ClipAnd & kClipPlanes) != 0; }

    void AddLight(const CLight* light);
    void ClearLights();

    // Sets TexResult. The result has kRenderTexture0 and kRenderTexture1 for the stages that have coordinates.
    uint32_t ComputeTexCoords(const CMeshInstance& mesh);

    // Carries the active lights into the space where the mesh is lit: its own or, with kRenderCameraSpace in `flags`,
    // that of the camera. `frame` places the mesh.
    void PrepareLights(const CCamera& camera, const CFrame& frame, const CMeshInstance& mesh, uint32_t flags);
    // Gives each render vertex its colour in that space. The result is Colours.
    const uint32_t* LightVertices(const CMeshInstance& mesh, uint32_t flags);

    // Ends one draw.
    void ResetStages();

    AlignedVector<ViewVertex> ViewVerts;  // in camera space; of rigid meshes only when they cross the near or far plane
    AlignedVector<ScreenVertex> ScreenVerts;  // of positions that visible faces use, beyond the near plane
    AlignedVector<uint8_t> ClipCodes;
    AlignedVector<uint8_t> FaceCodes;  // kClipOutside: not drawn. Else the clip codes of its corners together
    const uint8_t* ActiveFaceCodes = nullptr;
    AlignedVector<ViewVertex> FaceNormals;  // in camera space, for skinned meshes only
    CVector3 EyeInObject;
    AlignedVector<VertexNormal> VertexNormals;
    std::vector<const CMaterial*> Materials;  // one for each material group of the mesh, set by the renderer
    std::vector<const CLight*> Lights;
    std::vector<LightRecord> LightRecords;
    AlignedVector<uint32_t> Colours;         // ARGB
    const uint32_t* DiffuseArray = nullptr;  // of the draw at hand; null for one without colours
    // For each of the two texture stages. The result has three entries for each face, in CornerUV or in the mesh.
    uint32_t TexMode[2] = {kTexCoordsOfMesh, kTexCoordsNone};
    TexCoord TexOffset[2];
    TexCoord TexScale[2];
    AlignedVector<TexCoord> CornerUV[2];
    const TexCoord* TexResult[2] = {nullptr, nullptr};
    uint32_t ClipOr = 0;   // what any position of the mesh has outside the view
    uint32_t ClipAnd = 0;  // what all of them have

    uint32_t FaceCapacity = 0;
    uint32_t PositionCapacity = 0;
    uint32_t LightCapacity = 0;
    uint32_t RenderVertexCapacity = 0;

    struct {
        StageTime boxTest, lighting, normals, vertices, faces, texCoords, projection, emission;
        uint32_t projectedPositions = 0, transforms = 0, visibleMeshes = 0;
    } Diagnostics;

private:
    void TransformClipped(const CCamera& camera, const RelativePlacement& toCamera, const CMeshInstance& mesh);
    void TransformBones(const CCamera& camera, const Skeleton& skeleton, const CMeshInstance& mesh);
    // Runs `classify` on cleared marks and adds them to the clip codes.
    template <class Classify>
    void ClassifyFaces(const CMeshInstance& mesh, Classify classify);
    void LightGroup(const CMeshInstance& mesh, uint32_t first, uint32_t end, const CMaterial& material,
                    bool cameraSpace);

    AlignedVector<uint8_t> marks;  // kClipUsed for the positions that visible faces use
};

// Adds one light's share of the colour at `position` to `sum`.
void LightContribution(CVector4& sum, const LightRecord& light, const CVector3& position, const CVector3& normal);
