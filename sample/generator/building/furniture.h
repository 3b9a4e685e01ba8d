// Things that stand about, indoors and out. Each stands at the builder's origin with its front towards +z; those on the
// floor stop walkers. `lamp` is the number under which a light also falls on the characters; 0 = it does not.
#pragma once

#include "sample/generator/building/builder.h"
#include "sample/generator/building/materials.h"

namespace scenery {

constexpr float kTableHeight = 0.78f;

void Table(const CBuilder& at, float length, float depth);
void Bench(const CBuilder& at, float length);
void Stool(const CBuilder& at);
void Armchair(const CBuilder& at);
void Chest(const CBuilder& at);
void Barrel(const CBuilder& at, float height = 0.9f);
void Crate(const CBuilder& at, float side);
void Sack(const CBuilder& at);
void Basket(const CBuilder& at, const Material& contents);
void Bucket(const CBuilder& at);
void Logs(const CBuilder& at, int across, int rows);
void Ladder(const CBuilder& at, float height, float lean);
void Carpet(const CBuilder& at, Point2 half, const CVector3& colour);

// A jug, a bowl or a jar, as chance will.
void Crock(const CBuilder& at);
void Loaf(const CBuilder& at);

// On a wall, which lies at z = 0.
void Shelf(const CBuilder& at, float length);
void Hanging(const CBuilder& at, float width, float drop, const CVector3& colour);
// A dry bunch on a string, below the origin.
void Herbs(const CBuilder& at);
// Posts, lintel and, above the floor, a sill and bars for an opening of a wall that lies between z = 0 and -depth.
void Casing(const CBuilder& at, const Opening& opening, float depth);

// It shines, but lights nothing: several share one lamp.
void Candle(const CBuilder& at, float height);
// The origin is its flame.
void Lantern(const CBuilder& at, float strength, int lamp = 0);
// A ring of candles that hangs that far below the ceiling.
void Chandelier(const CBuilder& at, float drop, float strength, int lamp);
// With its fire and its chimney, against a wall at z = 0.
void Hearth(const CBuilder& at, float halfWidth, float ceiling, int lamp);

}  // namespace scenery
