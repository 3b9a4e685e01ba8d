// The yardstick for all that goes into a frame: one textured rectangle of the software rasterizer over the whole
// screen, with perspective and depth.
#pragma once

#include "raster/span_modes.h"
#include "tests/support/raster_target.h"

class Layer : public RasterTarget {
public:
    static constexpr int kWidth = 800;
    static constexpr int kHeight = 600;

    Layer() : RasterTarget(kWidth, kHeight, g_CpuFeatures) {
        CreateLocked(texture, kTextureSize, kTextureSize, kFormatR5G6B5);
    }

    void Draw() {
        // The panorama draws with the same registers.
        raster.SetDestination(&colours);
        raster.SetZBuffer(&depths);
        raster.SetTexture(&texture);
        raster.SetViewport({0, kHeight - 1, kWidth - 1, 0});
        raster.Begin();
        raster.SelectMode(kZi32Texture16.perspective);
        DrawPolygon({Vertex(0, 0, 0.3f, 0, 0), Vertex(kWidth, 0, 0.4f, 1, 0), Vertex(kWidth, kHeight, 0.4f, 1, 1),
                     Vertex(0, kHeight, 0.3f, 0, 1)});
        raster.End();
    }

private:
    static constexpr int kTextureSize = 512;

    CImage texture;
};
