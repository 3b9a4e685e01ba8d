// Every textured mode in every processor build and screen format, each in a cell of its own, over a bright and a dark
// ground and behind a pillar that only the modes with depth respect.
//
//     raster_modes FOLDER     also writes the pictures there
//
// Then it draws what no caller should, random triangles and missing inputs, and ends with code 1 when a pixel outside
// the viewport changed. The sanitizers judge the reading.

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <random>
#include <string>
#include <vector>

#include "imaging/image_ops.h"
#include "platform/kernel.h"
#include "platform/png.h"
#include "raster/span_modes.h"
#include "tests/support/raster_target.h"

namespace {

constexpr int kCell = 64;
constexpr int kFrame = 3;  // pixels around each viewport
constexpr int kTextureSide = 64;
constexpr int kColumns = 13;
constexpr int kRows = 8;
constexpr uint32_t kFrameColour = 0x404858;
constexpr uint32_t kKey = 0xFF00FF;
constexpr int kKeyIndex = 255;
constexpr int kShadeRows = 35;

constexpr uint32_t kKinds[kColumns] = {kKindPlain,         kKindOpacity,       kKindShade,      kKindOpacityShade,
                                       kKindAdd,           kKindSrcSubDest,    kKindDestSubSrc, kKindAddVar,
                                       kKindSrcSubDestVar, kKindDestSubSrcVar, kKindVarShade,   kKindVarOpacityShade,
                                       kKindAddShade};
constexpr uint32_t kGroups[kRows] = {kTexture8.linear,          kTexture8.perspective,     kZi32Texture8.linear,
                                     kZi32Texture8.perspective, kTexture16.linear,         kTexture16.perspective,
                                     kZi32Texture16.linear,     kZi32Texture16.perspective};

constexpr struct {
    const char* name;
    uint32_t cpu;
} kNamedBuilds[] = {{"portable", kPortableCpu}, {"mmx", kMmxCpu}, {"pentium2", kSseCpu}, {"k63d", kK63dCpu}};

// A tiled floor with round holes in the key colour.
uint32_t FloorColour(int x, int y) {
    const int tileX = x % 16 - 8;
    const int tileY = y % 16 - 8;
    if (tileX * tileX + tileY * tileY < 10) {
        return kKey;
    }
    if (tileX == -8 || tileY == -8) {
        return 0x302018;
    }
    return static_cast<uint32_t>(120 + x * 2) << 16 | static_cast<uint32_t>(90 + y) << 8 | (x / 16 + y / 16) % 2 * 90;
}

uint16_t Shaded(const CPixelFormat& format, uint32_t colour, int level) {
    const auto channel = [&](int shift) {
        return (colour >> shift & 0xFF) * static_cast<uint32_t>(level) / 31 << shift;
    };
    return static_cast<uint16_t>(format.PackColor(channel(16) | channel(8) | channel(0)));
}

// The same floor with 16 bits a texel, and with 8 and a shade table.
struct Textures {
    CImage direct, indexed;

    explicit Textures(const CPixelFormat& screen) {
        FillTexture(direct, kTextureSide, kTextureSide, screen.GetCode(),
                    [&](int x, int y) { return static_cast<uint16_t>(screen.PackColor(FloorColour(x, y))); });
        indexed.CreatePaletted(kTextureSide, kTextureSide, CPixelFormat().SetFromCode(kFormatPalette8), 256, kShadeRows,
                               screen);
        std::vector<uint32_t> colours;
        for (int y = 0; y < kTextureSide; y++) {
            for (int x = 0; x < kTextureSide; x++) {
                const uint32_t colour = FloorColour(x & ~3, y & ~3);  // coarse enough for 255 colours
                const auto known = std::find(colours.begin(), colours.end(), colour);
                indexed.Row(y)[x] = colour == kKey
                                        ? kKeyIndex
                                        : static_cast<uint8_t>(std::min<ptrdiff_t>(known - colours.begin(), 254));
                if (known == colours.end()) {
                    colours.push_back(colour);
                }
            }
        }
        colours.resize(256);
        for (int row = 0; row < kShadeRows; row++) {
            for (int index = 0; index < 256; index++) {
                indexed.palette.RowAs<uint16_t>(row)[index] =
                    Shaded(screen, colours[index], row == 0 ? 31 : std::max(row - 3, 0));
            }
        }
    }
};

class Sheet : public RasterTarget {
public:
    Sheet(uint32_t cpu, int format)
        : RasterTarget(kColumns * kCell, kRows * kCell, cpu, format),
          textures(colours.format),
          frameColour(static_cast<uint16_t>(colours.format.PackColor(kFrameColour))) {
        FillRect(colours, colours.Bounds(), kFrameColour);
        raster.SetBlendColor(0.75f, 0.5f, 0.25f, 0);
    }

    void SelectCell(int column, int row) {
        const uint32_t mode = kGroups[row] | kKinds[column];
        area = {row * kCell + kFrame, (row + 1) * kCell - kFrame - 1, (column + 1) * kCell - kFrame - 1,
                column * kCell + kFrame};
        raster.SetViewport(area);
        const bool indexed = mode & kModeTexture8;
        raster.SetTexture(indexed ? &textures.indexed : &textures.direct);
        raster.SetShadeTable(indexed ? &textures.indexed.palette : nullptr);
        if (indexed) {
            raster.SetKeyColor8(kKeyIndex);
        } else {
            raster.SetKeyColor(kKey);
        }
        raster.SelectMode(mode | kModeLinearTwin);
    }

