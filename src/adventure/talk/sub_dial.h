// One option of a dialogue: a few exchanges of line and reply, and what follows from them.
#pragma once

#include <cstdint>
#include <memory>

#include "adventure/engine_request.h"
#include "adventure/talk/option_desc.h"

class CGesture;
struct EventServices;

// What an option knows of the dialogue that holds it.
struct OptionOwner {
    const EventServices& services;
    int32_t dialogue;
    int32_t entity;  // the second actor of a replay
    EventContext inventories;
};

// The numbers are those of the saves.
enum class OptionStatus : uint32_t {
    kIdle = 0,
    kLine = 1,     // the player's line is shown
    kReply = 2,    // the partner's
    kGesture = 4,  // all is said, but the player is still giving or using
    kEnded = 5,    // until Reset. RETOUR, FIN, RET_ACT_N and RET_AOB_N are idle again instead
};

class CSubDial {
public:
    const OptionDesc desc;
    bool offersFight = true;  // the scripts' OPTC switch; a GIVE or USE heeds neither
    bool attacks = true;      // their ATT switch
    bool actDone = false;     // of an ACTION: a script has reported the deed

    CSubDial(const OptionOwner& owner, const OptionDesc& desc);
    ~CSubDial();

    bool IsActive() const { return active; }
    void SetActive(bool on) { active = on; }
    OptionStatus Status() const { return status; }
    bool IsDone() const { return once; }  // it has been played, at any time
    uint32_t Count() const { return count; }
    // One that has ended can be played again, with both switches on. False, and nothing changes, for any other.
    bool Reset();

    // --- For the dialogue

    // What it asks of the engine, until the dialogue takes it.
    RequestQueue requests;
    // The text that the last Start or Step brought up, or kNone.
    int32_t lineText = kNone;
    int32_t replyText = kNone;

    // False for one that has ended.
    bool Start(int32_t player);
    // `proceed` moves on to the next text. False when it is over.
    bool Step(int32_t player, bool proceed);
    bool HasPlayerAnimation() const { return gesture != nullptr; }
    bool IsTestDue() const { return testDue; }
    // Stops it where it is, as if it had never started: its text, its offer and its gesture go.
    void Break();
    // The same, but it counts as played. One that has taken an object still makes its gifts and its entries.
    void CutShort(int32_t player);
    // Counts it as played. False for one that has ended.
    bool MarkDone();
    // How the game database names it: its kind in the high half, its id in the low one.
    int32_t ReplayNumber() const;

    // The block "SubDial". One that was playing comes back idle.
    bool Save() const;
    bool Restore();

private:
    bool IsTalking() const { return status == OptionStatus::kLine || status == OptionStatus::kReply; }
    void ShowLine();
    void ShowReply();
    void MakeGifts();
    void LeaveExchange(int32_t player);
    void RecordEntries(int32_t player);
    void WithdrawOffer();
    void EndTalk();
    void Attack();

    const OptionOwner owner;
    std::unique_ptr<CGesture> gesture;  // of a GIVE or USE
    bool active;
    OptionStatus status = OptionStatus::kIdle;
    size_t exchange = 0;
    uint32_t exchangesHeard = 0;  // before it was broken off: their gifts are not made twice
    bool once = false;
    uint32_t count = 0;
    bool testDue = false;
    bool offerStands = false;
};
