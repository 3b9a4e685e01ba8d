#include "base/cpu_info.h"
#include "base/fast_sqrt.h"
#include "scene/vertex_stages.h"

// A written byte might be part of anything, so the loops that write codes hold what they need of the mesh in locals.
namespace {

CVector3 PointOf(const ViewVertex& v) {
    return {v.x, v.y, v.z};
}

CodeSummary TransformSkinnedVertices(const CameraProjection& view, const RelativePlacement& toCamera,
                                     std::span<const CVector3> positions, ViewVertex* viewVerts, uint8_t* clipCodes) {
    CodeSummary codes;
    for (size_t i = 0; i < positions.size(); ++i) {
        const CVector3 p = toCamera.Apply(positions[i]);
        const uint8_t code = ClassifyViewPoint(view, p);
        viewVerts[i] = {p.x, p.y, p.z, 0.0f};
        clipCodes[i] = code;
        codes.Add(code);
    }
    return codes;
}

CodeSummary CodeVertices(const CameraProjection& view, const RelativePlacement& toCamera, const CMeshInstance& mesh,
                         uint32_t planes, uint8_t* clipCodes) {
    CodeSummary codes;
    const CVector3* const positions = mesh.Positions.data();
    const uint32_t count = mesh.PositionCount;
    for (uint32_t i = 0; i < count; ++i) {
        const uint8_t code = ClassifyViewPoint(view, toCamera.Apply(positions[i]), planes);
        clipCodes[i] = code;
        codes.Add(code);
    }
    return codes;
}

void TransformVertices(const RelativePlacement& toCamera, const CMeshInstance& mesh, ViewVertex* viewVerts) {
    for (uint32_t i = 0; i < mesh.PositionCount; ++i) {
        const CVector3 p = toCamera.Apply(mesh.Positions[i]);
        viewVerts[i] = {p.x, p.y, p.z, 0.0f};
    }
}

template <bool clipped>
void ClassifyFaces(const CVector3& eye, const CMeshInstance& mesh, const uint8_t* clipCodes, uint8_t* marks,
                   uint8_t* faceCodes) {
    const Plane* const planes = mesh.FacePlanes.data();
    const uint16_t* corners = mesh.FaceIndices.data();
    const uint32_t count = mesh.FaceCount;
    for (uint32_t face = 0; face < count; ++face, corners += 3) {
        faceCodes[face] = kClipOutside;
        if (planes[face].SignedDistance(eye) > 0.0f) {
            MarkFace<clipped>(corners, clipCodes, marks, faceCodes[face]);
        }
    }
}

template <bool clipped>
void ClassifyFacesInView(const ViewVertex* viewVerts, const CMeshInstance& mesh, const uint8_t* clipCodes,
                         uint8_t* marks, uint8_t* faceCodes, ViewVertex* faceNormals) {
    for (uint32_t face = 0; face < mesh.FaceCount; ++face) {
        const uint16_t* corners = &mesh.FaceIndices[3 * face];
        const CVector3 a = PointOf(viewVerts[corners[0]]);
        const CVector3 normal = Cross(PointOf(viewVerts[corners[1]]) - a, PointOf(viewVerts[corners[2]]) - a);
        faceNormals[face] = {normal.x, normal.y, normal.z, 0.0f};
        faceCodes[face] = kClipOutside;
        if (Dot(normal, a) < 0.0f) {
            MarkFace<clipped>(corners, clipCodes, marks, faceCodes[face]);
        }
    }
}

bool IsWanted(uint8_t clipCode) {
    return (clipCode & (kClipUsed | kClipNear)) == kClipUsed;
}

uint32_t ProjectVertices(const CameraProjection& view, const ViewVertex* viewVerts, const uint8_t* clipCodes,
                         uint32_t count, ScreenVertex* screenVerts) {
    uint32_t projected = 0;
    for (uint32_t i = 0; i < count; ++i) {
        if (IsWanted(clipCodes[i])) {
            screenVerts[i] = ProjectViewPoint(view, PointOf(viewVerts[i]));
            ++projected;
        }
    }
    return projected;
}

uint32_t TransformAndProject(const CameraProjection& view, const RelativePlacement& toCamera, const CMeshInstance& mesh,
                             const uint8_t* clipCodes, ScreenVertex* screenVerts) {
    uint32_t projected = 0;
    for (uint32_t i = 0; i < mesh.PositionCount; ++i) {
        if (IsWanted(clipCodes[i])) {
            screenVerts[i] = ProjectViewPoint(view, toCamera.Apply(mesh.Positions[i]));
            ++projected;
        }
    }
    return projected;
}

void RebuildVertexNormals(const ViewVertex* faceNormals, const uint8_t* faceCodes, const uint8_t* clipCodes,
                          const CMeshInstance& mesh, VertexNormal* vertexNormals) {
    std::fill_n(vertexNormals, mesh.NormalCount, VertexNormal{});
    for (uint32_t corner = 0; corner < mesh.CornerCount; corner += 3) {
        const uint32_t face = corner / 3;
        const bool visible = (faceCodes[face] & kClipOutside) == 0;
        const CVector3 normal = FastNormalize(PointOf(faceNormals[face]));
        for (uint32_t c = corner; c < corner + 3; ++c) {
            if (visible || (clipCodes[mesh.FaceIndices[c]] & kClipUsed) != 0) {
                VertexNormal& sum = vertexNormals[mesh.CornerNormal[c]];
                sum = {sum.x + normal.x, sum.y + normal.y, sum.z + normal.z, sum.uses + 1.0f};
            }
        }
    }
    for (uint32_t i = 0; i < mesh.NormalCount; ++i) {
        VertexNormal& sum = vertexNormals[i];
        if (sum.uses != 0.0f) {
            const CVector3 normal = FastNormalize({sum.x, sum.y, sum.z});
            sum = {normal.x, normal.y, normal.z, sum.uses};
        }
    }
}

}  // namespace

const VertexStages g_PlainStages = {
    .CodeVertices = CodeVertices,
    .TransformVertices = TransformVertices,
    .TransformSkinnedVertices = TransformSkinnedVertices,
    .ClassifyFaces = ClassifyFaces<true>,
    .ClassifyFacesUnclipped = ClassifyFaces<false>,
    .ClassifyFacesInView = ClassifyFacesInView<true>,
    .ClassifyFacesInViewUnclipped = ClassifyFacesInView<false>,
    .ProjectVertices = ProjectVertices,
    .TransformAndProject = TransformAndProject,
    .RebuildVertexNormals = RebuildVertexNormals,
};

const VertexStages& PickVertexStages() {
    return (g_CpuFeatures & kCpuSse) != 0 ? g_VectorStages : g_PlainStages;
}
