#include "sound/sound_listener.h"

#include "scene/frame.h"
#include "sound/game_sound.h"

namespace {

// A direction of the frame, as the root frame sees it.
CVector3 DirectionOf(const CFrame& frame, const CVector3& direction) {
    const CVector3 inWorld = frame.World().orientation.Rotate(direction);
    const CVector3 turned = g_RootFrame->World().orientation.RotateInverse(inWorld);
    return turned == CVector3() ? turned : turned.Normalized();
}

}  // namespace

bool UpdateSoundListener(const CFrame* frame, bool commit) {
    if (!g_Sound3DEnabled || !g_SoundEnabled) {
        return false;
    }
    g_SoundManager->SetListenerPosition(frame->GetPosition(g_RootFrame));
    g_SoundManager->SetListenerOrientation(DirectionOf(*frame, {0, 0, 1}), DirectionOf(*frame, {0, -1, 0}));
    return !commit || g_SoundManager->CommitListener();
}
