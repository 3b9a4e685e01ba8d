// SYS, TIM, NAR, BDC and BJE.
#include "adventure/aengine.h"
#include "script/externs/extern_tables.h"
#include "world/eng.h"

namespace externs {

// Scripts do not choose the disc: the _VOL of a quest header does.
Table System() {
    return {
        Value("CDNUM", [](Game) { return 1; }),
        Command("CDNUM", [](Game, Number /*disc*/) {}),
    };
}

// Stopwatches. They count on through chapters, quests and saves, until DEL.
Table Timers() {
    return {
        Value("ACTIVE", [](Game g, Id timer) { return g.world.IsTimerActive(timer); }),
        Value("PAUSE", [](Game g, Id timer) { return g.world.IsTimerPaused(timer); }),
        Value("VALUE", [](Game g, Id timer) { return g.world.GetTimerValue(timer); }),  // milliseconds

        Command("ADD", [](Game g, Id timer) { g.world.AddTimer(timer); }),
        Command("DEL", [](Game g, Id timer) { g.world.DeleteTimer(timer); }),
        Command("START", [](Game g, Id timer) { g.world.StartTimer(timer); }),  // from 0
        Command("STOP", [](Game g, Id timer) { g.world.StopTimer(timer); }),
        Command("PAUSE", [](Game g, Id timer) { g.world.PauseTimer(timer); }),
        Command("CONT", [](Game g, Id timer) { g.world.ContinueTimer(timer); }),
    };
}

Table Narration() {
    return {
        // Whether a line is being spoken. That of the command begins in the next frame.
        Value("COMMENT", [](Game g) { return g.engine.CurrentLine() != kNone; }),
        Command("COMMENT", [](Game g, Id line) { g.engine.QueueComment(line); }),
    };
}

Table DocDatabase() {
    return {
        Command("ENABLE", [](Game g, Id entry) { g.engine.QueueDocEntry(entry); }),
    };
}

// An entry of the game database, and what the player can have replayed from it.
Table GameDatabase() {
    return {
        Command("ENABLE", [](Game, Id /*entry*/) {}),  // an entry shows once it has been recorded
        Command("BASIC", [](Game g, Id entry) { g.engine.RecordBJInfo(entry, {}); }),
        Command("EVENT", [](Game g, Id entry, Id event) { g.engine.RecordBJInfo(entry, {.event = event}); }),
        Command("SUBEVENT",
                [](Game g, Id entry, Id event, Id sub) { g.engine.RecordBJInfo(entry, {.event = event, .sub = sub}); }),
        Command("OPTION",
                [](Game g, Id entry, Id event, Id option) {
                    g.engine.RecordBJInfo(entry, {.event = event, .sub = option, .fight = true});
                }),
        Command("FIGHT",
                [](Game g, Id entry, Id fight) { g.engine.RecordBJInfo(entry, {.event = fight, .fight = true}); }),
        Command("CTR", [](Game g, Id entry,
                          Id controller) { g.engine.RecordBJInfo(entry, {.event = controller, .controller = true}); }),
    };
}

}  // namespace externs
