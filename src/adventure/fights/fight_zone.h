// The fight zone: an interior that every quest has, where the test of a dialogue's option is played out. The player is
// taken there, walks up to one of two characters, and is brought back to where he stood with the test won or lost.
#pragma once

#include <cstdint>

#include "adventure/engine_request.h"

class CCast;
class CEng;
class CSrvEvt;

class CFightZone {
public:
    static constexpr int32_t kArea = 112;
    static constexpr int32_t kWonEvent = 5000;
    static constexpr int32_t kLostEvent = 5001;

    CFightZone(CEng& world, CSrvEvt& events) : world(world), events(events) {}

    // Gives the area its characters and events, for the open quest, and enters it. False when the decor lacks it.
    bool Prepare(CCast& cast, bool paladin);

    bool IsVisiting() const { return phase != Phase::kIdle; }  // the ways there and back included
    void Enter(const request::EnterFightZone& test, int32_t fromArea);
    // True when this event ends the visit.
    bool LeaveOn(int32_t event);
    // After each change of area: speaks the arrival line, or tells the dialogue the result. A player who has left
    // in any other way has lost.
    void Arrive(int32_t area);
    // A visit under way ends here, lost.
    void GiveUp();

private:
    enum class Phase { kIdle, kEntering, kInside, kLeaving };

    void ReportFightResult(bool passed);

    CEng& world;
    CSrvEvt& events;
    Phase phase = Phase::kIdle;
    request::EnterFightZone visit = {kNone, kNone, kNone};
    int32_t returnArea = kNone;
    int32_t returnEntry = -1;
    bool won = false;
};
