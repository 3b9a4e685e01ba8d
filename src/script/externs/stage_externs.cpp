// CAM, VFX and SND: what the player sees and hears of a scene.
#include "adventure/aengine.h"
#include "script/externs/extern_tables.h"
#include "world/eng.h"

namespace externs {
namespace {

constexpr int32_t kCurrentModule = -1;

}  // namespace

Table Cameras() {
    return {
        Value("LOCKED", [](Game g) { return g.world.IsCameraLocked(); }),
        Value("FIXED", [](Game g) { return g.world.IsCameraFixed(); }),
        // Whether it is the current one.
        Value("ACTIVE", [](Game g, Id camera) { return g.world.IsCameraActive(camera); }),
        Value("TRIGACTIVE", [](Game g, Id zone) { return g.world.IsCameraTriggerActive(zone); }),

        Command("TRACK", [](Game g, Id entity) { g.engine.TrackCamera(entity); }),
        Command("RETARGET", [](Game g, Flag deferred) { g.world.RetargetCamera(deferred); }),
        // A locked camera stays the current one; a fixed one does not turn. FORCE switches to a camera and locks it.
        Command("LOCK", [](Game g) { g.world.LockCamera(); }),
        Command("UNLOCK", [](Game g) { g.world.UnlockCamera(); }),
        Command("FIX", [](Game g) { g.world.FixCamera(); }),
        Command("UNFIX", [](Game g) { g.world.UnfixCamera(); }),
        Command("FORCE", [](Game g, Id camera, Flag aim) { g.world.ForceCamera(camera, kCurrentModule, aim); }),
        Command("ENABLE", [](Game g, Id camera) { g.world.EnableCamera(camera, kCurrentModule); }),
        Command("DISABLE", [](Game g, Id camera) { g.world.DisableCamera(camera, kCurrentModule); }),
        Command("ENABLETRIG", [](Game g, Id zone) { g.world.EnableCameraTrigger(zone, kCurrentModule); }),
        Command("DISABLETRIG", [](Game g, Id zone) { g.world.DisableCameraTrigger(zone, kCurrentModule); }),
    };
}

Table Effects() {
    return {
        // Of an effect on a box.
        Value("DONE", [](Game g, Id effect) { return g.engine.IsFXDone(effect); }),
        Value("PAUSED", [](Game g, Id effect) { return g.engine.IsFXPaused(effect); }),

        Command("LOADBOX", [](Game g, Id effect, Id box, Id area,
                              Flag active) { g.engine.LoadFXOnBox(g.scope, effect, box, area, active); }),
        Command("UNLOAD", [](Game g, Id effect) { g.engine.UnloadFX(effect); }),
        // On the whole character, in place of the one before; on one frame of his model.
        Command("LOAD", [](Game g, Id effect, Id character, Flag /*unused*/) { g.engine.LoadFX(effect, character); }),
        Command("LOADLINK", [](Game g, Id effect, Id character, Text frame,
                               Flag link) { g.engine.LoadFXOnPerso(effect, character, frame, link); }),
        // A floating effect has no place until LINK gives it one.
        Command("LOADFLOAT", [](Game g, Id effect) { g.engine.LoadFloatFX(g.scope, effect); }),
        Command("LINK", [](Game g, Id effect, Id character, Text frame) { g.engine.LinkFX(effect, character, frame); }),
        Command("UNLINK", [](Game g, Id effect, Id character) { g.engine.UnlinkFX(effect, character); }),

        Command("START", [](Game g, Id effect) { g.engine.StartFX(effect); }),
        Command("STOP", [](Game g, Id effect) { g.engine.StopFX(effect); }),
        Command("PAUSE", [](Game g, Id effect) { g.engine.PauseFX(effect); }),
        Command("RESUME", [](Game g, Id effect) { g.engine.ResumeFX(effect); }),
    };
}

Table Sounds() {
    return {
        Command("LOAD2D", [](Game g, Text file, Id sound) { g.engine.LoadSound2D(g.scope, file, sound); }),
        Command("LOAD3D", [](Game g, Text file, Id sound, Id box,
                             Id area) { g.engine.LoadSound3D(g.scope, file, sound, box, area); }),
        Command("UNLOAD", [](Game g, Id sound) { g.engine.UnloadSound(sound); }),
        // The volume is 0 to 100.
        Command("PLAY", [](Game g, Id sound, Number volume, Flag loop) { g.engine.PlaySound(sound, volume, loop); }),
        Command("STOP", [](Game g, Id sound) { g.engine.StopSound(sound); }),
        // A sound of the decor script.
        Switch("ENABLEDEC", LinkKind::kDecSnd, true),
        Switch("DISABLEDEC", LinkKind::kDecSnd, false),
    };
}

}  // namespace externs
