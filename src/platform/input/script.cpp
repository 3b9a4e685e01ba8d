#include "platform/input/script.h"

#include <cstdio>
#include <cstdlib>
#include <fstream>
#include <functional>
#include <map>
#include <sstream>
#include <string>

#include "platform/testing.h"

namespace {

// Whoever wrote the script must not take the run for a success.
[[noreturn]] void Fail(const std::string& what) {
    std::fprintf(stderr, "PLAT_SCRIPT: %s\n", what.c_str());
    std::_Exit(EXIT_FAILURE);
}

// Each line is "frame N" and one of:
//   key CODE down|up|tap [CHARACTER]     a DirectInput key code; a tap lets go at the next frame
//   mouse DX DY [WHEEL]
//   button INDEX down|up|tap
//   activate 0|1
//   disc FOLDER                          puts a disc in; without a folder it takes it out
//   shot FILE.png
//   close                                as the window's close button does
struct Script {
    bool exists = false;
    std::multimap<int, std::string> lines;

    Script() {
        const char* file = std::getenv("PLAT_SCRIPT");
        exists = file && *file;
        if (!exists) {
            return;
        }
        std::ifstream in(file);
        if (!in) {
            Fail(std::string("cannot read ") + file);
        }
        for (std::string line; std::getline(in, line);) {
            std::istringstream words(line);
            std::string word, command;
            int frame = 0;
            if (words >> word >> frame && word == "frame" && std::getline(words >> std::ws, command)) {
                lines.emplace(frame, command);
            } else if (!word.empty() && word[0] != '#') {
                Fail("\"" + line + "\" is no line of a script");
            }
        }
    }
};

Script& TheScript() {
    static Script& script = *new Script;
    return script;
}

// Reads "down", "up" or "tap"; a tap's release waits for the next frame.
void Press(std::istream& words, int frame, const std::string& releaseLine, const std::function<void(bool)>& press) {
    std::string how;
    words >> how;
    if (how != "down" && how != "up" && how != "tap") {
        Fail("\"" + how + "\" is not down, up or tap");
    }
    press(how != "up");
    if (how == "tap") {
        TheScript().lines.emplace(frame + 1, releaseLine);
    }
}

void Run(const std::string& line, int frame) {
    using namespace plat::test;
    std::istringstream words(line);
    std::string command, text;
    int a = 0, b = 0, c = 0;
    words >> command;
    if (command == "key") {
        words >> a;
        Press(words, frame, "key " + std::to_string(a) + " up", [&](bool down) {
            words >> text;
            Key(a, down, text.empty() ? '\0' : text[0]);
        });
    } else if (command == "mouse") {
        words >> a >> b >> c;
        Mouse(a, b, c);
    } else if (command == "button") {
        words >> a;
        Press(words, frame, "button " + std::to_string(a) + " up", [&](bool down) { Button(a, down); });
    } else if (command == "activate") {
        words >> a;
        Activate(a != 0);
    } else if (command == "disc") {
        words >> text;
        SetDisc(text.empty() ? nullptr : text.c_str());
    } else if (command == "shot") {
        words >> text;
        if (!SavePng(text.c_str())) {
            Fail("cannot write " + text);
        }
    } else if (command == "close") {
        CloseWindow();
    } else {
        Fail("no command \"" + command + "\"");
    }
}

}  // namespace

namespace plat {

bool HasScript() {
    return TheScript().exists;
}

void PlayScript(int frame) {
    // Two pictures of different threads can be shown as one: catch up with the frames between.
    auto& lines = TheScript().lines;
    while (!lines.empty() && lines.begin()->first <= frame) {
        const std::string line = lines.begin()->second;
        lines.erase(lines.begin());
        Run(line, frame);
    }
}

}  // namespace plat
