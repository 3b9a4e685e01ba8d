#include "raster/soft_rasterizer.h"

#include <array>
#include <bit>
#include <cmath>
#include <cstring>

#include "base/cpu_info.h"
#include "imaging/image.h"
#include "raster/arithmetic.h"
#include "raster/builds.h"
#include "raster/span_registers.h"
#include "raster/span_table.h"

namespace {

// The bits of a mode that name inputs which must be bound.
constexpr uint32_t kResourceZ = kModeZ | kModeZTest;
constexpr uint32_t kResourceMask =
    kResourceZ | kModeTexture | kModeTexture8 | kModeDepthTexture16 | kModeDepthTexture32 | kModeDestination;

// The z kinds that a mode can name, and the formats of their images.
constexpr uint32_t kZKinds = 0x1FC0;
constexpr struct {
    uint32_t mode;
    int format;
} kZModes[] = {
    {0x80 | kResourceZ, kFormatZ16},  {kModeZi32 | kResourceZ, kFormatZ32}, {0x200 | kResourceZ, kFormatD16},
    {0x400 | kResourceZ, kFormatD32}, {kModeZi16 | kResourceZ, kFormatZ16}, {0x1000 | kResourceZ, kFormatZ16},
};

constexpr float kSmallTriangle = 33.0f;  // pixels; from here on affine texturing would show

CPixelFormat Format(int code) {
    return CPixelFormat().SetFromCode(code);
}

int CeilLog2(int value) {
    return std::bit_width(static_cast<uint32_t>(value) - 1);
}

int FloorLog2(int value) {
    return std::bit_width(static_cast<uint32_t>(value)) - 1;
}

// Where the search for each processor class begins: its first row, or the end of the table.
const SpanTableRow* FirstRow(uint32_t processorClass) {
    static const auto firstRowIndex = [] {
        const std::span<const SpanTableRow> table = SpanTable();
        std::array<const SpanTableRow*, 256> first;
        first.fill(table.data() + table.size());
        for (auto row = table.rbegin(); row != table.rend(); ++row) {
            first[row->format & 0xFF] = &*row;
        }
        return first;
    }();
    return firstRowIndex[processorClass];
}

const SpanTableRow* FindRow(const SpanTableRow* from, uint32_t mode, uint32_t index) {
    const std::span<const SpanTableRow> table = SpanTable();
    for (const SpanTableRow* row = from; row != table.data() + table.size(); row++) {
        if ((row->mode & ~kModeLinearTwin) == mode && row->Serves(index)) {
            return row;
        }
    }
    return nullptr;
}

// Fillers address rows of 2^n texels and 2^m rows. An image that is laid out otherwise is copied so, with zeros in the
// gaps and, like every paletted texture, with its shade table directly before the texels.
uint8_t* PadTexture(const CImageBase& image, int columns, int rows, std::vector<uint8_t>& padded) {
    const size_t texel = image.format.BytesPerPixel();
    const size_t tableBytes = image.format.Has(kPixelPaletted) ? kShadeTableBytes : 0;
    padded.assign(tableBytes + texel * columns * rows, 0);
    std::memcpy(padded.data(), image.pixels - tableBytes, tableBytes);
    uint8_t* texels = padded.data() + tableBytes;
    for (int y = 0; y < image.height; y++) {
        std::memcpy(texels + texel * columns * y, image.Row(y), texel * image.width);
    }
    return texels;
}

}  // namespace

CSoftRasterizer::CSoftRasterizer() {
    g_Raster.CurMode = UINT32_MAX;  // the next selection searches
    g_Raster.CurIndex = UINT32_MAX;
    ProcessorClass(g_CpuFeatures);
    SelectRow(kModeWireframe, kPixelClass555 | kProcessorPortable);
}

void CSoftRasterizer::Begin() {
    Active = true;
    if (const CImageBase* image = g_Raster.DestImage) {
        g_Raster.DestPitch = static_cast<int32_t>(image->RowStride());
        g_Raster.DestPixels = image->pixels;
    }
    if (ZImage) {
        g_Raster.ZPitch = static_cast<int32_t>(ZImage->RowStride());
        g_Raster.ZPixels = ZImage->pixels;
    }
}

