// A dialogue: somebody who notices the player, attends to him while he is near, and goes back to his own business.
//
//     armed -> noticing -> running (open) <-> performing (an option plays, the player is locked)
//                  |          |
//                  +--> turning back -> going back -> armed
#pragma once

#include <cstdint>

#include "adventure/events/early_press.h"
#include "adventure/events/event.h"
#include "adventure/talk/conversation.h"

class CEvtDial final : public CEvent {
public:
    CEvtDial(const EventServices& services, const DialogueDesc& desc, const EventContext& inventories);

    int32_t Partner() const { return trigger.entity; }
    void AddOption(const OptionDesc& desc) { conversation.AddOption(desc); }
    // The first of that id, or null. The scripts switch and ask the option itself.
    CSubDial* FindOption(OptionKind kind, int32_t option) const { return conversation.FindOption(kind, option); }

    // While it is in progress, switching off waits for its next test, or until the partner has gone back.
    void SetActive(bool on) override;
    EventResult Test(const EventFrame& frame) override;
    bool NeedsCancelNotice() const override { return true; }

    // --- For the engine

    // The player is back from the fight zone: the next talk answers his test.
    void Interrupt(bool testPassed);
    // A fight begins: it closes and switches off at once. The option that plays counts as played.
    void Stop();
    // The answer to request::SendPartnerBack.
    void PartnerIsBack() { partnerIsBack = true; }

private:
    bool Step(const EventFrame& frame) override;
    bool ReplayStep(const EventFrame& frame, int32_t sub) override;
    void Break() override;
    bool IsSwitchingOff() const override { return switchOffPending || CEvent::IsSwitchingOff(); }
    void Resume() override;
    bool SaveExtra() const override { return conversation.Save(); }
    bool RestoreExtra() override;

    // One for each status.
    void Watch(const EventFrame& frame);
    void Notice(const EventFrame& frame);
    void TurnBack();
    void GoBack();
    void Listen(const EventFrame& frame);
    void Perform(const EventFrame& frame, bool proceed);

    bool IsWaitingForPartner() const;
    bool IsPartnerThere(const EventFrame& frame) const;
    bool IsPartnerPlayed(const EventFrame& frame) const;
    bool HasPartnerErrand() const;
    bool IsPartnerWalking() const;
    bool HasPartnerOwnBusiness() const;
    bool IsPartnerAtOwnBusiness() const;
    void SendPartnerBack();
    void RestPartner();
    void ApplySwitchOff();

    const CEvtTrigger talkZone;
    CConversation conversation;
    bool partnerIsBack = false;
    bool switchOffPending = false;
    float waitedSeconds = 0.0f;  // for the partner, without a break
    CEarlyPress earlyPress;      // or one while the partner still turns to the player
    CLineTimer replayedLine;     // in a replay nobody presses the return key
};
