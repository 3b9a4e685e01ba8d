// What the village is made of.
#pragma once

#include "sample/generator/rays/scenery.h"

namespace scenery {

extern const Material kRock, kRubble, kAshlar, kFlags, kPlaster, kSlates, kThatch;
extern const Material kOak, kDarkOak, kPine, kDriftwood, kBoards;
extern const Material kIron, kBronze, kClay, kWax, kWool, kSacking, kStraw, kSoot;
extern const Material kWeave;  // diamonds in gold
extern const Material kPlaid;
extern const Material kLeaves;  // for shreds
extern const Material kFlame, kEmbers, kLitPane, kStainedGlass;
extern const Material kWater;

constexpr CVector3 kMadder{0.33f, 0.045f, 0.035f};
constexpr CVector3 kWoad{0.05f, 0.11f, 0.28f};
constexpr CVector3 kMoss{0.10f, 0.19f, 0.08f};
constexpr CVector3 kFirelight{1.0f, 0.43f, 0.14f};
constexpr CVector3 kCandlelight{1.0f, 0.60f, 0.27f};

}  // namespace scenery
