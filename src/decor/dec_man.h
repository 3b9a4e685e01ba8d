// The decor of a quest: its script, the area that the player is in, the areas kept for later, and the ways between.
//
// An area is an interior zone ("ZI") or a landscape, and is made of modules, of which one is the current one. Ids of
// boxes and triggers hold for the whole area. Without a current area every question about it gives false, 0 or null.
// What is handed out by pointer or span lives as long as its area: look it up again after every change of area.
#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "base/str.h"
#include "decor/decor_callbacks.h"
#include "decor/decor_objects.h"
#include "decor/module/module_folders.h"
#include "decor/owned_list.h"
#include "decor/volumes.h"

class CCollisionGroup;
class CDecArea;
class CDecorScript;
class CLampe;
class CModule;
class CShadeGroup;
class CWaypointGraph;
enum class DecorSectionKind;
struct CameraRecord;

// In place of an entry box's id: the first one of the area.
constexpr int32_t kFirstEntryBox = -1;

// Which areas wait in the cache once they are left, with all that has changed in them.
struct AreaKeeping {
    bool keepNew = false;
    bool keepPrevious = false;
};

class CDecMan {
public:
    // Folders end with their separator. A module's files are looked for in the first module folder, then in the second.
    CDecMan(const char* scriptFolder, const char* firstModuleFolder, const char* secondModuleFolder);
    ~CDecMan();

    // --- Changing the area. Each restarts the area's clock.

    // Reads the script of another quest, which drops every area. False when it cannot be read or has no start area.
    bool LoadArea(int32_t quest, bool enterStartArea);
    // False, and nothing changes, for an area that the script lacks. The current one is not built again.
    bool GotoArea(int32_t areaId, AreaKeeping keeping = {});

    // The ways out: each fires the zone-exit callbacks, makes the entry box's module the current one and gives that
    // box's id. A missing area or box is fatal. An exit that is passed in dies with its area.
    int32_t ExitToZI(int32_t zoneId, int32_t entryBox);
    int32_t ExitToZIByTrigger(const CExitTrigger& exit);
    int32_t ExitToLand(int32_t landscapeId, int32_t entryBox);
    int32_t ReturnToLand(const CExitTrigger& exit);

    void SetCurrentModule(int32_t module);
    // Whether the current area goes to the cache when it is left.
    bool SetAreaValue(bool keep);
    // The landscape that ReturnToLand leads to.
    void SetParentLand(int32_t landscapeId) { parentLand = landscapeId; }

    // Once a frame: plays the current module's sounds.
    void Tick();

    // The block "DecMan". Restore expects the reader inside that block, and the saved area to be current already.
    bool Save() const;
    bool Restore();

    // --- Callbacks.

    void AddEntryCallback(EntryCallback callback) { entryCallbacks.Add(std::move(callback)); }
    void AddAreaEntryCallback(AreaEntryCallback callback) { areaEntryCallbacks.Add(std::move(callback)); }
    void AddZoneExitCallback(ZoneExitCallback callback) { zoneExitCallbacks.Add(std::move(callback)); }
    void AddTeleportCallback(TeleportCallback callback) { teleportCallbacks.Add(std::move(callback)); }
    // The entry callbacks and, in a landscape, the area-entry callbacks.
    void FireEntryCallbacks();
    void FireZoneExitCallbacks(int32_t destination, bool isLandscape);
    void FireTeleportCallbacks(const CExitTrigger& teleport);

    // --- The area.

    int32_t CurrentAreaId() const;  // or kNoArea
    bool GetCurrentArea(int32_t& areaId) const;
    bool GetZoneEntry(int32_t& module) const;  // the current module's number
    bool IsInLandscape() const;
    bool IsInInterior() const;
    // What the script says that the current interior zone lies in.
    bool GetParentLand(int32_t& landscapeId) const;
    // The quest's script has been read, and has no such area.
    bool LacksArea(int32_t areaId) const;
    // These two know any area of the quest. The region is given even when the icon is missing.
    bool GetModuleTexts(int32_t areaId, CStr& region, CStr& icon) const;

    // Copies of each module's cameras and zones, the current module first.
    std::vector<CameraRecord> NewCameraRecords() const;
    std::span<const DecorObjectRecord> GetAreaDecorObjects() const;
    std::span<const DecorObjectRecord> GetAreaFixedDecorObjects() const;
    std::span<const LayerObjectRecord> GetAreaLayerObjects() const;
    std::span<const DoorRecord> GetAreaDoors() const;
    const CWaypointGraph* GetWaypointGraph() const;

    // --- Things by id. Without a module's number they are looked for in all modules, the current one first.

