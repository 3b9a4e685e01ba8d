// What scripts and events ask of the cameras.
#include "decor/dec_man.h"
#include "entities/entite.h"
#include "world/eng.h"
#include "world/tracker.h"

CGCamera* CEng::CurrentCamera() const {
    return tracker ? tracker->CurrentCamera() : nullptr;
}

bool CEng::SetTrackerTarget(int32_t id) {
    const CEntite* entity = objMan->FindEntity(id);
    if (!tracker || !entity) {
        return false;
    }
    tracker->target = entity->id;
    return true;
}

bool CEng::GetTrackerTargetId(int32_t& id) const {
    if (!tracker || tracker->target == kNoTarget) {
        return false;
    }
    id = tracker->target;
    return true;
}

bool CEng::SetCameraSwitch(bool CGCamera::*which, bool on) {
    CGCamera* camera = CurrentCamera();
    if (camera) {
        camera->*which = on;
    }
    return camera != nullptr;
}

bool CEng::LockCamera() {
    return SetCameraSwitch(&CGCamera::locked, true);
}

bool CEng::UnlockCamera() {
    return tracker && tracker->Unlock();
}

bool CEng::IsCameraLocked() const {
    return CurrentCamera() && CurrentCamera()->locked;
}

bool CEng::FixCamera() {
    return SetCameraSwitch(&CGCamera::fixed, true);
}

bool CEng::UnfixCamera() {
    return SetCameraSwitch(&CGCamera::fixed, false);
}

bool CEng::IsCameraFixed() const {
    return CurrentCamera() && CurrentCamera()->fixed;
}

bool CEng::ForceCamera(int32_t camera, int32_t module, bool aim) {
    const CScopedPause loading(*objMan);
    return tracker && tracker->ForceCamera(camera, module, aim);
}

bool CEng::RetargetCamera(bool deferred) {
    return tracker && tracker->AimAtTarget(deferred);
}

bool CEng::IsCameraActive(int32_t camera) const {
    return CurrentCamera() && CurrentCamera()->id == camera;
}

bool CEng::EnableCamera(int32_t camera, int32_t module) {
    return tracker && tracker->EnableCamera(camera, module, true);
}

bool CEng::DisableCamera(int32_t camera, int32_t module) {
    return tracker && tracker->EnableCamera(camera, module, false);
}

bool CEng::IsCameraTriggerActive(int32_t zone) const {
    return tracker && tracker->CurrentZone() && tracker->CurrentZone()->id == zone;
}

// The decor's own zone as well as the tracker's copy, which does not outlast the visit.
bool CEng::SwitchCameraTrigger(int32_t zone, int32_t module, bool on) {
    return decMan->EnableCameraTrigger(zone, on) && (!tracker || tracker->EnableCameraTrigger(zone, module, on));
}

bool CEng::EnableCameraTrigger(int32_t zone, int32_t module) {
    return SwitchCameraTrigger(zone, module, true);
}

bool CEng::DisableCameraTrigger(int32_t zone, int32_t module) {
    return SwitchCameraTrigger(zone, module, false);
}
