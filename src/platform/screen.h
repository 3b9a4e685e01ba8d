// The desktop of the layer, and the picture on it that the player sees.
#pragma once

#include <cstddef>
#include <cstdint>
#include <functional>
#include <span>
#include <vector>

#include "platform/ddraw.h"

namespace plat::screen {

struct Mode {
    int width, height;
};
// Full-screen modes, all of 16 bits.
std::span<const Mode> Modes();

Mode Size();
DDPIXELFORMAT Format();
// The full screen with this mode, or the plain desktop.
void EnterFullscreen();
void SetMode(Mode mode);
void LeaveFullscreen();

// Shows the desktop, whole in full screen and else the part under the shown window; then waits for the next 1/60 s
// where somebody watches. Any thread may call it; the host's window follows on the main thread.
void Present(const uint8_t* pixels, ptrdiff_t pitch);
// The main thread's part: shows a picture that another thread presented, and keeps the host's window as it should be.
void Update();
// Waits for the next 1/60 s, where somebody watches.
void WaitForFrame();
// True where pictures and pauses take their real time: with a display, or under a script.
bool IsPaced();

}  // namespace plat::screen
