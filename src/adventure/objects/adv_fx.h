// A visual effect that stands on a position box.
#pragma once

#include <cstdint>

#include "adventure/adv_object.h"

class CEng;

// The world has it only while its area is current. The commands give the world's answer there, and true elsewhere.
class CAdvFX final : public CAdvObject {
public:
    CAdvFX(Scope scope, int32_t id, int32_t area, int32_t box, bool active, CEng& world)
        : CAdvObject(scope, id, area, active), box(box), world(world) {}
    ~CAdvFX() override;

    bool IsOn(int32_t onBox) const { return box == onBox; }
    bool IsRunning() const;
    // Into the current area; it starts when it was running.
    bool Load();
    // Out of the world. When it has finished, it does not start again.
    void Unload();

    bool Start();
    bool Stop();
    bool SetPaused(bool on);
    bool IsPaused() const { return paused; }
    bool IsDone() const { return done; }

    // The block "AdvFX".
    void Save() const;
    void Restore();

private:
    enum class State { kLoaded, kStarted, kStopped };

    void SetState(State next);

    int32_t box;
    CEng& world;
    State state = State::kLoaded;
    bool loaded = false;
    bool paused = false;
    bool done = false;  // it ran when the game was restored, and the save said that it had stopped
};
