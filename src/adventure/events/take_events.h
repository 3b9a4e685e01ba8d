// The events in which the player takes something: from the ground, from a corpse, from a place that he searches.
#pragma once

#include <string>
#include <vector>

#include "adventure/events/event.h"
#include "framework/waiter_token.h"

// Each plays up to three moves of the player's automaton. None is offered while he holds one of its items.
class CEvtTake : public CEvent {
public:
    CEvtTake(const EventServices& services, const EventDesc& desc);

protected:
    bool ReplayStep(const EventFrame& frame, int32_t sub) override;
    void Break() override;

    // The player is at rest, lacks the items and stands in the trigger.
    bool CanBegin(const EventFrame& frame);
    bool IsThingThere() const;
    // Each move is named by the state with which it ends.
    void BeginMoves(const EventFrame& frame, int32_t autoEvent, std::vector<std::string> states);
    // `move` is its status, and the player has played it, or never will.
    bool HasPlayed(EventStatus move) const;
    // The moment of taking, with its sound and its effect.
    void Take();
    void RemoveThing();

    const int32_t entity;
    const std::vector<InventoryItem> items;
    const int32_t height;
    CEventEffect effect;

private:
    CEventSound sound;
    CWaiterToken waiters;
    int32_t mover = kNone;
    std::vector<std::string> moves;  // the name of one that is played, or is not waited for, is empty
};

class CEvtPick final : public CEvtTake {
public:
    using CEvtTake::CEvtTake;

private:
    bool Step(const EventFrame& frame) override;
    bool HasHandedOver() const override { return status >= EventStatus::kSecondMove; }
};

// The corpse is the entity of its trigger, and the player must have bumped into it.
class CEvtPickCad final : public CEvtTake {
public:
    using CEvtTake::CEvtTake;

private:
    bool Step(const EventFrame& frame) override;
    bool HasHandedOver() const override { return status >= EventStatus::kThirdMove; }
    bool TouchesCorpse(const EventFrame& frame) const;
};

// Without an entity there is nothing to see: the player only shows that he has found something.
class CEvtExplore final : public CEvtTake {
public:
    using CEvtTake::CEvtTake;

private:
    bool Step(const EventFrame& frame) override;
    bool HasHandedOver() const override { return status >= EventStatus::kThirdMove; }
    void Begin(const EventFrame& frame);
};
