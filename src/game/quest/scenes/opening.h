// The scene with which a new game begins. The player learns the keys in it, and chooses his side.
#pragma once

#include <cstdint>
#include <set>

#include "game/quest/scenes/fixed_scene.h"
#include "game/quest/scenes/opening_set.h"
#include "game/quest/scenes/opening_walk.h"

enum class OptionKind : int32_t;

class COpening {
public:
    enum class Part {
        kWalk,      // the player watches
        kExplore,   // he is free
        kFight,     // with the dummy
        kChosen,    // he has given a token
        kFarewell,  // the camera looks his way, and the last line is spoken
        kSilence,
        kOver,  // the chapter is closed
    };

    explicit COpening(CAEngine& engine);

    // False after a warning.
    bool SetUpOpeningScene() { return opening::BuildSet(engine); }
    // Once a frame, after the engine's update. `clicked` skips the walk.
    void StepOpeningScene(bool clicked);

    Part CurrentPart() const { return part; }
    // The bars are not for the player to open.
    bool IsBusy() const { return part == Part::kWalk || part >= Part::kFarewell; }
    bool IsPaladinChosen() const { return chosen && chosen->paladin; }

private:
    void Explore();
    void FollowDialogue();
    void FollowWindows();
    void FollowDummy();
    void BeginFarewell();
    void Enter(Part next);

    void Switch(std::initializer_list<int32_t> events, bool on);
    bool IsOptionDone(OptionKind kind, int32_t option) const;
    uint32_t Completions(int32_t event) const;
    // True once, when the event has completed.
    bool TakeFired(int32_t event);

    CAEngine& engine;
    CSceneTimer timer;
    COpeningWalk walk;
    Part part = Part::kWalk;
    const opening::Way* chosen = nullptr;
    bool talked = false;
    std::set<int32_t> askedClues;
    std::set<int32_t> firedEvents;
    uint32_t strikes = 0;  // at the dummy, as far as they were answered
};
