#include "decor/waypoints.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <utility>

void CWaypointGraph::Insert(const std::string& name, Waypoint waypoint) {
    if (const auto taken = waypoints.find(name); taken != waypoints.end()) {
        taken->second.links.merge(waypoint.links);
    } else {
        waypoints.emplace(name, std::move(waypoint));
    }
}

const Waypoint* CWaypointGraph::Find(std::string_view name) const {
    const auto found = waypoints.find(name);
    return found == waypoints.end() ? nullptr : &found->second;
}

std::string CWaypointGraph::FindNearestWaypoint(const CVector3& point) const {
    std::string nearest;
    float least = std::numeric_limits<float>::infinity();
    for (const auto& [name, waypoint] : waypoints) {
        const float distance = std::sqrt((waypoint.position - point).LengthSquared()) * waypoint.weight;
        if (distance < least) {
            least = distance;
            nearest = name;
        }
    }
    return nearest;
}

// Dijkstra's search. Of two ways that cost the same, the one found first wins.
std::vector<const Waypoint*> CWaypointGraph::FindPath(std::string_view start, std::string_view end) const {
    const Waypoint* first = Find(start);
    const Waypoint* last = Find(end);
    if (!first || !last) {
        return {};
    }
    struct Step {
        const Waypoint* to;
        const Waypoint* from;
    };
    std::multimap<float, Step> open{{0.0f, {first, nullptr}}};
    std::map<const Waypoint*, const Waypoint*> cameFrom;
    while (!cameFrom.contains(last)) {
        if (open.empty()) {
            return {};
        }
        const auto [cost, step] = *open.begin();
        open.erase(open.begin());
        if (!cameFrom.emplace(step.to, step.from).second) {
            continue;
        }
        for (const auto& [name, distance] : step.to->links) {
            if (const Waypoint* next = Find(name)) {
                open.emplace(cost + distance * next->weight, Step{next, step.to});
            }
        }
    }
    std::vector<const Waypoint*> path;
    for (const Waypoint* point = last; point; point = cameFrom[point]) {
        path.push_back(point);
    }
    std::reverse(path.begin(), path.end());
    return path;
}