    const CDecorBox* FindPositionBox(int32_t id, int32_t module = kAnyModule) const;
    const CDecorBox* GetFirstPositionBox(int32_t module = kAnyModule) const;
    const CDecorBox* FindEntryBox(int32_t id, int32_t module = kAnyModule) const;
    const CDecorBox* GetFirstEntryBox(int32_t module = kAnyModule) const;
    bool GetEntryBoxModule(int32_t id, int32_t& module) const;
    CTrigger* FindGameTrigger(int32_t id, int32_t module = kAnyModule) const;
    bool IsInGameTrigger(const CEntiteBase& entity, int32_t id) const;

    // The enabled exit of the entity's module in which it stands.
    const CExitTrigger* FindZoneExitHit(const CEntiteBase& entity) const;
    const CExitTrigger* FindModuleExitHit(const CEntiteBase& entity) const;
    const CExitTrigger* FindLandscapeExitHit(const CEntiteBase& entity) const;
    const CExitTrigger* FindTeleportHit(const CEntiteBase& entity) const;
    // The destinations of a landscape: exits that are chosen, not walked into. The flag is whether one is enabled.
    CExitTrigger* FindVirtualTrigger(int32_t id) const;
    bool IsModuleFlagSet(int32_t id) const;

    // Switches; false when there is no such thing. A: zone exits, B: module exits, C: landscape exits, D: teleports.
    bool EnableTriggerA(int32_t id, bool on);
    bool EnableTriggerB(int32_t id, bool on);
    bool EnableTriggerC(int32_t id, bool on);
    bool EnableTriggerD(int32_t id, bool on);
    bool IsTriggerAEnabled(int32_t id) const;
    bool IsTriggerBEnabled(int32_t id) const;
    bool IsTriggerCEnabled(int32_t id) const;
    bool IsTriggerDEnabled(int32_t id) const;
    bool EnableCameraTrigger(int32_t id, bool on);
    bool EnableCollisionObject(int32_t id, bool on);
    bool IsCollisionObjectEnabled(int32_t id) const;
    void DisableAllCollisionObjects();
    // The exits that the decor script opens are open again, and the collision objects that it leaves out are away.
    void ReopenWays();
    bool EnableDecorSound(int32_t id, bool on);
    bool IsDecorSoundEnabled(int32_t id) const;

    // --- What a module has. A negative number stands for the current one.

    CCollisionGroup* GetCollisionGroup(int32_t module) const;
    bool ClearColliders();  // of all modules
    bool GetDoorAngle(int32_t module, int32_t& degrees) const;
    // Whether the entities of `module` are drawn while `viewer` is current.
    bool IsModuleVisibleFrom(int32_t module, int32_t viewer) const;

    bool GetSoundDistances(float& minimum, float& maximum, int32_t module) const;
    bool GetSoundRolloff(float& rolloff) const;  // of the current one; false, and -1, when it has none of its own
    int32_t GetModuleAmbience(int32_t module) const;

    // The enabled lamps one after the other, then null. A map lamp only reaches what no shade caster hides from it.
    CLampe* GetFirstLamp(int32_t module) const;
    CLampe* GetNextLamp(int32_t module) const;
    CLampe* GetFirstMapLamp(int32_t module) const;
    CLampe* GetNextMapLamp(int32_t module) const;
    CLampe* GetAmbientLamp(int32_t module) const;
    const CShadeGroup* GetCameraPanorama(int32_t module) const;  // the shade casters; null when there are none

    // With a shadow light: the upright frame at the origin whose z axis is the way that shadows fall, and a factor
    // from 1 down to 0 for a light from straight above ...
    bool GetModuleTransform(int32_t module, CFrame& projection, float& factor) const;
    // ... and the light's own frame.
    bool GetModuleTransform2(int32_t module, CFrame& light) const;
    // Only the current module has its shade mask at hand.
    bool HasModuleLighting(int32_t module) const;
    bool IsInShade(const CVector3& point, int32_t module) const;

private:
    CModule* FindModule(int32_t module) const;
    std::unique_ptr<CDecArea> BuildArea(DecorSectionKind kind, int32_t areaId) const;
    void LeaveArea(bool keep);
    bool EnterLandscape(int32_t landscapeId, int32_t entryBox);
    bool EnterAt(int32_t entryBox);
    bool RestoreParentLand(int32_t saved);

    std::string scriptFolder;
    ModuleFolders moduleFolders;
    int32_t loadedQuest = -1;
    std::unique_ptr<CDecorScript> script;  // the areas look into it

    std::unique_ptr<CDecArea> area;
    OwnedList<CDecArea> cache;
    int32_t parentLand = kNoArea;
    int32_t lastEntryBox = -1;
    std::optional<double> clockStart;  // from the first tick in the area on

    CDecorCallbackList<EntryCallback> entryCallbacks;
    CDecorCallbackList<AreaEntryCallback> areaEntryCallbacks;
    CDecorCallbackList<ZoneExitCallback> zoneExitCallbacks;
    CDecorCallbackList<TeleportCallback> teleportCallbacks;
};
