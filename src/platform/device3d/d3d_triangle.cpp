#include "platform/device3d/d3d_triangle.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace plat::raster {
namespace {

// The first row or column whose middle lies beyond `edge`, kept between the bounds, which are not negative. Corners can
// lie millions of pixels away, beyond what an integer holds.
int FirstBeyond(double edge, int low, int high) {
    return static_cast<int>(std::clamp<double>(edge + 0.5, low, high));
}

Edge MakeEdge(const Vertex& top, const Vertex& bottom) {
    const double height = static_cast<double>(bottom.y) - top.y;
    return {top.x, top.y, height > 0 ? (static_cast<double>(bottom.x) - top.x) / height : 0};
}

// Solves the planes of one triangle.
class PlaneMaker {
public:
    PlaneMaker(const Vertex* corners, double doubleArea, double referenceX, double referenceY)
        : x1(static_cast<double>(corners[1].x) - corners[0].x),
          y1(static_cast<double>(corners[1].y) - corners[0].y),
          x2(static_cast<double>(corners[2].x) - corners[0].x),
          y2(static_cast<double>(corners[2].y) - corners[0].y),
          inverse(1 / doubleArea),
          x(referenceX - corners[0].x),
          y(referenceY - corners[0].y) {}

    Plane operator()(double a, double b, double c) const {
        const double dx = ((b - a) * y2 - (c - a) * y1) * inverse;
        const double dy = ((c - a) * x1 - (b - a) * x2) * inverse;
        return {static_cast<float>(a + x * dx + y * dy), static_cast<float>(dx), static_cast<float>(dy)};
    }

private:
    const double x1, y1, x2, y2, inverse, x, y;
};

void MakeColorPlanes(const PlaneMaker& make, const Vertex* corners, D3DCOLOR Vertex::*color, Plane* planes) {
    for (int channel = 0; channel < 4; ++channel) {
        const auto weighted = [&](const Vertex& corner) {
            return static_cast<double>(corner.*color >> 8 * channel & 0xFF) * corner.rhw;
        };
        planes[channel] = make(weighted(corners[0]), weighted(corners[1]), weighted(corners[2]));
    }
}

bool IsInside(float coordinate) {
    return coordinate >= 0 && coordinate <= 1;
}

}  // namespace

void Triangle::Columns(int row, int& first, int& end) const {
    const double y = row + 0.5;
    const double a = whole.At(y);
    const double b = (y <= middle ? upper : lower).At(y);
    const RECT& clip = state->clip;
    first = FirstBeyond(wholeIsLeft ? a : b, clip.left, clip.right);
    end = FirstBeyond(wholeIsLeft ? b : a, clip.left, clip.right);
}

bool SetUp(const State& state, const Vertex* corners, Triangle& triangle) {
    for (int i = 0; i < 3; ++i) {
        const Vertex& corner = corners[i];
        if (!std::isfinite(corner.x) || !std::isfinite(corner.y) || !std::isfinite(corner.z) ||
            !std::isfinite(corner.rhw)) {
            return false;
        }
    }
    const double x0 = corners[0].x, y0 = corners[0].y;
    const double doubleArea = (corners[1].x - x0) * (corners[2].y - y0) - (corners[2].x - x0) * (corners[1].y - y0);
    const bool culled = (state.cull == D3DCULL_CCW && doubleArea < 0) || (state.cull == D3DCULL_CW && doubleArea > 0);
    if (doubleArea == 0 || culled) {
        return false;
    }

    const Vertex *top = &corners[0], *middle = &corners[1], *bottom = &corners[2];
    if (middle->y < top->y) {
        std::swap(top, middle);
    }
    if (bottom->y < middle->y) {
        std::swap(middle, bottom);
    }
    if (middle->y < top->y) {
        std::swap(top, middle);
    }
    const RECT& clip = state.clip;
    triangle.firstRow = FirstBeyond(top->y, clip.top, clip.bottom);
    triangle.endRow = FirstBeyond(bottom->y, clip.top, clip.bottom);
    const auto [left, right] = std::minmax({corners[0].x, corners[1].x, corners[2].x});
    const int firstColumn = FirstBeyond(left, clip.left, clip.right);
    const int endColumn = FirstBeyond(right, clip.left, clip.right);
    if (triangle.firstRow >= triangle.endRow || firstColumn >= endColumn) {
        return false;
    }
    triangle.state = &state;
    triangle.whole = MakeEdge(*top, *bottom);
    triangle.upper = MakeEdge(*top, *middle);
    triangle.lower = MakeEdge(*middle, *bottom);
    triangle.middle = middle->y;
    triangle.wholeIsLeft = triangle.whole.At(middle->y) < middle->x;

    // A reference point on the screen keeps the planes exact there, however far away the corners are.
    triangle.x = static_cast<float>(firstColumn) + 0.5f;
    triangle.y = static_cast<float>(triangle.firstRow) + 0.5f;
    const PlaneMaker make(corners, doubleArea, triangle.x, triangle.y);
    triangle.z = make(corners[0].z, corners[1].z, corners[2].z);
    triangle.rhw = make(corners[0].rhw, corners[1].rhw, corners[2].rhw);

    triangle.diffuse = corners[0].diffuse;
    triangle.specular = corners[0].specular;
    triangle.sameDiffuse = !(state.color.ReadsDiffuse() || state.alpha.ReadsDiffuse()) ||
                           (corners[1].diffuse == triangle.diffuse && corners[2].diffuse == triangle.diffuse);
    triangle.sameSpecular =
        !state.addSpecular || (corners[1].specular == triangle.specular && corners[2].specular == triangle.specular);
    if (!triangle.sameDiffuse) {
        MakeColorPlanes(make, corners, &Vertex::diffuse, triangle.diffuses);
    }
    if (!triangle.sameSpecular) {
        MakeColorPlanes(make, corners, &Vertex::specular, triangle.speculars);
    }
    if (state.texels) {
        const double width = state.texels->width, height = state.texels->height;
        const auto u = [&](int i) { return corners[i].u * width * corners[i].rhw; };
        const auto v = [&](int i) { return corners[i].v * height * corners[i].rhw; };
        triangle.u = make(u(0), u(1), u(2));
        triangle.v = make(v(0), v(1), v(2));
        triangle.insideTexture = std::all_of(
            corners, corners + 3, [](const Vertex& corner) { return IsInside(corner.u) && IsInside(corner.v); });
        const double texelArea = std::abs((corners[1].u - corners[0].u) * (corners[2].v - corners[0].v) -
                                          (corners[2].u - corners[0].u) * (corners[1].v - corners[0].v)) *
                                 width * height;
        triangle.linear = texelArea > std::abs(doubleArea) ? state.minifyLinear : state.magnifyLinear;
    }
    return true;
}

}  // namespace plat::raster
