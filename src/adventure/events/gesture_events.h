// The events in which the player does one thing: he gives an object away, uses it, or just acts.
#pragma once

#include "adventure/events/event.h"
#include "adventure/events/gesture.h"

// Happens when the player selects its item. Unless the event persists, the item is gone as he begins.
class CEvtGive final : public CEvent {
public:
    CEvtGive(const EventServices& services, const EventDesc& desc);

private:
    bool Step(const EventFrame& frame) override;
    bool ReplayStep(const EventFrame& frame, int32_t /*sub*/) override { return StepCompletes(frame); }
    bool HasHandedOver() const override { return !persist; }
    void Break() override { gesture.Break(); }

    const InventoryItem item;
    CGesture gesture;
};

// The same, but the item is gone only when he is done.
class CEvtUse final : public CEvent {
public:
    CEvtUse(const EventServices& services, const EventDesc& desc);

private:
    bool Step(const EventFrame& frame) override;
    bool ReplayStep(const EventFrame& frame, int32_t /*sub*/) override { return StepCompletes(frame); }
    void Break() override { gesture.Break(); }

    const InventoryItem item;
    const bool commentFirst;
    CGesture gesture;
};

class CEvtAction final : public CEvent {
public:
    CEvtAction(const EventServices& services, const EventDesc& desc);

private:
    bool Step(const EventFrame& frame) override;
    bool ReplayStep(const EventFrame& frame, int32_t /*sub*/) override { return !animated || StepCompletes(frame); }
    void Break() override { gesture.Break(); }

    const bool animated;
    const bool needsRest;
    CGesture gesture;
};
