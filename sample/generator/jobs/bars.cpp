// The bars of both sides, and the notices.
#include "sample/generator/bars/bars.h"

#include "sample/generator/install/job.h"

void RunJob(const CInstallation& installation) {
    for (const auto& [look, firstSlot] : {std::pair{kCelteLook, Point2{64, 41}}, {kPaladinLook, Point2{60, 42}}}) {
        WriteBothSizes(installation, "Interface", PaintGameBar(look, firstSlot));
        WriteBothSizes(installation, "Interface", PaintBarButtons(look));
        for (const Frames& master : PaintPortraitBar(look)) {
            for (const ScreenSize& size : kScreenSizes) {
                installation.WriteSprite(size.Below("Interface"), WithSeeThrough(AtSize(master, size)));
            }
        }
    }
    for (const ScreenSize& size : kScreenSizes) {
        for (const Frames& sprite : PaintNotices(size)) {
            installation.WriteSprite(size.Below("Interface"), sprite);
        }
        installation.WriteSprite(size.Below("Interface"),
                                 {"rien", {CCanvas(2, 2)}});  // a button that is not to be seen
    }
}
