#include "movie/movie_log.h"

#include <cstdarg>

#include "base/debug_trace.h"

void MovieLog(const char* format, ...) {
    va_list arguments;
    va_start(arguments, format);
    DebugOutput((FormatTextV(format, arguments) + "\n").c_str());
    va_end(arguments);
}
