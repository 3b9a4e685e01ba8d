// The bindings and the mode of the software rasterizer for each kind of material.
#pragma once

#include "raster/soft_rasterizer.h"
#include "render/mesh/render_context.h"

class CSoftRenderState {
public:
    // Binds a group that is drawn at once.
    static GroupFate SetMaterial(CSoftRasterizer& raster, const FaceLook& look);
    // The same for faces that were queued. False for those without a texture, which are left out.
    static bool SetSortedMaterial(CSoftRasterizer& raster, const FaceLook& look);
};
