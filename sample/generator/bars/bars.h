// The two bars at the foot of the screen, and the notices at its head. Their places are those of the templates
// Int?8jeu.txt and Int?8je2.txt in sample/data/Interface.
#pragma once

#include "sample/generator/carving/sides.h"

// The left bar is not a rectangle: see WithSeeThrough.
Masters PaintPortraitBar(const SideLook& look);
// `firstSlot` is where the game puts the first item on that side.
Masters PaintGameBar(const SideLook& look, Point2 firstSlot);
Masters PaintBarButtons(const SideLook& look);

// An interface is drawn on a surface of its own, and the game shows only where that has the key colour.
Frames WithSeeThrough(Frames sprite);

// Ready to be written: the game lays them out differently at each size.
std::vector<Frames> PaintNotices(const ScreenSize& size);
