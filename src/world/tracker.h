// The director: picks the camera by the zone in which its target stands, shows that camera's panorama and turns it
// after the target.
#pragma once

#include <cstdint>
#include <functional>
#include <vector>

#include "decor/decor_camera.h"
#include "objects/frame_clock.h"

class CStr;
class CValues;

constexpr int32_t kNoTarget = -1;

// A module's number may be negative: the current module.
class CTracker {
public:
    // Makes the panorama of that name the one to draw, and puts the camera where it was taken.
    using ShowPanorama = std::function<bool(const char* name, CCamera& camera)>;
    // Whom to follow for a target, also for kNoTarget; null when nobody is there.
    using FindFollowed = std::function<const CEntiteBase*(int32_t target)>;

    CTracker(std::vector<CameraRecord> records, ShowPanorama showPanorama, int screenWidth, int screenHeight,
             FindFollowed findFollowed);

    // An id, since restores, new chapters and alter egos delete an entity and make it again.
    int32_t target = kNoTarget;
    // Clear: the camera is free, for looking around by Turn. An aid for those who build places.
    bool follows = true;

    CGCamera* CurrentCamera() const { return camera; }
    const CTrigger* CurrentZone() const { return zone; }

    // The cameras of another area, the current module's first.
    void SetModule(std::vector<CameraRecord> newRecords);
    // Makes a module the current one. The locks of the one that is left end.
    bool SetEntry(int32_t module);
    // The next step chooses afresh.
    void ForgetCamera();

    void Step();

    // Switches to an enabled camera and locks it. Without `aim` it shows the view that it was built with.
    bool ForceCamera(int32_t id, int32_t module, bool aim);
    // Also between a restore and the first step, when the locked camera is not the current one yet.
    bool Unlock();
    // Turns even a fixed camera, all the way. False while an aim waits for the next step.
    bool AimAtTarget(bool deferred);
    // They tell from the next step on.
    bool EnableCamera(int32_t id, int32_t module, bool on);
    bool EnableCameraTrigger(int32_t id, int32_t module, bool on);
    // Of the free camera.
    bool Turn(const CFrame* reference, const CQuaternion& rotation);

    // The block "Tracker". Restore begins inside it, and leaves the target to the world.
    bool Save() const;
    bool Restore();

private:
    const CameraRecord* FindRecord(int32_t module) const;
    const CTrigger* ChooseZone(const CEntiteBase& followed) const;
    CGCamera* HeldCamera() const;
    CGCamera* ChooseCamera(const CEntiteBase* followed) const;
    bool SwitchCamera(const CameraRecord& record, CGCamera& next);
    // `share` of the way, 0 to 1.
    void TurnCameraTo(const CEntiteBase& followed, float share);
    void RestoreSwitches(const CStr& className);
    void RestoreView(const CValues& shown, const CValues& look);

    std::vector<CameraRecord> records;  // the current module's first
    ShowPanorama showPanorama;
    FindFollowed findFollowed;
    int screenWidth;
    int screenHeight;

    CGCamera* camera = nullptr;
    const CTrigger* zone = nullptr;
    bool aimPending = false;
    CFrameClock clock;
};
