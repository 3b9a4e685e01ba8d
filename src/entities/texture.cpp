#include "entities/texture.h"

#include <algorithm>
#include <array>
#include <bit>
#include <span>
#include <string>
#include <string_view>

#include "base/debug_trace.h"
#include "framework/display.h"
#include "imaging/blit.h"
#include "imaging/image_ops.h"
#include "imaging/picture_file.h"
#include "raster/span_registers.h"

namespace {

constexpr uint32_t kLargestSide = 1024;
constexpr int kPaletteSize = 256;
constexpr int kShadeLevels = 32;
constexpr uint32_t kOpaque = 0xFF000000;

std::string TexturePath(const char* folder, std::string_view name) {
    name.remove_prefix(name.find_last_of("\\/:") + 1);
    return folder + std::string(name.substr(0, name.rfind('.'))) + ".tga";
}

int TextureSide(int side) {
    return static_cast<int>(std::min(std::bit_ceil(static_cast<uint32_t>(side)), kLargestSide));
}

// Gives each texel convert(the nearest pixel of the picture).
template <class Texel, class Pixel, class Convert>
void Resample(CImage& texture, const CImage& picture, Convert convert) {
    for (int y = 0; y < texture.height; ++y) {
        const Pixel* row = picture.RowAs<Pixel>(y * picture.height / texture.height);
        for (int x = 0; x < texture.width; ++x) {
            texture.RowAs<Texel>(y)[x] = convert(row[x * picture.width / texture.width]);
        }
    }
}

// As 0xAARRGGBB; opaque unless the picture has a byte of alpha. Many programs leave that byte 0 throughout.
void ToTrueColour(CImage& colours, CImageBase& picture) {
    colours.Create(picture.width, picture.height, CPixelFormat().SetFromCode(kFormatA8R8G8B8));
    CopyImage(colours, picture);
    const std::span pixels(colours.RowAs<uint32_t>(0), static_cast<size_t>(colours.width) * colours.height);
    if (picture.format.alphaMask != kOpaque ||
        std::ranges::all_of(pixels, [](uint32_t c) { return (c & kOpaque) == 0; })) {
        std::ranges::for_each(pixels, [](uint32_t& c) { c |= kOpaque; });
    }
}

// By the five bits that each channel has in any file.
bool IsKey(uint32_t colour) {
    return (colour & 0xF8F8F8) == 0xF800F8 || colour >> 24 < 128;
}

// The additive and subtractive blends know no key and must change nothing there: so the key is 0, and black is not.
uint16_t ToScreen(uint32_t colour, bool keyed) {
    const auto texel = static_cast<uint16_t>(g_ScreenPixelFormat.PackColor(colour));
    if (!keyed) {
        return texel;
    }
    return IsKey(colour) ? uint16_t{0} : std::max(texel, uint16_t{1});
}

uint32_t Shaded(uint32_t colour, uint32_t level) {
    const auto channel = [=](int shift) { return (colour >> shift & 0xFF) * level / kShadeLevels << shift; };
    return channel(16) | channel(8) | channel(0);
}

// A picture without a colour map is grey.
std::array<uint32_t, kPaletteSize> ReadPalette(CImage& picture) {
    std::array<uint32_t, kPaletteSize> palette;
    for (uint32_t index = 0; index < kPaletteSize; ++index) {
        palette[index] = kOpaque | index * 0x010101;
    }
    if (picture.palette.width > 0) {
        CImage colours;
        ToTrueColour(colours, picture.palette);
        std::copy_n(colours.RowAs<uint32_t>(0), std::min(colours.width, kPaletteSize), palette.begin());
    }
    return palette;
}

void FillPaletted(CTexture& texture, CImage& picture) {
    const auto palette = ReadPalette(picture);
    texture.CreatePaletted(TextureSide(picture.width), TextureSide(picture.height),
                           CPixelFormat().SetFromCode(kFormatPalette8), kPaletteSize, kFirstShadeRow + kShadeLevels,
                           g_ScreenPixelFormat);
    Resample<uint8_t, uint8_t>(texture, picture, [&](uint8_t index) {
        if (!IsKey(palette[index])) {
            return index;
        }
        if (!texture.Keyed) {
            texture.Keyed = true;
            texture.KeyIndex = index;
        }
        return texture.KeyIndex;
    });
    for (size_t index = 0; index < kPaletteSize; ++index) {
        texture.palette.RowAs<uint16_t>(0)[index] = ToScreen(palette[index], texture.Keyed);
        for (uint32_t level = 0; level < kShadeLevels; ++level) {
            const uint32_t shade = IsKey(palette[index]) ? 0 : Shaded(palette[index], level);
            texture.palette.RowAs<uint16_t>(kFirstShadeRow + static_cast<int>(level))[index] = ToScreen(shade, false);
        }
    }
}

void FillTrueColour(CTexture& texture, CImage& picture) {
    CImage colours;
    ToTrueColour(colours, picture);
    const uint32_t* first = colours.RowAs<uint32_t>(0);
    texture.Keyed = std::any_of(first, first + colours.width * colours.height, IsKey);
    texture.Create(TextureSide(picture.width), TextureSide(picture.height), g_ScreenPixelFormat);
    Resample<uint16_t, uint32_t>(texture, colours, [&](uint32_t colour) { return ToScreen(colour, texture.Keyed); });
}

void FillCheckerboard(CTexture& texture) {
    texture.Create(64, 64, g_ScreenPixelFormat);
    const CImageLock lock(texture, kImageWrite);
    DrawCheckerboard(texture, 8);
}

// One level: the device reads no smaller ones.
void MakeDeviceSurface(CTexture& texture) {
    CImage expanded;
    if (texture.IsPaletted()) {
        expanded.Create(texture.width, texture.height, g_ScreenPixelFormat);
        CopyImagePaletted(expanded, texture, texture.palette);
    }
    texture.DeviceSurface.Initialize(static_cast<uint32_t>(texture.width), static_cast<uint32_t>(texture.height),
                                     texture.Keyed ? g_TexFormatAlpha1 : g_ScreenPixelFormat,
                                     kSurfaceTexture | kSurfaceManaged);
    Blit(texture.DeviceSurface, texture.IsPaletted() ? expanded : texture, texture.Keyed, 0);
}

}  // namespace

std::unique_ptr<CTexture> LoadTexture(const char* folder, const char* name) {
    auto texture = std::make_unique<CTexture>();
    const std::string path = TexturePath(folder, name);
    CImage picture;
    if (!LoadPicture(path.c_str(), picture)) {
        DebugTrace << "The texture " << path.c_str() << " cannot be read\n";
        FillCheckerboard(*texture);
    } else if (picture.format.bitsPerPixel == 8) {
        FillPaletted(*texture, picture);
    } else {
        FillTrueColour(*texture, picture);
    }
    if (g_D3DDevice && !g_Software3D) {
        MakeDeviceSurface(*texture);
    }
    return texture;
}
