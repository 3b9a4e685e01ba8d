// A villager walks on a turning stone and throws a shadow on it: scene files, key tracks, the vertex pipeline, the
// shadow map and the software rasterizer at work. Escape ends it. Under a script it also checks what it shows, and ends
// with code 1 when that is wrong.

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <numbers>

#include "framework/app.h"
#include "framework/display.h"
#include "framework/input.h"
#include "framework/scheduler.h"
#include "imaging/shadow_pass.h"
#include "platform/testing.h"
#include "raster/soft_rasterizer.h"
#include "raster/span_modes.h"
#include "raster/span_registers.h"
#include "sample/generator/paint/noise.h"
#include "sample/writers/db_writer.h"
#include "scene/collide.h"
#include "scene/shadow_map.h"
#include "scene/vertex_pipeline.h"
#include "tests/support/program.h"
#include "tests/support/villager_actor.h"

namespace {

constexpr int kWidth = 640;
constexpr int kHeight = 480;
constexpr uint32_t kBackground = 0x283044;
constexpr int kTextureSide = kVillagerTextureSize;

uint32_t StoneColour(int x, int y) {
    const float grain = Fractal(static_cast<float>(x) / 20, static_cast<float>(y) / 20, 3);
    const bool joint = x % 64 < 2 || y % 64 < 2;
    const auto grey = static_cast<uint32_t>((joint ? 90 : 150) + 70 * grain);
    return grey << 16 | (grey - 8) << 8 | (grey - 20);
}

// A round slab, its upper side at height 0.
CMeshDef MakeStone() {
    constexpr int kSides = 24;
    constexpr float kRadius = 0.75f;
    constexpr float kThickness = 0.16f;
    CMeshDef mesh;
    mesh.materials = {"stone"};
    mesh.positions = {{0, 0, 0}};
    const auto add = [&mesh](std::initializer_list<uint16_t> corners, const CVector3& normal, auto texture) {
        for (const uint16_t corner : corners) {
            mesh.cornerPositions.push_back(corner);
            mesh.cornerNormals.push_back(normal);
            mesh.texCoords[0].push_back(texture(mesh.positions[corner]));
        }
    };
    for (int i = 0; i < kSides; ++i) {
        const float angle = static_cast<float>(i) / kSides * 2 * std::numbers::pi_v<float>;
        const CVector3 rim(kRadius * std::cos(angle), 0, kRadius * std::sin(angle));
        mesh.positions.push_back(rim);
        mesh.positions.push_back(rim + CVector3(0, kThickness, 0));
    }
    for (int i = 0; i < kSides; ++i) {
        const auto a = static_cast<uint16_t>(1 + 2 * i);
        const auto b = static_cast<uint16_t>(1 + 2 * ((i + 1) % kSides));
        const uint16_t a2 = a + 1, b2 = b + 1;
        add({0, a, b}, {0, -1, 0}, [](const CVector3& p) { return TexCoord{p.x + 0.5f, p.z + 0.5f}; });
        const CVector3 out = (mesh.positions[a] + mesh.positions[b]).Normalized();
        const float u = static_cast<float>(i) / 8;
        const auto side = [&](const CVector3& p) {
            return TexCoord{u + (Dot(p - mesh.positions[a], p - mesh.positions[a]) > 0.03f ? 0.125f : 0.0f),
                            p.y * 1.4f};
        };
        add({a, a2, b2}, out, side);
        add({a, b2, b}, out, side);
    }
    mesh.faceMaterials.assign(mesh.cornerPositions.size() / 3, 0);
    FinishMesh(mesh);
    return mesh;
}

class Turntable {
public:
    Turntable() : villager(&table) {
        stone.Build(MakeStone(), kMeshDrawing);
        for (CImage* texture : {&villagerTexture, &stoneTexture}) {
            texture->Create(kTextureSide, kTextureSide, g_ScreenPixelFormat);
        }
        VillagerActor::PaintTexture(villagerTexture);
        PaintStone();
        PlaceCameraAndLights();
        CPixelFormat depthFormat;
        depths.Create(kWidth, kHeight, raster.ZFormat(depthFormat));
        shadows.Create(kWidth, kHeight, CPixelFormat().SetFromCode(kFormatA4R4G4B4));
        shadowRegion.Resize(kWidth, kHeight);
        task.onTick = [this](CTask&) { Frame(); };
        task.Start();
    }

    bool Failed() const { return failed; }

private:
    void PaintStone() {
        const CImageLock lock(stoneTexture, kImageWrite);
        for (int y = 0; y < kTextureSide; ++y) {
            for (int x = 0; x < kTextureSide; ++x) {
                stoneTexture.RowAs<uint16_t>(y)[x] =
                    static_cast<uint16_t>(g_ScreenPixelFormat.PackColor(StoneColour(x, y)));
            }
        }
    }

