// The place of the finales: the hall, where Wennet confesses a mishap. The game fixes the ids of area and boxes.
//
// A line gives the scripts an id (its first value) for a thing of the module's scene (its second), which is placed in
// sample/generator/places. The values of each keyword are listed in src/decor/decor_script.cpp. Here the last value of a
// PBOX line is 0 where somebody can stand, and 1 for the place of a thing, an effect, a sound or a camera's target.
SCRIPT_DECOR

SECTION IN
ID 0
[def, 1]
AREA 0 0                            // the quest starts in its only area
SECTION END

SECTION ZINTER
ID 0
[def, 1]
NAME "Hall"
REGION "Osk"
ICON "hall"
[mod, 1]
FILE "HALL"
AENV 2
ALIGHT 1 1
SLIGHT 2 2                          // the fire; the wall keeps the lamps of room and porch apart
SLIGHT 3 3                          // the ring of candles
LIGHT 4 4 0                         // the lantern by the door, whose leaf it must reach
SLIGHT 5 5                          // the candle between the tables
IN 1 21 0                           // inside the door
PBOX 1 1 0                          // Wennet
PBOX 2 2 0                          // Osk, facing her
PBOX 30 30 1                        // the door's hinge
TRIG 3 3 1                          // both sides of the door
COLLI 1 1 0                         // the opening's unseen bars round boxes 16 and 5; off
DOOR 1 "door" 30 3 0 1 0            // shut and locked: the scene stays in the room
PBOX 31 31 1                        // the hearth's floor: for the effect "fire"
BSNDD 1 31 70 100 0 1 "fire" 200 1200 // the fire
BSNDD_E 1 31 70 100 0 1 "fire" 200 1200
SECTION END
