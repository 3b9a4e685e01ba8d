// A character, or a thing to pick up, as the scripts know it.
#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <vector>

#include "adventure/adv_object.h"
#include "adventure/objects/inventaire.h"
#include "adventure/objects/perso_effects.h"
#include "adventure/reservations.h"

class CEng;
class CObjMan;
class CStr;

struct PersoDesc {
    Scope scope;
    int32_t id;  // of its entity
    int32_t area;
    int32_t box;  // the position box that it stands on
    int32_t leftObject = kNone;
    int32_t rightObject = kNone;
    bool active = true;
    bool visible = true;
    bool collidesWithDecor = true;
};

// Its entity is in the world only while its area is current; all that must last longer is kept here. An operation that
// the world has to follow gives the world's answer in the current area, and true elsewhere.
class CPerso final : public CAdvObject {
public:
    std::vector<CInventaire> inventories;
    CPersoEffects effects;
    int32_t target = kNone;  // the entity that it faces and attacks when left alone

    CPerso(const PersoDesc& desc, CEng& world, CReservations& reservations);
    // Its entity and what it was given go with it, but for what others have reserved.
    ~CPerso() override { Leave(); }

    // The first of that id, or null.
    CInventaire* FindInventory(int32_t inventory);
    const CInventaire* FindInventory(int32_t inventory) const;
    bool Holds(InventoryItem item) const;

    // Loads its entity and what it holds. Reapply then gives the entity its state.
    bool Place();
    // The same in the middle of a restore: the world will empty all hands, so they wait for the next Reapply.
    void PlaceRestored();
    // The world has given the entity its saved state and hands: the next Reapply changes nothing.
    void LeaveAsRestored() { pending = {}; }
    bool Reapply() override;
    // Takes its effects out of the world, and its entity, unless another script has loaded that too.
    void Leave();
    // Gives the entity its state once more: another script, which had loaded it too, has left it in its own.
    void ShowAgain();

    // Switching off stops its effects. The entity is switched by Enable.
    void SetActive(bool on) override;
    bool Enable(bool on);
    bool Show(bool on);
    bool CollideWithDecor(bool on);
    bool CollideWithEntities(bool on);
    bool CollideAsBox(bool on);
    bool SetBox(int32_t newBox);

    bool PutInLeftHand(int32_t object) { return PutInHand(left, object); }
    bool PutInRightHand(int32_t object) { return PutInHand(right, object); }
    // False for an empty hand.
    bool ClearLeftHand() { return ClearHand(left); }
    bool ClearRightHand() { return ClearHand(right); }
    std::vector<int32_t> HeldObjects() const;
    // Somebody else has it now. The world knows.
    void LoseObject(int32_t object);

    // For good: whenever it is placed again, it lies as it does now.
    bool Kill();
    bool IsTurnDone() const;
    // One step of turning to its target. True once it faces it, or has none.
    bool ChaseTarget();

    // The block "Perso".
    void Save() const;
    // From the block that the reader is in, but for its area. The next Reapply tells the entity.
    bool Restore();

private:
    struct HeldObject {
        int32_t hand;
        int32_t object;  // stays noted when the hand lets go
        bool held = true;

        bool IsHeld() const { return held && object != kNone; }
    };

    // What Reapply has still to tell the entity.
    struct Pending {
        bool state = false;
        bool hands = false;
        bool target = false;
    };

    bool EntityExists() const;
    void Reserve(int32_t object);
    bool PutInHand(HeldObject& hand, int32_t object);
    bool ClearHand(HeldObject& hand);
    void ApplyState();
    void ApplyHands();
    void ApplyTarget();
    void RestoreKeys();
    bool RestoreBlock(const CStr& className);

    CEng& world;
    CObjMan& objects;
    CReservations& reservations;
    Reservation presence;                   // while its area is current
    std::map<int32_t, Reservation> things;  // all that its hands were given
    int32_t box;
    HeldObject left;
    HeldObject right;
    bool visible;
    bool collidesWithDecor;
    bool collidesWithEntities = true;
    bool collidesAsBox = false;
    bool dead = false;
    std::string deadState;  // of its automaton
    Pending pending;
};
