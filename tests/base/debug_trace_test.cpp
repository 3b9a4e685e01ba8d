#include "base/debug_trace.h"

#include <gtest/gtest.h>

#include <string>
#include <vector>

namespace {

std::vector<std::string> sent;

TEST(DebugTrace, SendsFinishedLinesAndLongOnesInPieces) {
    g_TraceSink = [](const char* text) { sent.emplace_back(text); };
    DebugTrace << "abc\nde" << std::flush;
    EXPECT_EQ(sent, std::vector<std::string>{"abc\n"});
    DebugTrace << std::endl;
    EXPECT_EQ(sent.back(), "de\n");

    const std::string line(2000, 'x');
    sent.clear();
    DebugTrace << line << '\n';
    EXPECT_EQ(sent, (std::vector<std::string>{line.substr(0, 1023), line.substr(1023) + "\n"}));
}

}  // namespace
