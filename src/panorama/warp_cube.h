// The six faces as a cube around the eye, turned as the camera looks and clipped to what lies before it.
#pragma once

#include <array>
#include <cstdint>
#include <vector>

#include "framework/surface.h"
#include "panorama/cube_camera.h"

class CD3DVertexBatch;
class CWarpRasterizer;

using FaceImages = std::array<CImageBase*, kFaceCount>;
using FaceSurfaces = std::array<CDirectDrawSurface, kFaceCount>;

// Only the camera's rotation matters: a panorama has no parallax.
class CWarpCube {
public:
    explicit CWarpCube(int faceSize);

    // Colours into the rasterizer's destination, between its Begin and End.
    void DrawFaces(CWarpRasterizer& raster, const CCamera& view, const FaceImages& faces, bool filtered);
    // Depths, as this camera sees them, into the rasterizer's z image.
    void DrawDepth(CWarpRasterizer& raster, const CCamera& view, const FaceImages& depths);
    // Colours through the 3D device, between BeginScene and EndScene.
    void EmitFaces(CD3DVertexBatch& batch, const CCamera& view, const FaceSurfaces& faces);

private:
    struct Corner {
        CVector3 inView;
        bool isNear;  // too near, or behind the eye
    };
    struct Vertex {
        float x, y, w;  // pixels and 1/z
        float u, v;
    };
    struct TexturePlace {
        float u, v;
    };

    void TurnCorners(const CCamera& view);
    const Corner& CornerOf(int face, int i) const;
    // Makes `polygon` what the screen shows of the face, three to five corners. False when that is nothing.
    bool ClipFace(int face, const CameraProjection& view);
    void DrawPolygon(int face, const CameraProjection& view);

    std::array<Corner, 8> corners{};
    TexturePlace places[kFaceCount][4];
    std::vector<Vertex> polygon;
};
