#include "panorama/warp_cube.h"

#include <algorithm>
#include <cmath>

#include "framework/directx.h"
#include "framework/surface.h"
#include "framework/vertex_batch.h"
#include "panorama/warp_raster.h"
#include "panorama/warp_spans.h"
#include "raster/span_registers.h"

namespace {

constexpr float kNearest = 2.0f;  // where the cube is cut before the eye

constexpr float kFar = kCubeDistance;
constexpr CVector3 kCorners[8] = {{-kFar, kFar, kFar},  {kFar, kFar, kFar},   {kFar, -kFar, kFar},
                                  {-kFar, -kFar, kFar}, {-kFar, kFar, -kFar}, {kFar, kFar, -kFar},
                                  {kFar, -kFar, -kFar}, {-kFar, -kFar, -kFar}};
constexpr int kFaceCorners[kFaceCount][4] = {{0, 1, 2, 3}, {7, 6, 5, 4}, {3, 2, 6, 7},
                                             {4, 5, 1, 0}, {3, 7, 4, 0}, {6, 2, 1, 5}};

}  // namespace

CWarpCube::CWarpCube(int faceSize) {
    // One texel from the edge, as the cameras of the faces see it.
    const float low = 1.0f / static_cast<float>(faceSize);
    const float high = 1.0f - low;
    const TexturePlace upright[4] = {{low, high}, {high, high}, {high, low}, {low, low}};
    const TexturePlace turned[4] = {{high, low}, {low, low}, {low, high}, {high, high}};
    for (int face = 0; face < kFaceCount; ++face) {
        const bool isUpright = face == kFaceFront || face == kFaceUp || face == kFaceDown;
        std::copy_n(isUpright ? upright : turned, 4, places[face]);
    }
}

void CWarpCube::TurnCorners(const CCamera& view) {
    const CQuaternion toView = view.Frame.GetOrientation(g_RootFrame).Conjugate();
    for (size_t i = 0; i < corners.size(); ++i) {
        const CVector3 inView = toView.Rotate(kCorners[i]);
        corners[i] = {inView, !(inView.z >= kNearest)};
    }
}

const CWarpCube::Corner& CWarpCube::CornerOf(int face, int i) const {
    return corners[kFaceCorners[face][i]];
}

bool CWarpCube::ClipFace(int face, const CameraProjection& view) {
    polygon.clear();
    const auto project = [&](const CVector3& p, float u, float v) {
        const float w = 1.0f / p.z;
        polygon.push_back({w * view.fx * p.x + view.cx, w * view.fy * p.y + view.cy, w, u, v});
    };
    int previous = 3;
    for (int i = 0; i < 4; previous = i++) {
        const bool isNear = CornerOf(face, i).isNear;
        if (CornerOf(face, previous).isNear != isNear) {
            // Always from the corner in front: both faces at an edge get the very same point, and no pixel between them
            // stays empty.
            const int front = isNear ? previous : i;
            const int behind = isNear ? i : previous;
            const CVector3& from = CornerOf(face, front).inView;
            const CVector3& to = CornerOf(face, behind).inView;
            const float t = (kNearest - from.z) / (to.z - from.z);
            project({from.x + t * (to.x - from.x), from.y + t * (to.y - from.y), kNearest},
                    std::lerp(places[face][front].u, places[face][behind].u, t),
                    std::lerp(places[face][front].v, places[face][behind].v, t));
        }
        if (!isNear) {
            project(CornerOf(face, i).inView, places[face][i].u, places[face][i].v);
        }
    }
    return polygon.size() >= 3;
}

void CWarpCube::DrawPolygon(int face, const CameraProjection& view) {
    if (!ClipFace(face, view) || !g_Raster.ScanConverterPtr) {
        return;
    }
    g_Raster.VertexEnd = g_Raster.VertexArray;
    for (const Vertex& vertex : polygon) {
        RasterVertex& corner = *g_Raster.VertexEnd++;
        corner = {};
        corner.X = vertex.x;
        corner.Y = vertex.y;
        corner.Z = vertex.w;
        corner.U = vertex.u;
        corner.V = vertex.v;
    }
    g_Raster.ScanConverterPtr();
}

void CWarpCube::DrawFaces(CWarpRasterizer& raster, const CCamera& view, const FaceImages& faces, bool filtered) {
    TurnCorners(view);
    raster.SetSourceDepth(nullptr);
    for (int face = 0; face < kFaceCount; ++face) {
        const CImageLock lock(*faces[face], kImageWrite);
        raster.SetTexture(faces[face]);
        raster.SelectVariant(filtered ? kWarpMode | kWarpFiltered : kWarpMode);
        DrawPolygon(face, view.Projection());
    }
}

void CWarpCube::DrawDepth(CWarpRasterizer& raster, const CCamera& view, const FaceImages& depths) {
    TurnCorners(view);
    raster.SetTexture(nullptr);
    g_Warp.DepthA = view.Projection().depthA;
    g_Warp.DepthB = view.Projection().depthB;
    for (int face = 0; face < kFaceCount; ++face) {
        const CImageLock lock(*depths[face], kImageWrite);
        raster.SetSourceDepth(depths[face]);
        raster.SelectVariant(kWarpMode);
        DrawPolygon(face, view.Projection());
    }
}

void CWarpCube::EmitFaces(CD3DVertexBatch& batch, const CCamera& view, const FaceSurfaces& faces) {
    TurnCorners(view);
    DWORD zEnable = 0;
    DWORD zWriteEnable = 0;
    for (int face = 0; face < kFaceCount; ++face) {
        if (!ClipFace(face, view.Projection())) {
            continue;
        }
        g_D3DDevice->SetRenderState(D3DRENDERSTATE_ALPHATESTENABLE, 0);
        g_D3DDevice->SetRenderState(D3DRENDERSTATE_ALPHABLENDENABLE, 0);
        g_D3DDevice->GetRenderState(D3DRENDERSTATE_ZENABLE, &zEnable);
        g_D3DDevice->GetRenderState(D3DRENDERSTATE_ZWRITEENABLE, &zWriteEnable);
        g_D3DDevice->SetRenderState(D3DRENDERSTATE_ZENABLE, 0);
        g_D3DDevice->SetRenderState(D3DRENDERSTATE_ZWRITEENABLE, 0);
        g_D3DDevice->SetTextureStageState(0, D3DTSS_COLOROP, D3DTOP_SELECTARG1);
        g_D3DDevice->SetTexture(0, faces[face].Texture());

        batch.BeginPolygon();
        for (const Vertex& vertex : polygon) {
            batch.SetTexCoord0(vertex.u, vertex.v);
            batch.AddVertex(vertex.x, vertex.y, 1 - vertex.w, vertex.w);
        }
        batch.Flush();
        g_D3DDevice->SetRenderState(D3DRENDERSTATE_ZENABLE, zEnable);
        g_D3DDevice->SetRenderState(D3DRENDERSTATE_ZWRITEENABLE, zWriteEnable);
    }
}
