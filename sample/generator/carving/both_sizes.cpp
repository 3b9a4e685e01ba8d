#include "sample/generator/carving/both_sizes.h"

#include <cmath>

Frames AtSize(const Frames& master, const ScreenSize& size) {
    const auto pixels = [&](int dots) {
        return static_cast<int>(std::lround(static_cast<float>(dots) * size.scale / kMasterDots));
    };
    Frames sprite{master.name, {}};
    for (const CCanvas& picture : master.pictures) {
        sprite.pictures.push_back(picture.Scaled(pixels(picture.width), pixels(picture.height)));
    }
    return sprite;
}

void WriteBothSizes(const CInstallation& installation, const std::string& parent, const Masters& masters) {
    for (const Frames& master : masters) {
        for (const ScreenSize& size : kScreenSizes) {
            installation.WriteSprite(size.Below(parent), AtSize(master, size));
        }
    }
}
