#include "platform/device3d/d3d_raster.h"

#include <immintrin.h>

#include <algorithm>
#include <cstring>

#include "platform/device3d/d3d_triangle.h"
#include "platform/system/worker_pool.h"

#define INLINE inline __attribute__((always_inline))
#define INLINE_LAMBDA __attribute__((always_inline))

namespace plat::raster {
namespace {

constexpr int kLanes = 8;
using Floats = float __attribute__((vector_size(32)));
using Ints = int32_t __attribute__((vector_size(32)));
using Longs = int64_t __attribute__((vector_size(32)));
using Shorts = uint16_t __attribute__((vector_size(32)));
using Pixels = uint16_t __attribute__((vector_size(16)));

namespace portable {
#include "platform/device3d/d3d_pixels.inc"
}

#pragma GCC push_options
#pragma GCC target("avx2")
#define PIXELS_FOR_AVX2
namespace avx2 {
#include "platform/device3d/d3d_pixels.inc"
}
#undef PIXELS_FOR_AVX2
#pragma GCC pop_options

constexpr int kBandRows = 8;
constexpr int kTrianglesAtOnce = 64;

bool usesPortableCode = false;

}  // namespace

void UsePortableCode(bool on) {
    usesPortableCode = on;
}

void DrawTriangles(const Target& target, const std::vector<Vertex>& vertices, const std::vector<Draw>& draws) {
    struct Part {
        const Draw* draw;
        size_t firstVertex, endVertex;
        std::vector<Triangle> triangles;
        int firstRow, endRow;
    };
    std::vector<Part> parts;
    for (const Draw& draw : draws) {
        const size_t end = draw.firstVertex + draw.vertexCount;
        for (size_t first = draw.firstVertex; first < end; first += kTrianglesAtOnce * 3) {
            parts.push_back({&draw, first, std::min(end, first + kTrianglesAtOnce * 3), {}, INT32_MAX, 0});
        }
    }
    ForEachOnAllCores(static_cast<int>(parts.size()), [&](int index) {
        Part& part = parts[index];
        part.triangles.resize((part.endVertex - part.firstVertex) / 3);
        size_t count = 0;
        for (size_t i = part.firstVertex; i < part.endVertex; i += 3) {
            Triangle& triangle = part.triangles[count];
            if (SetUp(part.draw->state, &vertices[i], triangle)) {
                part.firstRow = std::min(part.firstRow, triangle.firstRow);
                part.endRow = std::max(part.endRow, triangle.endRow);
                ++count;
            }
        }
        part.triangles.resize(count);
    });

    int firstRow = INT32_MAX, endRow = 0;
    for (const Part& part : parts) {
        firstRow = std::min(firstRow, part.firstRow);
        endRow = std::max(endRow, part.endRow);
    }
    if (firstRow >= endRow) {
        return;
    }
    static const bool hasAvx2 = __builtin_cpu_supports("avx2");
    const auto drawBand = hasAvx2 && !usesPortableCode ? avx2::DrawBand : portable::DrawBand;
    ForEachOnAllCores((endRow - firstRow + kBandRows - 1) / kBandRows, [&](int band) {
        const int row = firstRow + band * kBandRows;
        const int end = std::min(row + kBandRows, endRow);
        for (const Part& part : parts) {
            if (part.firstRow < end && part.endRow > row) {
                drawBand(target, part.triangles, row, end);
            }
        }
    });
}

}  // namespace plat::raster
