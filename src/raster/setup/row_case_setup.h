// The set-up of the processor builds: triangles are told apart by the rows of their vertices, and each mode prepares
// and carries only the values that it needs.
//
// The rules of a build are its arithmetic and which of two edges is the left one:
//   IsGreater(a, b)             order of two x, with its rule for equal ones
//   UpperIsLeft(whole, upper)   both begin at the top vertex; true when `upper` is the left one
//   LowerIsLeft(whole, lower)   both end at the bottom vertex; true when `lower` is the left one
#pragma once

#include <algorithm>
#include <bit>
#include <utility>

#include "raster/arithmetic.h"
#include "raster/builds.h"
#include "raster/span_registers.h"

// The rules of the MMX and K6-3D builds, which take floats in the order of their bits: -0 lies below +0, and of two
// equal values the first counts as the greater when it is negative.
template <Build kBuild>
struct RulesByBits : Arithmetic<kBuild> {
    static bool IsGreater(float a, float b) {
        const int32_t x = std::bit_cast<int32_t>(a);
        const int32_t y = std::bit_cast<int32_t>(b);
        if (x == y) {
            return x < 0;
        }
        return (x & y) < 0 ? static_cast<uint32_t>(x) < static_cast<uint32_t>(y) : x > y;
    }
    static bool UpperIsLeft(const EdgeRecord& whole, const EdgeRecord& upper) {
        return IsGreater(whole.dXdy, upper.dXdy);
    }
    static bool LowerIsLeft(const EdgeRecord& whole, const EdgeRecord& lower) { return IsGreater(whole.X, lower.X); }
};

template <class Rules, uint32_t kMode>
class RowCaseSetup {
public:
    static constexpr SetupPair Pair() { return {DrawFan, WalkTriangle}; }

private:
    using Real = typename Rules::Real;

    static constexpr bool kShadow = kMode & kModeShadow;
    static constexpr bool kPerspective = kMode & kModePerspective;
    static constexpr bool kTextured = (kMode & kModeTexture) && !kShadow;
    static constexpr bool kTestsZ = kMode & kModeZTest;
    static constexpr bool kCarriesZ = !kShadow && (kPerspective || kTestsZ);
    static constexpr bool kShaded = kMode & kModeShade;
    static constexpr bool kDraws = kTextured || kShadow;  // else the z image alone is written
    static constexpr float kZScale = 2147483648.0f;

    struct Corner {
        RasterVertex* vertex;
        int32_t row;
    };

    static Corner Prepare(RasterVertex* vertex) {
        RasterVertex& v = *vertex;
        v.X += 0.5f;
        v.Y += 0.5f;
        if constexpr (kTextured) {
            v.U *= g_Raster.UScale;
            v.V *= g_Raster.VScale;
            if constexpr (kPerspective) {
                v.U *= v.Z;
                v.V *= v.Z;
            }
        }
        if constexpr (kCarriesZ && !kPerspective) {
            v.Z *= kZScale;
        }
        if constexpr (kShaded) {
            v.B = std::min(v.B, 1.0f) * 32767.0f;
        }
        return {vertex, TruncateSaturating(v.Y)};
    }

    static void DrawFan() {
        RasterVertex* const vertices = g_Raster.VertexArray;
        const Corner centre = Prepare(vertices);
        Corner previous = Prepare(vertices + 1);
        for (RasterVertex* vertex = vertices + 2; vertex < g_Raster.VertexEnd; vertex++) {
            const Corner current = Prepare(vertex);
            DrawOne(centre, previous, current);
            previous = current;
        }
    }

    // The edge from vertex a down to b, with its values on the centre line of row `first`.
    static void BuildEdge(EdgeRecord& edge, const RasterVertex& a, const RasterVertex& b, int32_t first, int32_t end) {
        const Real inverse = Real{1} / (static_cast<Real>(b.Y) - a.Y);
        const Real down = static_cast<Real>(first + 1) - a.Y;
        const auto carry = [&](float from, float to, float& value, float& step) {
            const Real slope = (static_cast<Real>(to) - from) * inverse;
            step = static_cast<float>(slope);
            value = static_cast<float>(from + down * slope);
        };
        edge.FirstRow = first;
        edge.EndRow = end;
        carry(a.X, b.X, edge.X, edge.dXdy);
        if constexpr (kCarriesZ) {
            carry(a.Z, b.Z, edge.Z, edge.dZdy);
        }
        if constexpr (kTextured) {
            carry(a.U, b.U, edge.U, edge.dUdy);
            carry(a.V, b.V, edge.V, edge.dVdy);
        }
        if constexpr (kShaded) {
            carry(a.B, b.B, edge.Shade, edge.dShadedy);
        }
    }

