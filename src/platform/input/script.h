// PLAT_SCRIPT: plays a file of keys, clicks and screen shots by frame number.
#pragma once

namespace plat {

// To be called with the number of each picture shown, from 1.
void PlayScript(int frame);
bool HasScript();

}  // namespace plat