    void PlaceCameraAndLights() {
        camera.SetFieldOfView(0.72f, kWidth, kHeight, 4, 3);
        camera.SetCenter(kWidth / 2, kHeight / 2);
        camera.SetWindow(0, kHeight - 1, kWidth - 1, 0);
        camera.SetFar(100);
        camera.Frame.SetPosition(g_RootFrame, {0, -1.5f, -3.85f});
        camera.Frame.SetOrientation(g_RootFrame, CQuaternion::LookAt({0, 0.175f, 1}, {0, -1, 0}));

        ambient.Ambient = {0.34f, 0.34f, 0.34f, 1};
        sun.Flags = kLightDirectional;
        sun.Diffuse = {0.72f, 0.72f, 0.72f, 0};
        sun.Frame.SetOrientation(g_RootFrame, CQuaternion::LookAt({0.65f, 1.2f, 0.5f}, {0, -1, 0}));
        lamp.Flags = kLightPoint | kLightRange;
        lamp.Diffuse = {0.5f, 0.5f, 0.5f, 0};
        lamp.L1 = 1;
        lamp.L2 = 4;
        lamp.Frame.SetPosition(g_RootFrame, {1.8f, -1.2f, 0.9f});
        projector.Frame.SetPosition(g_RootFrame, sun.Frame.GetOrientation(g_RootFrame).Rotate({0, 0, -10}));
        shadow.Projector = &projector;
        shadow.Viewer = &camera;
        shadow.Destination = &shadows;
        shadow.DepthTarget = &depths;
        shadow.ReceiverPlane = {{0, 1, 0}, 0};
        shadow.Grey = 16;  // begins right at the soles
        for (const CLight* light : {&ambient, &sun, &lamp}) {
            pipeline.AddLight(light);
        }
        pipeline.Materials = {&material};
    }

    void Frame() {
        if (!g_Screen.IsReady()) {
            return;
        }
        ++frameNumber;
        const float turn = static_cast<float>(frameNumber) * 0.012f;
        table.SetOrientation(g_RootFrame, CQuaternion({0, 1, 0}, turn));
        villager.Walk(static_cast<float>(frameNumber) * 0.5f);
        Draw();
        g_Screen.Flip();
        if (IsScripted()) {
            Check();
        }
    }

    void Draw() {
        g_BackBuffer.LockAccess(kImageRead | kImageWrite, 0);
        depths.LockAccess(kImageRead | kImageWrite, 0);
        const auto background = static_cast<uint16_t>(g_ScreenPixelFormat.PackColor(kBackground));
        for (int y = 0; y < kHeight; ++y) {
            std::fill_n(g_BackBuffer.RowAs<uint16_t>(y), kWidth, background);
            std::fill_n(depths.Row(y), depths.RowStride(), uint8_t{0});
        }
        BeginPass(&g_BackBuffer, depths);
        pipeline.Transform(camera, table, stone);
        DrawMesh(table, stone, 0, stoneTexture);
        raster.End();

        DrawShadow();

        BeginPass(&g_BackBuffer, depths);
        pipeline.TransformSkinned(camera, villager.Bones, villager.Mesh);
        DrawMesh(table, villager.Mesh, kRenderCameraSpace, villagerTexture);
        raster.End();
        depths.UnlockAccess();
        g_BackBuffer.UnlockAccess();
    }

    void BeginPass(CImageBase* colours, CImageBase& zImage) {
        raster.SetDestination(colours);
        raster.SetZBuffer(&zImage);
        raster.SetViewport({0, zImage.height - 1, zImage.width - 1, 0});
        raster.Begin();
    }

    // Darkens what is drawn so far where the villager keeps the sun away.
    void DrawShadow() {
        shadow.CasterBox = ComputeSkinnedBounds(*g_RootFrame, villager.Bones, villager.Mesh);
        shadow.Update();
        shadow.Image.LockAccess(kImageRead | kImageWrite, 0);
        for (int y = 0; y < shadow.Image.height; ++y) {
            std::fill_n(shadow.Image.Row(y), shadow.Image.RowStride(), uint8_t{0});
        }
        BeginPass(nullptr, shadow.Image);
        raster.SelectMode(kDepthOnly16);
        pipeline.TransformSkinned(projector, villager.Bones, villager.Mesh);
        DrawFaces(villager.Mesh, [](RasterVertex&, uint32_t) {});
        pipeline.ResetStages();
        raster.End();
        shadow.Image.UnlockAccess();

        shadows.LockAccess(kImageRead | kImageWrite, 0);
        std::fill_n(shadows.RowAs<uint16_t>(0), kWidth * kHeight, kNoShadow);
        shadowRegion.Clear();
        shadow.ProjectHull(shadowRegion);
        shadow.Draw();
        ApplyShadowMask16(g_BackBuffer, shadows, shadowRegion);
        shadows.UnlockAccess();
    }

