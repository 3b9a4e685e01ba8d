// Fills the smaller levels of a texture from the full one.
#pragma once

#include "imaging/image.h"

// Each pixel becomes the mean of four in the level above; alpha becomes 0. Images of 16 and 32 bits, others stay as
// they are.
void BuildMipmaps(CImage& image);
void BuildMipmaps32(CImage& image);
