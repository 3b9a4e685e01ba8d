// The places of quest 0. Quest 1 has the same, and starts elsewhere: keep Q001.sdc in step with this file.
//
// A line gives the scripts an id (its first value) for a thing of the module's scene (its second), which is placed in
// sample/generator/places. The values of each keyword are listed in src/decor/decor_script.cpp. Here the last value of a
// PBOX line is 0 where somebody can stand, and 1 for the place of a thing, an effect, a sound or a camera's target.
// North is towards the sunset and the loch. Boxes 1000 and up are where Nib waits when Wennet comes out of an interior
// at the entry with the same last digits; he has four metres free ahead. Sounds at a box are given twice: a device
// without 3D of its own reads the lines with _E.
SCRIPT_DECOR

SECTION IN
ID 0
[def, 1]
AREA 0 1                            // the quest starts in the village
SECTION END

// ---- The village: the green, and the hill above it ----
SECTION LAND
ID 1
[def, 1]
NAME "Village"
REGION "Brennock"
ICON "village"
TOLAND 302 2 1 1                    // destination 302: to the shore

// The green. West: the hall. Middle: the well. North: the woodshed and the gate to the shore. South-east: the lane up
// the hill. Cameras, all from the south: 1 the hall and the woodshed, 2 the well and the gate, 3 the lane.
[mod, 1]
FILE "GREEN"
AENV 0
ALIGHT 1 1
LIGHT 2 2 0                         // the sunset
LIGHT 3 3 0                         // the eastern sky
LIGHT 4 4 0                         // the lanterns at the hall, the gate and the lane
LIGHT 5 5 0
LIGHT 6 6 0
IN 1 1 0                            // a quest's start: near the gate, facing the well, 4.5 m from it
IN 2 2 0                            // out of the hall
IN 3 3 0                            // down from the hill
IN 4 4 0                            // back from the shore, at the gate
PBOX 1 1 0                          // at entry 1
PBOX 2 2 0                          // at entry 2
PBOX 10 10 0                        // at the well, facing it: where Wennet is led
PBOX 11 11 0                        // at the well's other side, for somebody who waits there
PBOX 12 12 0                        // the goose, on the grass left of the way from the well to the hall
PBOX 13 13 0                        // the goose, in the mouth of the lane: its place in a combat
PBOX 14 14 0                        // Wennet in that combat, 1.3 m before it
PBOX 15 15 0                        // before the hall's porch, facing it
PBOX 16 16 0                        // north of the well, for a bystander
PBOX 17 17 0                        // in the woodshed, where a character goes dark (the shade mask)
PBOX 18 18 0                        // close before camera 1, facing the well
PBOX 30 30 1                        // the well's rim: a target for the camera
PBOX 31 31 1                        // beside the mouth of the lane: for the oatcake
PBOX 1001 1001 0
PBOX 1002 1002 0
PBOX 1004 1004 0
TODEC 1 1 51 1 1                    // halfway up the lane: on to the hill
TOZI 1 2 3 1 1                      // the open end of the hall's porch
TRIG 10 10 1                        // all round the well, boxes 10 and 11 included
TRIG 11 11 1                        // about the goose on box 12; who keeps to the path passes it by
TRIG 12 12 1                        // before the shut gate with its lamp and signpost: the way to the shore
TRIG 13 13 1                        // the mouth of the lane, boxes 13 and 14 included
TRIG 14 14 1                        // before the hall's porch, from bench to barrels, entry 2 included
TRIG 15 15 1                        // in and before the woodshed
TRIG 17 17 1                        // within a step of the well
TRIG 20 20 1                        // the whole width of the lane, from the beak of the goose on box 13 to the bar
COLLI 1 1 0                         // bars the lane behind box 13, unseen; off
PBOX 32 32 1                        // far beyond the gate, so that it lies ahead from anywhere before it
PBOX 33 33 1                        // far beyond the porch
PBOX 34 34 1                        // far up the lane
PBOX 35 35 1                        // far beyond the woodshed
OBJ 30 "marker" 30 0                // the well: what a remark is about, for an ORIENT
OBJ 32 "marker" 32 0                // the gate
OBJ 33 "marker" 33 0                // the hall's porch
OBJ 34 "marker" 34 0                // the lane
OBJ 35 "marker" 35 0                // the woodshed
ASND 1 35 100 0 1 "wind"
ASND 2 30 40 17 1 "curlew"

