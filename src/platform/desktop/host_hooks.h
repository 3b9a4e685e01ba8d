// What the display half of the layer and the rest tell each other. Internal to src/platform.
#pragma once

namespace plat {

// To be called for each picture shown: it moves a clock that a test has stopped (plat::test::AdvancePerFrame).
void FramePassed();

// True when PLAT_HEADLESS=1: SDL runs on its dummy drivers.
bool IsHeadless();

}  // namespace plat
