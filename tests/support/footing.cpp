#include "support/footing.h"

#include <gtest/gtest.h>

#include <cmath>
#include <set>

#include "decor/collision/collision_group.h"
#include "decor/dec_man.h"
#include "entities/entite.h"

namespace {

constexpr float kRadius = 0.3f;  // of a walker
constexpr float kCell = 0.2f;
constexpr float kStorey = 4.0f;
constexpr CVector3 kOffTheSeams(0.013f, 0, 0.031f);  // of the floor, through which a probe can slip

}  // namespace

bool IsOnTheFloor(const CDecMan& decor, const CEntite& walker) {
    constexpr float kKnee = 0.5f;
    constexpr CollisionBody kProbe = {.radius = 0.05f, .meetColliders = false};
    CCollisionGroup* floors = decor.GetCollisionGroup(walker.module);
    const CVector3 foot = walker.body.Pivot().World().position;
    for (const CVector3& knee : {Above(foot, kKnee), Above(foot, kKnee) + kOffTheSeams}) {
        CFrame probe;
        probe.SetPosition(g_RootFrame, knee);
        if (floors && floors->MoveAgainstCollisions(knee, probe, kProbe).groundFound &&
            std::abs(probe.World().position.y - foot.y) < kKnee) {
            return true;
        }
    }
    return false;
}

bool IsInExit(const CDecMan& decor, int32_t module, const CVector3& foot) {
    CEntiteBase walker("walker", 1, module);
    walker.placement.SetPosition(g_RootFrame, Above(foot, 0.9f));
    return decor.FindZoneExitHit(walker) || decor.FindModuleExitHit(walker) || decor.FindLandscapeExitHit(walker) ||
           decor.FindTeleportHit(walker);
}

std::optional<CVector3> TryStep(const CDecMan& decor, int32_t module, const CVector3& from, const CVector3& way) {
    CFrame frame;
    frame.SetPosition(g_RootFrame, Above(from + way, kRadius));
    const CollisionResult result =
        decor.GetCollisionGroup(module)->MoveAgainstCollisions(Above(from, kRadius), frame, {.radius = kRadius});
    const CVector3 foot = Above(frame.World().position, -kRadius);
    EXPECT_TRUE(result.groundFound) << "no floor at " << foot.x << ", " << foot.z;
    const bool isFree = result.groundFound && std::hypot(foot.x - from.x - way.x, foot.z - from.z - way.z) < 0.01f;
    return isFree ? std::optional(foot) : std::nullopt;
}

FloorCell CellOf(const CVector3& foot) {
    return {std::lround(foot.x / kCell), std::lround(foot.y / kStorey), std::lround(foot.z / kCell)};
}

std::vector<CVector3> Roam(const CDecMan& decor, int32_t module, const std::vector<CVector3>& starts) {
    std::vector<CVector3> found;
    for (const CVector3& start : starts) {
        const CVector3 middle(std::round(start.x / kCell) * kCell, start.y, std::round(start.z / kCell) * kCell);
        found.push_back(middle + kOffTheSeams);
    }
    std::set<FloorCell> seen;
    for (size_t i = 0; i < found.size(); ++i) {
        const CVector3 from = found[i];
        for (const CVector3& way : {CVector3(kCell, 0, 0), {-kCell, 0, 0}, {0, 0, kCell}, {0, 0, -kCell}}) {
            const FloorCell cell = CellOf(from + way);
            if (seen.contains(cell) || IsInExit(decor, module, from)) {
                continue;
            }
            if (const std::optional<CVector3> foot = TryStep(decor, module, from, way)) {
                seen.insert(cell);
                found.push_back(*foot);
            }
        }
    }
    return found;
}
