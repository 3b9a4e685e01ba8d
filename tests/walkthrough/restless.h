// The restless player: he presses and clicks whatever comes to his mind, begins errands and drops them halfway, and
// now and then keeps still to see whether the game comes back to him. The same seed gives the same game.
#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <random>

#include "walkthrough/legs.h"
#include "walkthrough/pointer.h"
#include "walkthrough/seat.h"

class CRestlessPlayer {
public:
    CRestlessPlayer(CSeat& seat, uint32_t seed);
    ~CRestlessPlayer();

    // Throws when the heroine leaves the floor, or does not obey again after a rest.
    void Play(int32_t whimCount);

private:
    struct Whim {
        const char* name;
        int32_t weight;
        void (CRestlessPlayer::*follow)();
    };
    static const Whim kWhims[];

    void FollowAWhim();
    void Watch();

    void TapGameKey();
    void TapAnyKey();
    void HoldKey();
    void Mash();
    void Pause();
    void SwitchWindows();
    void Dawdle();
    void ChangeFrameRate();
    void ClickAnywhere();
    void RightClick();
    void Drag();
    void ClickWidget();
    void UseItem();
    void VisitSomebody();
    void VisitPlace();
    void SaveAndLoad();

    void Rest();
    bool TurnsWhenTold();
    void LetGo();
    void HelpTheGameOn();
    void ReturnToGame();

    int32_t Below(size_t limit) { return static_cast<int32_t>(random() % limit); }
    bool OneIn(int32_t times) { return Below(times) == 0; }
    template <class Things>
    auto AnyOf(const Things& things) {
        return *(std::begin(things) + Below(std::size(things)));
    }

    CSeat& seat;
    CLegs legs{seat};
    CPointer pointer{seat};
    const std::function<void()> formerWatch;
    std::mt19937 random;

    std::optional<double> boredAt;  // the seat's seconds, while he follows a whim
    int32_t framesOffTheFloor = 0;
};
