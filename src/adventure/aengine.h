// The adventure engine: the game objects of one running game, between the scripts and the 3D world.
//
// The world holds the current area only. The engine remembers what the scripts asked of every area, and tells the world
// whenever one is entered. Each object lives as long as the script that made it: `scope` is that script's.
//
// A frame: the quest task fills `input`, calls Update, and takes what `notifications` holds; then the scripts run.
//
// An operation on something that does not exist answers false and changes nothing. One that the world has to follow
// gives the world's answer in the current area, and true in any other.
#pragma once

#include <algorithm>
#include <cstdint>
#include <memory>
#include <vector>

#include "adventure/dial_infos.h"
#include "adventure/engine_clock.h"
#include "adventure/fights/fight_zone.h"
#include "adventure/fights/fights.h"
#include "adventure/notifications.h"
#include "adventure/objects/cast.h"
#include "adventure/objects/decor_state.h"
#include "adventure/objects/free_effects.h"
#include "adventure/objects/script_sounds.h"
#include "adventure/reservations.h"
#include "adventure/spoken_line.h"
#include "base/str.h"

class CCatalog;
enum class EventResult;
enum class WorldStep;
struct EventFrame;

// Folders end with their separator.
struct AdventureSetup {
    CStr scenarioFolder;  // of the dialogue info scripts
    CStr catalogFolder;
    CStr voicesFolder;
    SoundFolders soundFolders;
    bool loadCatalogs = true;
};

// What the player did since the last update, which uses it up.
struct PlayerInput {
    bool actionKey = false;
    bool returnKey = false;
    bool fightButton = false;
    Selection selection = kNoSelection;
};

// What a script wants the game database to replay.
struct ReplayMoment {
    int32_t event = kNone;
    int32_t sub = kNone;
    bool fight = false;
    bool controller = false;
};

class CAEngine {
public:
    enum class FightZone { kPrepare, kLeaveOut };

    // The world must outlive the engine.
    CAEngine(CEng& world, const AdventureSetup& setup);
    CAEngine(const CAEngine&) = delete;
    CAEngine& operator=(const CAEngine&) = delete;
    ~CAEngine();

    PlayerInput input;
    Notifications notifications;

    CEng& World() const { return world; }
    CSrvEvt& Events() const { return *events; }
    void SetEventContext(const EventContext& inventories);

    // --- Frames

    // Tests the events, does what they ask, runs the combat, steps the world and follows it into a new area.
    WorldStep Update();
    void PauseClock() { clock.Pause(); }
    void ResumeClock() { clock.Resume(); }
    // An event is in progress, or a visit of the fight zone: no moment for the menu.
    bool IsBusy() const { return eventInProgress || fightZone.IsVisiting(); }

    // --- Quests, chapters and areas

    // Closes the quest before. False when the world lacks the decor, or the fight zone that was asked for.
    bool OpenQuest(int32_t quest, bool paladinSide, FightZone zone);
    void CloseQuest();
    // A missing catalog or dialogue info script is a warning. Both stay until the next chapter opens.
    void OpenChapter(int32_t chapter);
    void CloseChapter();
    bool GotoArea(int32_t newArea);

    StoryPosition Position() const { return position; }
    bool IsPaladin() const { return paladin; }
    int32_t GetCurrentArea() const;  // the world's; 0 without one

    // --- Saves

    // The section "Adv".
    bool Save() const;
    // After the scripts have made the chapter's objects again, and before the world's own restore.
    bool Restore();
    // After the world's restore.
    bool RebuildAfterRestore();

    // --- Spoken lines

    // From the next update on, until its voice ends.
    void QueueComment(int32_t comment) { line.Ask(comment); }
    void StopLine() { line.Stop(); }
    int32_t CurrentLine() const { return line.Line(); }  // kNone without one
    bool IsLineAwaited() const { return line.IsAwaited(); }
    void HoldVoice(bool hold) { line.Hold(hold); }
    bool GetSubtitle(CWStr& text, uint32_t& colour) const;

    // --- The databases

    void QueueDocEntry(int32_t entry) { notifications.docEntries.push_back(entry); }
    void RecordBJInfo(int32_t entry, const ReplayMoment& moment);

    // --- Characters

    CPerso* FindPerso(int32_t id) const { return cast.Find(id); }
    CPerso* FindPersoInArea(int32_t id, int32_t inArea) const { return cast.Persos().FindInArea(id, inArea); }
    // False when its scope has that id in its area already.
    bool LoadPerso(const PersoDesc& desc) { return cast.Load(desc); }
    bool UnloadPerso(int32_t id) { return cast.Unload(id); }
    bool MovePersoToArea(int32_t id, int32_t toArea);
    bool MoveToBox(int32_t id, int32_t box) { return AskPerso(id, &CPerso::SetBox, box); }

