#include "adventure/objects/adv_fx.h"

#include "adventure/current_area.h"
#include "adventure/save_records.h"
#include "base/save_archive.h"

CAdvFX::~CAdvFX() {
    // In another area the instance of that id is somebody else's.
    if (loaded) {
        world.ObjMan().UnloadFX(id);
    }
}

bool CAdvFX::IsRunning() const {
    return state == State::kStarted && !(loaded && world.ObjMan().IsFXFinished(id));
}

bool CAdvFX::Load() {
    loaded = world.ObjMan().LoadFXOnBox(id, box, area);
    if (loaded && state == State::kStarted) {
        world.ObjMan().StartFX(id);
    }
    return loaded;
}

void CAdvFX::Unload() {
    if (!loaded) {
        return;
    }
    if (state == State::kStarted && !IsRunning()) {
        state = State::kLoaded;
    }
    world.ObjMan().UnloadFX(id);
    loaded = false;
}

bool CAdvFX::Start() {
    SetState(State::kStarted);
    done = false;
    return !IsCurrentArea(world, area) || world.ObjMan().StartFX(id);
}

bool CAdvFX::Stop() {
    SetState(State::kStopped);
    return !IsCurrentArea(world, area) || world.ObjMan().StopFX(id);
}

bool CAdvFX::SetPaused(bool on) {
    paused = on;
    return !IsCurrentArea(world, area) || (on ? world.ObjMan().PauseFX(id) : world.ObjMan().ResumeFX(id));
}

void CAdvFX::SetState(State next) {
    state = next;
    paused = false;
}

void CAdvFX::Save() const {
    WriteBlock("AdvFX", [this] {
        CSaveArchive::WriteUInt("ID   ", id);
        CSaveArchive::WriteInt("Scope", static_cast<int32_t>(scope));
        CSaveArchive::WriteUInt("Area ", area);
        CSaveArchive::WriteUInt("Box  ", box);
        CSaveArchive::WriteBool("Start ", state == State::kStarted);
        CSaveArchive::WriteBool("Stop  ", state == State::kStopped);
        CSaveArchive::WriteBool("Done  ", done);
        CSaveArchive::WriteBool("Paused", paused);
    });
}

void CAdvFX::Restore() {
    bool wasStarted = false;
    bool wasStopped = false;
    bool wasDone = false;
    CSaveArchive::ReadBool("Start", wasStarted);
    CSaveArchive::ReadBool("Stop", wasStopped);
    CSaveArchive::ReadBool("Done", wasDone);
    const bool runs = wasStarted && !wasDone;
    if (state == State::kStarted && !runs) {
        Stop();
        done = wasStopped || wasDone;
    } else if (state != State::kStarted && runs) {
        Start();
    }
    if (bool wasPaused = false; CSaveArchive::ReadBool("Paused", wasPaused) && wasPaused) {
        SetPaused(true);
    }
}
