// The pictures of the home screens and the boxes, the cursors and the cover.
#include "sample/generator/pictures/pictures.h"
#include "sample/generator/install/job.h"

void RunJob(const CInstallation& installation) {
    for (const auto& [folder, sprites] : {std::pair{"Interface/800X600", PaintFrame()},
                                          {"Interface/800X600", PaintButtons()},
                                          {"Interface/800X600", PaintEmblems()},
                                          {"Interface/800X600", PaintBackgrounds()},
                                          {"Interface", PaintCursors()}}) {
        for (const Frames& sprite : sprites) {
            installation.WriteSprite(folder, sprite);
            installation.WriteSprite("Interface/640X480", sprite);
        }
    }
    const CCanvas cover = PaintCover();
    installation.WriteScreen("Screens/800x600/Couv", cover);
    installation.WriteScreen("Screens/640x480/Couv", cover.Scaled(640, 480));
}
