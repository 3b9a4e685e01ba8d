// The instruments: each gives one note, from its first to its last sound. Pitches are in half tones, 60 = middle C.
#pragma once

#include "sample/generator/music/mix.h"

Tone Harp(float pitch, float softness = 0.5f);  // 0 = plucked with the nail, 1 = with the fingertip
Tone Flute(float pitch, float seconds);
Tone Drone(float pitch, float seconds);  // strings that are rubbed; swells and fades
Tone Drum(float strength);               // a frame drum, struck softly
Tone Bell(float pitch, float seconds);
// Noise between two pitches that fades in and out: wind, paper, breath.
Tone Rustle(float seconds, float low, float high, float attack);
