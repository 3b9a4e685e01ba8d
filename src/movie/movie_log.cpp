#include "movie/movie_log.h"

#include <cstdarg>

#include "base/debug_trace.h"

std::atomic<int32_t> g_MovieLogUsers{0};

void MovieLog(const char* format, ...) {
    if (g_MovieLogUsers <= 0) {
        return;
    }
    va_list arguments;
    va_start(arguments, format);
    DebugOutput((FormatTextV(format, arguments) + "\n").c_str());
    va_end(arguments);
}
