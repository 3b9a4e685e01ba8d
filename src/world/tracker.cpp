#include "world/tracker.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "base/save_archive.h"
#include "base/str.h"

namespace {

constexpr CVector3 kUp{0, -1, 0};
// The share of the angle to its target that a camera makes up, for each second.
constexpr double kTurnRate = 4.0;
// The parts of a direction in a save: fine enough for a restored one to be written as it was read.
constexpr float kMillionth = 1e-6f;

void FitToScreen(CCamera& view, int width, int height) {
    view.SetFieldOfView(view.FieldOfView(), width, height, 4, 3);
    view.SetCenter(static_cast<float>(width) / 2, static_cast<float>(height) / 2);
    view.SetWindow(0, height - 1, width - 1, 0);
}

CVector3 WayTo(const CEntiteBase& entity, const CGCamera& camera) {
    return entity.GetFrame().World().position - camera.view.Frame.World().position;
}

// Of the enabled ones. Without an entity, the first.
CGCamera* NearestCamera(const CameraRecord& record, const CEntiteBase* entity) {
    CGCamera* nearest = nullptr;
    float least = 0.0f;
    for (const auto& camera : record.cameras) {
        const float distance = entity ? WayTo(*entity, *camera).LengthSquared() : 0.0f;
        if (camera->enabled && (!nearest || distance < least)) {
            nearest = camera.get();
            least = distance;
        }
    }
    return nearest;
}

CGCamera* LockedCamera(const CameraRecord& record) {
    const auto found = std::ranges::find_if(record.cameras, [](const auto& c) { return c->locked && c->enabled; });
    return found != record.cameras.end() ? found->get() : nullptr;
}

int32_t ToMillionths(float value) {
    return static_cast<int32_t>(std::lround(value / kMillionth));
}

bool IsRotation(const CQuaternion& q) {
    return std::abs(q.x * q.x + q.y * q.y + q.z * q.z + q.w * q.w - 1.0f) < 0.001f;
}

bool Enable(CWorldObject* object, bool on) {
    if (object) {
        object->SetEnabled(on);
    }
    return object != nullptr;
}

}  // namespace

CTracker::CTracker(std::vector<CameraRecord> records, ShowPanorama showPanorama, int screenWidth, int screenHeight,
                   FindFollowed findFollowed)
    : showPanorama(std::move(showPanorama)),
      findFollowed(std::move(findFollowed)),
      screenWidth(screenWidth),
      screenHeight(screenHeight) {
    SetModule(std::move(records));
}

// ---- Modules ----

void CTracker::SetModule(std::vector<CameraRecord> newRecords) {
    ForgetCamera();
    records = std::move(newRecords);
    for (const CameraRecord& record : records) {
        for (const auto& each : record.cameras) {
            FitToScreen(each->view, screenWidth, screenHeight);
        }
    }
}

bool CTracker::SetEntry(int32_t module) {
    const auto entered = std::ranges::find(records, module, &CameraRecord::module);
    if (entered == records.end()) {
        return false;
    }
    if (entered != records.begin()) {
        for (const auto& each : records.front().cameras) {
            each->locked = false;
        }
        std::rotate(records.begin(), entered, entered + 1);
    }
    return true;
}

void CTracker::ForgetCamera() {
    camera = nullptr;
    zone = nullptr;
    aimPending = false;
}

const CameraRecord* CTracker::FindRecord(int32_t module) const {
    const auto found = module < 0 ? records.begin() : std::ranges::find(records, module, &CameraRecord::module);
    return found != records.end() ? &*found : nullptr;
}

// ---- Following ----

void CTracker::Step() {
    const double seconds = clock.TakeFrame();
    if (records.empty() || !follows) {
        return;
    }
    const CEntiteBase* followed = findFollowed(target);
    zone = followed ? ChooseZone(*followed) : nullptr;
    CGCamera* chosen = ChooseCamera(followed);
    if (!chosen) {
        return;
    }
    const bool isNew = chosen != camera;
    if (isNew && !SwitchCamera(records.front(), *chosen)) {
        chosen->SetEnabled(false);  // or its files would be read again in every frame
        return;
    }
    if (!followed) {
        return;
    }
    if (std::exchange(aimPending, false)) {
        TurnCameraTo(*followed, 1.0f);
    } else if (!camera->fixed) {
        TurnCameraTo(*followed, isNew ? 1.0f : static_cast<float>(kTurnRate * seconds));
    }
}

// Zones overlap a little: staying in the current one keeps the picture from flickering there.
const CTrigger* CTracker::ChooseZone(const CEntiteBase& followed) const {
    const CameraRecord& record = records.front();
    const auto serves = [&](const CTrigger& candidate) {
        const CGCamera* its = record.FindCamera(candidate.id);
        return its && its->enabled && candidate.Contains(followed.GetFrame());
    };
    if (zone && zone->module == record.module && serves(*zone)) {
        return zone;
    }
    const auto found = std::ranges::find_if(record.zones, [&](const auto& candidate) { return serves(*candidate); });
    return found != record.zones.end() ? found->get() : nullptr;
}

// The one whose lock counts. Without a current camera, a lock is what a restore or a script has left for this module.
CGCamera* CTracker::HeldCamera() const {
    return camera || records.empty() ? camera : LockedCamera(records.front());
}

CGCamera* CTracker::ChooseCamera(const CEntiteBase* followed) const {
    const CameraRecord& record = records.front();
    if (CGCamera* held = HeldCamera(); held && held->locked) {
        return held;
    }
    if (zone) {
        return record.FindCamera(zone->id);
    }
    return camera && camera->enabled ? camera : NearestCamera(record, followed);
}

