// Wennet's diary and "Village lore": their empty pages, their buttons, and what is heard over them. The places are
// those of Intc8bje.txt and Intc8bdc.txt in sample/data/Interface, and of the fiches in BaseJeu and BaseDoc.
#pragma once

#include "sample/generator/carving/both_sizes.h"
#include "sample/generator/music/pieces.h"

Masters PaintBooks();

// The lullaby: on the harp for the celte, on small bells for the paladin.
CMix PlayReadingTune(bool paladin);
// A page is turned; an item is clicked.
std::vector<Sound> PlayHandlingSounds();
