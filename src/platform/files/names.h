// File names that mean the same.
#pragma once

#include <string_view>

namespace plat {

// Case does not count, nor how an accent is spelled: the game's texts have it in a code page and most disks in UTF-8,
// where it may stand for itself behind its letter.
bool IsSameName(std::string_view a, std::string_view b);

}  // namespace plat
