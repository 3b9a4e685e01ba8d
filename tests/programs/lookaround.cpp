// Stands in the sample's hall and looks around: the arrow keys turn, Space changes between our rasterizer and the 3D
// device, Escape ends it. A villager walks to and fro behind a pillar. Under a script it also compares both ways of
// drawing, and ends with code 1 when they differ.

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <fstream>
#include <numbers>

#include "framework/app.h"
#include "framework/display.h"
#include "framework/input.h"
#include "framework/scheduler.h"
#include "imaging/blit.h"
#include "panorama/warp.h"
#include "raster/span_modes.h"
#include "raster/span_registers.h"
#include "scene/scene_database.h"
#include "scene/vertex_pipeline.h"
#include "tests/support/program.h"
#include "tests/support/villager_actor.h"

namespace {

constexpr int kWidth = 800;
constexpr int kHeight = 600;
constexpr float kFewPixels = kWidth * kHeight / 10000.0f;
constexpr float kDegree = std::numbers::pi_v<float> / 180;

bool IsDown(uint32_t key) {
    return g_KeyState[g_KeyCodeTable[key]] != 0;
}

// ---- Comparing pictures ----

using Picture = std::vector<uint32_t>;  // 0x00RRGGBB

constexpr uint32_t kBlack = 0;
constexpr uint32_t kWhite = 0xFFFFFF;

Picture BackBufferPicture() {
    CImage copy;
    copy.Create(kWidth, kHeight, CPixelFormat().SetFromCode(kFormatX8R8G8B8));
    CopyImage(copy, g_BackBuffer);
    const auto* pixels = copy.RowAs<uint32_t>(0);
    return {pixels, pixels + kWidth * kHeight};
}

std::array<int, 3> Channels(uint32_t colour) {
    return {static_cast<int>(colour >> 16 & 0xFF), static_cast<int>(colour >> 8 & 0xFF),
            static_cast<int>(colour & 0xFF)};
}

float AverageDifference(const Picture& a, const Picture& b) {
    int64_t sum = 0;
    for (size_t i = 0; i < a.size(); ++i) {
        const auto ours = Channels(a[i]);
        const auto theirs = Channels(b[i]);
        for (size_t channel = 0; channel < 3; ++channel) {
            sum += std::abs(ours[channel] - theirs[channel]);
        }
    }
    return static_cast<float>(sum) / static_cast<float>(3 * a.size());
}

// Whether the colour is between those of a square around a pixel of the picture.
bool IsBetween(uint32_t colour, const Picture& picture, int at, int reach) {
    constexpr int kRounding = 12;  // of three roundings to five bits, at most
    std::array<int, 3> low = {255, 255, 255};
    std::array<int, 3> high = {};
    for (int row = at - reach * kWidth; row <= at + reach * kWidth; row += kWidth) {
        for (int i = row - reach; i <= row + reach; ++i) {
            const auto around = Channels(picture[static_cast<size_t>(i)]);
            for (size_t channel = 0; channel < 3; ++channel) {
                low[channel] = std::min(low[channel], around[channel]);
                high[channel] = std::max(high[channel], around[channel]);
            }
        }
    }
    const auto wanted = Channels(colour);
    return std::equal(wanted.begin(), wanted.end(), low.begin(), [](int a, int b) { return a >= b - kRounding; }) &&
           std::equal(wanted.begin(), wanted.end(), high.begin(), [](int a, int b) { return a <= b + kRounding; });
}

// How many pixels of a are not between the colours that b has at their place and around it: there an outline lies more
// than a pixel from its twin.
int CountStrays(const Picture& a, const Picture& b) {
    int strays = 0;
    for (int y = 1; y < kHeight - 1; ++y) {
        for (int at = y * kWidth + 1; at < (y + 1) * kWidth - 1; ++at) {
            const uint32_t colour = a[static_cast<size_t>(at)];
            strays += !IsBetween(colour, b, at, 0) && !IsBetween(colour, b, at, 1);  // most are alike
        }
    }
    return strays;
}

// ---- The room ----

class LookAround {
public:
    LookAround() : actor(&place) {
        LoadPanorama();
        camera.SetFieldOfView(76 * kDegree, kWidth, kHeight, 4, 3);
        camera.SetCenter(kWidth / 2, kHeight / 2);
        camera.SetWindow(0, kHeight - 1, kWidth - 1, 0);
        camera.SetFar(100);

        texture.Create(kVillagerTextureSize, kVillagerTextureSize, g_ScreenPixelFormat);
        deviceTexture.Initialize(kVillagerTextureSize, kVillagerTextureSize, g_ScreenPixelFormat,
                                 kSurfaceTexture | kSurfaceManaged);
        VillagerActor::PaintTexture(texture);
        CopyImage(deviceTexture, texture);
        PlaceLights();
        task.onTick = [this](CTask&) { Frame(); };
        task.Start();
    }

