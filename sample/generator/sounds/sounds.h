// The sounds of the story, by the folder in which the engine looks for them.
#pragma once

#include "sample/generator/music/pieces.h"

// "Sound": for scripts, events and combats.
//   cb29, cb_scarecrow, cb_pillow, cb_goose   the combats, blow for blow
//   stone_low, stone_mid, stone_high          the stone with the thick, the middle and the thin reed; 4 s
//   bell_loud, bell_pan, bell_soft            the bare clapper, the saucepan, the felt; 4 s
//   lullaby (4.5 s), baby, snore, sheep, goose, jackdaw, creak, unlock, rustle, splash, drip, thump
std::vector<Sound> PlayStorySounds();

// "Decor/Modules/Sound": the loops wind, lapping, fire and room; and creak, sheep, curlew, goose and jackdaw.
std::vector<Sound> PlayPlaceSounds();

// "Objets/Sound": what the Son lines of the entity database name.
std::vector<Sound> PlayCastSounds();

// "Objets/Effets/Sound" has this alone.
Sound PlayFire();

// "Voices" of each language: murmurs without words, for the .din files. wennet, osk, ebbrit, corm, marrel, tavi, nib
// and dunnic each have NAME_short (0.8 s), NAME_say (2 s), NAME_ask (1.6 s), NAME_cry (1.2 s) and NAME_long (4.5 s);
// there is a jackdaw too. A comment shows only for as long as its voice lasts.
std::vector<Sound> PlayVoices();
Sound PlayJackdaw();

// Also heard in the films.
Tone StoneNote(float pitch, float seconds);
Tone MuffledBell(float seconds);
Tone Halloo();
Tone Gust(float seconds, uint32_t seed);

// Half tones, 60 = middle C.
struct SungNote {
    float pitch, beats;
};
constexpr SungNote kLullaby[] = {{69, 2}, {65, 1}, {67, 2}, {69, 1}, {67, 1}, {65, 1}, {64, 1}, {62, 3}};