// The hill. West: the standing stone, the thorn and, beyond the wall, the sheep. East: the chapel and the cabbages.
// Cameras: 1 the stone, and the hill as one comes up; 2 the chapel; 4 the lane; 3 has no zone: talk and combat with the
// scarecrow.
[mod, 2]
FILE "HILL"
AENV 0
ALIGHT 1 1
LIGHT 2 2 0                         // the sunset
LIGHT 3 3 0                         // the eastern sky
LIGHT 7 7 0                         // the candles at the stone
LIGHT 8 8 0                         // the chapel's lantern
IN 51 51 0                          // up from the green
IN 52 52 0                          // out of the chapel
IN 53 53 0                          // near the stone, facing it: for a script that sends Wennet here
PBOX 52 52 0                        // at entry 52
PBOX 53 53 0                        // at entry 53
PBOX 60 60 0                        // Ebbrit, with the rails at her back: 5.5 m from box 62, 4.8 m from box 67
PBOX 61 61 0                        // Wennet, facing her
PBOX 62 62 0                        // before the stone's mouth, facing it
PBOX 63 63 1                        // the scarecrow on his pole in the cabbages, also in the combat
PBOX 64 64 0                        // Wennet in that combat, 1.3 m before it
PBOX 65 65 0                        // before the chapel's door, facing it
PBOX 66 66 0                        // the middle of the hill, for a bystander
PBOX 67 67 0                        // before the tuft, facing it
PBOX 68 68 0                        // before the key, facing it
PBOX 80 80 1                        // the stone's mouth, 1.15 m up: for the wool, the reed, or a marker to face
PBOX 81 81 1                        // the blue tuft on the thorn, 0.55 m up
PBOX 82 82 1                        // the key, in the grass left of the chapel's step
PBOX 83 83 1                        // the hinge of the chapel's door
PBOX 84 84 1                        // between boxes 63 and 64: the target of camera 3
PBOX 85 85 1                        // among the sheep
PBOX 86 86 1                        // the belfry, from outside: for the bell's sound, or a camera's target
PBOX 87 87 1                        // behind the thorn
PBOX 88 88 1                        // far behind the chapel's door
PBOX 89 89 1                        // the middle of the stone's carved ring, 2.89 m up: for the glow
PBOX 1052 1052 0
PBOX 1053 1053 0
TODEC 2 51 3 1 1                    // halfway down the lane: on to the green
TOZI 2 52 4 1 1                     // behind the chapel's door
TRIG 60 60 1                        // before the chapel's door, box 65 included
TRIG 61 61 1                        // all round the stone, box 62 included
TRIG 62 62 1                        // the top of the lane: everybody who comes up passes it
TRIG 63 63 1                        // the cabbages and all round them, boxes 63 and 64 included
TRIG 64 64 1                        // about the thorn, from the stone too; box 67 included
TRIG 65 65 1                        // between the stone and the wall, behind which the sheep graze
TRIG 66 66 1                        // right before the chapel's door
TRIG 67 67 1                        // about the stone's face: from here Wennet walks up to its mouth
DOOR 2 "chapel_door" 83 60 0 1 0    // shut and locked
OBJ 80 "marker" 80 0                // the stone: what a remark is about, for an ORIENT
OBJ 81 "marker" 87 0                // the thorn
OBJ 85 "marker" 85 0                // the sheep
OBJ 86 "marker" 88 0                // the chapel's door
ASND 51 50 100 0 1 "wind"
BSNDD 52 85 70 50 9 1 "sheep" 400 3000 // the sheep
BSNDD_E 52 85 70 50 9 1 "sheep" 400 3000
BSNDD 53 86 60 40 19 1 "jackdaw" 600 3000 // about the tower
BSNDD_E 53 86 60 40 19 1 "jackdaw" 600 3000
SECTION END

// ---- The shore ----
SECTION LAND
ID 2
[def, 1]
NAME "Shore"
REGION "Loch Brennock"
ICON "shore"
TOLAND 301 1 4 1                    // destination 301: to the village

