#include "sample/generator/building/module_files.h"

#include <cstdlib>

#include "sample/generator/building/builder.h"
#include "sample/generator/building/module_scene.h"
#include "sample/generator/rays/painter.h"

namespace scenery {
namespace {

bool IsSketching() {
    return std::getenv("SKETCH") != nullptr;
}

void Sketch(const CInstallation& installation, Place place) {
    for (const Box& box : place.boxes) {
        const CBuilder post = CBuilder(place).At(box.position, box.heading).Trimming();
        post.Rod({}, {0, 1.6f, 0}, 0.015f, 0.015f, {{0.1f, 0.8f, 0.8f}, nullptr, Finish::Glowing});
        post.Rod({}, {0, 0, 0.4f}, 0.03f, 0.01f, {{0.8f, 0.1f, 0.8f}, nullptr, Finish::Glowing});
    }
    const CPainter painter(place.scenery);
    std::vector<CCanvas> views;
    for (const Camera& camera : place.cameras) {
        views.push_back(painter.Paint(Window::Towards(camera.eye, camera.target, 480, 360)).picture);
    }
    installation.WriteLook(place.name, views);
}

void InstallPanorama(const CInstallation& installation, const std::string& name, const PaintedPanorama& panorama,
                     bool packed) {
    if (packed) {
        installation.Write(name + ".vxm", WritePackedPanorama(panorama, DepthPacking::Blocks));
        return;
    }
    for (size_t face = 0; face < panorama.faces.size(); ++face) {
        installation.Write(name + kPanoramaEndings[face] + ".tga", WriteFaceTga(panorama.faces[face]));
        installation.Write(name + kPanoramaEndings[face] + ".zbf", WriteFaceZbf(panorama.faces[face], panorama.origin));
    }
}

}  // namespace

void InstallPlace(const CInstallation& installation, const Place& place) {
    installation.Write("Decor/Modules/" + place.name + ".db", WriteModuleScene(place));
    if (!place.shades.empty()) {
        installation.Write("Decor/Modules/" + place.name + ".smc", WriteShadeMask(place));
    }
    if (IsSketching()) {
        Sketch(installation, place);
        return;
    }
    const CPainter painter(place.scenery);
    for (const Camera& camera : place.cameras) {
        InstallPanorama(installation, "Warps/" + Numbered(place.name, camera.number, 2),
                        painter.PaintPanorama(camera.eye), camera.packed);
    }
}

void InstallAreaPicture(const CInstallation& installation, const std::string& name, const Place& place,
                        const Camera& view) {
    const CCanvas picture = CPainter(place.scenery).Paint(Window::Towards(view.eye, view.target, 800, 600)).picture;
    installation.WriteScreen("Screens/800x600/" + name, picture);
    installation.WriteScreen("Screens/640x480/" + name, picture.Scaled(640, 480));
}

}  // namespace scenery
