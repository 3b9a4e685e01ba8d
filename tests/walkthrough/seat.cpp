#include "walkthrough/seat.h"

#include <utility>

#include "platform/testing.h"
#include "shell/input_router.h"

namespace {

constexpr double kTickSeconds = 1e-5;
constexpr int kSoundRate = 44100;
constexpr int kPixelsPerMouseStep = 2;

}  // namespace

void CSeat::Take(std::function<void()> play) {
    plat::test::UseManualClock();
    plat::test::AdvancePerFrame(kFrameSeconds);
    // The scheduler waits for time to pass, also where no picture is shown.
    clockwork.onTick = [](CTask&) { plat::test::Advance(kTickSeconds); };
    clockwork.StartAfter(-1);
    plat::test::PullSound(0);
    plat::test::OnFrame([this](int) { OnPicture(); });
    player = std::thread([this, play = std::move(play)] {
        playersTurn.acquire();
        play();
        hasLeft = true;
        gamesTurn.release();
    });
}

void CSeat::OnPicture() {
    plat::test::PullSound(static_cast<int>(kSoundRate * kFrameSeconds));  // or no voice would ever end
    if (hasLeft) {
        return;
    }
    ++frames;
    playersTurn.release();
    gamesTurn.acquire();
    if (hasLeft) {
        player.join();
        clockwork.Stop();
        plat::test::CloseWindow();
    }
}

void CSeat::NextFrame() {
    gamesTurn.release();
    playersTurn.acquire();
    watch();
}

void CSeat::Wait(double seconds) {
    for (const double end = Seconds() + seconds; Seconds() < end;) {
        NextFrame();
    }
}

void CSeat::Await(const std::string& what, const std::function<bool()>& done, double seconds) {
    Repeat(
        what, done, [this] { NextFrame(); }, seconds);
}

void CSeat::Repeat(const std::string& what, const std::function<bool()>& done, const std::function<void()>& act,
                   double seconds) {
    const double end = Seconds() + seconds;
    while (!done()) {
        if (Seconds() > end) {
            throw Stuck("waited in vain for " + what);
        }
        act();
    }
}

void CSeat::Hold(Scan key, bool down) {
    const int code = static_cast<int>(key);
    if (std::exchange(held[code], down) != down) {
        plat::test::Key(code, down);
    }
}

void CSeat::Tap(Scan key) {
    for (const bool down : {true, false}) {
        Hold(key, down);
        NextFrame();
    }
}

void CSeat::Click(MouseButton button) {
    for (const bool down : {true, false}) {
        plat::test::Button(static_cast<int>(button), down);
        NextFrame();
    }
}

void CSeat::ClickAt(POINT place) {
    const POINT from = GetMousePosition();
    plat::test::Mouse((place.x - from.x) / kPixelsPerMouseStep, (place.y - from.y) / kPixelsPerMouseStep);
    NextFrame();
    Click(MouseButton::kLeft);
}
