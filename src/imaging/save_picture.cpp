#include "imaging/save_picture.h"

#include <fstream>

#include "base/data_file.h"
#include "base/save_archive.h"
#include "imaging/picture_file.h"
#include "imaging/tga.h"
#include "platform/kernel.h"

bool OpenWrite(const char* saveFolder, uint32_t user, uint32_t slot, char side, CImage& picture, bool automatic) {
    if (!CSaveArchive::OpenArchive(saveFolder, user, slot, side, automatic)) {
        return false;
    }
    const CStr path = CSaveArchive::NewPicturePath();
    std::ofstream file = OpenDataOutput(path.text);
    const bool isWritten = file && WriteTga(file, picture);
    file.close();
    if (isWritten && file.good()) {
        return true;
    }
    DeleteFileA(path.text);
    return false;
}

CImage* GetPicture() {
    if (!g_SavePicture) {
        auto picture = std::make_shared<CImage>();
        if (LoadPicture(CSaveArchive::PicturePath().text, *picture)) {
            g_SavePicture = std::move(picture);
        }
    }
    return g_SavePicture.get();
}
