// What the movie player has to say to a developer.
#pragma once

#include "base/str.h"

void MovieLog(const char* format, ...) PRINTF_FORMAT(1, 2);
