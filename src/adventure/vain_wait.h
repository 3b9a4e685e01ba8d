#pragma once

#include <cstdint>
#include <string_view>

class CObjMan;

// The entity will not play that state any more: it is gone, switched off or dead, or has come to rest somewhere else,
// as when a script has pulled it out of its animation.
bool IsWaitInVain(const CObjMan& objects, int32_t entity, std::string_view state);
