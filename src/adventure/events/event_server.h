// The event server: it keeps all events by area and scope, and tests those of the current area in every frame.
//
// The first event that reports itself in progress gets the focus, and no other is tested until it lets go. Whenever the
// server takes the focus away, the event gives the player's lock back.
#pragma once

#include <cstdint>
#include <memory>

#include "adventure/events/descriptions.h"
#include "adventure/events/early_press.h"
#include "adventure/events/event.h"
#include "adventure/linker.h"
#include "adventure/talk/option_desc.h"

class CEvtDial;
class CEvtMulti;

class CSrvEvt {
public:
    // The world must outlive it.
    explicit CSrvEvt(CEng& world);
    CSrvEvt(const CSrvEvt&) = delete;
    CSrvEvt& operator=(const CSrvEvt&) = delete;
    ~CSrvEvt();

    // For the engine to execute. Doing so may add more, as a dialogue that is stopped closes.
    RequestQueue requests;
    StoryPosition position;  // to which new events belong
    EventContext context;    // as dialogues added from now on see it

    // --- Adding. False when the area has an event of that scope and id already, or a GIVE or USE names no item.

    bool AddPickEvent(const EventDesc& desc);
    // Placed by distance only. Without a trigger entity, which is the corpse: a warning and false.
    bool AddPickCadEvent(const EventDesc& desc);
    bool AddExploreEvent(const EventDesc& desc);
    bool AddCommentEvent(const EventDesc& desc);
    bool AddSoundEvent(const EventDesc& desc);
    bool AddSaveEvent(const EventDesc& desc);
    bool AddActionEvent(const EventDesc& desc);
    bool AddGiveEvent(const EventDesc& desc);
    bool AddUseEvent(const EventDesc& desc);
    bool AddGiveMultiEvent(const EventDesc& desc);
    bool AddUseMultiEvent(const EventDesc& desc);
    // To the group of that id in the sub-event's scope: the one in `desc.area`, else the first of any area.
    bool AddSubGiveEvent(int32_t group, const EventDesc& desc);
    bool AddSubUseEvent(int32_t group, const EventDesc& desc);

    bool AddDialEvent(const DialogueDesc& desc);
    bool AddDialOption(Scope scope, int32_t dialogue, int32_t dialogueArea, const OptionDesc& option);

    // --- Finding: the first of that id, or null.

    CEvent* FindEvent(int32_t id) const { return events.Find(id); }
    CEvent* FindEventInArea(int32_t id, int32_t inArea) const { return events.FindInArea(id, inArea); }
    CEvent* FindScopedEvent(Scope scope, int32_t id) const { return events.Find(scope, id); }
    // Null too when that event is no dialogue.
    CEvtDial* FindDialogue(int32_t id) const;
    CEvtDial* FindDialogue(int32_t id, int32_t inArea) const;
    // The one of the current area, else the first.
    CEvtDial* FindNearestDialogue(int32_t id) const;
    CEvent* Focus() const { return focus; }
    bool HasDialogueFocus() const { return focus && focus->NeedsCancelNotice(); }

    // --- Playing

    EventResult Update(const EventFrame& frame);
    // From now on Update plays this event alone. `sub` is that of the moment's CBJInfo.
    bool StartReplay(int32_t event, int32_t sub);
    bool IsReplaying() const { return replayed != nullptr; }

    // The world has entered the area, or has built the current one anew.
    void SetArea(int32_t newArea);
    // Deletes the events of the current chapter, of the current quest and its chapters, or all.
    void Close(Scope scope);
    void CloseChapter() { Close(Scope::kChapter); }
    void CloseQuest() { Close(Scope::kQuest); }

    // The block "SrvEvt". Restore begins inside it, when the scripts have added their events again, and leaves the
    // reader before its end.
    bool Save() const;
    bool Restore();

private:
    template <typename Kind, typename Desc, typename... More>
    bool Register(const Desc& desc, More... more);
    template <typename Kind>
    bool AddSub(int32_t group, const EventDesc& desc);
    CEvtMulti* FindGroup(Scope scope, int32_t id, int32_t likelyArea) const;

    EventResult Scan(EventFrame frame);
    void TakeFocusAway();
    bool RestoreEvent();

    std::unique_ptr<CSndBank> soundBank;
    EventServices services;
    CLinkerList<CEvent> events;
    int32_t area = kNone;
    CEvent* focus = nullptr;
    CEvent* replayed = nullptr;
    int32_t replayedSub = kNone;
    CEarlyPress earlyPress;  // that nothing has answered yet
};
