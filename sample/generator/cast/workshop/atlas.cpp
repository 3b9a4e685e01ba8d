#include "sample/generator/cast/workshop/atlas.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr int kGrid = 256;
constexpr int kMargin = 1;  // filtering reads a little beyond a cell

float Distance(const Knot& a, const Knot& b) {
    return std::sqrt((a.at - b.at).LengthSquared());
}

}  // namespace

CAtlas::CAtlas(const CModel& model) {
    for (const Patch& patch : model.patches) {
        cells.push_back(Measure(patch));
    }
    std::ranges::stable_sort(cells, std::greater{}, [](const Cell& cell) { return cell.metres.y; });
    float cellsPerMetre = 1000;
    while (!Pack(cellsPerMetre)) {
        cellsPerMetre *= 0.96f;
    }
}

CAtlas::Cell CAtlas::Measure(const Patch& patch) {
    Cell cell{&patch, {}, {}};
    for (int row = 0; row < patch.Rows(); ++row) {
        float round = 0;
        float down = 0;
        for (int column = 1; column < patch.columns; ++column) {
            round += Distance(patch.At(column - 1, row), patch.At(column, row));
            down += Distance(patch.At(column, std::max(row - 1, 0)), patch.At(column, row));
        }
        cell.metres = {std::max(cell.metres.x, round), cell.metres.y + down / static_cast<float>(patch.columns - 1)};
        cell.rows.push_back(cell.metres.y);
    }
    for (float& v : cell.rows) {
        v /= cell.metres.y;
    }
    cell.metres = cell.metres * patch.detail;
    return cell;
}

// Shelf after shelf, the tallest cells first; each goes onto the first shelf that has room.
bool CAtlas::Pack(float cellsPerMetre) {
    struct Shelf {
        int top, used;
    };
    std::vector<Shelf> shelves;
    int bottom = 0;
    for (Cell& cell : cells) {
        cell.width = static_cast<int>(cell.metres.x * cellsPerMetre) + 2 + 2 * kMargin;
        cell.height = static_cast<int>(cell.metres.y * cellsPerMetre) + 2 + 2 * kMargin;
        auto shelf = std::ranges::find_if(shelves, [&](const Shelf& s) { return s.used + cell.width <= kGrid; });
        if (shelf == shelves.end()) {
            shelf = shelves.insert(shelf, {bottom, 0});
            bottom += cell.height;
        }
        cell.left = shelf->used;
        cell.top = shelf->top;
        shelf->used += cell.width;
        if (cell.width > kGrid || bottom > kGrid) {
            return false;
        }
    }
    return true;
}

std::vector<CAtlas::Triangle> CAtlas::Triangles() const {
    std::vector<Triangle> triangles;
    const auto add = [&](const Corner& a, const Corner& b, const Corner& c) {
        // Half of the faces at a pole have no area.
        if (Cross(b.knot.at - a.knot.at, c.knot.at - a.knot.at).LengthSquared() > 1e-14f) {
            triangles.push_back({a, b, c});
        }
    };
    for (const Cell& cell : cells) {
        const Patch& patch = *cell.patch;
        const auto corner = [&](int column, int row) {
            const float u = static_cast<float>(column) / static_cast<float>(patch.columns - 1);
            const Point2 place{Lerp(cell.left + kMargin, cell.left + cell.width - kMargin, u),
                               Lerp(cell.top + kMargin, cell.top + cell.height - kMargin, cell.rows[row])};
            return Corner{patch.At(column, row), place * (1.0f / kGrid)};
        };
        for (int row = 0; row + 1 < patch.Rows(); ++row) {
            for (int column = 0; column + 1 < patch.columns; ++column) {
                const Corner a = corner(column, row), b = corner(column + 1, row);
                const Corner c = corner(column + 1, row + 1), d = corner(column, row + 1);
                // The diagonals mirror each other, or a face would look to one side.
                if (column < patch.columns / 2) {
                    add(a, b, c);
                    add(a, c, d);
                } else {
                    add(a, b, d);
                    add(b, c, d);
                }
            }
        }
    }
    return triangles;
}

CVector3 CAtlas::ColourAt(const Cell& cell, float u, float v) {
    const Patch& patch = *cell.patch;
    const float columns = u * static_cast<float>(patch.columns - 1);
    const int column = std::min(static_cast<int>(columns), patch.columns - 2);
    const auto below = std::upper_bound(cell.rows.begin() + 1, cell.rows.end() - 1, v);
    const int row = static_cast<int>(below - cell.rows.begin()) - 1;
    const float down = (v - below[-1]) / std::max(below[0] - below[-1], 1e-6f);
    const auto between = [&](CVector3 Knot::*what) {
        const float along = columns - static_cast<float>(column);
        return Lerp(Lerp(patch.At(column, row).*what, patch.At(column + 1, row).*what, along),
                    Lerp(patch.At(column, row + 1).*what, patch.At(column + 1, row + 1).*what, along), down);
    };
    // What looks down sees less of the sky: so shapes stay round where only the ambient lamp shines.
    const float shade = 1.0f + 0.22f * std::min(between(&Knot::normal).z, 0.25f);
    return patch.paint({u, v, between(&Knot::at)}) * shade;
}

CCanvas CAtlas::Painted(int side) const {
    constexpr int kFiner = 2;
    CCanvas picture(side * kFiner, side * kFiner);
    const float step = static_cast<float>(kGrid) / static_cast<float>(picture.width);
    picture.Paint([&](float x, float y, Texel& texel) {
        texel.Lay({0.3f, 0.3f, 0.3f}, 1);
        for (const Cell& cell : cells) {
            const Point2 size{static_cast<float>(cell.width), static_cast<float>(cell.height)};
            const Point2 p{x * step - static_cast<float>(cell.left), y * step - static_cast<float>(cell.top)};
            if (p.x >= 0 && p.y >= 0 && p.x < size.x && p.y < size.y) {
                texel.colour = ColourAt(cell, Clamp01((p.x - kMargin) / (size.x - 2 * kMargin)),
                                        Clamp01((p.y - kMargin) / (size.y - 2 * kMargin)));
                return;
            }
        }
    });
    return picture.Scaled(side, side);
}
