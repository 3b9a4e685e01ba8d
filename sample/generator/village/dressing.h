// What is painted over the view with a fine brush: grass, a bare tree, candle flames, smoke and birds.
#pragma once

#include "sample/generator/village/view.h"

void DressVillage(View& view, const Eye& eye);
