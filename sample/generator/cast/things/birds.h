// The goose and the heron, and what they do.
#pragma once

#include "sample/generator/cast/workshop/model.h"

CModel Goose();
Moves GooseMoves();
CModel Heron();
Moves HeronMoves();