    bool EnablePerso(int32_t id) { return AskPerso(id, &CPerso::Enable, true); }
    bool DisablePerso(int32_t id) { return AskPerso(id, &CPerso::Enable, false); }
    bool IsPersoActive(int32_t id) const;
    bool ShowPerso(int32_t id) { return AskPerso(id, &CPerso::Switch, &PersoLook::visible, true); }
    bool HidePerso(int32_t id) { return AskPerso(id, &CPerso::Switch, &PersoLook::visible, false); }
    bool EnablePersoColliDec(int32_t id) { return AskPerso(id, &CPerso::Switch, &PersoLook::collidesWithDecor, true); }
    bool DisablePersoColliDec(int32_t id) {
        return AskPerso(id, &CPerso::Switch, &PersoLook::collidesWithDecor, false);
    }
    bool EnablePersoColliObj(int32_t id) {
        return AskPerso(id, &CPerso::Switch, &PersoLook::collidesWithEntities, true);
    }
    bool DisablePersoColliObj(int32_t id) {
        return AskPerso(id, &CPerso::Switch, &PersoLook::collidesWithEntities, false);
    }
    bool EnablePersoColliBox(int32_t id) { return AskPerso(id, &CPerso::Switch, &PersoLook::collidesAsBox, true); }
    bool DisablePersoColliBox(int32_t id) { return AskPerso(id, &CPerso::Switch, &PersoLook::collidesAsBox, false); }

    // Whoever else has the object in his hand loses it.
    bool SetPersoLeftHand(int32_t id, int32_t object) { return cast.PutInHand(id, kLeftHand, object); }
    bool SetPersoRightHand(int32_t id, int32_t object) { return cast.PutInHand(id, kRightHand, object); }
    bool ClearPersoLeftHand(int32_t id) { return ClearHand(id, kLeftHand); }
    bool ClearPersoRightHand(int32_t id) { return ClearHand(id, kRightHand); }
    bool SetPersoTarget(int32_t id, int32_t target) { return AskPerso(id, &CPerso::SetTarget, target); }
    bool IsPersoTurnDone(int32_t id) const;
    bool KillPerso(int32_t id) { return AskPerso(id, &CPerso::Kill); }

    // False, and nothing changes, when he is not here.
    bool SetControlledPerso(int32_t id);
    // A chapter has begun. When the player has ended with the one before, the story goes on with whom a script has last
    // named as the player, wherever he is.
    void KeepPlayer();
    // From the end of a chapter until then: with whom it would go on now. -1 without one.
    int32_t GetPlayerId() const;

    // --- Entities, whether the scripts made them or not

    bool TrackCamera(int32_t entity);
    int32_t GetAutoEventCode(const char* name) const;  // in any case; -1 for an unknown one
    bool SendEntityEvent(int32_t code, int32_t entity);
    bool SendNamedEvent(const char* name, int32_t entity) { return SendEntityEvent(GetAutoEventCode(name), entity); }
    bool SendPlayerEvent(int32_t code);
    bool MoveToEntity(int32_t entity, int32_t other);
    bool LoadAccessory(Scope scope, int32_t entity, bool active) { return cast.LoadAccessory(scope, entity, active); }
    void UnloadAccessory(Scope scope, int32_t entity) { cast.UnloadAccessory(scope, entity); }

    // --- Inventories

    // A new, empty inventory.
    bool AddToInventory(int32_t perso, int32_t inventory);
    bool DeleteInventoryNode(int32_t perso, int32_t inventory);
    bool InventoryHasNode(int32_t perso, int32_t inventory) const { return FindInventory(perso, inventory); }
    bool PutInInventory(int32_t perso, InventoryItem item);
    // True when the inventory exists, with or without the object.
    bool RemoveFromInventory(int32_t perso, InventoryItem item);
    bool InventoryHasObject(int32_t perso, InventoryItem item) const;
    int32_t GetInventoryCount(int32_t perso, int32_t inventory) const;
    // The object behind position `after`; -1 at the end, 0 without the inventory.
    int32_t GetInventoryItem(int32_t perso, int32_t inventory, int32_t after) const;
    // What the interface shows, inventory by inventory.
    std::vector<InventoryItem> PlayerItems() const;
    // Announced, unless it is to be `quiet`.
    bool PutInPlayerInventory(InventoryItem item, bool quiet = false);
    // Tells the interface which of the player's destinations can be reached from here.
    void RefreshDestinations();

    // --- Effects

    // On a box, but on none elsewhere when somebody who is here wears it.
    CAdvFX* FindFX(int32_t effect) const;
    // False when somebody there wears it.
    bool LoadFXOnBox(Scope scope, int32_t effect, int32_t box, int32_t inArea, bool active) {
        return !FindWornFX(effect, inArea) && effects.LoadOnBox(scope, effect, box, inArea, active);
    }
    bool UnloadFX(int32_t effect) { return effects.UnloadFromBox(effect); }  // one on a box
    bool LoadFloatFX(Scope scope, int32_t effect) { return effects.LoadFloating(scope, effect); }
    // Within one area an effect hangs on one person or on one box: these three take it from whoever has it there.
    // On the whole character, in place of the one before.
    bool LoadFX(int32_t effect, int32_t perso);
    bool LoadFXOnPerso(int32_t effect, int32_t perso, const char* frame, bool linkFlag);
    // From floating to a character's frame, and back.
    bool LinkFX(int32_t effect, int32_t perso, const char* frame);
    bool UnlinkFX(int32_t effect, int32_t perso);
    // On a box or on a character. Stopping reaches the characters of the current area only.
    bool StartFX(int32_t effect);
    bool StopFX(int32_t effect);
    bool SetFXPaused(int32_t effect, bool on);
    bool PauseFX(int32_t effect) { return SetFXPaused(effect, true); }
    bool ResumeFX(int32_t effect) { return SetFXPaused(effect, false); }
    // Of one on a box.
    bool IsFXPaused(int32_t effect) const;
    bool IsFXDone(int32_t effect) const;

