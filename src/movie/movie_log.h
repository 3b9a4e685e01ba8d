// What the movie player has to say to a developer.
#pragma once

#include <atomic>
#include <cstdint>

#include "base/str.h"

extern std::atomic<int32_t> g_MovieLogUsers;  // the log is on while it is above 0
void MovieLog(const char* format, ...) PRINTF_FORMAT(1, 2);
