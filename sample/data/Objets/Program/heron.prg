SCRIPT_PROG_AUTO
// The heron stands until a script startles it: #OBJ.SENDEVENT(200000 + the id of its ACT line, "startle").
// Then it stalks 3.2 m straight ahead, which keeps it on land, and pulses: a controller waits for that by SYNCPULSE.
// The program begins anew whenever its area is entered or a game is loaded.
SYNCSTATE "startled"
LABEL "away"
EVENT "forward"
SYNCSTATE "stride"
LOOP "away" 3
PULSE 1
END
