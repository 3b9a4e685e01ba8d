// What grows about the village. Each has its root at the builder's origin, and stops nobody.
#pragma once

#include "sample/generator/building/builder.h"

namespace scenery {

constexpr CVector3 kSummerLeaves{0.075f, 0.12f, 0.04f};
constexpr CVector3 kAutumnLeaves{0.26f, 0.13f, 0.035f};
constexpr CVector3 kHeather{0.21f, 0.09f, 0.19f};

void Tree(const CBuilder& at, float height, const CVector3& leaves);
void BareTree(const CBuilder& at, float height);
void Bush(const CBuilder& at, float radius, const CVector3& leaves);
void Reeds(const CBuilder& at, float radius);
void Cabbage(const CBuilder& at);

}  // namespace scenery
