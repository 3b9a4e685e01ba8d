// Portraits, places and items for the bars; the pictures of both databases.
#include "sample/generator/illustrations/illustrations.h"

#include "sample/generator/install/job.h"

void RunJob(const CInstallation& installation) {
    const CViews views;
    WriteBothSizes(installation, "Interface/Portraits", PaintPortraits());
    WriteBothSizes(installation, "Interface/Icons", PaintPlaceIcons(views));
    WriteBothSizes(installation, "Interface", PaintItems(views));
    WriteBothSizes(installation, "Interface", PaintVignettes(views));
    for (const Frames& plate : PaintPlates(views)) {
        for (const ScreenSize& size : kScreenSizes) {
            installation.WriteSprite("BaseDoc/" + std::string(size.databaseFolder) + "/Sprites", AtSize(plate, size));
        }
    }
}
