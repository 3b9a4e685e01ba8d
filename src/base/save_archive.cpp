// Where saves lie. The writer is in save_writer.cpp, the reader in save_reader.cpp.
#include "base/save_archive.h"

#include <cstring>

bool CSaveArchive::IsSide(char side) {
    return side != '\0' && std::strchr("CPcp", side);
}

CStr CSaveArchive::UserFolder(const char* saveFolder, uint32_t user) {
    CStr folder;
    folder.Format("%sUSER%02u", saveFolder, user);
    return folder;
}

CStr CSaveArchive::FileName(uint32_t slot, char side, bool automatic) {
    CStr name;
    if (automatic) {
        name.Format("\\AUTO%c.SAV", side);
    } else {
        name.Format("\\G%02u%c.SAV", slot, side);
    }
    return name;
}

CStr CSaveArchive::PathOf(const char* saveFolder, uint32_t user, uint32_t slot, char side, bool automatic) {
    return UserFolder(saveFolder, user) + FileName(slot, side, automatic);
}

CStr CSaveArchive::PictureOf(const CStr& archivePath) {
    return archivePath.Left(archivePath.length - 3) + "tga";
}
