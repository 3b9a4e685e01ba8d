// Pictures of the village, its people and their things, for the bars and the books.
#pragma once

#include "sample/generator/carving/both_sizes.h"
#include "sample/generator/illustrations/views.h"

// For each speaker NAMEbu, in a talk, and NAMEco, in a fight.
Masters PaintPortraits();
// Round ones, by the ICON names of the decor scripts.
Masters PaintPlaceIcons(const CViews& views);
// Smaller round ones, for the diary's margin.
Masters PaintVignettes(const CViews& views);
// The items of IconsC.cfg and IconsP.cfg. Clues and destinations also come in grey.
Masters PaintItems(const CViews& views);
// Of "Village lore".
Masters PaintPlates(const CViews& views);
