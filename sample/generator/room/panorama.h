// Paints the panorama of the sample adventure's room, as its camera sees the room all around.
#pragma once

#include "sample/writers/panorama_writer.h"

// Works on all cores, for about a second.
PaintedPanorama PaintRoomPanorama();
