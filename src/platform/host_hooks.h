// What the display half of the layer and the rest tell each other. Internal to src/platform.
#pragma once

#include <string>

#include "platform/types.h"

namespace plat {

struct HostHooks {
    // Shows a message box on the real desktop and returns the button's number (IDOK ...); 0 when the host shows none.
    // Texts are UTF-8. Null until a display is open.
    int (*messageBox)(HWND owner, const std::string& text, const std::string& title, UINT style) = nullptr;
};
HostHooks& Host();

// To be called for each picture shown: it moves a clock that a test has stopped (plat::test::AdvancePerFrame).
void FramePassed();

// True when PLAT_HEADLESS=1: SDL runs on its dummy drivers.
bool IsHeadless();

}  // namespace plat
