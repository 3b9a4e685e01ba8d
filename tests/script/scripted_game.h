// A game on the small test world, told by scripts that the test writes.
//
// Unless a test writes its own, the headers make a game of one quest with one chapter, put the hero on box 1 of the
// village, and declare the variables $a, $b and $notes and a few constants (see scripted_game.cpp).
#pragma once

#include <string>

#include "script/interp.h"
#include "script/warnings.h"
#include "support/test_adventure.h"

// Pieces of script. Each ends with a line feed.
std::string Section(const std::string& name, const std::string& lines);
std::string Block(const std::string& head, const std::string& lines);
inline constexpr auto Item = Block;
// Appends the digit to $notes, so that a test can tell what has run, and in which order.
std::string Note(int digit);

class ScriptedGame : public AdventureTest {
protected:
    ScriptedGame();

    // --- Writing. The sections stand behind the kind line and, in a header, behind the usual ones.

    static std::string ScriptPath(const std::string& name) { return "Scenario\\" + name; }
    void WriteScript(const std::string& name, const std::string& text) const;
    void WriteGameHeader(const std::string& sections, int quests = 1) const;
    void WriteQuestHeader(int quest, int chapters, const std::string& sections = "") const;
    void WriteChapter(int quest, int chapter, const std::string& sections) const;

    // --- Starting. Each makes a new world, engine and interpreter.

    void NewInterp(ScriptPosition start = {.chapter = 1});
    bool Start(const std::string& firstChapter);
    std::string Save();  // the whole file
    bool Restore(const std::string& save);

    // --- Playing

    void StepGame() override;
    RunResult Step();
    void Steps(int count);
    // Runs statements at once, as a chapter would. They see the names of the usual game header.
    void Do(const std::string& statements);

    // --- Looking

    int32_t Var(const char* name) const;
    int32_t TakeNotes();
    int32_t Value(const std::string& operand);  // as Do sees it
    static std::vector<std::string> TakeWarnings() { return ::TakeWarnings(); }

    std::unique_ptr<CInterp> interp;

private:
    std::vector<int32_t> RunAside(const std::string& statements);

    RunResult lastResult = RunResult::kNothing;
};
