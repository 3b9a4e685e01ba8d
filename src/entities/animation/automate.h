// An automaton (".aut"): states, the animation that each plays, and the events that lead from one to another. It has no
// run state of its own, so entities share it.
//
//     pause stand break standby rotation=1  // the state, its animation, its flags
//     {
//       default pause
//       forward "marche gauche - marche droite"
//     }
//     end
#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "entities/node_tree.h"

class CAnimFamily;
class CNodeList;
class CStateAnim;

// Which of the entity's two speeds the turn events turn it at.
enum class TurnKind { kNone, kFirst, kSecond };

struct AutoState {
    struct Transition {
        int32_t event;
        std::string target;  // need not exist
    };

    std::string name;
    const CStateAnim* animation = nullptr;  // the family's
    bool breaks = false;                    // "break": an event ends it before its animation has
    bool direct = false;                    // "direct": events that it cannot take are not kept for "pause"
    bool noCollision = false;               // "nocolli"
    bool isVolatile = false;                // "volatile": events that it cannot take at once are dropped
    bool standby = false;                   // "standby": the entity is at rest
    TurnKind turn = TurnKind::kNone;        // "rotation=1", "rotation=2"
    std::vector<Transition> transitions;
};

struct AutomateSource {
    std::string name;                       // of the file, without ".aut"
    std::string folder;                     // with its separator
    const CNodeList* eventNames = nullptr;  // a node's name is the event's, its id the code
};

class CAutomate {
public:
    using States = std::map<std::string, AutoState, std::less<>>;

    // Null after a warning. The animations are the family's, which must outlive the automaton.
    static std::unique_ptr<CAutomate> Load(const AutomateSource& source, CAnimFamily& family, NodeKind kind);

    // One of the states is "pause".
    explicit CAutomate(States states);

    // Where every entity begins, and what it comes back to.
    const AutoState& Pause() const { return *pause; }
    const States& AllStates() const { return states; }
    const AutoState* FindState(std::string_view name) const;
    // Of several transitions for the event the first, or with `random` any. Null when there is none, or no such target.
    const AutoState* FindTransition(const AutoState& from, int32_t event, bool random) const;
    // Whether default transitions alone can lead there. A state leads to itself.
    bool DefaultsLead(const AutoState& from, std::string_view to) const;

private:
    States states;
    const AutoState* pause;
};

constexpr std::string_view kPauseState = "pause";