// From west to east: the cottage, the jetty, the shallows, the reed bed. South: the gate to the village.
// Cameras: 0 from the gate towards the cottage, for who arrives; 1 the cottage and the jetty, 2 for talks, 3 the
// reed bed.
[mod, 1]
FILE "SHORE"
AENV 1
ALIGHT 1 1
LIGHT 2 2 0                         // the sunset
LIGHT 3 3 0                         // the eastern sky
LIGHT 9 9 0                         // the lanterns at the cottage, the jetty and the gate
LIGHT 10 10 0
LIGHT 11 11 0
IN 1 1 0                            // down from the village, and a quest's start; 2.5 m from Tavi, with him and the cottage ahead
IN 2 2 0                            // out of the cottage; 3 m from Tavi
IN 3 19 0                           // before the jetty, when the ferry comes
PBOX 1 1 0                          // at entry 1
PBOX 2 2 0                          // at entry 2
PBOX 10 10 0                        // Tavi by the boat, with his side to the camera; also in a combat
PBOX 11 11 0                        // Wennet in that combat, 1.7 m before him
PBOX 12 12 0                        // the end of the jetty, facing the loch
PBOX 13 13 0                        // before the reed bed, facing the heron: where Wennet claps
PBOX 14 14 0                        // in the reed bed, before the reeds
PBOX 15 15 0                        // before the shallows: where Wennet is put back
PBOX 16 16 0                        // before the cottage's doorway, facing it
PBOX 17 17 0                        // close before camera 1, facing the loch
PBOX 18 18 0                        // Tavi, by the boat: between the camera and the path, where nobody hides him
PBOX 19 19 0                        // at entry 3
PBOX 29 29 0                        // Wennet, in reach of Tavi on box 10
PBOX 30 30 1                        // the heron, in the way into the reed bed; it stalks off east, along the beach
PBOX 31 31 1                        // the reeds that can be picked
PBOX 32 32 1                        // out on the loch, in sight from entry 3 to the jetty: the ferry
PBOX 33 33 1                        // the water's edge
PBOX 1001 1001 0
PBOX 1002 1002 0
TOZI 1 1 5 1 1                      // the cottage's lit doorway
TRIG 10 10 1                        // all the water between jetty and reeds, from ankle deep: the warning
TRIG 11 11 1                        // where it is more than ankle deep
TRIG 12 12 1                        // before the reed bed, box 13 included
TRIG 13 13 1                        // in the reed bed, box 14 included
TRIG 14 14 1                        // the jetty, and the beach from the net to the reeds
TRIG 15 15 1                        // before the shut gate with the signpost: the way to the village
TRIG 16 16 1                        // about the upturned boat, out of reach of Tavi's talk
TRIG 17 17 1                        // before the fishing net
TRIG 18 18 1                        // about the barrel
TRIG 19 19 1                        // before the cottage, from the basket to the doorway
COLLI 1 1 1                         // bars the reed bed, unseen, while the heron stands there; on
COLLI 2 2 1                         // bars the shallows, unseen, where no mishap waits in them; on
ACT 1 "heron" 30 "heron" 100        // entity 200001
OBJ 1 "boat" 32 0                   // off: the ferry is still out
PBOX 34 34 1                        // far beyond the gate
PBOX 35 35 1                        // in the upturned boat
PBOX 36 36 1                        // behind the net
PBOX 37 37 1                        // the barrel
PBOX 38 38 1                        // far beyond the cottage
OBJ 31 "marker" 31 0                // the reed bed: what a remark is about, for an ORIENT
OBJ 32 "marker" 32 0                // the loch
OBJ 34 "marker" 34 0                // the gate
OBJ 35 "marker" 35 0                // the boat
OBJ 36 "marker" 36 0                // the net
OBJ 37 "marker" 37 0                // the barrel
OBJ 38 "marker" 38 0                // the cottage's front
ASND 1 25 100 0 1 "wind"
ASND 2 40 50 13 1 "curlew"
BSNDD 3 33 80 100 0 1 "lapping" 500 3000 // the water
BSNDD_E 3 33 80 100 0 1 "lapping" 500 3000
SECTION END

