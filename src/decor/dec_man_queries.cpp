// What the decor manager tells of the current area, and the switches that it hands on to it.
#include "decor/dec_area.h"
#include "decor/dec_man.h"

namespace {

template <class Look>
auto Search(const std::unique_ptr<CDecArea>& area, int32_t module, Look look) -> decltype(area->Search(module, look)) {
    return area ? area->Search(module, look) : decltype(area->Search(module, look))();
}

// In one of the modules' lists.
template <class T>
T* FindIn(const std::unique_ptr<CDecArea>& area, OwnedList<T> CModule::*list, int32_t id, int32_t module) {
    return Search(area, module, [=](const CModule& m) { return FindById(m.*list, id); });
}

CDecorBox* FirstIn(const std::unique_ptr<CDecArea>& area, OwnedList<CDecorBox> CModule::*list, int32_t module) {
    return Search(area, module, [=](const CModule& m) { return (m.*list).empty() ? nullptr : (m.*list)[0].get(); });
}

CExitTrigger* FindExit(const std::unique_ptr<CDecArea>& area, ExitFamily family, int32_t id) {
    return Search(area, kAnyModule, [=](const CModule& m) { return FindById(m.Exits(family), id); });
}

const CExitTrigger* FindExitHit(const CModule* module, ExitFamily family, const CEntiteBase& entity) {
    return module ? module->FindTriggerContaining(family, entity) : nullptr;
}

bool Switch(CWorldObject* object, bool on) {
    if (object) {
        object->SetEnabled(on);
    }
    return object != nullptr;
}

bool IsEnabled(const CWorldObject* object) {
    return object && object->enabled;
}

// The first value of a module's line.
std::optional<int32_t> NumberOf(const CModule* module, const char* keyword) {
    const CValues* line = module ? module->entry.FirstLine(keyword) : nullptr;
    return line ? std::optional(line->Int(0)) : std::nullopt;
}

// Hands out a value if there is one.
bool Give(std::optional<int32_t> value, int32_t& out) {
    out = value.value_or(out);
    return value.has_value();
}

void PlaceInWorld(CFrame& frame, const Placement& place) {
    frame = CFrame(g_RootFrame, place.position, place.orientation, place.scale);
}

}  // namespace

CModule* CDecMan::FindModule(int32_t module) const {
    return area ? area->FindModule(module) : nullptr;
}

// --- The area.

int32_t CDecMan::CurrentAreaId() const {
    return area ? area->id : kNoArea;
}

bool CDecMan::GetCurrentArea(int32_t& areaId) const {
    return area && Give(area->id, areaId);
}

bool CDecMan::GetZoneEntry(int32_t& module) const {
    return area && Give(area->CurrentModule().id, module);
}

bool CDecMan::IsInLandscape() const {
    return area && area->IsLandscape();
}

bool CDecMan::IsInInterior() const {
    return area && !area->IsLandscape();
}

bool CDecMan::GetParentLand(int32_t& landscapeId) const {
    return area && Give(area->GetParentLand(), landscapeId);
}

std::vector<CameraRecord> CDecMan::NewCameraRecords() const {
    std::vector<CameraRecord> records;
    if (area) {
        for (const auto& module : area->Modules()) {
            records.push_back(module->cameras.Clone());
        }
    }
    return records;
}

std::span<const DecorObjectRecord> CDecMan::GetAreaDecorObjects() const {
    return area ? area->objects.decor : std::span<const DecorObjectRecord>();
}

std::span<const DecorObjectRecord> CDecMan::GetAreaFixedDecorObjects() const {
    return area ? area->objects.fixed : std::span<const DecorObjectRecord>();
}

std::span<const LayerObjectRecord> CDecMan::GetAreaLayerObjects() const {
    return area ? area->objects.layer : std::span<const LayerObjectRecord>();
}

std::span<const DoorRecord> CDecMan::GetAreaDoors() const {
    return area ? area->objects.doors : std::span<const DoorRecord>();
}

const CWaypointGraph* CDecMan::GetWaypointGraph() const {
    return area ? &area->waypoints : nullptr;
}

// --- Boxes and triggers.

const CDecorBox* CDecMan::FindPositionBox(int32_t id, int32_t module) const {
    return FindIn(area, &CModule::positionBoxes, id, module);
}

