// The panorama behind a scene, drawn by one thread, beside a layer of the software rasterizer that fills the same
// screen.
#include <algorithm>
#include <memory>

#include "benchmarks/ratio.h"
#include "framework/display.h"
#include "panorama/warp.h"
#include "platform/testing.h"
#include "raster/span_modes.h"
#include "raster/span_registers.h"
#include "sample/generator/panorama.h"

namespace {

constexpr int kWidth = 800;
constexpr int kHeight = 600;

void CreateLocked(CImage& image, int width, int height, const CPixelFormat& format) {
    image.Create(width, height, format);
    image.LockAccess(kImageRead | kImageWrite, 0);
}

// The sample's room, seen a little from above, so that four faces are in view.
class View {
public:
    explicit View(bool filtered) {
        const plat::test::Sandbox files;
        static const PaintedPanorama room = PaintRoomPanorama();
        for (size_t face = 0; face < 6; ++face) {
            files.Write(std::string("room") + kPanoramaEndings[face] + ".tga", WriteFaceTga(room.faces[face]));
            files.Write(std::string("room") + kPanoramaEndings[face] + ".zbf", WriteFaceZbf(room.faces[face], {}));
        }
        warp = std::make_unique<CWarp>("", "", CPixelFormat().SetFromCode(kFormatZ32), true, filtered, nullptr);
        warp->SetPanorama("room", camera);
        warp->RestoreFaces();
        warp->ObjectRegion().AddRect({0, kHeight - 1, kWidth - 1, 0});
        camera.SetFieldOfView(1.3264503f, kWidth, kHeight, 4, 3);
        camera.SetCenter(kWidth / 2, kHeight / 2);
        camera.Frame.SetOrientation(g_RootFrame, CQuaternion::LookAt({0.6f, 0.35f, 1}, {0, -1, 0}));
        target.Create(kWidth, kHeight, g_ScreenPixelFormat);
        depths.Create(kWidth, kHeight, CPixelFormat().SetFromCode(kFormatZ32));
    }

    void DrawColours() { warp->Draw(camera, target); }
    void DrawDepths() { warp->DrawDepthPass(camera, depths); }

private:
    CCamera camera;
    std::unique_ptr<CWarp> warp;
    CImage target, depths;
};

// One textured rectangle over the whole screen, with perspective and depth.
class Layer {
public:
    Layer() {
        CreateLocked(target, kWidth, kHeight, g_ScreenPixelFormat);
        CreateLocked(depths, kWidth, kHeight, CPixelFormat().SetFromCode(kFormatZ32));
        CreateLocked(texture, kFaceSize, kFaceSize, g_ScreenPixelFormat);
    }

    void Draw(uint32_t mode) {
        raster.SetDestination(&target);
        raster.SetZBuffer(&depths);
        raster.SetTexture(&texture);
        raster.SetViewport({0, kHeight - 1, kWidth - 1, 0});
        raster.Begin();
        raster.SelectMode(mode);
        constexpr RasterVertex kCorners[] = {{0, 0, 0.3f, 0, 0, 1, 1, 1, 1},
                                             {kWidth, 0, 0.4f, 1, 0, 1, 1, 1, 1},
                                             {kWidth, kHeight, 0.4f, 1, 1, 1, 1, 1, 1},
                                             {0, kHeight, 0.3f, 0, 1, 1, 1, 1, 1}};
        std::copy(std::begin(kCorners), std::end(kCorners), g_Raster.VertexArray);
        g_Raster.VertexEnd = g_Raster.VertexArray + 4;
        g_Raster.ScanConverterPtr();
        raster.End();
    }

private:
    CSoftRasterizer raster;
    CImage target, depths, texture;
};

}  // namespace

int main() {
    g_SoftwareWarp = true;
    g_ScreenWidth = kWidth;
    g_ScreenHeight = kHeight;
    g_ScreenPixelFormat.SetFromCode(kFormatR5G6B5);
    View plain(false), filtered(true);
    Layer layer;
    const auto drawLayer = [&layer] { layer.Draw(kZi32Texture16.perspective); };

    CRatioBench bench;
    bench.Add(
        "panorama, 800x600", 1, [&] { plain.DrawColours(); }, "one layer", drawLayer);
    bench.Add(
        "panorama with its depths", 2,
        [&] {
            plain.DrawColours();
            plain.DrawDepths();
        },
        "one layer", drawLayer);
    bench.Add(
        "panorama with filtered faces", 0, [&] { filtered.DrawColours(); }, "one layer", drawLayer);
    return bench.Run();
}
