// The texture of a model: a cell for each of its patches.
#pragma once

#include <array>
#include <vector>

#include "sample/generator/cast/workshop/model.h"
#include "sample/generator/paint/canvas.h"
#include "sample/generator/paint/shapes.h"

// Looks at the model for as long as it lives.
class CAtlas {
public:
    explicit CAtlas(const CModel& model);

    struct Corner {
        Knot knot;
        Point2 texture;  // 0 to 1
    };
    using Triangle = std::array<Corner, 3>;
    // The model's faces, counter-clockwise from outside.
    std::vector<Triangle> Triangles() const;

    // The same picture at any size.
    CCanvas Painted(int side) const;

private:
    struct Cell {
        const Patch* patch;
        Point2 metres;
        std::vector<float> rows;                       // the v of each row of knots
        int left = 0, top = 0, width = 0, height = 0;  // of kGrid, with a margin
    };

    static Cell Measure(const Patch& patch);
    bool Pack(float cellsPerMetre);
    static CVector3 ColourAt(const Cell& cell, float u, float v);

    std::vector<Cell> cells;
};