    void ChangeWay() { bySoftware = !bySoftware; }

    bool Passed() const { return !failed && wasHidden && wasSeen; }

private:
    // The sample adventure's panorama, once for each way of drawing. OpenDisplay chose the device; the flags say what
    // each is made for.
    void LoadPanorama() {
        CPixelFormat depthFormat;
        raster.ZFormat(depthFormat);
        for (const bool software : {false, true}) {
            Choose(software);
            warps[software] = std::make_unique<CWarp>(INSTALLATION "/Warps/", "", depthFormat, true, true, nullptr);
            warps[software]->SetPanorama("HALL04", camera);
        }
    }

    void Choose(bool software) { g_Software3D = g_SoftwareWarp = software; }

    void PlaceLights() {
        std::ifstream file(INSTALLATION "/Decor/Modules/HALL.db", std::ios::binary);
        CSceneDatabase hall;
        hall.Load(file);
        for (const char* name : {"L01", "L02", "L03", "L04", "L05"}) {  // the others hang on the porch
            MakeLight(hall.lights.at(name), *lights.emplace_back(std::make_unique<CLight>()));
        }
        for (const auto& light : lights) {
            pipeline.AddLight(light.get());
        }
        pipeline.Materials = {&material};
    }

    void Frame() {
        if (!g_Screen.IsReady()) {
            return;
        }
        ++frameNumber;
        Turn();
        MoveVillager();
        if (IsScripted() && frameNumber % 15 == 0) {
            Compare();
        }
        Draw(bySoftware, true);
        g_Screen.Flip();
    }

    void Turn() {
        const float step = (IsScripted() ? 10 : 2) * kDegree;  // a script is in a hurry
        yaw += step * static_cast<float>(IsDown(Key::right) - IsDown(Key::left));
        pitch += step * static_cast<float>(IsDown(Key::up) - IsDown(Key::down));
        pitch = std::clamp(pitch, -90 * kDegree, 90 * kDegree);
        camera.Frame.SetOrientation(g_RootFrame, CQuaternion({0, 1, 0}, yaw).Multiply(CQuaternion({1, 0, 0}, pitch)));
    }

    // Along the windows, and back.
    void MoveVillager() {
        constexpr float kFrom = 4.45f, kTo = -1.2f, kStep = 0.04f;
        const float way = std::fmod(static_cast<float>(frameNumber) * kStep, 2 * (kFrom - kTo));
        const bool returns = way > kFrom - kTo;
        place.SetPosition(g_RootFrame, {returns ? 2 * kTo - kFrom + way : kFrom - way, 0, 2.7f});
        place.SetOrientation(g_RootFrame, CQuaternion({0, 1, 0}, returns ? -90 * kDegree : 90 * kDegree));
        actor.Walk(static_cast<float>(frameNumber));
    }

