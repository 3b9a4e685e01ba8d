// Images to rasterize into, bound and locked, with the processor of the caller's choice.
#pragma once

#include <algorithm>
#include <cstdint>
#include <initializer_list>
#include <vector>

#include "base/cpu_info.h"
#include "imaging/image.h"
#include "raster/soft_rasterizer.h"
#include "raster/span_registers.h"

// Feature words that select each build. With SSE, a processor runs the Pentium II build and shadows of its own.
constexpr uint32_t kPortableCpu = 0;
constexpr uint32_t kMmxCpu = kCpuMmx;
constexpr uint32_t kPentium2Cpu = kMmxCpu | kCpuConditionalMove;
constexpr uint32_t kSseCpu = kPentium2Cpu | kCpuSse;
constexpr uint32_t kK63dCpu = kCpu3DNow;
constexpr uint32_t kBuilds[] = {kPortableCpu, kMmxCpu, kSseCpu, kK63dCpu};

inline void CreateLocked(CImage& image, int width, int height, int format) {
    image.Create(width, height, CPixelFormat().SetFromCode(format));
    image.LockAccess(kImageRead | kImageWrite, 0);
}

struct RasterTarget {
    CImage colours;
    CImage depths;
    CSoftRasterizer raster;

    RasterTarget(int width, int height, uint32_t cpu, int format = kFormatR5G6B5) {
        CreateLocked(colours, width, height, format);
        CreateLocked(depths, width, height, kFormatZ32);
        raster.ProcessorClass(cpu);
        raster.SetDestination(&colours);
        raster.SetZBuffer(&depths);
        raster.SetViewport({0, height - 1, width - 1, 0});
        raster.Begin();
    }

    uint16_t& Pixel(int x, int y) { return colours.RowAs<uint16_t>(y)[x]; }
    uint32_t& Depth(int x, int y) { return depths.RowAs<uint32_t>(y)[x]; }
};

inline RasterVertex Vertex(float x, float y, float z = 1, float u = 0, float v = 0, float shade = 1) {
    return {x, y, z, u, v, 0, 0, shade, 0};
}

inline void WritePolygon(std::initializer_list<RasterVertex> vertices) {
    std::copy(vertices.begin(), vertices.end(), g_Raster.VertexArray);
    g_Raster.VertexEnd = g_Raster.VertexArray + vertices.size();
}

inline void DrawPolygon(std::initializer_list<RasterVertex> vertices) {
    WritePolygon(vertices);
    g_Raster.ScanConverterPtr();
}

// A texture of 16-bit texels, texel(x, y) each.
template <class Texel>
void FillTexture(CImage& image, int width, int height, int format, Texel texel) {
    CreateLocked(image, width, height, format);
    for (int y = 0; y < height; ++y) {
        for (int x = 0; x < width; ++x) {
            image.RowAs<uint16_t>(y)[x] = texel(x, y);
        }
    }
}