    static void DrawOne(const Corner& centre, const Corner& previous, const Corner& current) {
        // By row; corners of one row stay in the order of the fan.
        Corner top = centre;
        Corner middle = previous;
        Corner bottom = current;
        if (middle.row < top.row) {
            std::swap(top, middle);
        }
        if (bottom.row < middle.row) {
            std::swap(middle, bottom);
            if (middle.row < top.row) {
                std::swap(top, middle);
            }
        }
        const int32_t clipTop = g_Raster.ClipTop;
        const int32_t clipBottom = g_Raster.ClipBottom;
        if (top.row == bottom.row || top.row >= clipBottom || bottom.row <= clipTop) {
            return;
        }
        const int32_t first = std::max(top.row, clipTop);
        const int32_t last = std::min(bottom.row, clipBottom);

        // Two edges bound the first part: in general the long one from top to bottom and the one from top to middle.
        enum { kFlatTop, kFlatBottom, kTopAbove, kTwoParts } shape = kTwoParts;
        const RasterVertex* from[] = {top.vertex, top.vertex};
        const RasterVertex* to[] = {bottom.vertex, middle.vertex};
        int32_t partEnd = last;
        if (top.row == middle.row) {
            shape = kFlatTop;
            from[0] = middle.vertex;
            to[1] = bottom.vertex;
        } else if (middle.row == bottom.row) {
            shape = kFlatBottom;
            if (bottom.vertex != current.vertex) {
                std::swap(to[0], to[1]);
            }
        } else if (middle.row <= clipTop) {
            shape = kTopAbove;
            from[1] = middle.vertex;
            to[1] = bottom.vertex;
        } else {
            partEnd = std::min(middle.row, clipBottom);
        }
        EdgeRecord edges[2];
        BuildEdge(edges[0], *from[0], *to[0], first, last);
        BuildEdge(edges[1], *from[1], *to[1], first, partEnd);

        const bool secondIsLeft = shape == kFlatTop      ? Rules::IsGreater(edges[0].X, edges[1].X)
                                  : shape == kFlatBottom ? Rules::IsGreater(to[0]->X, to[1]->X)
                                  : shape == kTopAbove   ? Rules::LowerIsLeft(edges[0], edges[1])
                                                         : Rules::UpperIsLeft(edges[0], edges[1]);
        EdgeRecord lower;
        g_Raster.NextStartEdge = nullptr;
        if (partEnd < last) {  // the short side goes on from the middle vertex
            BuildEdge(lower, *middle.vertex, *bottom.vertex, partEnd, last);
            g_Raster.NextStartEdge = secondIsLeft ? &lower : &edges[0];
            g_Raster.NextEndEdge = secondIsLeft ? &edges[0] : &lower;
        }
        g_Raster.EdgeRoutinePtr(&edges[secondIsLeft], &edges[!secondIsLeft], partEnd);
    }

    static int32_t FixedPointStep(Real gradient) {
        return static_cast<int32_t>(static_cast<uint32_t>(Rules::Truncate(gradient)) << 6);
    }

    static void StoreGradients(const EdgeRecord& start, const EdgeRecord& end) {
        SpanRegisters& r = g_Raster;
        const Real across = static_cast<Real>(end.dXdy) - start.dXdy;
        const Real inverse = across == 0 ? 0 : Real{1} / across;  // parallel edges: a triangle without area
        const auto gradient = [&](float ofEnd, float ofStart) {
            return (static_cast<Real>(ofEnd) - ofStart) * inverse;
        };
        if constexpr (kCarriesZ) {
            const Real step = gradient(end.dZdy, start.dZdy);
            r.dZdx = static_cast<float>(step);
            r.dZdx32 = 32 * r.dZdx;
            r.ZStep = Rules::Truncate(kPerspective ? step * Real{kZScale} : step);
        }
        if constexpr (kTextured) {
            const Real uStep = gradient(end.dUdy, start.dUdy);
            const Real vStep = gradient(end.dVdy, start.dVdy);
            r.dUdx = static_cast<float>(uStep);
            r.dVdx = static_cast<float>(vStep);
            if constexpr (kPerspective) {
                r.dUdx32 = 32 * r.dUdx;
                r.dVdx32 = 32 * r.dVdx;
            } else {
                r.UStep = FixedPointStep(uStep);
                r.VStep = FixedPointStep(vStep);
            }
        }
        if constexpr (kShaded) {
            const Real step = gradient(end.dShadedy, start.dShadedy);
            r.dShadeDx = static_cast<float>(step);
            r.ShadeStep = Rules::Truncate(step);
        }
        if constexpr (kShadow) {
            const float row = static_cast<float>(start.FirstRow);
            r.ShadowRowR = r.ShadowRdy * row + r.ShadowR0;
            r.ShadowRowS = r.ShadowSdy * row + r.ShadowS0;
            r.ShadowRowT = r.ShadowTdy * row + r.ShadowT0;
        }
    }

