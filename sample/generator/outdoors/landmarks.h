// What else stands on the land, each at the builder's origin with its front towards +z.
#pragma once

#include "sample/generator/outdoors/land.h"

namespace scenery {

// The hole in its face, by which it hums, is this high.
constexpr float kStoneMouth = 1.15f;

// With the candles at its foot, which light the characters as the lamp of that number.
void StandingStone(const CBuilder& at, int lamp);
void Well(const CBuilder& at);
void Boulder(const CBuilder& at, float size);
void Headstone(const CBuilder& at);
void Sheep(const CBuilder& at);
void LampPost(const CBuilder& at, int lamp);
// Its arm points to +x.
void Signpost(const CBuilder& at);
void Gate(const CBuilder& at, float width);
// It runs out along +z; its deck is level with the origin.
void Jetty(const CBuilder& at, float halfWidth, float length);
void NetRack(const CBuilder& at);
void UpturnedBoat(const CBuilder& at);

// These follow the ground along a line.
void DryWall(const CBuilder& at, const Land& land, const std::vector<Point2>& line);
void Fence(const CBuilder& at, const Land& land, const std::vector<Point2>& line);

}  // namespace scenery
