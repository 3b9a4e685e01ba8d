// What models are made of. The patterns lie in space, so they run on from patch to patch.
#pragma once

#include "sample/generator/cast/workshop/model.h"

constexpr CVector3 kOak{0.50f, 0.34f, 0.19f};
constexpr CVector3 kAshWood{0.70f, 0.56f, 0.36f};
constexpr CVector3 kHide{0.40f, 0.24f, 0.13f};
constexpr CVector3 kIron{0.33f, 0.33f, 0.37f};
constexpr CVector3 kBrass{0.90f, 0.68f, 0.24f};
constexpr CVector3 kLinen{0.92f, 0.88f, 0.78f};
constexpr CVector3 kStraw{0.88f, 0.72f, 0.34f};
constexpr CVector3 kBlueWool{0.30f, 0.46f, 0.85f};
constexpr CVector3 kSoot{0.10f, 0.08f, 0.08f};

Paint Plain(const CVector3& colour);
Paint Cloth(const CVector3& colour);
// With folds that run down it.
Paint Draped(const CVector3& colour);
Paint Fleece(const CVector3& colour);
// Hair, straw, bristles: strands along a tube.
Paint Strands(const CVector3& colour);
// The grain runs along `grain`, one of the axes.
Paint Wood(const CVector3& colour, const CVector3& grain = {0, 0, 1});
Paint Metal(const CVector3& colour);

// Another colour between two heights.
Paint Banded(Paint paint, float low, float high, const CVector3& colour);