void CSoftRasterizer::End() {
    Active = false;
}

void CSoftRasterizer::SetViewport(const ViewportRect& rect) {
    Viewport = rect;
    g_Raster.ClipTop = rect.top;
    g_Raster.ClipBottom = rect.bottom + 1;
    g_Raster.ClipLeft = rect.left;
    g_Raster.ClipRight = rect.right + 1;
}

void CSoftRasterizer::SetColor(uint32_t argb) {
    Color = argb;
    if (g_Raster.DestImage) {
        g_Raster.FlatColor = g_Raster.DestImage->format.PackColor(argb);
    }
}

void CSoftRasterizer::SetKeyColor(uint32_t argb) {
    Key = argb;
    if (TextureImage) {
        g_Raster.KeyColor = TextureImage->format.PackColor(argb);
    }
}

void CSoftRasterizer::SetKeyColor8(uint32_t index) {
    g_Raster.KeyColor = index & 0xFF;
    Key = g_Raster.KeyColor * 0x01010101;
}

void CSoftRasterizer::SetBlendColor(float red, float green, float blue, float) {
    const auto factor = [](float channel) { return static_cast<uint16_t>(TruncateIndefinite(channel * 32.0f)); };
    g_Raster.BlendRed = factor(red);
    g_Raster.BlendGreen = factor(green);
    g_Raster.BlendBlue = factor(blue);
}

void CSoftRasterizer::SetDestination(CImageBase* image) {
    g_Raster.DestImage = image;
    const auto setPixelClass = [this](uint32_t pixelClass) { Index = (Index & 0xFF) | pixelClass; };
    if (!image) {
        setPixelClass(0);
        return;
    }
    const CPixelFormat& format = image->format;
    g_Raster.FlatColor = format.PackColor(Color);
    g_Raster.KeyColor = format.PackColor(Key);
    switch (format.bitsPerPixel) {
        case 8:
            return setPixelClass(kPixelClass8);
        case 16:
            if (format == Format(kFormatR5G6B5)) {
                setPixelClass(kPixelClass565);
            } else if (format == Format(kFormatR5G5B5)) {
                setPixelClass(kPixelClass555);
            } else {
                return setPixelClass(kPixelClassOther16);
            }
            g_Raster.DestRedMask = format.redMask;
            g_Raster.DestGreenMask = format.greenMask;
            return;
        case 24:
            return setPixelClass(kPixelClass24);
        case 32:
            return setPixelClass(kPixelClass32);
    }
}

void CSoftRasterizer::SetZBuffer(CImageBase* image) {
    ZImage = image;
    Resources = image ? Resources | kResourceZ : Resources & ~kResourceZ;
}

void CSoftRasterizer::SetTexture(CImageBase* image) {
    TextureImage = image;
    if (!image) {
        Resources &= ~kModeTexture;
        return;
    }
    Resources |= image->format == Format(kFormatZ16)   ? kModeDepthTexture16
                 : image->format == Format(kFormatZ32) ? kModeDepthTexture32
                                                       : kModeTexture;

    const int columnsLog2 = CeilLog2(image->width);
    const int rowsLog2 = CeilLog2(image->height);
    const int columns = 1 << columnsLog2;
    const int rows = 1 << rowsLog2;
    SpanRegisters& r = g_Raster;
    r.TexWidth = image->width;
    r.TexHeight = image->height;
    if (image->pitch == columns && image->height == rows) {
        r.TexPixels = image->pixels;
    } else {
        r.TexPixels = PadTexture(*image, columns, rows, paddedTexture);
    }
    r.TexPitch = columns;
    r.TexPitchLog2 = columnsLog2 + FloorLog2(image->format.BytesPerPixel());
    r.UScale = std::ldexp(1.0f, 26 - rowsLog2 - columnsLog2) * static_cast<float>(image->width);
    r.VScale = std::ldexp(1.0f, 26 - rowsLog2) * static_cast<float>(image->height);
    r.TexUMask = UINT32_MAX >> rowsLog2;
    r.TexVMask = ~r.TexUMask;
    r.TexShift = 32 - rowsLog2 - columnsLog2;
    if (r.TexShift == 32) {  // A single texel: no word can be shifted so far, so the index is masked away instead.
        r.TexShift = 0;
        r.TexUMask = 0;
        r.TexVMask = 0;
    }
}

