#include "raster/screen_region.h"

#include <algorithm>
#include <bit>

namespace {

// The cells first to last of a row. Cells past the 64th do not exist and are left out.
uint64_t CellRange(uint32_t first, uint32_t last) {
    if (first >= 64) {
        return 0;
    }
    const uint32_t length = std::min(last - first, 63u);
    return static_cast<uint64_t>(INT64_MIN >> length) >> first;
}

// One side of a polygon on its way down from the top vertex.
struct Chain {
    const ScreenPoint* points;
    uint32_t n;
    uint32_t step;  // 1, or n - 1 to go backward
    uint32_t at;    // the vertex where the current edge begins
    double x = 0;
    double slope = 0;

    Chain(const ScreenPoint* points, uint32_t n, uint32_t step, uint32_t top)
        : points(points), n(n), step(step), at(top) {
        BeginEdge();
    }

    uint32_t Next() const { return (at + step) % n; }
    int64_t NextRow() const { return points[Next()].y; }

    void BeginEdge() {
        const ScreenPoint from = points[at];
        const ScreenPoint to = points[Next()];
        x = from.x;
        slope = from.y == to.y ? 0.0 : (double{1} * to.x - from.x) / (double{1} * to.y - from.y);
    }

    void MoveOn() {
        at = Next();
        BeginEdge();
    }

    void Advance(int64_t rows) { x += slope * static_cast<double>(rows); }
};

// Whether the polygon goes down and up again only once.
bool IsMonotone(const ScreenPoint* points, uint32_t n, uint32_t top) {
    int direction = 0;
    int changes = 0;
    for (uint32_t k = 1; k < n; k++) {
        const int32_t from = points[(top + k - 1) % n].y;
        const int32_t to = points[(top + k) % n].y;
        const int now = (to > from) - (to < from);
        if (now != 0 && direction != 0 && now != direction) {
            changes++;
        }
        direction = now != 0 ? now : direction;
    }
    return changes <= 1;
}

}  // namespace

void CScreenRegion::EmptyBounds() {
    TopRow = LeftX = INT_MAX;
    BottomRow = RightX = INT_MIN;
    Dirty = false;
}

void CScreenRegion::Resize(uint32_t width, uint32_t height) {
    Rows.assign(height, 0);
    EmptyBounds();
    CellWidth = std::bit_ceil(std::max(width / Columns, 1u));
    LastColumn = static_cast<int32_t>(width) - 1;
}

void CScreenRegion::Clear() {
    if (!Dirty) {
        return;
    }
    if (!Rows.empty()) {
        std::fill(Rows.begin() + TopRow, Rows.begin() + BottomRow + 1, 0);
    }
    EmptyBounds();
}

void CScreenRegion::AddRect(const ViewportRect& rect) {
    TopRow = std::min(TopRow, rect.top);
    BottomRow = std::max(BottomRow, rect.bottom);
    LeftX = std::min(LeftX, rect.left);
    RightX = std::max(RightX, rect.right);
    Dirty = true;
    const uint64_t cells = CellRange(rect.left / CellWidth, rect.right / CellWidth);
    for (int32_t row = rect.top; row <= rect.bottom; row++) {
        Rows[row] |= cells;
    }
}

void CScreenRegion::AddPolygon(const ScreenPoint* points, uint32_t n) {
    if (n == 0) {
        return;
    }
    const auto byX = [](const ScreenPoint& a, const ScreenPoint& b) { return a.x < b.x; };
    const auto byY = [](const ScreenPoint& a, const ScreenPoint& b) { return a.y < b.y; };
    const auto [left, right] = std::minmax_element(points, points + n, byX);
    const auto [top, bottom] = std::minmax_element(points, points + n, byY);
    const int32_t rows = static_cast<int32_t>(Rows.size());
    if (top->y >= rows || left->x >= LastColumn || bottom->y <= 0 || right->x <= 0) {
        return;
    }
    const uint32_t topVertex = static_cast<uint32_t>(top - points);
    if (n > 3 && !IsMonotone(points, n, topVertex)) {
        for (uint32_t k = 1; k + 1 < n; k++) {
            const ScreenPoint triangle[] = {points[0], points[k], points[k + 1]};
            AddPolygon(triangle, 3);
        }
        return;
    }
    AddMonotone(points, n, topVertex);
    TopRow = std::min(TopRow, std::max(top->y, 0));
    BottomRow = std::max(BottomRow, std::min(bottom->y, rows - 1));
    LeftX = std::min(LeftX, std::max(left->x, 0));
    RightX = std::max(RightX, std::min(right->x, LastColumn));
}

void CScreenRegion::AddMonotone(const ScreenPoint* points, uint32_t n, uint32_t top) {
    Chain backward(points, n, n - 1, top);
    Chain forward(points, n, 1, top);
    const int32_t topRow = points[top].y;
    const int32_t before = points[backward.Next()].x;
    const int32_t after = points[forward.Next()].x;
    const bool flatBefore = backward.NextRow() == topRow;
    const bool flatAfter = forward.NextRow() == topRow;
    if (flatBefore && flatAfter) {
        const auto [least, greatest] = std::minmax({points[top].x, before, after});
        backward.x = least;
        forward.x = greatest;
    } else if (flatBefore) {
        backward.x = before;
    } else if (flatAfter) {
        forward.x = after;
    }

    Dirty = true;
    const int64_t lastRow = static_cast<int64_t>(Rows.size()) - 1;
    int64_t row = topRow;
    for (;;) {
        const int64_t reached = std::min(backward.NextRow(), forward.NextRow());
        const int64_t until = std::min(reached, lastRow);
        if (row < 0) {  // the rows above the region in one step
            const int64_t skipped = std::min<int64_t>(until + 1, 0) - row;
            backward.Advance(skipped);
            forward.Advance(skipped);
            row += skipped;
        }
        for (; row <= until; row++) {
            MarkRow(static_cast<int32_t>(row), backward.x, forward.x);
            backward.Advance(1);
            forward.Advance(1);
        }
        if (row > lastRow || backward.Next() == forward.Next()) {
            return;
        }
        Chain& ended = reached == backward.NextRow() ? backward : forward;
        ended.MoveOn();
    }
}

void CScreenRegion::MarkRow(int32_t row, double a, double b) {
    const auto [low, high] = std::minmax(a, b);
    if (high < 0 || low > LastColumn) {
        return;
    }
    const uint32_t first = static_cast<uint32_t>(std::max(low, 0.0)) / CellWidth;
    const uint32_t last = static_cast<uint32_t>(std::min<double>(high, LastColumn)) / CellWidth;
    Rows[row] |= CellRange(first, last);
}
