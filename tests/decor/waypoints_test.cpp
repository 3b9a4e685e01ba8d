#include "decor/waypoints.h"

#include <gtest/gtest.h>

namespace {

// Each point's x is its place in the alphabet. The straight way from a to d leads through a bog.
CWaypointGraph Moor() {
    CWaypointGraph graph;
    graph.Insert("a", {{0, 0, 0}, 0, 1, {{"b", 1}, {"c", 2}, {"nowhere", 1}}});
    graph.Insert("b", {{1, 0, 0}, 0, 5, {{"a", 1}, {"d", 1}}});
    graph.Insert("c", {{2, 0, 0}, 0, 1, {{"a", 2}, {"d", 2}}});
    graph.Insert("d", {{3, 0, 0}, 0, 1, {{"c", 2}}});
    graph.Insert("e", {{4, 0, 0}, 0, 1, {{"d", 1}}});
    return graph;
}

std::string Spell(const std::vector<const Waypoint*>& path) {
    std::string letters;
    for (const Waypoint* point : path) {
        letters += static_cast<char>('a' + static_cast<int>(point->position.x));
    }
    return letters;
}

}  // namespace

TEST(Waypoints, FindTheCheapestPath) {
    const CWaypointGraph graph = Moor();
    const struct {
        const char *start, *end, *path;
    } cases[] = {{"a", "d", "acd"}, {"e", "b", "edcab"},  {"c", "c", "c"},
                 {"a", "e", ""},    {"a", "nowhere", ""}, {"", "a", ""}};
    for (const auto& c : cases) {
        EXPECT_EQ(Spell(graph.FindPath(c.start, c.end)), c.path) << c.start << " to " << c.end;
    }
}

TEST(Waypoints, TheNearestOneCountsItsWeight) {
    EXPECT_EQ(Moor().FindNearestWaypoint({1.1f, 0, 0}), "b");
    EXPECT_EQ(Moor().FindNearestWaypoint({1.3f, 0, 0}), "c");
    EXPECT_EQ(CWaypointGraph().FindNearestWaypoint({}), "");
}
