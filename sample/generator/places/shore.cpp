// The shore of the loch. What each box and trigger is for stands in the decor scripts.
#include "sample/generator/building/module_files.h"
#include "sample/generator/install/job.h"
#include "sample/generator/outdoors/brennock.h"

using namespace scenery;

void RunJob(const CInstallation& installation) {
    constexpr float kLevel = kShoreLevel;
    Place shore = OutdoorPlace("SHORE", {{-9, 34.5f}, {7.5f, 45.5f}});
    shore.cameras = {
        {0, {2.9f, kLevel + 2.6f, 35.4f}, {-2, kLevel + 1, 38}, true},
        {1, {-0.6f, kLevel + 2.4f, 33.4f}, {-2, kLevel + 1, 40}},
        {2, {1.4f, kLevel + 2.3f, 36}, {5, kLevel + 1, 41}, true},
        {3, {9.3f, kLevel + 2.3f, 36.2f}, {5, kLevel + 1, 41}, true},
    };
    shore.zones = {
        {1, {{-9, 35}, {3.2f, 46}}, kLevel}, {1, {{3, 35}, {8, 38.4f}}, kLevel}, {3, {{3.1f, 38}, {8, 46}}, kLevel}};
    // The least number comes first: who arrives there sees Tavi and the cottage ahead. Whoever is in another zone by
    // then stays in it.
    shore.zones.push_back({0, {{-0.6f, 36.9f}, {2.4f, 38.9f}}, kLevel});
    // For a talk with Tavi, while the first zone is off: here Wennet hides him from camera 1.
    shore.zones.push_back({2, {{-2.3f, 35}, {-1.45f, 36.95f}}, kLevel});
    shore.boxes = {
        {1, OnGround(0.6f, 37.4f), kWest},
        {2, OnGround(-4.9f, 38), kEast},
        {10, OnGround(-1.95f, 37.4f), 95},
        {11, OnGround(-0.26f, 37.25f), 275},
        {12, {-0.8f, kLevel, 44.2f}, kNorth},
        {13, OnGround(5.6f, 40.1f), kNorth},
        {14, OnGround(5.6f, 43.1f), kNorth},
        {15, OnGround(2, 40.2f), kNorth},
        {16, OnGround(-5.3f, 38), kWest},
        {17, OnGround(0.4f, 37.4f), kNorth},
        {18, OnGround(-1.9f, 37.3f), 20},
        {19, OnGround(0.1f, 39.2f), kNorth},
        {29, OnGround(-0.9f, 37.31f), 275},
        {30, OnGround(5.6f, 41.9f), 105},
        {31, OnGround(5.6f, 43.9f)},
        {32, {4, kLoch, 61}, 235},
        {33, {0, kLoch, 43}},
        {34, {3.6f, kLevel, 0}},
        {35, OnGround(-4.3f, 35.2f)},
        {36, OnGround(-4.3f, 42.3f)},
        {37, OnGround(-6.1f, 40.5f)},
        {38, {-60, kLevel, 38}},
        {1001, OnGround(2.4f, 38.8f), kEast},
        {1002, OnGround(-4.2f, 37.2f), kEast},
    };
    shore.triggers = {
        {1, {{-8.5f, 37}, {-6, 39}}, kLevel},           {10, {{0.6f, 41}, {3.4f, 44}}, kLevel},
        {11, {{0.6f, 41.9f}, {3.4f, 44}}, kLevel},      {12, {{3.3f, 38.7f}, {7.2f, 41.8f}}, kLevel},
        {13, {{4, 41.8f}, {7.2f, 44.2f}}, kLevel},      {14, {{-3, 38.9f}, {3.4f, 45.2f}}, kLevel},
        {15, {{1.1f, 35.3f}, {6, 36.9f}}, kLevel},      {16, {{-5.6f, 35.3f}, {-2.5f, 37.2f}}, kLevel},
        {17, {{-5.35f, 39.6f}, {-2.8f, 42}}, kLevel},   {18, {{-6.8f, 39.3f}, {-5.35f, 42}}, kLevel},
        {19, {{-6.9f, 35.3f}, {-5.1f, 39.3f}}, kLevel},
    };
    shore.barriers.push_back({{{4, 41.1f}, {4, 41.3f}, {7.2f, 41.3f}, {7.2f, 41.1f}}, kLevel, 1});
    shore.barriers.push_back({{{0.6f, 41.2f}, {0.6f, 41.4f}, {3.4f, 41.4f}, {3.4f, 41.2f}}, kLevel, 2});
    shore.waypoints = {
        {1, OnGround(-4.9f, 38), {2}},   {2, OnGround(-0.8f, 38.6f), {3, 4}},
        {3, {-0.8f, kLevel, 42.6f}},     {4, OnGround(2, 38.8f), {5, 7}},
        {5, OnGround(5.6f, 39.6f), {6}}, {6, OnGround(5.6f, 42.6f)},
        {7, OnGround(2, 40.6f), {8}},    {8, OnGround(2, 42.8f)},
    };
    InstallPlace(installation, shore);
    InstallAreaPicture(installation, "Area002", shore, {0, {3.6f, kLevel + 4, 29}, {-1.5f, kLevel + 1.6f, 42}});
}
