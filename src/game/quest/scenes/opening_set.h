// What stands in the opening: its cast, events, dialogue and combat. The decor and the catalog know the same numbers.
//
// Each of the two ways through the game has a token, which the pupil picks up and gives to the master to choose that
// way, and a window, where he finds a clue to ask him about.
#pragma once

#include <cstdint>

class CAEngine;

namespace opening {

constexpr int32_t kDialogue = 14;
constexpr int32_t kFirstTalk = 1;    // its STAND option
constexpr int32_t kLookAtDummy = 7;  // an event, as is the next
constexpr int32_t kStrikeDummy = 21;
constexpr int32_t kFight = 1;  // the combat, and the fight list that leads to it

struct Way {
    bool paladin;
    int32_t farewellLine;

    struct {
        int32_t entity, box, item;
        int32_t lookEvent, lookLine;  // before the first talk
        int32_t pickEvent, giveEvent;
    } token;

    // One of its four events is on at a time.
    struct {
        int32_t trigger;
        int32_t marker, box;  // an unseen entity to look at
        int32_t clue, answerLine;
        int32_t firstLook;   // no window was looked through yet
        int32_t secondLook;  // the other one was
        int32_t lookAfterTalk, lineAfterTalk;
        int32_t lookAfterAsking, lineAfterAsking;
    } window;
};

constexpr Way kWays[] = {
    {.paladin = true,
     .farewellLine = 30,
     .token = {.entity = 427, .box = 4, .item = 145, .lookEvent = 3, .lookLine = 31, .pickEvent = 1, .giveEvent = 8},
     .window = {.trigger = 2,
                .marker = 573,
                .box = 10,
                .clue = 87,
                .answerLine = 21,
                .firstLook = 6,
                .secondLook = 16,
                .lookAfterTalk = 18,
                .lineAfterTalk = 35,
                .lookAfterAsking = 20,
                .lineAfterAsking = 37}},
    {.paladin = false,
     .farewellLine = 29,
     .token = {.entity = 428, .box = 3, .item = 144, .lookEvent = 4, .lookLine = 32, .pickEvent = 2, .giveEvent = 9},
     .window = {.trigger = 1,
                .marker = 572,
                .box = 9,
                .clue = 88,
                .answerLine = 20,
                .firstLook = 5,
                .secondLook = 15,
                .lookAfterTalk = 17,
                .lineAfterTalk = 36,
                .lookAfterAsking = 19,
                .lineAfterAsking = 38}},
};

// False, after a warning, without the decor.
bool BuildSet(CAEngine& engine);

}  // namespace opening
