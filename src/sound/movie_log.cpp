#include "sound/movie_log.h"

#include <cstdarg>
#include <cstdio>
#include <cstring>

#include "base/debug_trace.h"

std::atomic<int32_t> g_MovieLogUsers{0};

void MovieLog(const char* format, ...) {
    if (g_MovieLogUsers <= 0) {
        return;
    }
    char line[4096];
    va_list arguments;
    va_start(arguments, format);
    std::vsnprintf(line, sizeof line - 1, format, arguments);
    va_end(arguments);
    std::strcat(line, "\n");
    DebugOutput(line);
}
