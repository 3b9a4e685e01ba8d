#include "imaging/tga.h"

#include <algorithm>
#include <array>
#include <cstring>
#include <istream>
#include <ostream>
#include <vector>

#include "base/byte_reader.h"
#include "imaging/blit.h"

namespace {

constexpr size_t kHeaderBytes = 18;

size_t FilePixelBytes(const TgaHeader& header) {
    return (header.pixelDepth + 7u) / 8;
}

bool ReadBytes(std::istream& stream, uint8_t* bytes, size_t count) {
    stream.read(reinterpret_cast<char*>(bytes), static_cast<std::streamsize>(count));
    return static_cast<size_t>(stream.gcount()) == count;
}

int ColourFormatCode(uint8_t bits) {
    switch (bits) {
        case 8:
            return kFormatR3G3B2;
        case 15:
        case 16:
            return kFormatR5G5B5;
        case 24:
            return kFormatR8G8B8;
        case 32:
            return kFormatA8R8G8B8;
        default:
            return kFormatUnknown;
    }
}

uint8_t* FileRow(const TgaHeader& header, const CImageBase& image, int y) {
    return image.Row(header.IsTopDown() ? y : image.height - 1 - y);
}

// Expands runs of equal pixels and of literal ones, which may go on into the next row. A run past the end is cut there.
bool ReadRuns(std::istream& stream, size_t pixelBytes, std::vector<uint8_t>& picture) {
    size_t position = 0;
    while (position < picture.size()) {
        const int packet = stream.get();
        if (packet == std::istream::traits_type::eof()) {
            return false;
        }
        const size_t runBytes = std::min(((packet & 0x7Fu) + 1) * pixelBytes, picture.size() - position);
        const bool isRepeated = (packet & 0x80) != 0;
        uint8_t* run = &picture[position];
        if (!ReadBytes(stream, run, isRepeated ? pixelBytes : runBytes)) {
            return false;
        }
        if (isRepeated) {
            for (size_t i = pixelBytes; i < runBytes; ++i) {
                run[i] = run[i - pixelBytes];
            }
        }
        position += runBytes;
    }
    return true;
}

}  // namespace

bool TgaHeader::HasKnownType() const {
    return imageType == kColourMapped || imageType == kTrueColour || imageType == kColourMappedRuns ||
           imageType == kTrueColourRuns;
}

bool ReadTgaHeader(std::istream& stream, TgaHeader& header) {
    std::array<uint8_t, kHeaderBytes> bytes{};
    if (!ReadBytes(stream, bytes.data(), bytes.size())) {
        return false;
    }
    CByteReader reader(bytes);
    header.idLength = reader.Read<uint8_t>();
    header.colourMapType = reader.Read<uint8_t>();
    header.imageType = reader.Read<uint8_t>();
    reader.Read<uint16_t>();  // first colour map index
    header.colourMapLength = reader.Read<uint16_t>();
    header.colourMapEntryBits = reader.Read<uint8_t>();
    reader.Read<uint32_t>();  // origin
    header.width = reader.Read<uint16_t>();
    header.height = reader.Read<uint16_t>();
    header.pixelDepth = reader.Read<uint8_t>();
    header.descriptor = reader.Read<uint8_t>();
    stream.ignore(header.idLength);
    return stream.good();
}

CPixelFormat& TgaPixelFormat(const TgaHeader& header, CPixelFormat& format) {
    const int code = ColourFormatCode(header.pixelDepth);
    if (code == kFormatR3G3B2) {
        return format.SetFromCode(kFormatPalette8);
    }
    return format.SetFromCode(code == kFormatR5G5B5 && header.HasColourMap() ? kFormatPalette16 : code);
}

CPixelFormat& TgaPaletteFormat(const TgaHeader& header, CPixelFormat& format) {
    return format.SetFromCode(ColourFormatCode(header.colourMapEntryBits));
}

bool ReadTgaPixels(std::istream& stream, const TgaHeader& header, CImageBase& image) {
    const size_t pixelBytes = FilePixelBytes(header);
    const size_t rowBytes = header.width * pixelBytes;
    if (!header.HasKnownType() || image.width != header.width || image.height != header.height ||
        static_cast<size_t>(image.format.BytesPerPixel()) != pixelBytes) {
        return false;
    }
    if (header.imageType == kColourMapped || header.imageType == kTrueColour) {
        for (int y = 0; y < image.height; ++y) {
            if (!ReadBytes(stream, FileRow(header, image, y), rowBytes)) {
                return false;
            }
        }
        return true;
    }
    std::vector<uint8_t> picture(rowBytes * header.height);
    const bool isWhole = ReadRuns(stream, pixelBytes, picture);
    for (int y = 0; y < image.height; ++y) {
        std::memcpy(FileRow(header, image, y), &picture[static_cast<size_t>(y) * rowBytes], rowBytes);
    }
    return isWhole;
}

bool WriteTga(std::ostream& stream, CImageBase& image) {
    if (!image.format.Has(kPixelRgb)) {
        return false;
    }
    CPixelFormat format;
    format.SetFromCode(image.format.bitsPerPixel > 23 ? kFormatA8R8G8B8 : kFormatR5G5B5);
    CImage picture;
    picture.Create(image.width, image.height, format);
    CopyImage(picture, image);

    std::array<uint8_t, kHeaderBytes> header{};
    header[2] = kTrueColour;
    header[12] = static_cast<uint8_t>(picture.width);
    header[13] = static_cast<uint8_t>(picture.width >> 8);
    header[14] = static_cast<uint8_t>(picture.height);
    header[15] = static_cast<uint8_t>(picture.height >> 8);
    header[16] = static_cast<uint8_t>(format.bitsPerPixel);
    header[17] = TgaHeader::kTopDown;
    stream.write(reinterpret_cast<const char*>(header.data()), header.size());

    CImageLock lock(picture, kImageRead);
    stream.write(reinterpret_cast<const char*>(picture.pixels), picture.RowStride() * picture.height);
    return stream.good();
}
