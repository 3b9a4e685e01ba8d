// A character, or a thing to pick up, as one script has loaded it.
#pragma once

#include <cstdint>
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "adventure/adv_object.h"
#include "adventure/objects/persona.h"
#include "adventure/reservations.h"
#include "entities/saved_placement.h"

class CEng;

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
    int32_t home = kNone;  // the area of the box, when he has come from there
};

// What one record says of him, but for whether he is switched on.
struct PersoLook {
    struct HeldObject {
        int32_t object;  // stays noted when the hand lets go
        bool held = true;

        bool IsHeld() const { return held && object != kNone; }
    };

    int32_t box;
    HeldObject hands[2];  // left, right
    bool visible;
    bool collidesWithDecor;
    bool collidesWithEntities = true;
    bool collidesAsBox = false;
    int32_t target = kNone;  // whom he faces and attacks when left alone
    bool dead = false;
    std::string deadState = {};  // of his automaton
};

// Where and how he stands in one area. Several scripts may have loaded him there: CCast asks all of them. An operation
// that the world has to follow gives the world's answer in the current area, and true elsewhere.
class CPerso final : public CAdvObject {
public:
    CPersona& persona;    // what he has in every area
    int32_t arrival = 0;  // the lower, the earlier a script has loaded him there
    int32_t home;         // the area that his box belongs to: he may have gone elsewhere as the player

    CPerso(const PersoDesc& desc, CPersona& persona, CEng& world, CReservations& reservations);

    const PersoLook& Look() const { return look; }
    bool Holds(InventoryItem item) const;

    // He looks as he does in the other record.
    void TakeLook(const CPerso& other);
    // The same, but for what his own LOAD has said.
    void StayAs(const CPerso& known);
    // Into the current area: at home on his box, elsewhere where he was left. False when that has no place for him.
    bool Enter();
    // The player goes on without him.
    void StayBehind();
    void ForgetPlace() { left.reset(); }
    // Gives the entity all that is noted here, but for its place. False when the world lacks it.
    bool Reapply() override;
    void ShowHands();
    void ShowHand(int32_t hand);
    void FaceTarget();

    // For a script. Switching him off stops his effects.
    bool Enable(bool on);
    // One of the look's other switches.
    bool Switch(bool PersoLook::*what, bool on);
    bool SetBox(int32_t box);
    bool SetTarget(int32_t entity) {
        look.target = entity;
        return true;
    }

    bool PutInHand(int32_t hand, int32_t object);
    // False for an empty hand.
    bool ClearHand(int32_t hand);
    // Somebody else has it now. The world knows.
    void LoseObject(int32_t object);

    // For good: whenever it is placed again, it lies as it does now.
    bool Kill();
    bool IsTurnDone() const;
    // One step of turning to its target. True once it faces it, or has none.
    bool ChaseTarget();

    // The block "Perso", with what he has in every area when `withPersona`.
    void Save(bool withPersona) const;
    // From the block that the reader is in, but for scope, area and entity.
    bool Restore();

private:
    void ReserveThings();
    bool Take(int32_t hand, int32_t object);

    CEng& world;
    CObjMan& objects;
    CReservations& reservations;
    std::map<int32_t, Reservation> things;  // all that its hands were given
    PersoLook look;
    std::optional<SavedPlacement> left;  // while he is away from home, and not here
};
