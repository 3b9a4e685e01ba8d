// The object manager: everything that stands, walks or opens in the world, reached by id.
//
// Wherever an entity id is asked for, kPlayerEntity is the player. Any other id that nobody has makes the operation
// answer false (0, null) and change nothing.
#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <set>
#include <vector>

#include "base/node_list.h"
#include "base/str.h"
#include "objects/entity_lists.h"
#include "objects/frame_clock.h"

class CAutoProg;
class CCallback;
class CDecMan;
class CEntityFactory;
class CFXMan;
class CFXWaiter;
class CFrame;
class CPorte;
class CSndInstance3D;
class EntityScript;
struct DecorRecord;
struct DoorState;

enum class WorldStep {
    kStayed = 0,
    kAreaChanged = 1,    // the decor manager is in another area, and the player stands on its entry box
    kModuleChanged = 2,  // the tracked entity has entered another module, which is now the current one
};

class CObjMan {
public:
    // The folder ends with its separator; `eventFile` lies in it.
    CObjMan(const char* objectsFolder, CDecMan& decMan, const char* eventFile);
    CObjMan(const CObjMan&) = delete;
    CObjMan& operator=(const CObjMan&) = delete;
    ~CObjMan();

    CNodeList eventNames;        // of the automata: a node's name is the event's, its id the code
    CStr interfaceFolder;        // of the portraits, below the interface folders
    float distanceScale = 1.0f;  // factor of the distances at which walks end
    // The player passed a teleport in the last step. Whoever starts the cross-fade clears it.
    bool moduleChanged = false;
    // The fixed decor objects are not those that the panorama shows. The renderer clears it.
    bool fixedDecorDirty = false;

    // Reads "Entite.cfg". Until it has succeeded, the manager is good for nothing else.
    bool LoadEntityDatabase();

    // --- Time

    // Pauses nest: time runs when each has had its Resume.
    void Pause() { clock.Pause(); }
    void Resume() { clock.Resume(); }
    void RestartClock() { clock.Restart(); }
    // One frame: programs, animations, collisions, exits, effects. `target` is that of the cameras.
    WorldStep Step(int32_t target);

    // The block "ObjMan". Restore begins inside it, with the saved area current and its characters placed.
    bool Save();
    bool Restore();

    // --- Finding and reading

    const EntityVector& Entities(EntityList list) const { return entities[list]; }
    CEntite* Player() const { return entities.Player(); }
    CEntite* FindEntity(int32_t id) const { return entities.Find(id); }
    CEntite* FindEntityByName(const char* name) const { return entities.FindByName(name); }
    // Whom the cameras follow for that target: the entity, else the player. Null while he is in another area.
    const CEntite* FindTracked(int32_t target) const;
    // List 0 also holds characters of other areas, whose module numbers mean other places.
    bool IsInCurrentArea(const CEntite& entity) const;
    bool IsPresent(const CEntite& entity) const;  // and switched on
    CStr TextureFolder() const;                   // of the models; after LoadEntityDatabase
    bool IsInDatabase(int32_t id) const;          // as a character or an object
    bool IsCharacter(int32_t id) const;           // whichever list it stands in

    // The type's name is the base of the portrait sprites.
    bool GetEntityNameAndType(int32_t id, CStr& name, CStr& type) const;
    bool GetEntityArea(int32_t id, int32_t& area) const;
    bool GetEntityModule(int32_t id, int32_t& module) const;
    // What SetEntityMatrix puts back.
    bool GetEntityTransform(int32_t id, CFrame& frame) const;
    // The name of its automaton's current state.
    bool GetEntityLabel(int32_t id, CStr& label) const;
    bool GetEntityPulse(int32_t id) const;
    // Of two entities that are switched on and stand in one module.
    bool GetEntityDistance(int32_t id, int32_t other, float& distance) const;
    // A distance of 0 is any distance. The first looks at the other; each looks at the other; whichever way they look.
    bool IsNearAndInView(int32_t id, int32_t other, float distance) const;
    bool IsNearAndInViewB(int32_t id, int32_t other, float distance) const;
    bool IsNearAndFacing(int32_t id, int32_t other, float distance) const;
    bool IsEntityInBox(int32_t id, int32_t gameTrigger) const;
    // It has bumped into the other since it entered its module.
    bool EntityListHas(int32_t id, int32_t other) const;
    bool TestEntityState(int32_t id) const;  // it is at rest, ready for a new action
    bool TestEntityFlagB(int32_t id) const;  // it is still turning towards something

    // --- Switches

