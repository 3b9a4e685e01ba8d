// What is said in a dialogue: its options, which of them comes next, and what the partner is still waiting for.
#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <vector>

#include "adventure/events/event_frame.h"
#include "adventure/talk/sub_dial.h"

class CConversation {
public:
    // What the dialogue does after a step of the playing option.
    enum class Next { kPlayOn, kListen, kClose };

    CConversation(const OptionOwner& owner, int32_t partner) : owner(owner), partner(partner) {}

    void AddOption(const OptionDesc& desc);
    // The first of that id, active or not, or null.
    CSubDial* FindOption(OptionKind kind, int32_t id) const;

    // --- Starting an option. False when there is none to start.

    // The player talks. In this order he hears: the first talk; the answer to a test, to an object or to a deed that
    // was asked for; a new request, when he has nothing left to show; else a RETOUR when he was away, or a FIN.
    bool Talk(const EventFrame& frame);
    // He shows what he has selected.
    bool Show(const EventFrame& frame);
    // The option that a CBJInfo names.
    bool Replay(const EventFrame& frame, int32_t replayNumber);

    // --- While one plays

    Next Step(const EventFrame& frame, bool proceed);
    // It ends here, and counts as played.
    void CutShort();
    // It ends here, and the player can have it again: he gets back what he gave for it.
    void TakeBack();

    // The player has gone.
    void Leave();
    bool AwaitsTest() const { return test != kNone; }
    void EndTest(bool passed);

    // The block "EvtDial". Restore begins inside it.
    bool Save() const;
    bool Restore();

private:
    using OptionList = std::vector<std::unique_ptr<CSubDial>>;

    const OptionList& ListOf(OptionKind kind) const { return options[static_cast<size_t>(kind)]; }
    template <typename Matches>
    CSubDial* FindIf(OptionKind kind, Matches matches) const;
    CSubDial* FindActive(OptionKind kind, int32_t id) const;
    CSubDial* FirstActive(OptionKind kind) const;
    bool CanShow(OptionKind kind, const CPerso& player) const;

    CSubDial* ChooseAnswer(const CPerso& player);
    bool Start(const EventFrame& frame, CSubDial* option);
    void AnimateSpeaker(const EventFrame& frame, int32_t text, int32_t speaker) const;
    void PassRequestsOn(CSubDial& option);
    void NoteEnd(CSubDial& option);
    Next Continue(const EventFrame& frame, bool endsDialogue);
    void MarkSubjects(ItemState state);
    void Queue(CEngineRequest request) const;

    const OptionOwner owner;
    const int32_t partner;
    std::array<OptionList, kOptionKindCount> options;

    CSubDial* playing = nullptr;
    int32_t talker = kNone;                // the player who began it
    OptionKind mode = OptionKind::kStand;  // kind and id of the option that plays, or played last
    int32_t sub = 0;
    bool once = false;  // the first talk has been had
    bool gone = true;   // the player was away since the last option

    // A FIN that follows the first talk closes the dialogue when that talk's STAND says so.
    bool closesAfterFin = false;

    // Ids of the options whose answer is still to come.
    int32_t test = kNone;  // he is in the fight zone for it
    int32_t testReturn = kNone;
    bool testPassed = false;
    int32_t action = kNone;
    int32_t actionObject = kNone;
};