bool CTracker::SwitchCamera(const CameraRecord& record, CGCamera& next) {
    const std::string panorama = FormatText("%s%02u", record.name.c_str(), static_cast<unsigned>(next.id));
    if (!showPanorama(panorama.c_str(), next.view)) {
        return false;
    }
    if (camera) {
        camera->locked = false;
    }
    camera = &next;
    camera->view.Frame.SetOrientation(g_RootFrame, camera->home);
    return true;
}

void CTracker::TurnCameraTo(const CEntiteBase& followed, float share) {
    const CVector3 way = WayTo(followed, *camera);
    if (way.LengthSquared() == 0.0f) {
        return;
    }
    CFrame& frame = camera->view.Frame;
    frame.SetOrientation(g_RootFrame,
                         CQuaternion::Slerp(frame.World().orientation, CQuaternion::LookAt(way, kUp), share));
}

// ---- Commands ----

bool CTracker::ForceCamera(int32_t id, int32_t module, bool aim) {
    const CameraRecord* record = FindRecord(module);
    CGCamera* forced = record ? record->FindCamera(id) : nullptr;
    if (!forced || !forced->enabled || (forced != camera && !SwitchCamera(*record, *forced))) {
        return false;
    }
    forced->locked = true;
    aimPending = aimPending || aim;
    return true;
}

bool CTracker::Unlock() {
    CGCamera* held = HeldCamera();
    if (held) {
        held->locked = false;
    }
    return held != nullptr;
}

bool CTracker::AimAtTarget(bool deferred) {
    if (aimPending || !follows || !camera) {
        return false;
    }
    if (deferred) {
        aimPending = true;
    } else if (const CEntiteBase* followed = findFollowed(target)) {
        TurnCameraTo(*followed, 1.0f);
    }
    return true;
}

bool CTracker::EnableCamera(int32_t id, int32_t module, bool on) {
    const CameraRecord* record = FindRecord(module);
    return record && Enable(record->FindCamera(id), on);
}

bool CTracker::EnableCameraTrigger(int32_t id, int32_t module, bool on) {
    const CameraRecord* record = FindRecord(module);
    return record && Enable(record->FindZone(id), on);
}

bool CTracker::Turn(const CFrame* reference, const CQuaternion& rotation) {
    if (follows || !camera) {
        return false;
    }
    camera->view.Frame.Rotate(reference, rotation);
    return true;
}

// ---- Saves ----

bool CTracker::Save() const {
    CSaveArchive::BeginBlock();
    CSaveArchive::WriteString("Class", "Tracker");
    CSaveArchive::WriteInt("Target", target);
    CSaveArchive::WriteInt("Mod", records.empty() ? kAnyModule : records.front().module);
    if (camera) {
        const CQuaternion& q = camera->view.Frame.World().orientation;
        CSaveArchive::WriteInt3("Camera", camera->id, camera->module, aimPending);
        CSaveArchive::WriteInt4("Look", ToMillionths(q.x), ToMillionths(q.y), ToMillionths(q.z), ToMillionths(q.w));
    }
    // By number, not in the order in which they were last visited.
    std::vector<const CameraRecord*> sorted;
    for (const CameraRecord& record : records) {
        sorted.push_back(&record);
    }
    std::ranges::sort(sorted, {}, &CameraRecord::module);
    for (const CameraRecord* record : sorted) {
        std::ranges::for_each(record->cameras, &CGCamera::Save);
        std::ranges::for_each(record->zones, &CTrigger::Save);
    }
    return CSaveArchive::EndBlock();
}

bool CTracker::Restore() {
    ForgetCamera();
    if (int32_t module = 0; CSaveArchive::ReadInt("Mod", module)) {
        SetEntry(module);
    }
    const std::optional<CValues> shown = CSaveArchive::ReadKey("Camera", "ddd");
    const std::optional<CValues> look = CSaveArchive::ReadKey("Look", "dddd");
    const bool whole = CSaveArchive::ForEachBlock([this](const CStr& className) {
        RestoreSwitches(className);
        return true;
    });
    if (shown && look) {
        RestoreView(*shown, *look);
    }
    return whole;
}

// Without it, the next step chooses a camera and aims it anew.
void CTracker::RestoreView(const CValues& shown, const CValues& look) {
    const auto part = [&look](size_t index) { return static_cast<float>(look.Int(index)) * kMillionth; };
    const CQuaternion direction(part(0), part(1), part(2), part(3));
    const CameraRecord* record = FindRecord(shown.Int(1));
    CGCamera* saved = record ? record->FindCamera(shown.Int(0)) : nullptr;
    if (!saved || !IsRotation(direction) || !SwitchCamera(*record, *saved)) {
        return;
    }
    camera->view.Frame.SetOrientation(g_RootFrame, direction);
    zone = record->FindZone(camera->id);
    aimPending = shown.Int(2) != 0;
}

// Of the camera or zone whose block the reader is in, if it still exists.
void CTracker::RestoreSwitches(const CStr& className) {
    int32_t id = 0;
    int32_t module = 0;
    bool active = true;
    if (!CSaveArchive::ReadInt("ID", id) || !CSaveArchive::ReadInt("Mod", module) ||
        !CSaveArchive::ReadBool("Active", active)) {
        return;
    }
    if (className == "Trigger") {
        EnableCameraTrigger(id, module, active);
    } else if (className == "GCamera" && EnableCamera(id, module, active)) {
        CGCamera& restored = *FindRecord(module)->FindCamera(id);
        CSaveArchive::ReadBool("Locked", restored.locked);
        CSaveArchive::ReadBool("Fixed", restored.fixed);
    }
}
