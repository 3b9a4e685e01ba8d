// A full panorama view with a lit villager in front, textures filtered: our 3D device beside software OpenGL.
#include <algorithm>
#include <cmath>
#include <cstdio>
#include <cstring>
#include <fstream>
#include <vector>

#include "benchmarks/gl_peer.h"
#include "benchmarks/ratio.h"
#include "panorama/cube_camera.h"
#include "platform/d3d.h"
#include "platform/device3d/d3d_raster.h"
#include "sample/writers/panorama_writer.h"
#include "scene/vertex_pipeline.h"
#include "tests/support/villager_actor.h"

namespace {

using plat::raster::Vertex;

constexpr int kWidth = 800;
constexpr int kHeight = 600;
constexpr float kFocalLength = 400;  // a quarter turn across the screen
constexpr float kNear = 2;

struct Point {
    float x, y, z, u, v;
};

// Looking a little aside and down, so that four faces are in view.
Point Turn(Point p) {
    const float yaw = 0.6f, pitch = 0.35f;
    const float x = p.x * std::cos(yaw) - p.z * std::sin(yaw), z = p.x * std::sin(yaw) + p.z * std::cos(yaw);
    return {x, p.y * std::cos(pitch) - z * std::sin(pitch), p.y * std::sin(pitch) + z * std::cos(pitch), p.u, p.v};
}

Vertex Project(const Point& p, D3DCOLOR color) {
    const float rhw = 1 / p.z;
    return {kWidth / 2.0f + kFocalLength * p.x * rhw,
            kHeight / 2.0f + kFocalLength * p.y * rhw,
            1 - rhw,
            rhw,
            color,
            0,
            p.u,
            p.v,
            0,
            0};
}

// What the panorama draws of one face of the cube around the eye.
std::vector<Vertex> MakeFace(int face) {
    constexpr int kCorners[6][4] = {{0, 1, 2, 3}, {7, 6, 5, 4}, {3, 2, 6, 7}, {4, 5, 1, 0}, {3, 7, 4, 0}, {6, 2, 1, 5}};
    constexpr float kEdge[2] = {1.0f / kFaceSize, 1 - 1.0f / kFaceSize};
    const bool isUpright = face == kFaceFront || face == kFaceUp || face == kFaceDown;
    std::vector<Point> corners, seen;
    for (int i = 0; i < 4; ++i) {
        const int corner = kCorners[face][i];
        const bool right = corner % 4 == 1 || corner % 4 == 2;
        const bool isRightTexel = isUpright == (i == 1 || i == 2);
        const bool isLowerTexel = isUpright == (i < 2);
        corners.push_back(Turn({right ? 10.0f : -10.0f, corner % 4 < 2 ? 10.0f : -10.0f, corner < 4 ? 10.0f : -10.0f,
                                kEdge[isRightTexel], kEdge[isLowerTexel]}));
    }
    for (int i = 0; i < 4; ++i) {
        const Point &from = corners[(i + 3) % 4], &to = corners[i];
        if ((from.z < kNear) != (to.z < kNear)) {
            const float t = (kNear - from.z) / (to.z - from.z);
            seen.push_back({std::lerp(from.x, to.x, t), std::lerp(from.y, to.y, t), kNear, std::lerp(from.u, to.u, t),
                            std::lerp(from.v, to.v, t)});
        }
        if (to.z >= kNear) {
            seen.push_back(to);
        }
    }
    std::vector<Vertex> triangles;
    for (size_t i = 2; i < seen.size(); ++i) {
        for (const size_t corner : {size_t{0}, i - 1, i}) {
            triangles.push_back(Project(seen[corner], 0xFFFFFFFF));
        }
    }
    return triangles;
}

// The sample's villager right before the viewer, from head to foot.
std::vector<Vertex> MakeVillager() {
    CFrame place;
    place.SetPosition(g_RootFrame, {0, 0.95f, 1.7f});
    VillagerActor villager(&place);
    villager.Walk(5);
    CCamera camera;
    camera.SetFocal(kFocalLength, kFocalLength);
    camera.SetCenter(kWidth / 2, kHeight / 2);
    camera.SetWindow(0, kHeight - 1, kWidth - 1, 0);
    CLight ambient, sun;
    ambient.Ambient = {0.3f, 0.3f, 0.3f, 1};
    sun.Flags = kLightDirectional;
    sun.Diffuse = {0.8f, 0.8f, 0.8f, 0};
    sun.Frame.SetOrientation(g_RootFrame, CQuaternion::LookAt({1, 1, 1}, {0, -1, 0}));
    CMaterial material;
    CVertexPipeline pipeline(2048, 2048, 16);
    pipeline.AddLight(&ambient);
    pipeline.AddLight(&sun);
    pipeline.Materials = {&material};
    const CMeshInstance& mesh = villager.Mesh;
    pipeline.TransformSkinned(camera, villager.Bones, mesh);
    pipeline.ComputeTexCoords(mesh);
    pipeline.PrepareLights(camera, place, mesh, kRenderCameraSpace);
    const uint32_t* colours = pipeline.LightVertices(mesh, kRenderCameraSpace);

    std::vector<Vertex> triangles;
    for (uint32_t corner = 0; corner < mesh.CornerCount; ++corner) {
        if ((pipeline.ActiveFaceCodes[corner / 3] & kClipOutside) == 0) {
            const ScreenVertex& screen = pipeline.ScreenVerts[mesh.FaceIndices[corner]];
            const TexCoord& texel = pipeline.TexResult[0][corner];
            triangles.push_back({screen.x, screen.y, screen.depth, screen.w, colours[mesh.CornerRenderVertex[corner]],
                                 0, texel.u, texel.v, 0, 0});
        }
    }
    return triangles;
}

std::vector<uint16_t> VillagerTexels() {
    CImage texture;
    texture.Create(kVillagerTextureSize, kVillagerTextureSize, CPixelFormat().SetFromCode(kFormatR5G6B5));
    VillagerActor::PaintTexture(texture);
    const auto* texels = texture.RowAs<uint16_t>(0);
    return {texels, texels + kVillagerTextureSize * kVillagerTextureSize};
}

// Of the sample's hall.
std::vector<uint16_t> FaceTexels(int face) {
    constexpr int kTgaHeader = 18;
    std::ifstream file(std::string(INSTALLATION "/Warps/HALL04") + kPanoramaEndings[face] + ".tga", std::ios::binary);
    std::vector<uint16_t> texels(kPanoramaSide * kPanoramaSide);
    file.exceptions(std::ios::failbit);
    file.seekg(kTgaHeader).read(reinterpret_cast<char*>(texels.data()), std::ssize(texels) * 2);
    for (uint16_t& texel : texels) {
        texel = static_cast<uint16_t>((texel & 0x7FE0) << 1 | (texel & 0x1F));
    }
    return texels;
}

struct Part {
    std::vector<Vertex> vertices;
    bool isVillager;
    IDirect3DTexture2* texture;
    unsigned peerTexture;
    std::vector<PeerVertex> peerVertices;
};

std::vector<PeerVertex> ForPeer(const std::vector<Vertex>& vertices) {
    std::vector<PeerVertex> converted;
    for (const Vertex& v : vertices) {
        const auto channel = [&](int shift) { return static_cast<uint8_t>(v.diffuse >> shift); };
        converted.push_back({v.x, v.y, v.z, v.rhw, channel(16), channel(8), channel(0), channel(24), v.u, v.v});
    }
    return converted;
}

class Device {
public:
    Device() {
        DirectDrawCreate(nullptr, &directDraw, nullptr);
        directDraw->QueryInterface(IID_IDirect3D3, reinterpret_cast<void**>(&direct3D));
        target = CreateSurface(kWidth, kHeight, DDSCAPS_OFFSCREENPLAIN);
        target->AddAttachedSurface(CreateSurface(kWidth, kHeight, DDSCAPS_ZBUFFER));
        direct3D->CreateDevice(IID_IDirect3DHALDevice, target, &device, nullptr);
        direct3D->CreateViewport(&viewport, nullptr);
        device->AddViewport(viewport);
        device->SetCurrentViewport(viewport);
        D3DVIEWPORT2 area = {sizeof(area), 0, 0, kWidth, kHeight, -1, 1, 2, 2, 0, 1};
        viewport->SetViewport2(&area);
        device->SetRenderState(D3DRENDERSTATE_CULLMODE, D3DCULL_NONE);
        for (const DWORD filter : {D3DTSS_MAGFILTER, D3DTSS_MINFILTER}) {
            device->SetTextureStageState(0, filter, D3DTFILTER_LINEAR);
        }
        device->SetTextureStageState(0, D3DTSS_ADDRESS, D3DTADDRESS_MIRROR);
    }

