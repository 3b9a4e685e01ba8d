// What is shown in play exists for 800x600 and, four fifths as large, for 640x480. Both are made of one master.
#pragma once

#include <string>
#include <vector>

#include "sample/generator/install/installation.h"

constexpr int kMasterDots = 2;  // for each pixel at 800x600, both ways

struct ScreenSize {
    std::string Below(const std::string& parent) const { return parent + '/' + interfaceFolder; }

    const char* interfaceFolder;
    const char* databaseFolder;
    float scale;
};
constexpr ScreenSize kWideScreen{"800X600", "800x600", 1};
constexpr ScreenSize kNarrowScreen{"640X480", "640x480", 0.8f};
constexpr ScreenSize kScreenSizes[] = {kNarrowScreen, kWideScreen};

using Masters = std::vector<Frames>;

Frames AtSize(const Frames& master, const ScreenSize& size);
// Into the two folders below `parent`.
void WriteBothSizes(const CInstallation& installation, const std::string& parent, const Masters& masters);
