// A moment from the game database, played once more in a world of its own. The running game knows nothing of it.
#pragma once

#include "adventure/bj_info.h"
#include "base/rect.h"
#include "game/quest/stage.h"

class CReplay {
public:
    explicit CReplay(const CBJInfo& entry) : entry(entry) {}

    CStage stage{WorldOptions()};

    // Loads the entry's chapter, puts the actors where they stood and starts the action. False when that does not load.
    bool Start(const CRect& viewport);
    // Once a frame. True in the step after the action has ended.
    bool Step();

private:
    void CastPlayer();
    void PlaceActor(const CBJInfo::Actor& actor);
    void PlaceSecondActor();
    bool StartAction();
    bool HasActionEnded();

    const CBJInfo entry;
    bool done = false;
};
