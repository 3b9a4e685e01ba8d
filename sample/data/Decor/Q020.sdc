// The place of the opening and of the happy end: the hall. The game fixes the ids of area, boxes, triggers, door and
// cameras: 1 the porch, 4 the room, 8 the combat with the rug.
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
SLIGHT 6 6                          // the porch's two lanterns
SLIGHT 7 7
IN 1 20 0                           // on the porch

// The opening. Wennet walks from 11 to 13 to 15 and, once the door is open, straight on: all lie in one line.
PBOX 11 11 0                        // Wennet, at the porch's end
PBOX 13 13 0                        // where she stops and listens
PBOX 15 15 0                        // at the door
PBOX 19 19 0                        // where a click puts her: 1.05 m from Osk, facing her
PBOX 16 16 0                        // Osk, with her back to the fire
PBOX 17 17 1                        // the middle of the room: the marker that she faces
PBOX 3 3 1                          // the pebble, on the left table
PBOX 4 4 1                          // the bead, on the right table
PBOX 5 5 0                          // the rug
PBOX 7 7 0                          // Wennet, when she beats it
PBOX 6 6 1                          // between the two: the target of camera 8
PBOX 9 9 1                          // the marker behind the window where she listens for the stone
PBOX 10 10 1                        // the marker behind the window where she listens for the bell
PBOX 30 30 1                        // the door's hinge
PBOX 33 33 1                        // across the porch's open end
OBJ 1 "rail" 33 1                   // she does not leave yet
TRIG 1 1 1                          // at the stone's window
TRIG 2 2 1                          // at the bell's window
TRIG 3 3 1                          // both sides of the door
DOOR 1 "door" 30 3 0 0 0            // shut
COLLI 1 1 1                         // unseen bars: who walks up to Osk, a table or the rug stays facing it; on

// The happy end.
PBOX 1 1 0                          // Wennet
PBOX 2 2 0                          // Osk, facing her

PBOX 31 31 1                        // the hearth's floor: for the effect "fire"
BSNDD 1 31 70 100 0 1 "fire" 200 1200 // the fire
BSNDD_E 1 31 70 100 0 1 "fire" 200 1200
ASND 2 25 100 0 1 "wind"
SECTION END
