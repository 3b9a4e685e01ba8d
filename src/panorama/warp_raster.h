// The rasterizer of the panorama: binds faces and targets and chooses the routines that map one onto the other.
//
// It writes the registers of the software rasterizer. No pass may run while either is between Begin and End.
#pragma once

#include <cstdint>

#include "raster/raster_routines.h"
#include "raster/screen_region.h"
#include "raster/soft_rasterizer.h"

// Bits of the mode of a panorama pass.
constexpr uint32_t kWarpMode = 0x80000000 | kModePerspective | kModeTexture | kModeZ;
constexpr uint32_t kWarpFiltered = 0x20000;
constexpr uint32_t kWarpCopyDepth = 0x20000000;  // the face's depths as they are

class CWarpRasterizer {
public:
    CWarpRasterizer();

    // The pass is limited to the viewport, or to the marked cells of the region: to whichever was set last.
    void SetViewport(const ViewportRect& rect);
    void SetRegion(const CScreenRegion& newRegion);

    // Null unbinds. The images must be locked, destination and z image by Begin.
    void SetDestination(CImageBase* image);
    void SetZBuffer(CImageBase* image);
    void SetTexture(CImageBase* image);      // a face's colours
    void SetSourceDepth(CImageBase* image);  // a face's depths

    void Begin();
    void End() { raster.End(); }

    // Chooses anew by what is bound: destination and texture, or z image and source depth. Any other set of images, and
    // a depth source of 16 bits, leaves nothing that draws.
    void SelectVariant(uint32_t mode);

    // Takes the processor from a feature word (see base/cpu_info.h).
    void ProcessorClass(uint32_t featureWord);

private:
    void Bind(uint32_t bits, bool isBound) { resources = isBound ? resources | bits : resources & ~bits; }

    CSoftRasterizer raster;
    CImageBase* destination = nullptr;
    CImageBase* zImage = nullptr;
    ViewportRect bounds{};
    CScreenRegion region;
    bool hasRegion = false;
    uint32_t resources = 0;  // which images are bound, as bits of a mode word
    uint32_t processorClass = 0;
};
