// What the scenes share that the game plays by itself, without scripts: the opening and the two endings.
#pragma once

#include <cstdint>

#include "adventure/adventure_types.h"

class CAEngine;
class CEng;

constexpr int32_t kPupil = 425;  // the player
constexpr int32_t kMaster = 424;
constexpr int32_t kSceneArea = 0;

// Opens the quest, its area and the chapter. False, after a warning, when the decor lacks them.
bool OpenFixedScene(CAEngine& engine, StoryPosition position, bool paladin);

// The world's timer 0, which stands still whenever the game does. A script can have it again when the scene is over.
class CSceneTimer {
public:
    explicit CSceneTimer(CEng& world);
    CSceneTimer(const CSceneTimer&) = delete;
    CSceneTimer& operator=(const CSceneTimer&) = delete;
    ~CSceneTimer();

    void Restart();
    bool HasReached(int32_t milliseconds) const;

private:
    CEng& world;
};
