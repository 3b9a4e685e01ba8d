// The panorama behind a scene, drawn by one thread, beside a layer of the software rasterizer that fills the same
// screen.
#include <algorithm>
#include <memory>

#include "benchmarks/layer.h"
#include "benchmarks/ratio.h"
#include "framework/display.h"
#include "panorama/warp.h"
#include "tests/support/compass_room.h"

namespace {

constexpr int kWidth = Layer::kWidth;
constexpr int kHeight = Layer::kHeight;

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