void CSoftRasterizer::SetShadeTable(CImageBase* image) {
    ShadeImage = image;
    if (image) {
        Resources |= kModeTexture8;
        g_Raster.ShadeTable = reinterpret_cast<const uint16_t*>(image->pixels);
    } else {
        Resources &= ~kModeTexture8;
    }
}

void CSoftRasterizer::SelectMode(uint32_t mode) {
    SelectRow(mode, Index);
}

void CSoftRasterizer::SelectRow(uint32_t mode, uint32_t index) {
    if (mode == g_Raster.CurMode && index == g_Raster.CurIndex) {
        return;
    }
    uint32_t wanted = mode & ~kModeLinearTwin;
    if ((mode & (kZKinds | kResourceZ)) == kResourceZ) {
        wanted |= ZMode;
    }
    const SpanTableRow* row = nullptr;
    if ((wanted & kResourceMask & ~Resources) == 0) {
        row = FindRow(FirstRow(index & 0xFF), wanted, index);
        if (!row) {
            index = (index & 0xFF00) | kProcessorPortable;
            row = FindRow(SpanTable().data(), wanted, index);
        }
    }
    Row = row ? row : SpanTable().data();
    LoadRow(*Row);
    g_Raster.CurIndex = index;
    g_Raster.CurMode = wanted | (mode & Row->mode & kModeLinearTwin);
    if ((index & 0xFF00) == 0 && (wanted & (kModeFlat | kModeTexture))) {
        g_Raster.ScanConverterPtr = DrawWireframe;  // which draws nothing without a destination
    }
}

void CSoftRasterizer::LoadRow(const SpanTableRow& row) {
    g_Raster.ScanConverterPtr = row.scanConverter;
    g_Raster.EdgeRoutinePtr = row.edgeRoutine;
    g_Raster.SpanFillerPtr = row.spanFiller;
    g_Raster.RowsFillerPtr = row.rowsFiller;
    g_Raster.RowsFillerStandsFor = row.spanFiller;
    g_Raster.CurMode = row.mode;
    g_Raster.CurIndex = row.format;
    g_Raster.CurName = row.name;
}

void CSoftRasterizer::DrawTriangle() {
    const RasterVertex* v = g_Raster.VertexArray;
    const bool small = std::fabs(v[0].X - v[1].X) < kSmallTriangle && std::fabs(v[0].X - v[2].X) < kSmallTriangle;
    // Another state may have selected since, or this one kept its row because the registers already held the mode.
    const bool current = g_Raster.ScanConverterPtr == Row->scanConverter && g_Raster.SpanFillerPtr == Row->spanFiller;
    if (!small || !current || !(Row->mode & kModeLinearTwin)) {
        g_Raster.ScanConverterPtr();
        return;
    }
    LoadRow(Row[-1]);
    g_Raster.ScanConverterPtr();
    LoadRow(*Row);
}

void CSoftRasterizer::ProcessorClass(uint32_t featureWord) {
    const auto has = [featureWord](uint32_t bits) { return (featureWord & bits) == bits; };
    ZMode = kModeZi32 | kResourceZ;
    const uint32_t processorClass = has(kCpu3DNow)                       ? kProcessorK63d
                                    : has(kCpuMmx | kCpuSse)             ? kProcessorSse
                                    : has(kCpuMmx | kCpuConditionalMove) ? kProcessorPentium2
                                    : has(kCpuMmx)                       ? kProcessorMmx
                                    : has(kCpuFpu)                       ? kProcessorFpu
                                                                         : kProcessorPortable;
    Index = (Index & 0xFF00) | processorClass;
}

CPixelFormat& CSoftRasterizer::ZFormat(CPixelFormat& out) const {
    for (const auto& kind : kZModes) {
        if (kind.mode == ZMode) {
            return out.SetFromCode(kind.format);
        }
    }
    return out;
}