// ---- The hall ----
// The porch leads west to the door. In the room: the hearth in the west, the armchair in the corner north of it, the
// windows in the north, the tables in the south. Cameras: 1 the porch, 4 the room; 8 looks at box 5, and at talks.
SECTION ZINTER
ID 3
[def, 1]
NAME "Hall"
REGION "Osk"
ICON "hall"
PARENT 1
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
IN 1 20 0                           // on the porch, facing the door
IN 2 21 0                           // in the room, inside the door
PBOX 3 3 1                          // on the left table
PBOX 4 4 1                          // on the right table
PBOX 5 5 0                          // between the windows, where the rug stood
PBOX 15 15 0                        // on the porch, at the door
PBOX 16 16 0                        // Osk, with her back to the fire
PBOX 17 17 1                        // the room, 0.9 m up: a marker for her to face
PBOX 19 19 0                        // 1.05 m before her, facing her
PBOX 21 21 0                        // at entry 2
PBOX 22 22 0                        // before the armchair, facing it; 2 m from Osk, so her talk must not reach as far
PBOX 23 23 0                        // the middle of the room, for a guest
PBOX 30 30 1                        // the door's hinge
PBOX 32 32 1                        // far beyond the armchair
PBOX 31 31 1                        // the hearth's floor: for the effect "fire"
BSNDD 1 31 70 100 0 1 "fire" 200 1200 // the fire
BSNDD_E 1 31 70 100 0 1 "fire" 200 1200
BACK 1 4 2 1                        // the porch's open end
TRIG 1 1 1                          // at the left window
TRIG 2 2 1                          // at the right window
TRIG 3 3 1                          // both sides of the door
TRIG 5 5 1                          // before the armchair, box 22 included
TRIG 6 6 1                          // across the room inside the door, entry 2 included
TRIG 7 7 1                          // along the windows
TRIG 8 8 1                          // along the tables and the stores beside them
TRIG 9 9 1                          // the porch, and inside the door
TRIG 10 10 1                        // before the pillar, and the barrels in the corner behind it
TRIG 11 11 1                        // before the slate with the keys
COLLI 1 1 0                         // the opening's unseen bars round boxes 16, 3, 4 and 5; off
PBOX 34 34 1                        // in the doorway
PBOX 35 35 1                        // far beyond the windows
PBOX 36 36 1                        // far beyond the tables
PBOX 37 37 1                        // among the barrels in the corner
PBOX 38 38 1                        // the slate
OBJ 32 "marker" 32 0                // the armchair: what a remark is about, for an ORIENT
OBJ 34 "marker" 34 0                // the door
OBJ 35 "marker" 35 0                // the windows
OBJ 36 "marker" 36 0                // the tables and the stores
OBJ 37 "marker" 37 0                // the barrels in the corner
OBJ 38 "marker" 38 0                // the slate
DOOR 1 "door" 30 3 0 0 0            // shut
DOORANGLE 180                       // she opens it however she is turned
ASND 2 30 100 0 1 "room"
SECTION END

// ---- The chapel ----
// The nave: doorway in the west, altar in the north, ladder in the corner between. The belfry lies 8 m above it: the
// hatch in the west, the bell in the north, its rope to the right. Cameras: 1 the nave, 2 the belfry.
SECTION ZINTER
ID 4
[def, 1]
NAME "Chapel"
REGION "Corm"
ICON "chapel"
PARENT 1
[mod, 1]
FILE "CHAPEL"
AENV 2
ALIGHT 1 1
LIGHT 2 2 0                         // the candles beside the altar
LIGHT 3 3 0
SLIGHT 4 4                          // the ring of candles; the belfry's floor stops it
LIGHT 5 5 0                         // the dusk in the doorway
SLIGHT 6 6                          // the belfry's lantern
IN 1 1 0                            // inside the doorway
IN 2 2 0                            // in the belfry, beside the hatch
IN 3 3 0                            // in the nave, at the foot of the ladder
PBOX 1 1 0                          // at entry 1
PBOX 2 2 0                          // at entry 2
PBOX 3 3 0                          // at entry 3
PBOX 10 10 0                        // Brother Corm, by the east wall between pews and altar
PBOX 11 11 0                        // Wennet, facing him
PBOX 12 12 0                        // before the bell, facing it; to its left, so as not to hide the clapper
PBOX 13 13 0                        // before the rope, facing it
PBOX 14 14 0                        // before the straw, facing it
PBOX 30 30 1                        // under the rope
PBOX 31 31 1                        // the straw, in the belfry's north-west corner
PBOX 32 32 1                        // just under the bell's mouth: for the clapper and the bell's sounds
PBOX 33 33 1                        // on the ladder in the nave: a marker to face
BACK 1 1 52 1                       // the doorway
TELEP 1 2 2 0                       // up: at the foot of the ladder; off until Corm allows it
TELEP 2 3 3 1                       // down: at the hatch
TRIG 10 10 1                        // about the foot of the ladder, a step wider than teleport 1
TRIG 11 11 1                        // before the bell, box 12 included; its right side lies in 12 too
TRIG 12 12 1                        // about the rope, box 13 included
TRIG 13 13 1                        // about the straw, box 14 included
TRIG 14 14 1                        // the whole belfry
TRIG 15 15 1                        // along the back pew
TRIG 16 16 1                        // within a step or two of the ladder
TRIG 17 17 1                        // at the other pews
TRIG 18 18 1                        // the northern half: altar, candles and font
OBJF 1 "straw" 31 1                 // entity 300001, painted into the panorama while it is on
OBJ 39 "bell" 39 1                  // with its yoke and its rope
PBOX 34 34 1                        // far beyond the back pew
PBOX 35 35 1                        // far beyond the other pews
PBOX 36 36 1                        // far beyond the altar
PBOX 37 37 1                        // behind the straw
PBOX 38 38 1                        // behind the bell
PBOX 39 39 1                        // the bell, by the middle of its mouth
OBJ 31 "marker" 37 0                // the straw: what a remark is about, for an ORIENT
OBJ 32 "marker" 38 0                // the bell
OBJ 33 "marker" 33 0                // the ladder
OBJ 34 "marker" 34 0                // the back pew
OBJ 35 "marker" 35 0                // the other pews
OBJ 36 "marker" 36 0                // the altar
ASND 1 30 100 0 1 "room"
BSNDD 2 32 50 100 0 1 "wind" 200 900 // in the belfry
BSNDD_E 2 32 50 100 0 1 "wind" 200 900
BSNDD 3 32 50 50 11 1 "creak" 300 1500 // the bell's yoke
BSNDD_E 3 32 50 50 11 1 "creak" 300 1500
SECTION END

