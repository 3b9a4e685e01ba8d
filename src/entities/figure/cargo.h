// Who carries whom. What is carried stays an entity of its own, with its own owner: only its frames hang under the
// carrier's. Either of the two may go first.
#pragma once

#include <optional>
#include <string_view>
#include <vector>

#include "entities/figure/body.h"

class CEntite;

class CEntityCargo {
public:
    explicit CEntityCargo(CEntite& owner) : owner(owner) {}
    CEntityCargo(const CEntityCargo&) = delete;
    CEntityCargo& operator=(const CEntityCargo&) = delete;
    // Lets go of everything, and leaves its holder.
    ~CEntityCargo();

    // Both take the entity from whoever has it, and bring it into the carrier's area and module, where it collides with
    // nothing. False when it is the carrier itself, or carries him.
    // This one switches it on, and releases what the hand held before.
    bool PutInHand(CEntite& entity, Hand hand);
    // Also false when the model has no such frame.
    bool AttachToFrame(CEntite& entity, std::string_view frameName);

    // What is let go stays where it is, switched off. False when there was nothing to let go.
    bool ReleaseHand(Hand hand);
    bool Detach(CEntite& entity);  // from a hand or a frame

    CEntite* InHand(Hand hand) const;
    // In the hands and on frames.
    const std::vector<CEntite*>& Carried() const { return carried; }
    // Who carries the owner, and in which hand: none for a frame.
    CEntite* Holder() const { return holder; }
    std::optional<Hand> HoldersHand() const { return holdersHand; }

    // What is carried follows the owner into his area and module.
    void SetModuleOfHeld();

private:
    void Carry(CEntite& entity, CFrame& frame, std::optional<Hand> hand);
    bool IsOrIsCarriedBy(const CEntite& entity) const;
    void LeaveHolder();

    CEntite& owner;
    std::vector<CEntite*> carried;
    CEntite* holder = nullptr;
    std::optional<Hand> holdersHand;
};
