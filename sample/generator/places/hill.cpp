// The hill with the standing stone and the chapel. What each box and trigger is for stands in the decor scripts.
#include "sample/generator/building/module_files.h"
#include "sample/generator/install/job.h"
#include "sample/generator/outdoors/brennock.h"
#include "sample/generator/outdoors/houses.h"
#include "sample/generator/outdoors/landmarks.h"

using namespace scenery;

void RunJob(const CInstallation& installation) {
    constexpr float kTop = kHillLevel;
    Place hill = OutdoorPlace("HILL", {{-7.5f, -22.5f}, {11, -5}});
    // The cabbages behind the scarecrow, where he would hide her from camera 2. Whoever runs into them on the way to
    // the chapel slides along to its door.
    CBuilder(hill)
        .At({0, kTop, 0})
        .Enclose({{5.4f, -22.2f},
                  {6.1f, -20.95f},
                  {6.3f, -20.6f},
                  {6.15f, -20.15f},
                  {6.9f, -18.75f},
                  {8, -18.65f},
                  {9.5f, -18},
                  {9.5f, -22.2f}});
    hill.cameras = {
        {1, {-4.7f, kTop + 3, -23.2f}, {-3, kTop + 1.2f, -17}},
        {2, {2.3f, kTop + 3.2f, -23.5f}, {6, kTop + 1.4f, -17.5f}},
        {3, {4.9f, kTop + 1.9f, -23.5f}, {5.8f, kTop + 1, -20.6f}},
        {4, {4.3f, kTop + 2.3f, -18.2f}, {3.6f, kTop, -10.5f}},
    };
    // Cameras 1 and 2 meet at Ebbrit, who has the rails at her back. Each sees those who come to her from its own side,
    // and so neither sees one of the two behind the other. Whoever comes up the lane is camera 1's until she has chosen
    // her way: it shows her between the stone, Ebbrit and the chapel. On the straight way to Ebbrit it keeps both in
    // the picture, where camera 2 would lose her.
    hill.zones = {{1, {{-8, -23}, {-1.3f, -13.5f}}, kTop},   {1, {{-1.9f, -18.6f}, {4.8f, -13.8f}}, kTop},
                  {1, {{-1.9f, -19.3f}, {1.8f, -18}}, kTop}, {1, {{-1.9f, -20.4f}, {0.6f, -18}}, kTop},
                  {2, {{4.4f, -23}, {11, -13.2f}}, kTop},    {2, {{-1.9f, -23}, {5, -18.2f}}, kTop},
                  {4, {{2, -13.9f}, {5.2f, -5}}, 1}};
    hill.boxes = {
        {51, OnGround(3.6f, -9.6f), kSouth},
        {52, OnGround(6.6f, -17.5f), kWest},
        {53, OnGround(-2.4f, -17.8f), 310},
        {60, OnGround(-1.6f, -21.65f), 290},
        {61, OnGround(-2.4f, -20.5f), 140},
        {62, OnGround(-4.2f, -16.8f), kNorth},
        {63, OnGround(6.45f, -20.6f), kWest},
        {64, OnGround(5.15f, -20.6f), kEast},
        {65, OnGround(7.6f, -17.5f), kEast},
        {66, OnGround(2.2f, -18.8f), kSouth},
        {67, OnGround(-5.7f, -19.2f), kWest},
        {68, OnGround(7.1f, -15.4f), kEast},
        {80, {kStoneFoot.x, kTop + kStoneMouth, kStoneFoot.y - 0.36f}},
        {81, {-6.55f, kTop + 0.55f, -19.25f}, kEast},
        {82, {7.9f, kTop + 0.04f, -15.5f}, kWest},
        {83, {kChapelDoor.x + kPortal + 0.2f, kTop + 0.02f, kChapelDoor.y + 0.55f}, kWest},
        {84, {5.8f, kTop + 1, -20.6f}},
        {85, OnGround(-9.5f, -17)},
        {86, {10, kTop + 6, -17.5f}},
        {87, {-9, kTop, -19.2f}},
        {88, {14, kTop, -17.5f}},
        {89, {kStoneFoot.x + 0.09f, kTop + 2.89f, kStoneFoot.y - 0.38f}},
        {1052, OnGround(6, -16.2f), kWest},
        {1053, OnGround(-1.6f, -16.6f), kEast},
    };
    hill.triggers = {
        {51, {{2, -8}, {5.2f, -5}}, 1},
        {52, {{9.8f, -18.5f}, {11, -16.5f}}, kTop},
        {60, {{6.4f, -18.7f}, {9.8f, -16}}, kTop},
        {61, {{-5.9f, -18.2f}, {-1.7f, -13.9f}}, kTop},
        {62, {{2, -16}, {5.2f, -14.05f}}, kTop},
        {63, {{4.2f, -22}, {8.7f, -18.1f}}, kTop},
        {64, {{-7, -21.6f}, {-4.8f, -17.3f}}, kTop},
        {65, {{-7.3f, -18.2f}, {-5.9f, -13.7f}}, kTop},
        {66, {{7.6f, -18.7f}, {9.8f, -16}}, kTop},
        {67, {{-7.3f, -20.5f}, {0.5f, -15.3f}}, kTop},
    };
    hill.waypoints = {
        {8, OnGround(3.6f, -6.5f), {9}, "GREEN"},
        {9, OnGround(3.6f, -10.5f), {10}},
        {10, OnGround(3.6f, -15.4f), {11, 12, 14}},
        {11, OnGround(6.6f, -17.4f), {12, 14}},
        {12, OnGround(0, -17.5f), {13, 14}},
        {13, OnGround(-4.2f, -17.9f)},
        {14, OnGround(3.8f, -19.8f)},
        {15, OnGround(7.3f, -15.8f), {10, 11}},
        // The stone's mouth, to which the way leads straight from waypoint 13, and the ways round the stone's two
        // sides.
        {16, OnGround(-4.2f, -16.5f), {13}},
        {17, OnGround(-2.5f, -17.1f), {12, 13}},
        {18, OnGround(-5.9f, -17.1f), {13}},
        {19, OnGround(-2.95f, -15.7f), {17}},
        {20, OnGround(-5.45f, -15.7f), {18}},
        // Along the cabbages to the scarecrow.
        {21, OnGround(6, -18.3f), {11, 22}},
        {22, OnGround(4.9f, -20.4f), {14}},
    };
    InstallPlace(installation, hill);
}