    IDirect3DTexture2* AddTexture(int side, const std::vector<uint16_t>& texels) {
        IDirectDrawSurface* surface = CreateSurface(side, side, DDSCAPS_TEXTURE);
        DDSURFACEDESC2 locked = {};
        surface->Lock(nullptr, &locked, 0, nullptr);
        std::memcpy(locked.lpSurface, texels.data(), texels.size() * 2);
        surface->Unlock(nullptr);
        IDirect3DTexture2* texture = nullptr;
        surface->QueryInterface(IID_IDirect3DTexture2, reinterpret_cast<void**>(&texture));
        return texture;
    }

    void Draw(std::vector<Part>& parts) {
        D3DRECT all = {0, 0, kWidth, kHeight};
        viewport->Clear2(1, &all, D3DCLEAR_TARGET | D3DCLEAR_ZBUFFER, 0, 1, 0);
        for (Part& part : parts) {
            device->SetRenderState(D3DRENDERSTATE_ZENABLE, part.isVillager);
            device->SetTextureStageState(0, D3DTSS_COLOROP, part.isVillager ? D3DTOP_MODULATE : D3DTOP_SELECTARG1);
            device->SetTexture(0, part.texture);
            device->DrawPrimitive(D3DPT_TRIANGLELIST, D3DFVF_SCREENVERTEX, part.vertices.data(),
                                  static_cast<DWORD>(part.vertices.size()), 24);
        }
        Read();
    }

