#include "panorama/warp_view.h"

#include <algorithm>
#include <cstring>
#include <sstream>

#include "base/byte_reader.h"
#include "base/data_file.h"
#include "base/errors.h"
#include "base/win_file.h"
#include "imaging/blit.h"
#include "imaging/image_ops.h"
#include "imaging/tga.h"
#include "movie/codec_abi.h"

namespace {

constexpr size_t kPackedHeader = 64;
// The groups of a packed panorama stand in the order of the faces' endings.
constexpr int kGroupFaces[kFaceCount] = {kFaceBack, kFaceDown, kFaceFront, kFaceLeft, kFaceRight, kFaceUp};

// A depth picture of one of the two packings.
template <class Header>
class DepthChunk : public CWarpChunk {
public:
    DepthChunk(const Header& header, std::vector<uint8_t> data) : CWarpChunk(std::move(data)), header(header) {}
    bool IsZB3() const override { return std::is_same_v<Header, Zb3Header>; }

    Header header;
};

std::vector<uint8_t> RestOf(CByteReader& reader) {
    const std::span<const uint8_t> rest = reader.Take(reader.Left());
    return {rest.begin(), rest.end()};
}

std::unique_ptr<CWarpChunk> ReadDepthChunk(CByteReader chunk) {
    const size_t start = chunk.Position();
    if (const std::span<const uint8_t> magic = chunk.Take(3);
        magic.size() == 3 && std::memcmp(magic.data(), "ZB3", 3) == 0) {
        chunk.Seek(start);
        const auto header = chunk.Read<Zb3Header>();
        return std::make_unique<DepthChunk<Zb3Header>>(header, RestOf(chunk));
    }
    chunk.Seek(start + 1);
    const auto header = chunk.Read<ZbfHeader>();
    return std::make_unique<DepthChunk<ZbfHeader>>(header, RestOf(chunk));
}

template <class Header>
bool IsFaceSized(const Header& header) {
    return header.width == kFaceSize && header.height == kFaceSize;
}

template <class Header>
std::istream& ReadStruct(std::istream& stream, Header& header) {
    return stream.read(reinterpret_cast<char*>(&header), sizeof header);
}

}  // namespace

CWarpView::CWarpView(const char* name, LoadedFaces& faces, const std::string& firstFolder,
                     const std::string& secondFolder)
    : CNode(name, 0, 0),
      faces(faces),
      firstFolder(firstFolder),
      secondFolder(secondFolder),
      screenFormat(g_ScreenPixelFormat) {}

bool CWarpView::LoadPanorama() {
    if (State == kLoaded) {
        return true;
    }
    if (State == kPacked) {
        return DecodePacked();
    }
    const auto isPackedIn = [this](const std::string& folder) { return FileExists((folder + name + ".vxm").c_str()); };
    if (isPackedIn(firstFolder) || isPackedIn(secondFolder)) {
        return LoadPacked() && DecodePacked();
    }
    return LoadFaces();
}

std::string CWarpView::FacePath(int face, const char* extension) const {
    return firstFolder + name + kFaceSuffixes[face] + extension;
}

bool CWarpView::LoadFaces() {
    State = kEmpty;
    for (int face = 0; face < kFaceCount; ++face) {
        if (!LoadTexture(face) || !LoadZBuff(face)) {
            return false;
        }
    }
    State = kLoaded;
    return true;
}

bool CWarpView::LoadTexture(int face) {
    const std::string path = FacePath(face, ".tga");
    std::ifstream file = OpenDataInput(path.c_str());
    if (!file) {
        RaiseError(1, "CWarp::LoadTexture (%s):\nFile not found...", path.c_str());
    }
    TgaHeader header;
    if (!ReadTgaHeader(file, header)) {
        RaiseError(1, "CWarp::LoadTexture (%s):\nRead Error...", path.c_str());
    }
    if (!IsFaceSized(header)) {
        RaiseError(1, "CWarp::LoadTexture (%s):\nles tga ne sont pas dans la bonne taille...", path.c_str());
    }
    if (!header.HasKnownType()) {
        header.imageType = kTrueColour;  // whatever it says, its pixels stand plainly
    }
    CImage& colours = faces.colours[face];
    CPixelFormat format;
    if (TgaPixelFormat(header, format) == screenFormat) {
        const CImageLock lock(colours, kImageWrite);
        return ReadTgaPixels(file, header, colours);
    }
    CImage picture;
    picture.Create(kFaceSize, kFaceSize, format);
    if (!ReadTgaPixels(file, header, picture)) {
        return false;
    }
    CopyImage(colours, picture);
    return true;
}