    static void StepStart(EdgeRecord& start) {
        start.X += start.dXdy;
        if constexpr (kCarriesZ) {
            start.Z += start.dZdy;
        }
        if constexpr (kTextured) {
            start.U += start.dUdy;
            start.V += start.dVdy;
        }
        if constexpr (kShaded) {
            start.Shade += start.dShadedy;
        }
    }

    static void WalkRows(EdgeRecord& start, EdgeRecord& end, int32_t rows) {
        SpanRegisters& r = g_Raster;
        const SpanFiller fill = r.SpanFillerPtr;
        if (r.RowsFillerPtr && r.RowsFillerStandsFor == fill) {
            r.RowsFillerPtr(start, end, rows);
            return;
        }
        for (; rows > 0; rows--) {
            const int32_t firstPixel = std::max(TruncateSaturating(start.X), r.ClipLeft);
            const int32_t endPixel = std::min(TruncateSaturating(end.X), r.ClipRight);
            if (firstPixel < endPixel) {
                fill(firstPixel, endPixel, start);
            }
            if constexpr (kDraws) {
                r.DestRow += r.DestPitch;
            }
            if constexpr (kTestsZ) {
                r.ZRow += r.ZPitch;
            }
            if constexpr (kShadow) {
                r.ShadowRowR += r.ShadowRdy;
                r.ShadowRowS += r.ShadowSdy;
                r.ShadowRowT += r.ShadowTdy;
            }
            StepStart(start);
            end.X += end.dXdy;
        }
    }

    static void WalkTriangle(EdgeRecord* start, EdgeRecord* end, int32_t partEnd) {
        SpanRegisters& r = g_Raster;
        const ptrdiff_t first = start->FirstRow;
        if constexpr (kDraws) {
            r.DestRow = r.DestPixels + first * r.DestPitch;
        }
        if constexpr (kTestsZ) {
            r.ZRow = r.ZPixels + first * r.ZPitch;
        }
        StoreGradients(*start, *end);
        WalkRows(*start, *end, partEnd - start->FirstRow);
        if (r.NextStartEdge) {
            WalkRows(*r.NextStartEdge, *r.NextEndEdge, r.NextEndEdge->EndRow - partEnd);
        }
    }
};

// The pair that serves a mode: perspective, z and shade tell the textured ones apart.
template <class Rules>
SetupPair RowCasePair(uint32_t mode) {
    constexpr uint32_t p = kModeTexture | kModePerspective;
    constexpr uint32_t l = kModeTexture;
    if (mode & kModeShadow) {
        return RowCaseSetup<Rules, kModeShadow | kModeZTest>::Pair();
    }
    switch (mode & (kModeTexture | kModePerspective | kModeZTest | kModeShade)) {
        case l:
            return RowCaseSetup<Rules, l>::Pair();
        case l | kModeShade:
            return RowCaseSetup<Rules, l | kModeShade>::Pair();
        case l | kModeZTest:
            return RowCaseSetup<Rules, l | kModeZTest>::Pair();
        case l | kModeZTest | kModeShade:
            return RowCaseSetup<Rules, l | kModeZTest | kModeShade>::Pair();
        case p:
            return RowCaseSetup<Rules, p>::Pair();
        case p | kModeShade:
            return RowCaseSetup<Rules, p | kModeShade>::Pair();
        case p | kModeZTest:
            return RowCaseSetup<Rules, p | kModeZTest>::Pair();
        case p | kModeZTest | kModeShade:
            return RowCaseSetup<Rules, p | kModeZTest | kModeShade>::Pair();
        default:
            return RowCaseSetup<Rules, kModeZTest>::Pair();  // depth only
    }
}