    // Locking the surface waits for everything that is to be drawn.
    const uint16_t* Read() {
        DDSURFACEDESC2 locked = {};
        target->Lock(nullptr, &locked, 0, nullptr);
        target->Unlock(nullptr);
        return static_cast<const uint16_t*>(locked.lpSurface);
    }

private:
    IDirectDrawSurface* CreateSurface(int width, int height, DWORD caps) {
        DDSURFACEDESC2 description = {};
        description.dwSize = sizeof(description);
        description.dwFlags = DDSD_CAPS | DDSD_WIDTH | DDSD_HEIGHT;
        description.dwWidth = width;
        description.dwHeight = height;
        description.ddsCaps.dwCaps = caps;
        IDirectDrawSurface* surface = nullptr;
        directDraw->CreateSurface(&description, &surface, nullptr);
        return surface;
    }

    IDirectDraw* directDraw = nullptr;
    IDirect3D3* direct3D = nullptr;
    IDirectDrawSurface* target = nullptr;
    IDirect3DDevice3* device = nullptr;
    IDirect3DViewport3* viewport = nullptr;
};

void DrawPeer(CGlPeer& peer, const std::vector<Part>& parts) {
    peer.Clear();
    for (const Part& part : parts) {
        peer.Draw(part.peerTexture, part.peerVertices, part.isVillager);
    }
    peer.Finish();
}

// Both must draw the same picture, or their times say nothing.
void Compare(const uint16_t* ours, const std::vector<uint16_t>& theirs) {
    const auto differs = [](uint16_t a, uint16_t b) {
        return std::abs((a >> 11) - (b >> 11)) > 1 || std::abs((a >> 5 & 63) - (b >> 5 & 63)) > 2 ||
               std::abs((a & 31) - (b & 31)) > 1;
    };
    size_t count = 0;
    for (size_t i = 0; i < theirs.size(); ++i) {
        count += differs(ours[i], theirs[i]);
    }
    if (count > theirs.size() / 200) {
        std::fprintf(stderr, "The pictures differ in %zu of %zu pixels\n", count, theirs.size());
    }
}

}  // namespace

int main() {
    Device device;
    CGlPeer peer(kWidth, kHeight);
    std::vector<Part> parts;
    const auto add = [&](const std::vector<Vertex>& vertices, bool isVillager, int side,
                         const std::vector<uint16_t>& texels) {
        if (!vertices.empty()) {
            parts.push_back({vertices, isVillager, device.AddTexture(side, texels),
                             peer.AddTexture(side, side, texels.data(), true), ForPeer(vertices)});
        }
    };
    for (int face = 0; face < kFaceCount; ++face) {
        add(MakeFace(face), false, kFaceSize, FaceTexels(face));
    }
    add(MakeVillager(), true, kVillagerTextureSize, VillagerTexels());
    device.Draw(parts);
    DrawPeer(peer, parts);
    Compare(device.Read(), peer.Read());

    CRatioBench bench;
    bench.Add(
        "panorama with a villager, 800x600", 2, [&] { device.Draw(parts); }, "software OpenGL",
        [&] { DrawPeer(peer, parts); });
    return bench.Run();
}
