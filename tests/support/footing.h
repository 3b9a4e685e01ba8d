// Where a walker can stand in a decor, and where he gets to on foot.
#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <vector>

#include "base/vector.h"

class CDecMan;
class CEntite;

// y points down.
inline CVector3 Above(const CVector3& foot, float height) {
    return {foot.x, foot.y - height, foot.z};
}

bool IsOnTheFloor(const CDecMan& decor, const CEntite& walker);
bool IsInExit(const CDecMan& decor, int32_t module, const CVector3& foot);

// Where the feet come to stand; none when something is in the way. Missing ground is a failure.
std::optional<CVector3> TryStep(const CDecMan& decor, int32_t module, const CVector3& from, const CVector3& way);

// One of a grid over each storey.
using FloorCell = std::array<long, 3>;
FloorCell CellOf(const CVector3& foot);
// A place in each cell that can be reached from the starts without touching anything or passing an exit.
std::vector<CVector3> Roam(const CDecMan& decor, int32_t module, const std::vector<CVector3>& starts);
