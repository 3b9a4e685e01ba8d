// The module that decodes the pictures of films. There is one for the whole program.
#pragma once

#include <cstdint>

#include "movie/vxm_header.h"

// A MovieResult. `depth` is that of the display. kMovieCodecLoaded says that an earlier film left it ready.
int32_t LoadVxmCodec(const VxmHeader& header, int32_t depth);
int32_t ReleaseVxmCodec();

// `picture` has kVxmPictureTail zero bytes behind its data. False when it is damaged, or in another form.
bool DecodeVxmPicture(const void* picture, const void* previousPixels, void* pixels);