bool CWarpView::LoadZBuff(int face) {
    const std::string path = FacePath(face, ".zbf");
    std::ifstream file = OpenDataInput(path.c_str());
    if (!file) {
        RaiseError(1, "CWarp::LoadZBuff (%s):\nFile not found...", path.c_str());
    }
    ZbfHeader header;
    if (!ReadStruct(file, header) || !IsFaceSized(header)) {
        RaiseError(1, "CWarp::LoadZBuff (%s):\nRead Error...", path.c_str());
    }
    if (face == kFaceFront) {
        Origin = header.origin;
    }
    // What a shorter file lacks is far away.
    CImage stored;
    CPixelFormat format;
    stored.Create(kFaceSize, kFaceSize, ZbfPixelFormat(format));
    file.read(reinterpret_cast<char*>(stored.pixels), stored.RowStride() * kFaceSize);

    CImage& depths = faces.depths[face];
    CopyImage(depths, stored);
    COcclusionMap& occlusion = faces.occlusion[face];
    occlusion.Build(depths);
    occlusion.BuildLevel();
    return true;
}

bool CWarpView::LoadPacked() {
    State = kEmpty;
    std::vector<uint8_t> bytes;
    std::string path = firstFolder + name + ".vxm";
    if (!ReadDataFile(path.c_str(), bytes)) {
        path = secondFolder + name + ".vxm";
        if (!ReadDataFile(path.c_str(), bytes)) {
            RaiseError(1, "CWarp::LoadPacked (%s):\nFile not found...", path.c_str());
        }
    }
    CByteReader file(bytes);
    file.Seek(kPackedHeader);
    for (const int face : kGroupFaces) {
        const auto size = file.Read<uint32_t>();
        if (size < 4) {
            break;
        }
        // A group cut off by the file's end keeps what it has.
        CByteReader group(file.Take(std::min<size_t>(size - 4, file.Left())));
        ReadGroup(face, group);
    }
    State = kPacked;
    return true;
}

void CWarpView::ReadGroup(int face, CByteReader& group) {
    while (group.Left() >= 8) {
        const uint64_t size = (uint64_t{group.Read<uint32_t>()} + 3) & ~uint64_t{3};
        const std::span<const uint8_t> tag = group.Take(4);
        if (size < 8 || size - 8 > group.Left()) {
            return;
        }
        CByteReader chunk(group.Take(size - 8));
        if (std::memcmp(tag.data(), "IX", 2) == 0) {
            std::vector<uint8_t> picture = RestOf(chunk);
            picture.resize(picture.size() + kVxmPictureTail);
            ColourChunks[face] = std::make_unique<CWarpChunk>(std::move(picture));
        } else if (std::memcmp(tag.data(), "ZB", 2) == 0) {
            DepthChunks[face] = ReadDepthChunk(chunk);
        }
    }
}

// Pictures that are missing or damaged leave black and far away, not the panorama before.
bool CWarpView::DecodePacked() {
    for (int face = 0; face < kFaceCount; ++face) {
        DecodeColours(face);
        DecodeDepths(face);
    }
    State = kLoaded;
    return true;
}

void CWarpView::DecodeColours(int face) {
    CImage& colours = faces.colours[face];
    ClearImage(colours, 0);
    const CWarpChunk* chunk = ColourChunks[face].get();
    if (!chunk) {
        return;
    }
    const int screenCode = screenFormat.GetCode();
    if (!decoder.decoder) {
        CVxmDll::Create(decoder, kFaceSize, kFaceSize, screenCode == kFormatR5G5B5 ? 15 : 16);
    }
    if (screenCode == kFormatR5G5B5 || screenCode == kFormatR5G6B5) {
        const CImageLock lock(colours, kImageWrite);
        decoder.decoder->DecodeFrame(chunk->Data.data(), colours.pixels);
        return;
    }
    CImage picture;
    picture.Create(kFaceSize, kFaceSize, CPixelFormat().SetFromCode(kFormatR5G6B5));
    decoder.decoder->DecodeFrame(chunk->Data.data(), picture.pixels);
    CopyImage(colours, picture);
}

void CWarpView::DecodeDepths(int face) {
    CImage& depths = faces.depths[face];
    const CImageLock lock(depths, kImageWrite);
    std::fill_n(depths.pixels, depths.RowStride() * kFaceSize, uint8_t{0});
    const auto decode = [&](const auto& header, auto unpack) {
        if (face == kFaceFront) {
            Origin = header.origin;
        }
        if (IsFaceSized(header) && depths.format.bitsPerPixel == 32) {
            unpack(depths.RowAs<uint32_t>(0));
        }
    };
    const CWarpChunk* chunk = DepthChunks[face].get();
    if (const auto* zb3 = dynamic_cast<const DepthChunk<Zb3Header>*>(chunk)) {
        decode(zb3->header, [&](uint32_t* pixels) { DecodeDepthZB3(zb3->Data, pixels, &zb3->header); });
    } else if (const auto* zb = dynamic_cast<const DepthChunk<ZbfHeader>*>(chunk)) {
        decode(zb->header, [&](uint32_t* pixels) { UnpackBlockImage16(zb->Data, pixels, kFaceSize, kFaceSize); });
    }
    COcclusionMap& occlusion = faces.occlusion[face];
    occlusion.Build(depths);
    occlusion.BuildLevel();
}
