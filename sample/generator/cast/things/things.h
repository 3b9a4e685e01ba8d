// The things of the story.
#pragma once

#include "sample/generator/cast/workshop/model.h"

// ---- Furniture: it stands on the floor ----

// The hinge stands at the origin, the leaf reaches along +x.
CModel Door();
CModel ChapelDoor();
Moves DoorMoves();
CModel Rug();
Moves RugMoves();
CModel Boat();
constexpr int kOar = kBody + 1;  // its joints: add a Side
Moves BoatMoves();
CModel Cradle();
Moves CradleMoves();
CModel Rail();
CModel LanternOnStool();
CModel MaskOnPost();

// ---- What swings ----

// The origin lies in the middle of its mouth.
CModel Bell();
Moves BellMoves();
// To be filled with what hangs in the bell, its foot at the origin: the clapper, and what goes round that.
CModel HungThing();
Moves HungMoves();

// ---- What is found: it lies on its origin ----

CModel Bead();
CModel Pebble();
CModel Tuft();
CModel Wool();
CModel Reeds();
CModel Key();
CModel Clapper();
CModel Mitten();
CModel Oatcake();
CModel Felt();
CModel Straw();

// ---- What is held: upright, with the hand at its origin ----

CModel Mug();
CModel Crook();
CModel Reed(float thickness);  // 1 is the middle one
CModel Broom();
CModel Pillow();
CModel OilCan();
CModel Saucepan();
CModel HandLantern();
constexpr float kHandLanternWick = -0.275f;  // its height, from the hand

// A lantern 0.36 m high on its `foot`, with the joint "flame" at its wick.
void AddLantern(CModel& model, const CVector3& foot);
