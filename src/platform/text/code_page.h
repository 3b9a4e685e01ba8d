// 8-bit texts and file names, as the player's language writes them.
#pragma once

namespace plat {

// The character that a byte stands for in the system's code page.
char16_t FromCodePage(char byte);

}  // namespace plat
