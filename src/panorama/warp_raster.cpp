#include "panorama/warp_raster.h"

#include <algorithm>

#include "base/cpu_info.h"
#include "imaging/image.h"
#include "panorama/warp_spans.h"
#include "raster/builds.h"
#include "raster/span_registers.h"

namespace {

// What is bound for each of the two passes.
constexpr uint32_t kResourceZ = kModeZ | kModeZTest;
constexpr uint32_t kColourPass = kModeDestination | kModeTexture;
constexpr uint32_t kDepthPass = kResourceZ | kModeDepthTexture32;

// Not those of the span table: SSE counts as a Pentium II here, and newer processors have classes of their own.
enum ProcessorClasses : uint32_t {
    kPortable = 1,
    kP5 = 2,
    kMmx = 4,
    kPentium2 = 8,
    kK63d = 16,
    kK7 = 64,
    kSse2 = 128,
};

enum Passes : uint32_t {
    kPlain = 1,
    kFiltered = 2,
    kColours = kPlain | kFiltered,
    kDepth32 = 4,
    kDepth16 = 8,
    kDepths = kDepth32 | kDepth16,
};

// Which set-up and which filler serve a pass on a class of processors. A class without a filtered form draws plainly.
struct Variant {
    uint32_t classes;
    uint32_t passes;
    SetupChoice setup;
    bool canFilter;
    const char* name;
};

constexpr Variant kVariants[] = {
    {kPortable, kColours, PortableSetup, true, "warpC"},
    {kP5, kColours, MmxSetup, false, "warpP5"},
    {kPortable | kP5, kDepths, PortableSetup, false, "warpZC"},
    {kMmx, kColours, MmxSetup, false, "warpMMX"},
    {kMmx, kDepths, MmxSetup, false, "warpZMMX"},
    {kPentium2 | kSse2, kFiltered, Pentium2Setup, true, "warpBFPII"},
    {kPentium2 | kSse2, kPlain, Pentium2Setup, false, "warpPII"},
    {kPentium2, kDepths, Pentium2Setup, false, "warpZPII"},
    {kSse2, kDepth32, Pentium2Setup, false, "warpZPII"},
    {kSse2, kDepth16, Pentium2Setup, false, "warpZPIV"},
    {kK7, kFiltered, Pentium2Setup, true, "warpBFPII(OnK7)"},
    {kK63d | kK7, kColours, K63dSetup, false, "warpK63D"},
    {kK63d | kK7, kDepths, K63dSetup, false, "warpZK63D"},
};

WarpFill FillerOf(const Variant& variant, uint32_t pass, uint32_t mode) {
    switch (pass) {
        case kDepth32: {
            const bool canCopy = (variant.classes & (kPentium2 | kSse2)) != 0;
            return canCopy && (mode & kWarpCopyDepth) ? WarpFill::kDepthCopy : WarpFill::kDepth32;
        }
        case kDepth16:
            return WarpFill::kDepth16;
        default:
            return variant.canFilter && pass == kFiltered ? WarpFill::kFiltered : WarpFill::kColour;
    }
}

}  // namespace

CWarpRasterizer::CWarpRasterizer() {
    ProcessorClass(g_CpuFeatures);
}

void CWarpRasterizer::ProcessorClass(uint32_t featureWord) {
    const auto has = [featureWord](uint32_t bits) { return (featureWord & bits) == bits; };
    processorClass = has(kCpu3DNow | kCpuConditionalMove)            ? kK7
                     : has(kCpu3DNow)                                ? kK63d
                     : has(kCpuMmx | kCpuConditionalMove | kCpuSse2) ? kSse2
                     : has(kCpuMmx | kCpuConditionalMove)            ? kPentium2
                     : has(kCpuMmx)                                  ? kMmx
                     : has(kCpuFpu)                                  ? kP5
                                                                     : kPortable;
}

void CWarpRasterizer::SetViewport(const ViewportRect& rect) {
    bounds = rect;
    hasRegion = false;
}

void CWarpRasterizer::SetRegion(const CScreenRegion& newRegion) {
    region = newRegion;
    bounds = {region.TopRow, region.BottomRow, region.RightX, region.LeftX};
    hasRegion = true;
}

void CWarpRasterizer::SetDestination(CImageBase* image) {
    destination = image;
    raster.SetDestination(image);
    Bind(kModeDestination, image != nullptr);
}

void CWarpRasterizer::SetZBuffer(CImageBase* image) {
    zImage = image;
    raster.SetZBuffer(image);
    Bind(kResourceZ, image != nullptr);
}

void CWarpRasterizer::SetTexture(CImageBase* image) {
    if (image) {
        raster.SetTexture(image);
    }
    Bind(kModeTexture, image != nullptr);
}

void CWarpRasterizer::SetSourceDepth(CImageBase* image) {
    if (image) {
        raster.SetTexture(image);
    }
    const bool is16 = image && image->format.bitsPerPixel / 8 == 2;
    Bind(kModeDepthTexture16, is16);
    Bind(kModeDepthTexture32, image && !is16);
}

void CWarpRasterizer::Begin() {
    // Viewport and region may be larger than the images of this pass.
    ViewportRect drawn = {std::max(bounds.top, 0), bounds.bottom, bounds.right, std::max(bounds.left, 0)};
    for (const CImageBase* image : {destination, zImage}) {
        if (image) {
            drawn.bottom = std::min(drawn.bottom, image->height - 1);
            drawn.right = std::min(drawn.right, image->width - 1);
        }
    }
    raster.SetViewport(drawn);
    raster.Begin();
}

void CWarpRasterizer::SelectVariant(uint32_t mode) {
    g_Raster.ScanConverterPtr = nullptr;
    if (resources != kColourPass && resources != kDepthPass) {
        return;
    }
    const uint32_t pass = resources == kColourPass            ? (mode & kWarpFiltered ? kFiltered : kPlain)
                          : zImage->format.bitsPerPixel == 32 ? kDepth32
                                                              : kDepth16;
    const Variant& variant = *std::find_if(std::begin(kVariants), std::end(kVariants), [&](const Variant& candidate) {
        return (candidate.classes & processorClass) && (candidate.passes & pass);
    });
    const SetupPair setup = variant.setup(kModeTexture | kModePerspective | (resources == kDepthPass ? kModeZTest : 0));
    const bool portable = variant.setup == PortableSetup;
    g_Raster.ScanConverterPtr = setup.scanConverter;
    g_Raster.EdgeRoutinePtr = setup.edgeRoutine;
    g_Raster.SpanFillerPtr = WarpFillerFor(FillerOf(variant, pass, mode), portable);
    g_Raster.CurName = variant.name;
    g_Raster.CurMode = mode | resources;  // the portable set-up reads what it has to carry from it
    g_Raster.CurIndex = processorClass;
    if (resources == kDepthPass && hasRegion && !portable) {
        g_Warp.Region = &region;
        g_Warp.WholeRows = setup.edgeRoutine;
        g_Raster.EdgeRoutinePtr = WalkMarkedCells;
    }
}
