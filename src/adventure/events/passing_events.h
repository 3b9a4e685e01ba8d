// The events that happen as the player passes by. They neither lock him nor wait for him.
#pragma once

#include <vector>

#include "adventure/events/event.h"

// Complete when its comment is over.
class CEvtComment final : public CEvent {
public:
    CEvtComment(const EventServices& services, const EventDesc& desc);

private:
    bool Step(const EventFrame& frame) override;
    bool GoesOnByItself() const override { return true; }

    const std::vector<InventoryItem> items;
    CEventSound sound;
};

// Complete when its sound is over.
class CEvtSound final : public CEvent {
public:
    CEvtSound(const EventServices& services, const EventDesc& desc);

private:
    bool Step(const EventFrame& frame) override;
    bool GoesOnByItself() const override { return true; }

    CEventSound sound;
};

// Asks for the automatic save. One that persists keeps the focus until the player has left its trigger.
class CEvtSave final : public CEvent {
public:
    CEvtSave(const EventServices& services, const EventDesc& desc) : CEvent(services, desc) {}

private:
    bool Step(const EventFrame& frame) override;
    bool GoesOnByItself() const override { return true; }
};
