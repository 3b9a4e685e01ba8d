// The village green. What each box and trigger is for stands in the decor scripts.
#include "sample/generator/building/module_files.h"
#include "sample/generator/install/job.h"
#include "sample/generator/outdoors/brennock.h"

using namespace scenery;

void RunJob(const CInstallation& installation) {
    Place green = OutdoorPlace("GREEN", {{-9.5f, -11.5f}, {6.5f, 7.5f}});
    green.cameras = {{1, {-2.2f, 2.7f, -6.6f}, {-3.5f, 1, 1}},
                     {2, {2.2f, 3.5f, -7.9f}, {2, 1, 1}},
                     {3, {5.9f, 4.3f, -12.5f}, {3.6f, 1, -5}}};
    green.zones = {{1, {{-10, -4.5f}, {-0.7f, 8}}}, {2, {{-1.3f, -5}, {7, 8}}}, {3, {{2, -9.5f}, {5.2f, -4.5f}}}};
    green.boxes = {
        {1, OnGround(3.6f, 2.2f), 235},
        {2, OnGround(-5.6f, 1), kEast},
        {3, OnGround(3.6f, -7.2f), kNorth},
        {4, OnGround(2.8f, 3.2f), kSouth},
        {10, OnGround(0.3f, -0.5f), 325},
        {11, OnGround(-1.8f, -0.4f), 40},
        {12, OnGround(-3.6f, -2.4f), 60},
        {13, OnGround(3.6f, -4.2f), kNorth},
        {14, OnGround(3.6f, -2.9f), kSouth},
        {15, OnGround(-5.4f, 1), kWest},
        {16, OnGround(0, 3.8f), kSouth},
        {17, OnGround(-3.6f, 5.9f), kSouth},
        {18, OnGround(-1, -2.6f), kNorth},
        {30, {-0.7f, 0.8f, 1}},
        {31, OnGround(2.4f, -3.6f)},
        {32, {2.8f, 0, 40}},
        {33, {-60, 0, 1}},
        {34, {3.6f, 0, -40}},
        {35, {-3.6f, 0, 40}},
        {1001, OnGround(4.9f, 1.6f), kSouth},
        {1002, OnGround(-3.9f, -0.2f), 115},
        {1004, OnGround(4.2f, 3), kSouth},
    };
    green.triggers = {
        {1, {{2, -12}, {5.2f, -8.6f}}, 1},     {2, {{-9.5f, -0.9f}, {-6.6f, 2.9f}}},
        {10, {{-3, -1.4f}, {1.6f, 3.3f}}},     {11, {{-5.2f, -4}, {-2.2f, -0.9f}}},
        {12, {{0.4f, 3.5f}, {5.7f, 5.2f}}},    {13, {{2.2f, -4.8f}, {5.8f, -2.4f}}},
        {14, {{-7.2f, -3.9f}, {-4.8f, 5.2f}}}, {15, {{-5.4f, 3.3f}, {0.4f, 7}}},
        {20, {{2.3f, -5}, {4.9f, -3.4f}}},
    };
    green.triggers.push_back({17, {{-2.3f, -0.6f}, {0.9f, 2.6f}}});
    green.barriers.push_back({{{2, -5.1f}, {2, -4.9f}, {5.2f, -4.9f}, {5.2f, -5.1f}}, 0, 1});
    green.waypoints = {
        {1, OnGround(-5.6f, 1), {2, 6}},
        {2, OnGround(-2.4f, -0.8f), {3, 6}},
        {3, OnGround(0.9f, -0.9f), {4, 5, 7}},
        {4, OnGround(3.6f, -2.4f), {5, 8}},
        {5, OnGround(2.9f, 2.8f), {7}},
        {6, OnGround(-3.4f, 3.2f), {7}},
        {7, OnGround(0.9f, 3)},
        {8, OnGround(3.6f, -6.5f), {9}},
        {9, OnGround(3.6f, -10.5f), {}, "HILL"},
        {10, OnGround(3.2f, -3.9f), {4}},  // the goose steps aside by this
    };
    green.shades = {{{-4.9f, 5.7f}, {-2.3f, 7.2f}}};
    InstallPlace(installation, green);
}
