// Several objects that can be given or used at one place, each with an event of its own.
#pragma once

#include <memory>
#include <vector>

#include "adventure/events/event.h"

// Its sub-events have no trigger and are stepped by it alone. One that does not persist happens once, even when the
// group persists.
class CEvtMulti final : public CEvent {
public:
    enum class Kind { kGive, kUse };

    const Kind kind;
    const Height height;  // at which all its objects are given

    CEvtMulti(const EventServices& services, const EventDesc& desc, Kind kind);

    void AddSub(std::unique_ptr<CEvent> sub);
    int32_t GetSubSelection() const override { return lastSub; }
    bool EnableSub(int32_t sub, bool on) override;

private:
    bool Step(const EventFrame& frame) override;
    bool ReplayStep(const EventFrame& frame, int32_t sub) override;
    bool HasHandedOver() const override;
    void Break() override;
    // Which sub-events were the last and the current one, then the block "Event" of each.
    bool SaveExtra() const override;
    bool RestoreExtra() override;

    CEvent* FindSub(int32_t sub) const;
    bool BeginSub(const EventFrame& frame);
    void DropSub();

    std::vector<std::unique_ptr<CEvent>> subs;
    CEvent* current = nullptr;
    int32_t lastSub = 0;
};
