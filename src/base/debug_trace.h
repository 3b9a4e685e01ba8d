// Diagnostics for the developer. Nothing of it reaches the player.
#pragma once

#include <ostream>
#include <streambuf>

// Hands each finished line to the trace sink. Flushing sends nothing: a line waits for its line feed.
class CDebugTraceBuf : public std::streambuf {
public:
    static constexpr int capacity = 1024;  // a longer line is sent in pieces

    void FlushLine();

protected:
    int_type overflow(int_type c) override;

private:
    char lineBuffer[capacity];
    int current = 0;
};

void DebugOutput(const char* text);            // to the system's debugger output
extern void (*g_TraceSink)(const char* text);  // DebugOutput from the start
extern std::ostream DebugTrace;
