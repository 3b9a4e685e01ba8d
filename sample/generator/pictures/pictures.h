// Every picture of the interface, ready to be written.
#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "sample/generator/paint/frames.h"
#include "sample/generator/reel/film.h"

// The pictures of a loop; paint(time) gets 0 for the first and comes close to 1 for the last.
std::vector<CCanvas> PaintLoop(int count, int width, int height,
                               const std::function<void(CCanvas&, float time)>& paint);

std::vector<Frames> PaintFrame();    // of the boxes
std::vector<Frames> PaintButtons();  // and switches
std::vector<Frames> PaintEmblems();  // blazons, the two sides, lights and signs
std::vector<Frames> PaintCursors();

// A dark panel with that frame; its size is in tiles of 16 pixels.
void LayPanel(CCanvas& picture, int x, int y, int columns, int rows);

std::vector<Frames> PaintBackgrounds();  // of the home screens
CCanvas PaintCover();
// Of the menu in play; at 640x480 also of the save screen, which at 800x600 shares the load screen's.
std::vector<Frames> PaintWideMenus(const CCanvas& cover);
std::vector<Frames> PaintNarrowMenus(const CCanvas& cover);

// Letters of hammered gold with a dark edge, and the shade that they throw on the sky.
CCanvas GoldenLetters(std::string_view text, float size);

// The two films at the start.
std::vector<Film> PaintFilms();