    // What the pipeline has transformed; here nothing reaches nearer than the near plane.
    void DrawMesh(const CFrame& frame, const CMeshInstance& mesh, uint32_t flags, CImage& texture) {
        if (pipeline.IsOutsideView()) {
            return;
        }
        pipeline.ComputeTexCoords(mesh);
        pipeline.PrepareLights(camera, frame, mesh, flags);
        pipeline.DiffuseArray = pipeline.LightVertices(mesh, flags);

        texture.LockAccess(kImageRead, 0);
        raster.SetTexture(&texture);
        raster.SelectMode(kZi32Texture16.perspective | kKindShade);
        DrawFaces(mesh, [&](RasterVertex& vertex, uint32_t corner) {
            const TexCoord& texel = pipeline.TexResult[0][corner];
            const uint32_t colour = pipeline.DiffuseArray[mesh.CornerRenderVertex[corner]];
            vertex.U = texel.u;
            vertex.V = texel.v;
            vertex.B = static_cast<float>(colour & 0xFF) / 255;
        });
        texture.UnlockAccess();
        pipeline.ResetStages();
    }

    // `addTo` gives a vertex what its mode needs beside the place.
    template <class AddTo>
    void DrawFaces(const CMeshInstance& mesh, AddTo addTo) {
        for (uint32_t face = 0; face < mesh.FaceCount; ++face) {
            if ((pipeline.ActiveFaceCodes[face] & (kClipOutside | kClipNear)) != 0) {
                continue;
            }
            g_Raster.VertexEnd = g_Raster.VertexArray;
            for (uint32_t corner = 3 * face; corner < 3 * face + 3; ++corner) {
                const ScreenVertex& screen = pipeline.ScreenVerts[mesh.FaceIndices[corner]];
                RasterVertex& vertex = *g_Raster.VertexEnd++;
                vertex = {};
                vertex.X = screen.x;
                vertex.Y = screen.y;
                vertex.Z = screen.w;
                addTo(vertex, corner);
            }
            raster.DrawTriangle();
        }
    }

    // The villager stands in the middle with head and feet in the picture, and no two pictures are the same.
    void Check() {
        const plat::test::Picture shown = plat::test::Shown();
        const auto drawnIn = [&shown](int top, int bottom, int left, int right) {
            const uint32_t background = shown.rgb[0];
            int drawn = 0;
            for (int y = top; y < bottom; ++y) {
                for (int x = left; x < right; ++x) {
                    drawn += shown.rgb[static_cast<size_t>(y) * kWidth + static_cast<size_t>(x)] != background;
                }
            }
            return drawn;
        };
        Expect(drawnIn(0, 20, 0, kWidth) == 0, "nothing above the head");
        Expect(drawnIn(60, 120, 280, 360) > 800, "the head");
        Expect(drawnIn(150, 260, 280, 360) > 6000, "the body");
        Expect(drawnIn(200, 300, 0, 180) == 0, "nothing beside the villager");
        // The same patch of the stone on both sides of the feet.
        const auto brightnessFrom = [&shown](int left) {
            int sum = 0;
            for (int y = 390; y < 402; ++y) {
                for (int x = left; x < left + 25; ++x) {
                    sum += static_cast<int>(shown.rgb[static_cast<size_t>(y) * kWidth + static_cast<size_t>(x)] & 0xFF);
                }
            }
            return sum;
        };
        Expect(brightnessFrom(435) < 0.97 * brightnessFrom(180), "the shadow to the right");
        Expect(shown.rgb != lastPicture, "movement");
        lastPicture = shown.rgb;
    }

    void Expect(bool isRight, const char* what) {
        if (!isRight) {
            std::fprintf(stderr, "wrong in frame %d: %s\n", frameNumber, what);
            failed = true;
        }
    }

    CTask task;
    CFrame table;
    VillagerActor villager;
    CMeshInstance stone;
    CImage villagerTexture;
    CImage stoneTexture;
    CMaterial material;
    CCamera camera;
    CLight ambient, sun, lamp;
    CVertexPipeline pipeline{2048, 2048, 16};
    CSoftRasterizer raster;
    CImage depths;
    CCamera projector;  // where the sun is
    CShadowMap shadow{128, 128};
    CImage shadows;  // as the viewer sees them
    CScreenRegion shadowRegion;
    std::vector<uint32_t> lastPicture;
    int frameNumber = 0;
    bool failed = false;
};

std::unique_ptr<Turntable> g_Turntable;

const bool g_Registered = [] {
    SetAppStartCallback([](CApplication& app) {
        if (!ListDisplayDrivers() || !OpenDisplay("display", kWidth, kHeight, false, "Turntable", kDisplaySoftware)) {
            app.AppExit(1);
        }
        g_Turntable = std::make_unique<Turntable>();
        g_OnKeyDown = [] {
            if (g_KeyIndexTable[g_LastKey] == Key::escape) {
                CApplication().AppExit(g_Turntable->Failed() ? 1 : 0);
            }
        };
    });
    SetAppExitCallback([](CApplication&) { g_Turntable.reset(); });
    SetAppErrorCallback(PrintErrorAndEnd);
    return true;
}();

}  // namespace
