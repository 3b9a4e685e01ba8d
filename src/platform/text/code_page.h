// 8-bit texts and file names, as the player's language writes them.
#pragma once

#include <string>
#include <string_view>

namespace plat {

// The character that a byte stands for in the system's code page.
char16_t FromCodePage(char byte);
// The same in the western one, whatever the player's language.
char16_t FromWesternCodePage(char byte);

// Valid UTF-8 as it stands, anything else byte by byte.
std::u16string Decode(std::string_view text, char16_t (*fromByte)(char));

}  // namespace plat
