// The three engines of one game, and the reasons for which their time stands still.
#pragma once

#include <cstdint>
#include <memory>

#include "adventure/aengine.h"
#include "script/interp.h"
#include "world/eng.h"

// What the player has chosen for the 3D picture. As it stands, the cheapest.
struct WorldOptions {
    ShadowMode shadowMode = ShadowMode::kNone;
    bool warpCache = false;
    bool softBilinear = false;
};

// Only the cause that has stopped the time lets it go on.
enum class PauseCause : uint32_t {
    kKey = 1 << 0,     // the player's pause; it stops the world alone
    kWindow = 1 << 1,  // the window, or a modal task, has taken the front from the game
    kMenu = 1 << 2,
    kDatabase = 1 << 3,
    kCrossFade = 1 << 4,
    kSave = 1 << 5,
    kInterlude = 1 << 6,  // a film, a picture or a fade has the screen to itself
};

class CStage {
public:
    // On the folders of the installation.
    explicit CStage(const WorldOptions& options);

    // Each points into those before it, and so has to go first.
    CEng world;
    CAEngine engine;
    std::unique_ptr<CInterp> interp;  // null while a fixed scene plays

    // For the open display. False when the entity database does not load.
    bool Init();
    // These make the interpreter; it has loaded nothing yet.
    void CreateInterp(const ScriptPosition& start);
    void CreateInterpFromSave();

    void SetPaused(PauseCause cause, bool on);
    bool IsPausedBy(PauseCause cause) const { return (causes & static_cast<uint32_t>(cause)) != 0; }

    // Into the back buffer.
    void DrawView();

private:
    void FollowCauses();

    uint32_t causes = 0;
};

class CStagePause {
public:
    CStagePause(CStage& stage, PauseCause cause) : stage(stage), cause(cause) { stage.SetPaused(cause, true); }
    CStagePause(const CStagePause&) = delete;
    CStagePause& operator=(const CStagePause&) = delete;
    ~CStagePause() { stage.SetPaused(cause, false); }

private:
    CStage& stage;
    const PauseCause cause;
};