    void Draw(bool software, bool withVillager) {
        Choose(software);
        CWarp& warp = *warps[software];
        if (warp.Draw(camera, g_BackBuffer)) {
            warp.Draw(camera, g_BackBuffer);
        }
        pipeline.TransformSkinned(camera, actor.Bones, actor.Mesh);
        if (withVillager && !pipeline.IsOutsideView()) {
            pipeline.ComputeTexCoords(actor.Mesh);
            pipeline.PrepareLights(camera, place, actor.Mesh, kRenderCameraSpace);
            pipeline.DiffuseArray = pipeline.LightVertices(actor.Mesh, kRenderCameraSpace);
            MarkVillager(warp.ObjectRegion());
            warp.DrawDepthPass(camera, g_ZBuffer);
            software ? DrawVillager(warp) : EmitVillager();
        }
        pipeline.ResetStages();
        if (software) {
            CopyImage(g_BackBuffer, warp.WorkSurface());
        }
    }

    void MarkVillager(CScreenRegion& region) const {
        ViewportRect rect = {kHeight - 1, 0, 0, kWidth - 1};
        ForEachCorner([&](uint32_t corner) {
            const ScreenVertex& vertex = pipeline.ScreenVerts[actor.Mesh.FaceIndices[corner]];
            const int x = static_cast<int>(std::clamp(vertex.x, 0.0f, kWidth - 1.0f));
            const int y = static_cast<int>(std::clamp(vertex.y, 0.0f, kHeight - 1.0f));
            rect = {std::min(rect.top, y), std::max(rect.bottom, y), std::max(rect.right, x), std::min(rect.left, x)};
        });
        region.Clear();
        if (rect.top <= rect.bottom) {
            region.AddRect(rect);
        }
    }

    // The corners of the faces in view, three by three. The villager never comes as near as the near plane.
    template <class Use>
    void ForEachCorner(Use use) const {
        for (uint32_t face = 0; face < actor.Mesh.FaceCount; ++face) {
            if ((pipeline.ActiveFaceCodes[face] & (kClipOutside | kClipNear)) == 0) {
                for (uint32_t corner = 3 * face; corner < 3 * face + 3; ++corner) {
                    use(corner);
                }
            }
        }
    }

    void DrawVillager(CWarp& warp) {
        const CImageLock target(warp.WorkSurface(), kImageRead | kImageWrite);
        const CImageLock depths(warp.ZImage(), kImageRead | kImageWrite);
        const CImageLock texels(texture, kImageRead);
        raster.SetDestination(&warp.WorkSurface());
        raster.SetZBuffer(&warp.ZImage());
        raster.SetViewport(warp.Viewport());
        raster.Begin();
        raster.SetTexture(&texture);
        raster.SelectMode(kZi32Texture16.perspective | kKindShade);
        g_Raster.VertexEnd = g_Raster.VertexArray;
        ForEachCorner([&](uint32_t corner) {
            const ScreenVertex& screen = pipeline.ScreenVerts[actor.Mesh.FaceIndices[corner]];
            const TexCoord& texel = pipeline.TexResult[0][corner];
            *g_Raster.VertexEnd++ = {screen.x, screen.y, screen.w, texel.u, texel.v, 0, 0, Brightness(corner), 0};
            if (corner % 3 == 2) {
                raster.DrawTriangle();
                g_Raster.VertexEnd = g_Raster.VertexArray;
            }
        });
        raster.End();
    }

    void EmitVillager() {
        g_D3DDevice->BeginScene();
        g_D3DDevice->SetRenderState(D3DRENDERSTATE_ZENABLE, 1);
        g_D3DDevice->SetRenderState(D3DRENDERSTATE_ZWRITEENABLE, 1);
        g_D3DDevice->SetTextureStageState(0, D3DTSS_COLOROP, D3DTOP_MODULATE);
        g_D3DDevice->SetTexture(0, deviceTexture.Texture());
        ForEachCorner([&](uint32_t corner) {
            const ScreenVertex& screen = pipeline.ScreenVerts[actor.Mesh.FaceIndices[corner]];
            const TexCoord& texel = pipeline.TexResult[0][corner];
            const float light = Brightness(corner);
            if (corner % 3 == 0) {
                batch.BeginPolygon();
            }
            batch.SetDiffuse({light, light, light, 1});
            batch.SetTexCoord0(texel.u, texel.v);
            batch.AddVertex(screen.x, screen.y, screen.depth, screen.w);
        });
        batch.Flush();
        g_D3DDevice->EndScene();
    }

