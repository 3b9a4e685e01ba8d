// Plays the programs of an effect script on the parts of one entity, with a sound that follows it.
#pragma once

#include <cstdint>
#include <vector>

#include "fx/script/fx_program.h"

class CDecMan;
class CEntite;
class CSndBank;
class CSndInstance3D;
struct FXSoundDef;

class CFXPlayer : public CFXCallee {
public:
    CFXPlayer(const CFXPlayer&) = delete;
    CFXPlayer& operator=(const CFXPlayer&) = delete;
    virtual ~CFXPlayer();

    // Program k drives part k.
    void AttachPrograms(std::vector<CFXProgram> list);
    // It reaches as far as the sounds of the entity's module do. The bank must outlive the player.
    void SetSound(CSndBank& bank, const CDecMan& decMan, const FXSoundDef& definition);

    // Each start plays from the beginning.
    void Start();
    // For a new start of the whole effect: what still runs begins again at once, and any may be started once more.
    void Rewind();
    void Stop() { End(State::kStopped); }
    void Pause() { SetPaused(true); }
    void Resume() { SetPaused(false); }
    // It finishes with the first of its programs.
    virtual void Update(double seconds) = 0;

    bool StartOnce() override;
    void AllowStart() override;

    virtual CEntite* Entity() = 0;  // null when it has gone
    bool IsRunning() const { return state == State::kRunning; }
    bool IsFinished() const { return state == State::kFinished; }
    bool IsEndless() const;
    double Elapsed() const { return elapsed; }  // seconds since the start

    // A save keeps only whether it has been started: what has played does not play again.
    virtual bool Save(int32_t effectId) const = 0;
    void Load();

protected:
    CFXPlayer() = default;

    // The step's material is set for each part.
    void RunPrograms(int64_t time, FXStep step);
    void Finish() { End(State::kFinished); }
    bool SaveAs(const char* classKey, const char* className, const char* idKey, int32_t effectId) const;

    virtual void OnStart() {}
    virtual void OnMoving(bool /*on*/) {}  // it begins to move, or ceases to

    bool paused = false;

private:
    enum class State { kWaiting, kRunning, kStopped, kFinished };

    void End(State how);
    void SetPaused(bool on);
    void PlaceSound();

    State state = State::kWaiting;
    bool wasStarted = false;
    bool isRewound = false;  // and not started since
    double elapsed = 0.0;
    std::vector<CFXProgram> freshPrograms;
    std::vector<CFXProgram> programs;

    CSndBank* soundBank = nullptr;
    CSndInstance3D* sound = nullptr;  // the bank's
    bool soundLoops = false;
};
