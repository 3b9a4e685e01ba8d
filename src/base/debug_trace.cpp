#include "base/debug_trace.h"

#include "platform/kernel.h"

void DebugOutput(const char* text) {
    OutputDebugStringA(text);
}

void (*g_TraceSink)(const char* text) = DebugOutput;

namespace {

CDebugTraceBuf traceBuffer;

}  // namespace

std::ostream DebugTrace(&traceBuffer);

void CDebugTraceBuf::FlushLine() {
    lineBuffer[current] = '\0';
    current = 0;
    (g_TraceSink ? g_TraceSink : DebugOutput)(lineBuffer);
}

CDebugTraceBuf::int_type CDebugTraceBuf::overflow(int_type c) {
    if (traits_type::eq_int_type(c, traits_type::eof())) {
        FlushLine();
        return traits_type::not_eof(c);
    }
    lineBuffer[current++] = traits_type::to_char_type(c);
    if (c == '\n' || current == capacity - 1) {
        FlushLine();
    }
    return c;
}
