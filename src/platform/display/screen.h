// The desktop of the layer, and the picture on it that the player sees.
#pragma once

#include <cstddef>
#include <cstdint>
#include <span>

#include "platform/ddraw.h"

namespace plat::screen {

struct Mode {
    int width, height;
};
// Full-screen modes, all of 16 bits.
std::span<const Mode> Modes();

Mode Size();
DDPIXELFORMAT Format();
void EnterFullscreen();
void SetMode(Mode mode);
// Back to the plain desktop and its size.
void LeaveFullscreen();

// Showing a picture takes two steps. Take copies the desktop's pixels, all of them in full screen and else the part
// under the shown window; its caller keeps them still meanwhile. Show brings the copy before the player's eyes, then
// waits for the next 1/60 s where somebody watches. Any thread may call both; the host's window follows on the main
// thread.
void Take(const uint8_t* pixels, ptrdiff_t pitch, Mode size);
void Show();

// The main thread's part of Show. It also keeps the host's window as it should be.
void Update();
// Waits for the next 1/60 s, where somebody watches.
void WaitForFrame();
// True where pictures and pauses take their real time: with a display, or under a script.
bool IsPaced();

}  // namespace plat::screen