    // --- Sounds

    bool LoadSound2D(Scope scope, const char* file, int32_t id) { return sounds.Load2D(scope, file, id); }
    bool LoadSound3D(Scope scope, const char* file, int32_t id, int32_t box, int32_t inArea) {
        return sounds.Load3D(scope, file, id, {.area = inArea, .box = box});
    }
    bool UnloadSound(int32_t id) { return sounds.Unload(id); }
    bool PlaySound(int32_t id, int32_t volume, bool loop);
    bool StopSound(int32_t id);

    // --- The decor

    bool LockDoor(Scope scope, int32_t id, int32_t inArea) { return decor.Door(scope, id, inArea).SetLocked(true); }
    bool UnlockDoor(Scope scope, int32_t id, int32_t inArea) { return decor.Door(scope, id, inArea).SetLocked(false); }
    bool IsDoorLocked(int32_t id, int32_t inArea) const { return decor.IsDoorLocked(id, inArea); }  // by a script
    bool OpenDoor(Scope scope, int32_t id, int32_t inArea, bool atOnce) {
        return decor.Door(scope, id, inArea).Open(atOnce);
    }
    bool CloseDoor(Scope scope, int32_t id, int32_t inArea, bool atOnce) {
        return decor.Door(scope, id, inArea).Close(atOnce);
    }
    // A collision object, an exit, a decor object or a decor sound.
    void SetLinkActive(LinkKind kind, Scope scope, int32_t id, int32_t inArea, bool on) {
        decor.SetLinkActive(kind, scope, id, inArea, on);
    }

    // --- Fights

    // False when the scope has that id in the area already.
    bool AddFightList(Scope scope, int32_t id, int32_t inArea, std::vector<CFightChoice> choices);
    bool AddCombat(CombatDesc desc);
    // The list's choice that leads to the combat, or with kNone its first.
    bool StartFight(int32_t fightList, int32_t combat = kNone);
    bool IsFightDone(int32_t fightList, int32_t combat = kNone) const;
    bool IsCombatDone(int32_t combat) const;
    bool IsCombatRunning(int32_t combat) const;
    // The interface shows its fight button.
    bool IsFightOffered() const { return fights.offeredList != kNone; }
    // The player has to pick the object to fight with.
    bool IsFightChoiceOpen() const { return fights.OpenList(); }

private:
    class CRequestRunner;

    EventFrame MakeEventFrame() const;
    void RunPlay(const EventFrame& frame, EventResult result);
    void CloseForsakenDialogue(bool hadFocus);
    void ChangeArea();
    void CloseScope(Scope scope);
    void TakeBackBeginnings();

    // Every script that has loaded him there is to know. False when nobody is there, or the world refuses.
    template <class... Value>
    bool AskPerso(int32_t id, bool (CPerso::*request)(Value...), Value... value) {
        const std::vector<CPerso*> all = cast.FindAll(id);
        return !all.empty() &&
               std::ranges::count_if(all, [&](CPerso* perso) { return !(perso->*request)(value...); }) == 0;
    }
    bool ClearHand(int32_t id, int32_t hand);
    CInventaire* FindInventory(int32_t perso, int32_t inventory) const;

    CPersoEffects* FindWornFX(int32_t effect, int32_t inArea) const;
    CPersoEffects* FindWornFX(int32_t effect) const;
    bool HangFX(CPerso& wearer, FXLink link, bool linkFlag);

    void OpenFightChoice();
    void CloseEmptyFightChoice();
    void SelectFightChoice(int32_t object);
    bool ChooseFight(int32_t fightList, int32_t combat);
    // The player holds an object of the list that leads to a combat.
    bool CanChoose(const CAdvFightList& list) const;
    void MarkChoices(const CAdvFightList& list, ItemState state);
    std::vector<InventoryItem> HeldChoices(const CAdvFightList& list) const;

    CEng& world;
    const AdventureSetup setup;
    StoryPosition position;
    int32_t area = kNone;  // the one last entered
    bool paladin = false;
    EventContext context;
    bool isPlayerDue = false;  // a chapter has ended, and with it perhaps its hero
    bool eventInProgress = false;
    bool dialogueShown = false;  // by the interface
    CEngineClock clock;

    std::unique_ptr<CCatalog> catalog;
    CDialInfos dialInfos;
    CSpokenLine line;

    std::unique_ptr<CSrvEvt> events;
    CReservations reservations;
    CCast cast;
    CDecorState decor;
    CFreeEffects effects;
    CScriptSounds sounds;
    CFights fights;
    CFightZone fightZone;
};
