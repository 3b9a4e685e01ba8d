// What the player sees between two areas: the picture of the one to come, a fade or the iris, and the horse.
#pragma once

#include <cstdint>

#include "game/quest/scenes/horse_scene.h"

class CStage;
class CTransitions;

class CTravel {
public:
    CTravel(CStage& stage, CTransitions& transitions) : stage(stage), transitions(transitions), horse(stage) {}

    // The next area that is not cross-faded into opens with the iris.
    void RequestIris() { irisRequested = true; }
    // The scripts have ended, and the fixed scene that follows brings its own fades.
    void End();

    // No save knows the horse scene: it would stay for ever where it was.
    void PrepareSave() { horse.Finish(); }

    // The decor manager's callbacks, in the order in which they come. `screenIsBlack`: there is nothing to fade out.
    void OnAreaLeft(int32_t destination);
    void OnAreaEntered(int32_t area, bool screenIsBlack);
    void OnMountPoint(int32_t entryBox);

private:
    bool IsQuiet() const;

    CStage& stage;
    CTransitions& transitions;
    CHorseScene horse;
    int32_t lastArea = -1;
    bool leftInterior = false;
    bool irisRequested = false;
    bool ended = false;
};
