// The two ends of a game, the duel and the finale: pupil and master take turns to speak.
#pragma once

#include <cstdint>
#include <vector>

#include "game/quest/scenes/fixed_scene.h"

struct EndingScript {
    struct Line {
        int32_t speaker;
        int32_t line;
    };

    StoryPosition position;
    bool paladin;  // whose catalog it speaks from
    std::vector<Line> lines;
    int32_t pause;      // milliseconds after a line
    int32_t lastPause;  // after the last one
};

EndingScript DuelScript(bool paladin);
// `variant` is the scripts' OVER value. An unknown one has no lines.
EndingScript FinaleScript(int32_t variant);

class CEnding {
public:
    CEnding(CAEngine& engine, EndingScript script);

    // In place of the quest that was played. False after a warning.
    bool SetUp();
    // Once a frame, after the engine's update. True when all is said.
    bool Step();

private:
    CAEngine& engine;
    const EndingScript script;
    CSceneTimer silence;
    size_t next = 0;  // of the lines
    bool speaking = false;
};