// ---- The cottage ----
// The doorway in the east, the hearth in the west, the cradle at the north wall. Cameras: 1 the room, 2 for talks.
SECTION ZINTER
ID 5
[def, 1]
NAME "Cottage"
REGION "Marrel"
ICON "cottage"
PARENT 2
[mod, 1]
FILE "COTTAGE"
AENV 4
ALIGHT 1 1
LIGHT 2 2 0                         // the fire
LIGHT 3 3 0                         // the lantern
LIGHT 4 4 0                         // the light over the table
IN 1 1 0                            // inside the doorway; 2.5 m from Marrel
PBOX 1 1 0                          // at entry 1
PBOX 10 10 0                        // Marrel, between hearth and cradle
PBOX 11 11 0                        // Wennet, facing her
PBOX 12 12 0                        // before the cradle, facing it; 2 m from Marrel, so her talk must not reach as far
PBOX 13 13 0                        // Tavi, by the way from entry 1; 2.8 m from Marrel, since their talks must not meet
PBOX 30 30 1                        // the cradle
PBOX 31 31 1                        // the hearth's floor: for the smaller effect "fire"
BACK 1 1 2 1                        // the doorway
TRIG 10 10 1                        // about the cradle, box 12 included
TRIG 11 11 1                        // before the spinning wheel
TRIG 12 12 1                        // before the chest
TRIG 13 13 1                        // along the table
TRIG 14 14 1                        // before the hearth and the bed
TRIG 15 15 1                        // inside the doorway
TRIG 16 16 1                        // before the bed
OBJ 1 "cradle" 30 1                 // entity 100001
PBOX 32 32 1                        // behind the spinning wheel
PBOX 33 33 1                        // beyond the chest
PBOX 34 34 1                        // behind the cradle
PBOX 35 35 1                        // far beyond the table
PBOX 36 36 1                        // behind the hearth
PBOX 37 37 1                        // beyond the doorway
PBOX 38 38 1                        // behind the bed
OBJ 32 "marker" 32 0                // the spinning wheel: what a remark is about, for an ORIENT
OBJ 33 "marker" 33 0                // the chest
OBJ 34 "marker" 34 0                // the cradle
OBJ 35 "marker" 35 0                // the table
OBJ 36 "marker" 36 0                // the hearth
OBJ 37 "marker" 37 0                // the doorway
OBJ 38 "marker" 38 0                // the bed
ASND 1 25 100 0 1 "room"
BSNDD 2 31 55 100 0 1 "fire" 150 900 // the fire
BSNDD_E 2 31 55 100 0 1 "fire" 150 900
BSNDD 3 30 45 100 3 1 "creak" 200 900 // the cradle, until a script switches it off
BSNDD_E 3 30 45 100 3 1 "creak" 200 900
SECTION END

// ---- Where Wennet thinks it over ----
// Every quest needs this area for the tests of its talks; the engine fixes its ids. A cloud in the night, with one camera.
SECTION ZINTER
ID 112
[def, 1]
NAME "Thoughts"
REGION "Wennet"
ICON "hall"
[mod, 1]
FILE "THOUGHTS"
AENV 0
ALIGHT 1 1
LIGHT 2 2 0                         // the moon
LIGHT 3 3 0                         // red, at the mask
LIGHT 4 4 0                         // gold, at the lantern
IN 3 4 0                            // where Wennet arrives, facing her double
PBOX 1 1 0                          // the mask, to her left
PBOX 2 2 0                          // the lantern, to her right
PBOX 3 3 1                          // her double, out of reach on a small cloud: seen over Wennet's head
ASND 1 20 100 0 1 "wind"
SECTION END