    bool SetEntityActive(int32_t id, bool on);
    bool IsEntityActive(int32_t id) const;
    bool SetEntityVisible(int32_t id, bool on);
    bool IsEntityVisible(int32_t id) const;
    bool SetEntityColDec(int32_t id, bool on);
    bool SetEntityColEnt(int32_t id, bool on);
    bool SetEntityColBox(int32_t id, bool on);
    bool ResetEntityCollisions(int32_t id);  // to those of its model
    // Whether its automaton picks among its idle states by chance.
    bool SetEntityValue(int32_t id, bool randomStates);
    // Locks are counted. Only those of the scripts are saved: all other holders are gone after a restore.
    bool LockEntity(int32_t id, bool on, bool byScript = false);
    bool IsEntityLocked(int32_t id) const;
    // Once the scripts of a frame have run: an UNLOCK too many must not outweigh the next lock.
    void ForgetSpareUnlocks();
    bool KillEntity(int32_t id);
    bool IsEntityDead(int32_t id) const;
    // Switch a decor object, fixed or not, and tell whether it is on. The id is that of its line in the decor script.
    bool TestEntityType(int32_t decorObject, bool on);
    bool GetEntityTypeFlag(int32_t decorObject) const;

    // --- Placing

    // On the position box, or on another when it is missing. One who is placed already stays where he is.
    bool PlaceCharacter(int32_t id, int32_t box, int32_t area, int32_t module = -1);
    // With box -1 it has no place and stays switched off until a hand takes it.
    bool PlaceObject(int32_t id, int32_t box, int32_t module = -1);
    // With its program and its alter ego. Its effects must have been unloaded.
    bool RemoveEntity(EntityList list, int32_t id);
    // A character's second form has his id and takes his place.
    bool SwitchToAlterEgo(int32_t id, bool on);
    bool SetPlayerEntity(int32_t id);
    // Those of the current area, in place of all earlier ones.
    void PlaceDecorObjects();
    void PlaceLayerObjects();
    void PlaceDoors();

    // --- Events, states and waiters. A waiter that is refused is deleted.

    bool SendEntityEvent(int32_t code, int32_t id);
    bool ClearEntityEvents(int32_t id);
    bool PlayEntityAnim(int32_t id, const char* state);
    bool AddStateWaiter(std::unique_ptr<CCallback> waiter, int32_t id);  // called at the end of the state it names
    bool AddPulseWaiter(std::unique_ptr<CCallback> waiter, int32_t id);
    bool AddGotoWaiter(std::unique_ptr<CCallback> waiter, int32_t id);  // also before the walk has begun
    bool RemoveStateWaiter(int32_t waiterId, int32_t id);
    bool RemovePulseWaiter(int32_t waiterId, int32_t id);
    bool RemoveGotoWaiter(int32_t waiterId, int32_t id);

    // --- Moving and turning

    bool PutEntityOnBox(int32_t id, int32_t box, bool withOrientation);
    bool MoveToEntity(int32_t id, int32_t other, bool withOrientation);
    bool SetEntityModule(int32_t id, int32_t module);
    bool SetEntityAreaModule(int32_t id, int32_t area, int32_t module);
    bool SetEntityMatrix(int32_t id, const CFrame& frame);
    bool UpdateEntityTransform(int32_t id);
    // For a later RequestExitToZI that comes back.
    bool SaveEntityPosition(int32_t id);

    // Walks. `distance` is how far short of the goal it may stop, in thousandths.
    bool GotoBox(int32_t id, int32_t box, int32_t distance, bool orientAtEnd);
    bool GotoEntryBox(int32_t id, int32_t entryBox, int32_t distance, bool orientAtEnd);
    bool GotoEntity(int32_t id, int32_t target, int32_t distance, bool orientAtEnd);
    bool StopEntityMove(int32_t id);  // calls no waiter

    // Turns, at once or by one frame's worth. True when it faces the goal within `tolerance` degrees.
    bool FaceEntityNow(int32_t id, int32_t target, bool immediate, int32_t tolerance);
    bool FaceBoxNow(int32_t id, int32_t box, bool immediate, int32_t tolerance);
    bool MoveTowardsEntity(int32_t id, int32_t target, bool immediate, int32_t tolerance) {
        return FaceEntityNow(id, target, immediate, tolerance);
    }
    // Begins a turn that goes on by itself; see TestEntityFlagB.
    bool OrientEntityTowards(int32_t id, int32_t target);
    bool OrientTowardsBox(int32_t id, int32_t box);

    // --- Hands: 0 left, 1 right

    bool PutInHand(int32_t character, int32_t object, int32_t hand);
    bool RemoveFromHand(int32_t character, int32_t hand);
    bool HasInHand(int32_t character, int32_t hand) const;
    bool IsObjectHeld(int32_t object) const;

