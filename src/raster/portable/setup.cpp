// The portable set-up: splits the polygon into a fan of triangles and walks their rows.
//
// Vertices get 0.5 added, so that pixel i is sampled at x = i + 1 and row j at y = j + 1. Truncation then gives each
// pixel of two triangles with a common edge to exactly one of them.

#include <algorithm>
#include <cfloat>
#include <utility>

#include "raster/arithmetic.h"
#include "raster/builds.h"
#include "raster/span_registers.h"

namespace {

constexpr double kZScale = 2147483648.0;
constexpr float kShadeScale = 32767.0f;
constexpr float kEmptyEdge = FLT_MAX;  // stands in dXdy

bool Has(uint32_t bits) {
    return (g_Raster.CurMode & bits) == bits;
}

bool IsPerspective() {
    return Has(kModePerspective | kModeZ);
}

void Prepare(RasterVertex& v) {
    v.X += 0.5f;
    v.Y += 0.5f;
    v.U *= g_Raster.UScale;
    v.V *= g_Raster.VScale;
    if (IsPerspective()) {
        v.U *= v.Z;
        v.V *= v.Z;
    } else {
        v.Z *= static_cast<float>(kZScale);
    }
    if (Has(kModeShade)) {
        v.B = std::min(v.B, 1.0f);
        for (float* term : {&v.R, &v.G, &v.B, &v.A}) {
            *term *= kShadeScale;
        }
    }
}

// The edge between two vertices, limited to the viewport's rows. A right edge needs x only.
EdgeRecord BuildEdge(const RasterVertex* from, const RasterVertex* to, bool xOnly = false) {
    EdgeRecord edge{};
    edge.dXdy = kEmptyEdge;
    if (to->Y < from->Y) {
        std::swap(from, to);
    }
    const int32_t first = TruncateSaturating(from->Y);
    const int32_t end = TruncateSaturating(to->Y);
    if (first == end || first >= g_Raster.ClipBottom || end <= g_Raster.ClipTop) {
        return edge;
    }
    edge.FirstRow = std::max(first, g_Raster.ClipTop);
    edge.EndRow = std::min(end, g_Raster.ClipBottom);
    const double inverse = 1.0 / (double{to->Y} - from->Y);
    const double down = (edge.FirstRow + 1) - double{from->Y};
    const auto carry = [&](float a, float b, float& value, float& step) {
        const double slope = (double{b} - a) * inverse;
        step = static_cast<float>(slope);
        value = static_cast<float>(a + down * slope);
    };
    carry(from->X, to->X, edge.X, edge.dXdy);
    if (xOnly) {
        return edge;
    }
    if (Has(kModeZ)) {
        carry(from->Z, to->Z, edge.Z, edge.dZdy);
    }
    if (Has(kModeTexture)) {
        carry(from->U, to->U, edge.U, edge.dUdy);
        carry(from->V, to->V, edge.V, edge.dVdy);
    }
    if (Has(kModeShade)) {
        carry(from->B, to->B, edge.Shade, edge.dShadedy);
    }
    return edge;
}

bool IsEmpty(const EdgeRecord& edge) {
    return edge.dXdy == kEmptyEdge;
}

void DrawOne(const RasterVertex* a, const RasterVertex* b, const RasterVertex* c) {
    // Of two vertices at one height, the left one becomes top or bottom.
    const auto above = [](const RasterVertex* p, const RasterVertex* q) {
        return p->Y != q->Y ? p->Y < q->Y : p->X < q->X;
    };
    const RasterVertex* top = a;
    const RasterVertex* middle = b;
    const RasterVertex* bottom = c;
    if (above(middle, top)) {
        std::swap(top, middle);
    }
    if (above(bottom, middle)) {
        std::swap(middle, bottom);
    }
    if (above(middle, top)) {
        std::swap(top, middle);
    }
    if (middle->Y == bottom->Y) {
        std::swap(middle, bottom);
    }

    EdgeRecord longEdge = BuildEdge(top, bottom);
    if (IsEmpty(longEdge)) {
        return;
    }
    EdgeRecord upper = BuildEdge(top, middle);
    EdgeRecord lower;
    EdgeRecord* left = &longEdge;
    EdgeRecord* right = &upper;
    g_Raster.NextStartEdge = nullptr;
    g_Raster.NextEndEdge = nullptr;
    if (IsEmpty(upper)) {  // a flat top, or an upper part outside the viewport
        lower = BuildEdge(middle, bottom);
        right = &lower;
        if (!(left->X < right->X)) {
            std::swap(left, right);
        }
    } else {
        if (!(left->dXdy < right->dXdy)) {
            std::swap(left, right);
        }
        lower = BuildEdge(middle, bottom, middle->X > top->X && middle->X > bottom->X);
        if (!IsEmpty(lower)) {
            const bool leftContinues = left->EndRow > right->EndRow;
            g_Raster.NextStartEdge = leftContinues ? left : &lower;
            g_Raster.NextEndEdge = leftContinues ? &lower : right;
        }
    }
    g_Raster.EdgeRoutinePtr(left, right, std::min(left->EndRow, right->EndRow));
}

void DrawFan() {
    RasterVertex* const centre = g_Raster.VertexArray;
    Prepare(centre[0]);
    Prepare(centre[1]);
    for (RasterVertex* vertex = centre + 2; vertex < g_Raster.VertexEnd; vertex++) {
        Prepare(*vertex);
        DrawOne(centre, vertex - 1, vertex);
    }
}

void StoreGradients(const EdgeRecord& left, const EdgeRecord& right) {
    SpanRegisters& r = g_Raster;
    const double across = double{right.dXdy} - left.dXdy;
    const double inverse = across == 0.0 ? 0.0 : 1.0 / across;  // parallel edges: a triangle without area
    const auto gradient = [&](float ofRight, float ofLeft) {
        return static_cast<float>((double{ofRight} - ofLeft) * inverse);
    };
    const auto fixedPoint = [](float step) {
        return static_cast<int32_t>(static_cast<uint32_t>(TruncateWrapping(step)) << 6);
    };
    if (Has(kModeZ)) {
        r.dZdx = gradient(right.dZdy, left.dZdy);
        r.dZdx32 = 32 * r.dZdx;
        r.ZStep = TruncateWrapping(IsPerspective() ? r.dZdx * kZScale : r.dZdx);
    }
    if (Has(kModeTexture)) {
        r.dUdx = gradient(right.dUdy, left.dUdy);
        r.dVdx = gradient(right.dVdy, left.dVdy);
        r.dUdx32 = 32 * r.dUdx;
        r.dVdx32 = 32 * r.dVdx;
        r.UStep = fixedPoint(r.dUdx);
        r.VStep = fixedPoint(r.dVdx);
    }
    if (Has(kModeShade)) {
        r.dShadeDx = gradient(right.dShadedy, left.dShadedy);
        r.ShadeStep = TruncateWrapping(r.dShadeDx);
    }
    if (Has(kModeShadow)) {
        const float row = static_cast<float>(left.FirstRow);
        r.ShadowRowR = r.ShadowRdy * row + r.ShadowR0;
        r.ShadowRowS = r.ShadowSdy * row + r.ShadowS0;
        r.ShadowRowT = r.ShadowTdy * row + r.ShadowT0;
    }
}

void WalkRows(EdgeRecord& left, EdgeRecord& right, int32_t rows) {
    SpanRegisters& r = g_Raster;
    for (; rows > 0; rows--) {
        r.CurEdge = &left;
        r.SpanStartX = std::max(TruncateSaturating(left.X), r.ClipLeft);
        r.SpanEndX = std::min(TruncateSaturating(right.X), r.ClipRight);
        if (r.SpanStartX < r.SpanEndX) {
            r.SpanFillerPtr(r.SpanStartX, r.SpanEndX, left);
        }
        r.DestRow += r.DestPitch;
        r.ZRow += r.ZPitch;
        left.X += left.dXdy;
        left.Z += left.dZdy;
        left.U += left.dUdy;
        left.V += left.dVdy;
        left.Shade += left.dShadedy;
        right.X += right.dXdy;
        if (Has(kModeShadow)) {
            r.ShadowRowR += r.ShadowRdy;
            r.ShadowRowS += r.ShadowSdy;
            r.ShadowRowT += r.ShadowTdy;
        }
    }
}

void WalkTriangle(EdgeRecord* left, EdgeRecord* right, int32_t partEnd) {
    SpanRegisters& r = g_Raster;
    const ptrdiff_t first = left->FirstRow;
    r.DestRow = r.DestPixels + first * r.DestPitch;
    r.ZRow = r.ZPixels + first * r.ZPitch;
    StoreGradients(*left, *right);
    WalkRows(*left, *right, partEnd - left->FirstRow);
    if (r.NextStartEdge) {
        WalkRows(*r.NextStartEdge, *r.NextEndEdge, r.NextStartEdge->EndRow - partEnd);
    }
}

}  // namespace

SetupPair PortableSetup(uint32_t) {
    return {DrawFan, WalkTriangle};
}
