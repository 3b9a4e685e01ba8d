// Plays the whole program by a walkthrough: a text of one verb a line, with "//" before a comment. He may look at
// anything in the game, but touches only keys and mouse. The verbs are listed in player.cpp.
#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <optional>
#include <set>
#include <span>
#include <string>
#include <vector>

#include "adventure/adventure_types.h"
#include "walkthrough/legs.h"
#include "walkthrough/pointer.h"
#include "walkthrough/seat.h"

// Somebody else takes the seat, whatever is going on just then. To get there sooner, the world is drawn very small.
struct Relief {
    std::string beat;
    double secondsLater = 0;
    std::function<void(CSeat&)> play;
};

struct Walkthrough {
    std::string file;
    // A failure leaves a picture in this file, with ".png" behind it.
    std::string picture;
    // Saves, leaves the game and loads it again at each beat.
    bool reloads = false;
    std::optional<Relief> relief = {};
};

class CPlayer {
public:
    // What he says on the standard error when all went well.
    static constexpr const char* kDone = "The walkthrough is over.";

    // He begins with the game's first picture. A failure is told, and ends the process with code 1.
    explicit CPlayer(Walkthrough walkthrough);

private:
    using Words = std::span<const std::string>;

    struct Verb {
        const char* pattern;  // its words; "#" stands for a number or its name, "*" for any word
        std::function<void()> play;
    };

    void Play();
    void PlayFile();
    void PlayLine(const std::string& line);
    bool Matches(const char* pattern, Words words);
    std::vector<Verb> MakeVerbs();
    int32_t Number(size_t index) const;
    void Watch();
    void WatchForRelief();

    void Act(int32_t event);
    void Talk(int32_t partner);
    void HearOut();
    void SkipFilm();
    void Load(int32_t slot);
    void Beat(const std::string& name);
    void TakePicture(const std::string& name) const;

    const Walkthrough walkthrough;
    CSeat seat;
    CLegs legs{seat};
    CPointer pointer{seat};
    const std::vector<Verb> verbs = MakeVerbs();
    std::map<std::string, int32_t> names;

    int lineNumber = 0;
    std::string lineText;
    std::vector<std::string> arguments;  // of the line that is being played
    Pace pace = Pace::kWalk;
    std::string beat = "start";
    std::optional<double> reliefDue;  // the seat's seconds
    std::set<int32_t> heard;          // lines, since the beat began
    StoryPosition heardIn;            // each chapter numbers them anew
};