    // --- Doors

    bool OpenCloseDoor(int32_t door, bool open, bool immediate);
    bool SetDoorFlag(int32_t door, bool locked);
    // At once, whatever it was doing.
    bool ResetDoor(int32_t door, const DoorState& state);
    bool GetDoorFlag(int32_t door) const;  // whether it is open
    // The action key: a player who stands before a door and faces it reaches out and opens it.
    void CheckDoorApproach(CEntite& player);
    CPorte* FindDoorInReach(const CEntite& player) const;

    // --- Exits, taken in the next step. An entry box of -1 is the area's first.

    // With `toSavedPlace` the player comes to where SaveEntityPosition last saw him.
    void RequestExitToZI(int32_t zone, int32_t entryBox, bool toSavedPlace);
    bool RequestExitToLand(int32_t landscape, int32_t entryBox);
    // By one of the current landscape's TOLAND lines.
    bool RequestExitByRecord(int32_t destination);
    bool IsExitPending() const { return zoneExit || landExit; }
    void DropExits();

    // --- Effects

    bool LoadFXFloat(int32_t effect);
    bool LoadFXOnBox(int32_t effect, int32_t box, int32_t area);
    bool LoadFXOnEntity(int32_t effect, int32_t id);
    bool LoadFXOnEntityFrame(int32_t effect, int32_t id, const char* frame, bool link);
    // An empty frame name is the entity itself.
    bool LinkFX(int32_t effect, int32_t id, const char* frame, bool link);
    bool UnlinkFX(int32_t effect);
    bool StartFX(int32_t effect);
    bool StopFX(int32_t effect);
    bool PauseFX(int32_t effect);
    bool ResumeFX(int32_t effect);
    bool UnloadFX(int32_t effect);
    bool HasFXInstance(int32_t effect) const;
    bool IsFXFinished(int32_t effect) const;                // false for one that is not loaded
    bool GetFXModule(int32_t effect, int32_t& area) const;  // the area, despite the name
    bool AddFXWaiter(std::unique_ptr<CFXWaiter> waiter);
    bool RemoveFXWaiter(int32_t waiterId, int32_t effect);
    // The free effects to draw while `module` is current.
    std::vector<CEntite*> VisibleFXObjects(int32_t module) const;

    // --- Sounds: these place the sound and start nothing.

    bool PlaySoundAtEntity(CSndInstance3D& sound, int32_t id, bool apply) const;
    bool PlaySoundAtBox(CSndInstance3D& sound, int32_t box, bool apply) const;

private:
    struct PendingExit {
        int32_t area;
        int32_t entryBox;
        bool toSavedPlace = false;
    };

    struct SavedHold;

    template <class Action>
    bool WithEntity(int32_t id, Action action) const;
    CEntite* FindDecorObject(int32_t decorObject) const;
    void NoteLookChanged(const CEntite& entity);
    CPorte* FindDoor(int32_t door) const;
    bool GotoPoint(int32_t id, const CFrame& goal, int32_t module, int32_t distance, bool orientAtEnd);

    CEntite* LoadEntity(EntityList list, int32_t id, int32_t area, int32_t module);
    CEntite* LoadEntity(EntityList list, const EntityScript& entry, int32_t id, int32_t area, int32_t module);
    CEntite* PlaceRecord(EntityList list, const DecorRecord& record, const char* kind);
    void EmptyList(EntityList list);
    void DeleteEntity(EntityList list, const CEntite& entity);

    void DeclareEffects();
    CEntite* FindFXCarrier(int32_t effect, int32_t id) const;

    void MoveEntities(double seconds);
    bool TakeAreaExit();
    void EnterArea(int32_t entryBox, bool toSavedPlace);
    void TakeModuleExit(CEntite& entity);
    bool FollowIntoModule(const CEntite* tracked);

    bool SaveList(EntityList list) const;
    bool RestoreList(std::vector<SavedHold>& holds);
    void RestoreEntity(std::optional<EntityList> list, std::vector<SavedHold>& holds);
    void RestoreDoor();

    CDecMan& decMan;
    CFrameClock clock;
    std::optional<PendingExit> zoneExit;
    std::optional<PendingExit> landExit;
    std::set<int32_t> inSecondForm;  // the characters whose alter ego has taken their place

    // Each of these points into those before it, and so has to go first.
    std::unique_ptr<CEntityFactory> factory;
    CEntityLists entities;
    std::unique_ptr<CFXMan> effects;  // from LoadEntityDatabase on
    std::vector<std::unique_ptr<CPorte>> doors;
    std::vector<std::unique_ptr<CAutoProg>> programs;
};