    // Our rasterizer shades without colour; so both do.
    float Brightness(uint32_t corner) const {
        const uint32_t colour = pipeline.DiffuseArray[actor.Mesh.CornerRenderVertex[corner]];
        return static_cast<float>((colour >> 16 & 0xFF) + 2 * (colour >> 8 & 0xFF) + (colour & 0xFF)) / (4 * 255);
    }

    // ---- Checks ----

    void Compare() {
        Picture pictures[2];
        Picture villagers[2];  // white on black
        for (const bool software : {false, true}) {
            Draw(software, false);
            const Picture empty = BackBufferPicture();
            Draw(software, true);
            pictures[software] = BackBufferPicture();
            std::transform(empty.begin(), empty.end(), pictures[software].begin(),
                           std::back_inserter(villagers[software]),
                           [](const auto& a, const auto& b) { return a == b ? kBlack : kWhite; });
        }
        Expect("colours", AverageDifference(pictures[0], pictures[1]), 8);
        for (const int way : {0, 1}) {
            Expect("outlines in the room", CountStrays(pictures[way], pictures[1 - way]), kFewPixels);
            Expect("the villager's outline", CountStrays(villagers[way], villagers[1 - way]), kFewPixels);
        }
        const auto seen = std::count(villagers[0].begin(), villagers[0].end(), kWhite);
        const bool isInView = (pipeline.ClipOr & kClipPlanes) == 0;
        wasSeen = wasSeen || seen > 1500;
        wasHidden = wasHidden || (seen == 0 && isInView);
    }

    void Expect(const char* what, float difference, float limit) {
        if (difference >= limit) {
            std::fprintf(stderr, "frame %d: %s differ: %g\n", frameNumber, what, static_cast<double>(difference));
            failed = true;
        }
    }

    CTask task;
    CCamera camera;
    CFrame place;
    VillagerActor actor;
    CImage texture;
    CDirectDrawSurface deviceTexture;
    CMaterial material;
    std::vector<std::unique_ptr<CLight>> lights;
    CVertexPipeline pipeline{2048, 2048, 16};
    CSoftRasterizer raster;
    CD3DVertexBatch batch;
    std::unique_ptr<CWarp> warps[2];  // by the device, by software
    bool bySoftware = false;
    float yaw = 0;
    float pitch = 0;
    int frameNumber = 0;
    bool failed = false;
    bool wasSeen = false;
    bool wasHidden = false;
};

std::unique_ptr<LookAround> g_LookAround;

const bool g_Registered = [] {
    SetAppStartCallback([](CApplication& app) {
        if (!ListDisplayDrivers() || !OpenDisplay("display", kWidth, kHeight, false, "Look around", kDisplayDirect3D)) {
            app.AppExit(1);
        }
        g_LookAround = std::make_unique<LookAround>();
        g_OnKeyDown = [] {
            if (g_KeyIndexTable[g_LastKey] == Key::space) {
                g_LookAround->ChangeWay();
            }
            if (g_KeyIndexTable[g_LastKey] == Key::escape) {
                CApplication().AppExit(IsScripted() && !g_LookAround->Passed() ? 1 : 0);
            }
        };
    });
    SetAppExitCallback([](CApplication&) { g_LookAround.reset(); });
    SetAppErrorCallback(PrintErrorAndEnd);
    return true;
}();

}  // namespace
