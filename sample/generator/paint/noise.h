// Smooth random patterns: the grain of stone, clouds, mist. The same point always gives the same value.
#pragma once

#include <cstdint>

#include "base/vector.h"

// 0 to 1, without any pattern from one number to the next.
float Random(uint32_t a, uint32_t b = 0, uint32_t c = 0);

// The same for a whole cell, one unit wide.
float CellNoise(float x, float y, float seed = 0);

// 0 to 1, changing smoothly over about one unit.
float Noise(float x, float y);
float Noise(const CVector3& point);

// Several layers of noise, each half as strong and half as large as the one before; 0 to 1, mostly near 0.5.
float Fractal(float x, float y, int layers);
float Fractal(const CVector3& point, int layers);
