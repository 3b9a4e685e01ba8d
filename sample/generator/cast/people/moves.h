// All that people do. The automata in sample/data/Objets/Auto name these moves.
#pragma once

#include "sample/generator/cast/people/body.h"

// Single steps: within a gait, from one gait into another, and on the spot.
Moves GaitMoves();
// What goes with standing about and talking.
Moves GestureMoves();
// What Wennet does with things.
Moves ChoreMoves();
// Both sides of the combats, and the scarecrow.
Moves CombatMoves();

// How Nib stands astride his hobby-horse.
Posture Riding(Posture posture = {});
