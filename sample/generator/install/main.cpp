// Builds the sample adventure's installation: copies its texts and templates, and paints and plays all the rest.
//
//     sample_generator DATA INSTALLATION [PICTURES]
//
// With a third folder it also writes every picture there as PNG, to be looked at.
#include <cstdio>
#include <exception>
#include <filesystem>

#include "sample/generator/install/installation.h"
#include "sample/generator/pictures/pictures.h"

namespace {

void WritePictures(const CInstallation& installation) {
    for (const auto& [folder, sprites] : {std::pair{"Interface/800X600", PaintButtons()},
                                          {"Interface/800X600", PaintEmblems()},
                                          {"Interface", PaintCursors()}}) {
        for (const Frames& sprite : sprites) {
            installation.WriteSprite(folder, sprite);
        }
    }
    const Screens screens = PaintScreens();
    installation.WriteSprite("Interface/800X600", {"titre", {screens.title}});
    installation.WriteSprite("Interface/800X600", {"fond", {screens.background}});
    installation.WriteScreen("Screens/800x600/Couv", screens.cover);
    installation.WriteScreen("Screens/640x480/Couv", screens.cover.Scaled(640, 480));
}

}  // namespace

int main(int argc, char** argv) try {
    if (argc < 3) {
        std::fprintf(stderr, "usage: %s DATA INSTALLATION [PICTURES]\n", argv[0]);
        return 2;
    }
    const CInstallation installation(argv[2], argc > 3 ? argv[3] : "");
    installation.CopyData(argv[1]);
    std::filesystem::create_directories(std::filesystem::path(argv[2]) / "Archive");  // for the players' games
    WritePictures(installation);
    return 0;
} catch (const std::exception& error) {
    std::fprintf(stderr, "%s\n", error.what());
    return 1;
}