const CDecorBox* CDecMan::GetFirstPositionBox(int32_t module) const {
    return FirstIn(area, &CModule::positionBoxes, module);
}

const CDecorBox* CDecMan::FindEntryBox(int32_t id, int32_t module) const {
    return area ? area->FindEntryBox(id, module) : nullptr;
}

const CDecorBox* CDecMan::GetFirstEntryBox(int32_t module) const {
    return FirstIn(area, &CModule::entryBoxes, module);
}

bool CDecMan::GetEntryBoxModule(int32_t id, int32_t& module) const {
    const CDecorBox* box = FindEntryBox(id);
    return box && Give(box->module, module);
}

CTrigger* CDecMan::FindGameTrigger(int32_t id, int32_t module) const {
    return FindIn(area, &CModule::gameTriggers, id, module);
}

bool CDecMan::IsInGameTrigger(const CEntiteBase& entity, int32_t id) const {
    const CTrigger* trigger = FindGameTrigger(id);
    return trigger && trigger->module == entity.module && trigger->Contains(entity.GetFrame());
}

const CExitTrigger* CDecMan::FindZoneExitHit(const CEntiteBase& entity) const {
    return FindExitHit(FindModule(entity.module), ExitFamily::kZone, entity);
}

const CExitTrigger* CDecMan::FindModuleExitHit(const CEntiteBase& entity) const {
    return FindExitHit(FindModule(entity.module), ExitFamily::kModule, entity);
}

const CExitTrigger* CDecMan::FindLandscapeExitHit(const CEntiteBase& entity) const {
    return FindExitHit(FindModule(entity.module), ExitFamily::kLandscape, entity);
}

const CExitTrigger* CDecMan::FindTeleportHit(const CEntiteBase& entity) const {
    return FindExitHit(FindModule(entity.module), ExitFamily::kTeleport, entity);
}

CExitTrigger* CDecMan::FindVirtualTrigger(int32_t id) const {
    return area ? FindById(area->virtualExits, id) : nullptr;
}

bool CDecMan::IsModuleFlagSet(int32_t id) const {
    return IsEnabled(FindVirtualTrigger(id));
}

// --- Switches.

bool CDecMan::EnableTriggerA(int32_t id, bool on) {
    return Switch(FindExit(area, ExitFamily::kZone, id), on);
}

bool CDecMan::EnableTriggerB(int32_t id, bool on) {
    return Switch(FindExit(area, ExitFamily::kModule, id), on);
}

bool CDecMan::EnableTriggerC(int32_t id, bool on) {
    return Switch(FindExit(area, ExitFamily::kLandscape, id), on);
}

bool CDecMan::EnableTriggerD(int32_t id, bool on) {
    return Switch(FindExit(area, ExitFamily::kTeleport, id), on);
}

bool CDecMan::IsTriggerAEnabled(int32_t id) const {
    return IsEnabled(FindExit(area, ExitFamily::kZone, id));
}

bool CDecMan::IsTriggerBEnabled(int32_t id) const {
    return IsEnabled(FindExit(area, ExitFamily::kModule, id));
}

bool CDecMan::IsTriggerCEnabled(int32_t id) const {
    return IsEnabled(FindExit(area, ExitFamily::kLandscape, id));
}

bool CDecMan::IsTriggerDEnabled(int32_t id) const {
    return IsEnabled(FindExit(area, ExitFamily::kTeleport, id));
}

bool CDecMan::EnableCameraTrigger(int32_t id, bool on) {
    return Switch(Search(area, kAnyModule, [id](const CModule& m) { return m.cameras.FindZone(id); }), on);
}

bool CDecMan::EnableCollisionObject(int32_t id, bool on) {
    return Switch(FindIn(area, &CModule::collisionObjects, id, kAnyModule), on);
}

bool CDecMan::IsCollisionObjectEnabled(int32_t id) const {
    return IsEnabled(FindIn(area, &CModule::collisionObjects, id, kAnyModule));
}

void CDecMan::DisableAllCollisionObjects() {
    if (area) {
        for (const auto& module : area->Modules()) {
            module->DisableCollisionObjects();
        }
    }
}

