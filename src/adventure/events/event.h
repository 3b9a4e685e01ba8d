// An event: a piece of play that is bound to a place. This is what all kinds share.
//
// An event is armed until the player meets its conditions, then in progress for some frames, then armed again or
// finished. It changes the game only by the requests that it queues.
#pragma once

#include <cstdint>

#include "adventure/adv_object.h"
#include "adventure/events/comment_phase.h"
#include "adventure/events/descriptions.h"
#include "adventure/events/event_frame.h"
#include "adventure/events/props.h"
#include "adventure/player_lock.h"

// The numbers are those of the saves.
enum class EventStatus : uint32_t {
    kArmed = 0,
    kRunning = 1,      // of a dialogue: the conversation is open
    kNoticing = 2,     // a dialogue's partner leaves what he was doing
    kTurningBack = 3,  // he turns to his own target again
    kGoingBack = 4,    // and takes up what he was doing
    kPerforming = 5,   // the player gives or uses something, or an option plays
    kSecondMove = 6,   // of taking something
    kThirdMove = 8,
    kFinished = 15,
};

class CEvent : public CAdvObject {
public:
    EventStatus Status() const { return status; }
    bool IsInProgress() const { return status != EventStatus::kArmed && status != EventStatus::kFinished; }
    uint32_t Count() const { return count; }  // of its completions
    bool IsCommentRunning() const { return commentPhase.IsRunning(); }

    // While it holds its camera it stays on until its next test, which gives the camera back.
    void SetActive(bool on) override;
    // Of a group: the id of the sub-event that completed last, and the switch of one.
    virtual int32_t GetSubSelection() const { return 0; }
    virtual bool EnableSub(int32_t /*sub*/, bool /*on*/) { return false; }

    // --- For the server. The frame has a player.

    virtual EventResult Test(const EventFrame& frame);
    // Plays it once more for the game database, wherever the player stands; he is not locked and nothing is recorded.
    EventResult ReplayTest(const EventFrame& frame, int32_t sub);
    // The interface shows something while it has the focus, and must be told when it loses it.
    virtual bool NeedsCancelNotice() const { return false; }
    // It is stepped no further: the player is free again, and it is armed. One whose objects have changed hands cannot
    // happen again, so it counts as completed and makes its database entries.
    void Abandon();
    // The same, and its comment ends.
    void Silence();
    // The world no longer holds its area.
    void LeaveArea();

    // The block "Event". `withPlace` adds its area and scope, which tell it from others of its id.
    bool Save(bool withPlace) const;
    // From the block that the reader is in. What was in progress comes back as after Abandon; a comment begins anew.
    bool Restore();

protected:
    CEvent(const EventServices& services, const EventDesc& desc);

    // One frame of the kind's own behaviour. True keeps the focus.
    virtual bool Step(const EventFrame& frame) = 0;
    // One frame of its replay; true at the end. A kind that shows nothing is at the end at once.
    virtual bool ReplayStep(const EventFrame& /*frame*/, int32_t /*sub*/) { return true; }
    // It waits for no animation, so it can go on after any interruption.
    virtual bool GoesOnByItself() const { return false; }
    // While in progress: its objects have changed hands.
    virtual bool HasHandedOver() const { return false; }
    // While in progress: lets go of what the kind holds.
    virtual void Break() {}
    // It is still on, but was told to switch off.
    virtual bool IsSwitchingOff() const { return disablePending; }
    // After a restore that found it in progress.
    virtual void Resume();
    virtual bool SaveExtra() const { return true; }
    virtual bool RestoreExtra() { return true; }

    // One try: it waits for the delay, rolls the dice and looks where the player stands. A replay always succeeds.
    // The action key serves for many things, so a press is a try only in the event's place, and the first need not
    // wait.
    bool TryTrigger(const EventFrame& frame);
    bool IsPlayerAtRest(const EventFrame& frame) const;
    void LockPlayer();
    void BeginComment() { commentPhase.Begin(comment); }
    void GiveItems(const std::vector<InventoryItem>& items);
    // For the replay, whose second actor is `shown`. A kind that hands over before its end does it as it begins: what
    // cuts it short may already have left the area.
    void NoteMoment(int32_t player, int32_t shown = kNone);
    // Notes the moment, makes the database entries, frees the player and counts.
    void Complete(const EventFrame& frame, int32_t shown = kNone);
    // A step of a replay that ends with the event's completion.
    bool StepCompletes(const EventFrame& frame);

    // Parts of Test. The first is true when it has just switched the event off.
    bool ApplyPendingDisable();
    void FollowTriggerWithCamera(const EventFrame& frame);

    const EventServices& services;
    CObjMan& objects;
    const CEvtTrigger trigger;
    const bool persist;
    EventStatus status = EventStatus::kArmed;
    bool replaying = false;
    CPlayerLock lock;

private:
    friend class CEvtMulti;

    bool IsPlayerInPlace(const EventFrame& frame) const;
    bool IsCameraSpent(const EventFrame& frame) const;
    void RecordEntries();
    void RestoreState();
    void RestoreComment();

    const bool needsActionKey;
    const int32_t chance;
    const int32_t delay;
    const int32_t comment;
    const int32_t gameEntry;
    const int32_t docEntry;
    int32_t parent = kNone;  // the group of a sub-event

    uint32_t count = 0;
    bool wasTested = false;  // its time begins with its first test
    float sinceTry;          // seconds
    bool disablePending = false;
    CBJInfo moment;
    CEventCamera camera;
    CCommentPhase commentPhase;
};
