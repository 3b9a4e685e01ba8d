// What a script says about one option of a dialogue. Words in capitals are the script's keywords.
#pragma once

#include <cstdint>
#include <vector>

#include "adventure/dial_exchange.h"
#include "adventure/events/descriptions.h"

// The numbers are those of the saves and of the game database.
enum class OptionKind : int32_t {
    kStand = 0,           // STAND: the first talk; a FIN follows it at once
    kReturn = 1,          // RETOUR: the player has come back
    kFin = 2,             // FIN: there is nothing else to say
    kSubject = 3,         // SUJET: he shows the subject that has the option's id
    kGive = 4,            // GIVE: he gives the object that has its id
    kUse = 5,             // USE: he uses that object
    kTestPassed = 6,      // RET_TC_P: after the test of the SUJET or GIVE of the same id
    kTestFailed = 7,      // RET_TC_N
    kAction = 8,          // ACTION: the partner asks for a deed, which a script reports
    kActionDone = 9,      // RET_ACT_P: after the ACTION of the same id
    kActionNotDone = 10,  // RET_ACT_N
    kAskObject = 11,      // ACTOBJ: the partner asks for the object that has its id
    kObjectBrought = 12,  // RET_AOB_P
    kObjectMissing = 13,  // RET_AOB_N
};

constexpr int kOptionKindCount = 14;

// For numbers that come from a file.
constexpr bool IsOptionKind(uint32_t number) {
    return number < kOptionKindCount;
}

struct OptionDesc {
    OptionKind kind = OptionKind::kStand;
    int32_t id = kNone;
    std::vector<CDialExchange> exchanges = {};  // TALK
    bool active = true;                         // STATUS
    bool endsDialogue = false;                  // BREAK
    int32_t attackFightList = kNone;            // ATTACK: its first combat starts when the option ends
    int32_t offeredFightList = kNone;           // FIGHT: the player may open it during the last reply
    int32_t gameEntry = kNone;                  // BASEJEU
    int32_t docEntry = kNone;                   // BASEDOC
    int32_t testValue = kNone;                  // TEST of a SUJET or GIVE: the line that greets him in the fight zone

    // Of a GIVE or USE.
    SoundDesc sound = {};
    int32_t effect = kNone;
    Height height = Height::kMiddle;  // GIVE only
    AnimationDesc animation = {};     // these three USE only
    int32_t accessory = kNone;        // ACCESS: the thing in his hand
    UseTiming timing = {};
};
