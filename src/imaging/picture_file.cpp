#include "imaging/picture_file.h"

#include <algorithm>
#include <cstring>
#include <fstream>
#include <string>
#include <vector>

#include "base/byte_reader.h"
#include "base/data_file.h"
#include "base/str.h"
#include "imaging/blit.h"
#include "imaging/lz.h"
#include "imaging/tga.h"

namespace {

constexpr size_t kUnusedPackedHeaderBytes = 32;

bool IsPictureSide(uint32_t side) {
    return side > 0 && side <= kMaxPictureSide;
}

bool LoadPackedPicture(const char* path, CImage& picture) {
    std::vector<uint8_t> file;
    if (!ReadDataFile(path, file)) {
        return false;
    }
    CByteReader reader(file);
    const auto width = reader.Read<uint32_t>();
    const auto height = reader.Read<uint32_t>();
    reader.Take(kUnusedPackedHeaderBytes);
    const auto packedBytes = reader.Read<uint32_t>();
    if (!reader.Ok() || !IsPictureSide(width) || !IsPictureSide(height)) {
        return false;
    }
    picture.Create(static_cast<int>(width), static_cast<int>(height), CPixelFormat().SetFromCode(kFormatR5G6B5));
    CImageLock lock(picture, kImageWrite);
    const size_t pictureBytes = static_cast<size_t>(picture.RowStride()) * height;
    return UnpackLZ(reader.Take(std::min<size_t>(packedBytes, reader.Left())), {picture.pixels, pictureBytes}) > 0;
}

bool LoadTga(const char* path, CImage& picture) {
    std::ifstream file = OpenDataInput(path);
    TgaHeader header;
    CPixelFormat format;
    if (!file || !ReadTgaHeader(file, header) || !header.HasKnownType() || !IsPictureSide(header.width) ||
        !IsPictureSide(header.height) || TgaPixelFormat(header, format).bitsPerPixel == 0) {
        return false;
    }
    CPixelFormat paletteFormat;
    if (header.HasColourMap() && TgaPaletteFormat(header, paletteFormat).bitsPerPixel == 0) {
        return false;
    }
    const int mapBytes = header.colourMapLength * paletteFormat.BytesPerPixel();
    if (header.HasColourMap() && format.bitsPerPixel == 8) {
        picture.CreatePaletted(header.width, header.height, format, header.colourMapLength, 1, paletteFormat);
        file.read(reinterpret_cast<char*>(picture.palette.pixels), mapBytes);
    } else {
        picture.Create(header.width, header.height, format);
        file.ignore(mapBytes);
    }
    CImageLock lock(picture, kImageRead | kImageWrite);
    ReadTgaPixels(file, header, picture);  // what a cut-off file lacks stays black
    return true;
}

}  // namespace

bool LoadPicture(const char* path, CImage& picture) {
    const char* ending = std::strrchr(path, '.');
    return ending && EqualIgnoringCase(ending, ".tgp") ? LoadPackedPicture(path, picture) : LoadTga(path, picture);
}

bool LoadPictureAs(const char* path, const CPixelFormat& format, CImage& picture) {
    CImage loaded;
    if (!LoadPicture(path, loaded)) {
        return false;
    }
    const bool isPaletted = loaded.format.Has(kPixelPaletted);
    if (isPaletted && loaded.palette.format.bitsPerPixel < 16) {
        return false;  // there are no colours to convert
    }
    picture.Create(loaded.width, loaded.height, format);
    if (isPaletted) {
        CopyImagePaletted(picture, loaded, loaded.palette);
    } else {
        CopyImage(picture, loaded);
    }
    return true;
}

bool LoadScreenPicture(const char* path, const CPixelFormat& format, CImage& picture) {
    return LoadPictureAs((std::string(path) + ".tgp").c_str(), format, picture) ||
           LoadPictureAs((std::string(path) + ".tga").c_str(), format, picture);
}
