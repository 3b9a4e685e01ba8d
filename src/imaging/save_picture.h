// The picture beside each saved game.
#pragma once

#include <cstdint>

class CImage;

// Begins a save, as CSaveArchive::OpenArchive does, with its picture. False with the writer open means that only the
// picture failed; the records can still be written.
bool OpenWrite(const char* saveFolder, uint32_t user, uint32_t slot, char side, CImage& picture, bool automatic);

// The picture of the archive last named, loaded once; null when there is none.
CImage* GetPicture();
