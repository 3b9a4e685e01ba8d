// The panorama behind a scene, drawn by one thread, beside a layer of the software rasterizer that fills the same
// screen.
#include <algorithm>
#include <memory>

#include "benchmarks/ratio.h"
#include "framework/display.h"
#include "panorama/warp.h"
#include "raster/span_modes.h"
#include "tests/support/compass_room.h"
#include "tests/support/raster_target.h"

namespace {

constexpr int kWidth = 800;
constexpr int kHeight = 600;

// The sample's hall, seen a little from above, so that four faces are in view.
class View {
public:
    explicit View(bool filtered) {
        warp = std::make_unique<CWarp>(INSTALLATION "/Warps/", "", CPixelFormat().SetFromCode(kFormatZ32), true,
                                       filtered, nullptr);
        warp->SetPanorama("HALL04", camera);
        warp->RestoreFaces();
        warp->ObjectRegion().AddRect({0, kHeight - 1, kWidth - 1, 0});
        AimCamera(camera, kWidth, kHeight, {0.6f, 0.35f, 1});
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
class Layer : public RasterTarget {
public:
    Layer() : RasterTarget(kWidth, kHeight, g_CpuFeatures) {
        CreateLocked(texture, kFaceSize, kFaceSize, kFormatR5G6B5);
    }

    void Draw() {
        // The panorama draws with the same registers.
        raster.SetDestination(&colours);
        raster.SetZBuffer(&depths);
        raster.SetTexture(&texture);
        raster.SetViewport({0, kHeight - 1, kWidth - 1, 0});
        raster.Begin();
        raster.SelectMode(kZi32Texture16.perspective);
        DrawPolygon({Vertex(0, 0, 0.3f, 0, 0), Vertex(kWidth, 0, 0.4f, 1, 0), Vertex(kWidth, kHeight, 0.4f, 1, 1),
                     Vertex(0, kHeight, 0.3f, 0, 1)});
        raster.End();
    }

private:
    CImage texture;
};

}  // namespace

int main() {
    g_SoftwareWarp = true;
    g_ScreenWidth = kWidth;
    g_ScreenHeight = kHeight;
    g_ScreenPixelFormat.SetFromCode(kFormatR5G6B5);
    View plain(false), filtered(true);
    Layer layer;
    const auto drawLayer = [&layer] { layer.Draw(); };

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
