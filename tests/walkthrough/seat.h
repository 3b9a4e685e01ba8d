// The player's seat: his keys, his mouse and his patience.
//
// The game keeps the main thread and all its loops, modal ones included. The player has a thread of his own, so that
// what he does reads as straight code. They take turns, one for each picture shown, and never run at the same time.
#pragma once

#include <cstdint>
#include <functional>
#include <semaphore>
#include <stdexcept>
#include <string>
#include <thread>

#include "framework/scheduler.h"
#include "platform/types.h"

// What the player throws when the game is not as he expects it.
struct Stuck : std::runtime_error {
    using std::runtime_error::runtime_error;
};

// As the keyboard reports them.
enum class Scan {
    kEscape = 1,
    kReturn = 28,
    kShift = 42,
    kSpace = 57,
    kUp = 200,
    kLeft = 203,
    kRight = 205,
    kDown = 208,
    kDelete = 211
};
enum class MouseButton { kLeft, kRight };

class CSeat {
public:
    static constexpr double kFrameSeconds = 0.1;

    // Puts the game on the manual clock. `play` begins with its first picture; when it returns, the window is closed.
    void Take(std::function<void()> play);
    // Called in each of the player's turns, before he acts.
    std::function<void()> watch;

    // --- For `play`

    void NextFrame();
    void Wait(double seconds);
    // Lets frames pass. Throws Stuck, with `what`, after that much of the game's time.
    void Await(const std::string& what, const std::function<bool()>& done, double seconds = 30);
    // The same, but does something in between.
    void Repeat(const std::string& what, const std::function<bool()>& done, const std::function<void()>& act,
                double seconds = 30);
    double Seconds() const { return frames * kFrameSeconds; }

    void Hold(Scan key, bool down);
    void Tap(Scan key);
    void Click(MouseButton button);
    void ClickAt(POINT place);

private:
    void OnPicture();

    CTask clockwork;
    std::thread player;
    std::binary_semaphore playersTurn{0};
    std::binary_semaphore gamesTurn{0};
    bool hasLeft = false;
    int32_t frames = 0;
    bool held[256] = {};
};
