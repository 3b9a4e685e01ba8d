// What the first camera of the module "M001" sees.
#include "sample/generator/install/job.h"
#include "sample/generator/room/panorama.h"

void RunJob(const CInstallation& installation) {
    const PaintedPanorama room = PaintRoomPanorama();
    for (size_t face = 0; face < room.faces.size(); ++face) {
        const std::string name = std::string("Warps/M00101") + kPanoramaEndings[face];
        installation.Write(name + ".tga", WriteFaceTga(room.faces[face]));
        installation.Write(name + ".zbf", WriteFaceZbf(room.faces[face], room.origin));
    }
}