void CDecMan::ReopenWays() {
    if (area) {
        for (const auto& module : area->Modules()) {
            module->ReopenWays();
        }
    }
}

bool CDecMan::EnableDecorSound(int32_t id, bool on) {
    return Search(area, kAnyModule, [=](CModule& m) { return m.sounds.EnableSound(id, on); });
}

bool CDecMan::IsDecorSoundEnabled(int32_t id) const {
    return Search(area, kAnyModule, [id](const CModule& m) { return m.sounds.IsSoundEnabled(id); }).value_or(false);
}

// --- What a module has.

CCollisionGroup* CDecMan::GetCollisionGroup(int32_t module) const {
    const CModule* found = FindModule(module);
    return found ? found->collisions.get() : nullptr;
}

bool CDecMan::ClearColliders() {
    if (!area) {
        return false;
    }
    for (const auto& module : area->Modules()) {
        module->collisions->ClearColliders();
    }
    return true;
}

bool CDecMan::GetDoorAngle(int32_t module, int32_t& degrees) const {
    return Give(NumberOf(FindModule(module), "DOORANGLE"), degrees);
}

bool CDecMan::IsModuleVisibleFrom(int32_t module, int32_t viewer) const {
    return area && area->IsModuleVisibleFrom(module, viewer);
}

bool CDecMan::GetSoundDistances(float& minimum, float& maximum, int32_t module) const {
    const CModule* found = FindModule(module);
    const std::optional<SndDistances> distances = found ? found->sounds.GetSoundDistances() : std::nullopt;
    if (distances) {
        minimum = distances->min;
        maximum = distances->max;
    }
    return distances.has_value();
}

bool CDecMan::GetSoundRolloff(float& rolloff) const {
    constexpr float kDefaultRolloff = -1.0f;
    rolloff = area ? area->CurrentModule().sounds.GetRolloff().value_or(kDefaultRolloff) : kDefaultRolloff;
    return rolloff >= 0.0f;
}

int32_t CDecMan::GetModuleAmbience(int32_t module) const {
    return NumberOf(FindModule(module), "AENV").value_or(0);
}

// --- Light and shade.

CLampe* CDecMan::GetFirstLamp(int32_t module) const {
    CModule* found = FindModule(module);
    return found ? found->lamps.FirstActiveLamp() : nullptr;
}

CLampe* CDecMan::GetNextLamp(int32_t module) const {
    CModule* found = FindModule(module);
    return found ? found->lamps.NextActiveLamp() : nullptr;
}

CLampe* CDecMan::GetFirstMapLamp(int32_t module) const {
    CModule* found = FindModule(module);
    return found ? found->mapLamps.FirstActiveLamp() : nullptr;
}

CLampe* CDecMan::GetNextMapLamp(int32_t module) const {
    CModule* found = FindModule(module);
    return found ? found->mapLamps.NextActiveLamp() : nullptr;
}

CLampe* CDecMan::GetAmbientLamp(int32_t module) const {
    const CModule* found = FindModule(module);
    return found ? found->ambientLamp.get() : nullptr;
}

const CShadeGroup* CDecMan::GetCameraPanorama(int32_t module) const {
    const CModule* found = FindModule(module);
    return found && !found->shadeCasters->IsEmpty() ? found->shadeCasters.get() : nullptr;
}

bool CDecMan::GetModuleTransform(int32_t module, CFrame& projection, float& factor) const {
    const CModule* found = FindModule(module);
    if (!found || !found->shadowLight) {
        return false;
    }
    PlaceInWorld(projection, {found->shadowLight->projection, CVector3()});
    factor = found->shadowLight->factor;
    return true;
}

bool CDecMan::GetModuleTransform2(int32_t module, CFrame& light) const {
    const CModule* found = FindModule(module);
    if (!found || !found->shadowLight) {
        return false;
    }
    PlaceInWorld(light, found->shadowLight->light);
    return true;
}

bool CDecMan::HasModuleLighting(int32_t module) const {
    const CModule* found = FindModule(module);
    return found && found->HasShadeMask();
}

bool CDecMan::IsInShade(const CVector3& point, int32_t module) const {
    const CModule* found = FindModule(module);
    return found && found->IsInShade(point);
}
