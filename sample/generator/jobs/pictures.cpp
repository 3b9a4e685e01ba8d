// The pictures of the home screens, the menu and the boxes, the cursors and the cover.
#include "sample/generator/pictures/pictures.h"
#include "sample/generator/install/job.h"

void RunJob(const CInstallation& installation) {
    const auto write = [&](const char* folder, const std::vector<Frames>& sprites) {
        for (const Frames& sprite : sprites) {
            installation.WriteSprite(folder, sprite);
        }
    };
    for (const std::vector<Frames>& sprites : {PaintFrame(), PaintButtons(), PaintEmblems()}) {
        write("Interface/800X600", sprites);
        write("Interface/640X480", sprites);
    }
    write("Interface", PaintCursors());
    write("Interface/800X600", PaintBackgrounds());

    const CCanvas cover = PaintCover();
    write("Interface/800X600", PaintWideMenus(cover));
    write("Interface/640X480", PaintNarrowMenus(cover));
    installation.WriteScreen("Screens/800x600/Couv", cover);
    installation.WriteScreen("Screens/640x480/Couv", cover.Scaled(640, 480));
}
