// A film, picture by picture, and the file that is made of it.
#pragma once

#include <functional>
#include <string>

#include "sample/generator/music/mix.h"
#include "sample/generator/paint/canvas.h"

class CInstallation;

constexpr int kPicturesPerSecond = 15;

struct Film {
    std::string name;
    int count;
    std::function<CCanvas(int number)> paint;  // 800 by 600; called from several threads
};

// The file's bytes. The installation only gets some pictures to be looked at.
std::string WriteFilm(const CInstallation& installation, const Film& film, CMix (*play)(float seconds));