    void PaintGround() {
        const int middle = (area.top + area.bottom) / 2;
        FillRect(colours, {area.left, area.top, area.right, middle}, 0xA0B0C0);
        FillRect(colours, {area.left, middle + 1, area.right, area.bottom}, 0x203020);
        for (int y = area.top; y <= area.bottom; y++) {
            std::fill_n(depths.RowAs<uint32_t>(y) + area.left + 26, 8, 0x70000000);
        }
    }

    // A floor that runs away from the viewer, lit from the left.
    void DrawFloor() {
        const float x = static_cast<float>(area.left);
        const float y = static_cast<float>(area.top);
        DrawPolygon({Vertex(x + 18, y + 4, 0.25f, 0, 0, 1.0f), Vertex(x + 42, y + 4, 0.25f, 1, 0, 0.4f),
                     Vertex(x + 64, y + 54, 0.8f, 1, 1, 0.1f), Vertex(x - 6, y + 54, 0.8f, 0, 1, 1.2f)});
    }

    // A triangle of any size and place, now and then without area or far too large.
    void DrawAnything(std::mt19937& random) {
        const auto within = [&](float from, float to) {
            return std::uniform_real_distribution<float>(from, to)(random);
        };
        const float reach = std::pow(10.0f, within(0, random() % 8 == 0 ? 12 : 3));
        const float x = static_cast<float>(area.left) + within(-10, 70);
        const float y = static_cast<float>(area.top) + within(-10, 70);
        for (int i = 0; i < 3; i++) {
            const float right = x + within(-reach, reach);
            const float down = y + within(-reach, reach);
            const float z = within(-0.1f, 1.5f);
            const float u = within(-50, 50);
            const float v = within(-50, 50);
            g_Raster.VertexArray[i] = Vertex(right, down, z, u, v, within(-3, 3));
        }
        if (random() % 4 == 0) {
            g_Raster.VertexArray[2].X = g_Raster.VertexArray[1].X;
        }
        if (random() % 16 == 0) {
            g_Raster.VertexArray[random() % 3].Y = std::nanf("");
        }
        g_Raster.VertexEnd = g_Raster.VertexArray + 3;
        if (g_Raster.CurMode & kModeLinearTwin) {
            raster.DrawTriangle();
        } else {
            g_Raster.ScanConverterPtr();
        }
    }

    int ChangedFramePixels() const {
        int changed = 0;
        for (int y = 0; y < colours.height; y++) {
            for (int x = 0; x < colours.width; x++) {
                const auto inFrame = [](int place) {
                    return place % kCell < kFrame || place % kCell >= kCell - kFrame;
                };
                changed += (inFrame(x) || inFrame(y)) &&
                           (colours.RowAs<uint16_t>(y)[x] != frameColour || depths.RowAs<uint32_t>(y)[x] != 0);
            }
        }
        return changed;
    }

    void Write(const std::string& file) const {
        const CPixelFormat rgb = CPixelFormat().SetFromCode(kFormatX8R8G8B8);
        std::vector<uint32_t> pixels;
        for (int y = 0; y < colours.height; y++) {
            for (int x = 0; x < colours.width; x++) {
                pixels.push_back(ConvertPixel(rgb, colours.format, colours.RowAs<uint16_t>(y)[x]));
            }
        }
        plat::WritePng(file, colours.width, colours.height, pixels);
    }

private:
    Textures textures;
    ViewportRect area{};
    uint16_t frameColour;
};

template <class Draw>
void ForEachCell(Sheet& sheet, Draw draw) {
    for (int row = 0; row < kRows; row++) {
        for (int column = 0; column < kColumns; column++) {
            sheet.SelectCell(column, row);
            draw();
        }
    }
}

bool IsFrameWhole(const Sheet& sheet, const std::string& name, const char* after) {
    const int changed = sheet.ChangedFramePixels();
    if (changed > 0) {
        std::fprintf(stderr, "%s: %d pixels outside the viewport changed after %s\n", name.c_str(), changed, after);
    }
    return changed == 0;
}

// Inputs that are missing, and the smallest texture there is.
void DrawWithLessThanItNeeds(Sheet& sheet, std::mt19937& random) {
    CImage dot;
    CreateLocked(dot, 1, 1, kFormatR5G6B5);
    ForEachCell(sheet, [&] {
        const uint32_t mode = g_Raster.CurMode;
        sheet.raster.SetTexture(nullptr);
        sheet.raster.SelectMode(mode & ~kModeLinearTwin);
        sheet.DrawAnything(random);
        if (!(mode & kModeTexture8)) {
            sheet.raster.SetTexture(&dot);
            sheet.raster.SelectMode(mode);
            sheet.DrawAnything(random);
        }
    });
}

}  // namespace

int WINAPI WinMain(HINSTANCE, HINSTANCE, char* commandLine, int) {
    const std::string folder = commandLine;
    std::mt19937 random(1);
    bool sound = true;
    for (const auto& build : kNamedBuilds) {
        for (const int format : {kFormatR5G5B5, kFormatR5G6B5}) {
            const std::string name = std::string(build.name) + (format == kFormatR5G5B5 ? "-555" : "-565");
            Sheet sheet(build.cpu, format);
            ForEachCell(sheet, [&] {
                sheet.PaintGround();
                sheet.DrawFloor();
            });
            if (!folder.empty()) {
                sheet.Write(folder + "/" + name + ".png");
            }
            for (int round = 0; round < 40; round++) {
                ForEachCell(sheet, [&] { sheet.DrawAnything(random); });
            }
            DrawWithLessThanItNeeds(sheet, random);
            sound = IsFrameWhole(sheet, name, "random triangles") && sound;
        }
    }
    return sound ? 0 : 1;
}
