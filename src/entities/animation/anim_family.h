// Models that are built alike share a family: its animations, each loaded once, and its default automaton.
#pragma once

#include <map>
#include <memory>
#include <string>
#include <utility>

#include "entities/node_tree.h"

class CAutomate;
class CStateAnim;
struct AutomateSource;

class CAnimFamily {
public:
    // The folder of its animation files, with its separator.
    explicit CAnimFamily(std::string folder);
    ~CAnimFamily();

    // ".db" is added to a file name without extension. Null, without a message, when the file is missing or animates
    // nothing. The animation lives as long as the family.
    const CStateAnim* LoadStateAnim(const std::string& file, NodeKind kind);

    // False after a warning; the family then has none.
    bool SetAutomaton(const AutomateSource& source, NodeKind kind);
    const CAutomate* Automaton() const { return automaton.get(); }

private:
    std::string folder;
    std::map<std::pair<std::string, NodeKind>, std::unique_ptr<CStateAnim>> animations;
    std::unique_ptr<CAutomate> automaton;
};
