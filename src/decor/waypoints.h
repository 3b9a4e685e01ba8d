// The points between which characters find their way. One graph serves all modules of an area.
#pragma once

#include <functional>
#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "base/vector.h"

struct Waypoint {
    CVector3 position;
    float radius = 0.0f;                   // within it the point is reached
    float weight = 1.0f;                   // multiplies every distance to it
    std::map<std::string, float> links{};  // the names that it leads to, with their distances
};

// Names are in lower case. Links go one way.
class CWaypointGraph {
public:
    // A name that is taken keeps its waypoint and gains the links: so two modules share a point, and paths cross over.
    void Insert(const std::string& name, Waypoint waypoint);
    const Waypoint* Find(std::string_view name) const;  // null when there is none

    // The name of the nearest one; empty in an empty graph.
    std::string FindNearestWaypoint(const CVector3& point) const;
    // The shortest path with both its ends; empty when there is none.
    std::vector<const Waypoint*> FindPath(std::string_view start, std::string_view end) const;

private:
    std::map<std::string, Waypoint, std::less<>> waypoints;
};
