// One piece of an area: a scene file, and all that the decor script makes of the things in it.
#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <optional>
#include <string>

#include "decor/decor_objects.h"
#include "decor/module/module_scene.h"
#include "decor/module/module_sounds.h"

class CDecorEntry;
class CValues;

enum class ExitFamily { kModule, kZone, kLandscape, kTeleport };

class CModule {
public:
    // Nothing is read yet. The entry must outlive the module.
    CModule(std::string name, const CDecorEntry& entry, const ModuleFolders& folders);

    // Once. Adds the module's waypoints and objects to those of its area. A missing scene file or box is fatal; a line
    // that names any other missing thing is a warning, and skipped.
    void Setup(bool isInterior, CWaypointGraph& graph, DecorObjects& objects);

    // The active module has its shade mask unpacked, and its sounds may play.
    void SetActive(bool on);
    bool IsActive() const { return active; }

    bool HasShadeMask() const { return shadeMask && shadeMask->IsValid(); }
    bool IsInShade(const CVector3& point) const { return shadeMask && shadeMask->IsInShade(point); }

    const OwnedList<CExitTrigger>& Exits(ExitFamily family) const { return exits[static_cast<size_t>(family)]; }
    // The first exit of the family in which an entity of this module stands, or null.
    const CExitTrigger* FindTriggerContaining(ExitFamily family, const CEntiteBase& entity) const;
    void DisableCollisionObjects();
    void ReopenWays();

    const std::string name;  // of its files, without the extension
    const int32_t id;        // its number
    const CDecorEntry& entry;

    CameraRecord cameras;
    std::unique_ptr<CLampe> ambientLamp;
    CLampList lamps;
    CLampList mapLamps;
    std::optional<ShadowLight> shadowLight;

    OwnedList<CDecorBox> entryBoxes;
    OwnedList<CDecorBox> positionBoxes;
    OwnedList<CTrigger> gameTriggers;

    std::unique_ptr<CCollisionGroup> collisions;
    std::unique_ptr<CShadeGroup> shadeCasters;
    OwnedList<CColliObj> collisionObjects;

    CModuleSounds sounds;

private:
    // Each takes what its lines name out of the scene's things.
    void SetupCameras();
    void SetupLamps(OwnedList<CLampe>& found);
    void SetupBoxes(OwnedList<CDecorBox>& found);
    void SetupExits(OwnedList<CTrigger>& found, bool isInterior);
    void SetupGameTriggers(OwnedList<CTrigger>& found);
    void SetupCollisionObjects();
    void SetupDecorObjects(DecorObjects& objects) const;
    void SetupLayerObjects(DecorObjects& objects) const;
    void SetupDoors(DecorObjects& objects) const;
    // The id, entity and box with which a line begins. Without that box it warns of `what` and gives nothing.
    std::optional<DecorRecord> ReadRecord(const CValues& line, const char* what) const;

    const ModuleFolders folders;
    std::array<OwnedList<CExitTrigger>, 4> exits;
    SmcRecord packedShadeMask;
    std::optional<CShadeMask> shadeMask;
    bool active = false;
};
