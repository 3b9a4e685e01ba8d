// Loads picture files. A damaged file gives no picture, or one whose missing rows are black.
#pragma once

#include "imaging/image.h"

// Larger pictures are taken for damaged files.
constexpr int kMaxPictureSide = 4096;

// A .tga or a packed .tgp, by the end of its name, in the pixel format of the file. Colour-mapped pictures bring their
// palette along (CImage::palette).
bool LoadPicture(const char* path, CImage& picture);

// LoadPicture, then converted into `format`.
bool LoadPictureAs(const char* path, const CPixelFormat& format, CImage& picture);

// `path` names no ending: the packed picture, or else the .tga.
bool LoadScreenPicture(const char* path, const CPixelFormat& format, CImage& picture);
