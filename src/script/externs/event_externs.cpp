// EVT, DLG and FIG.
#include "adventure/aengine.h"
#include "adventure/events/event_server.h"
#include "adventure/talk/dial_event.h"
#include "adventure/talk/sub_dial.h"
#include "script/externs/extern_tables.h"

namespace externs {
namespace {

void SwitchEvent(Game g, Id id, bool on) {
    if (CEvent* event = g.engine.Events().FindEvent(id)) {
        event->SetActive(on);
    }
}

void SwitchSubEvent(Game g, Id group, Id sub, bool on) {
    if (CEvent* event = g.engine.Events().FindEvent(group)) {
        event->EnableSub(sub, on);
    }
}

CSubDial* FindOption(Game g, Id dialogue, Id area, OptionKind kind, Id option) {
    const CEvtDial* event = g.engine.Events().FindDialogue(dialogue, area);
    return event ? event->FindOption(kind, option) : nullptr;
}

// Each of these forms exists for each of these kinds: #DLG.DISABLESUJATT(dialogue, area, option).
constexpr struct {
    const char* before;
    const char* behind;
    void (*change)(CSubDial& option);
} kOptionForms[] = {
    // Whether it can be played.
    {"ENABLE", "", [](CSubDial& option) { option.SetActive(true); }},
    {"DISABLE", "", [](CSubDial& option) { option.SetActive(false); }},
    // Whether it offers the list of its FIGHT.
    {"ENABLE", "OPTC", [](CSubDial& option) { option.offersFight = true; }},
    {"DISABLE", "OPTC", [](CSubDial& option) { option.offersFight = false; }},
    // Whether it starts the fight of its ATTACK.
    {"ENABLE", "ATT", [](CSubDial& option) { option.attacks = true; }},
    {"DISABLE", "ATT", [](CSubDial& option) { option.attacks = false; }},
    // One that has ended can be played again.
    {"RESET", "", [](CSubDial& option) { option.Reset(); }},
};

constexpr std::pair<const char*, OptionKind> kOptionKinds[] = {
    {"STD", OptionKind::kStand},                 // STAND
    {"RET", OptionKind::kReturn},                // RETOUR
    {"FIN", OptionKind::kFin},                   // FIN
    {"SUJ", OptionKind::kSubject},               // SUJET
    {"GIV", OptionKind::kGive},                  // GIVE
    {"USE", OptionKind::kUse},                   // USE
    {"RETTESTP", OptionKind::kTestPassed},       // RET_TC_P
    {"RETTESTN", OptionKind::kTestFailed},       // RET_TC_N
    {"ACT", OptionKind::kAction},                // ACTION
    {"RETACTP", OptionKind::kActionDone},        // RET_ACT_P
    {"RETACTN", OptionKind::kActionNotDone},     // RET_ACT_N
    {"ACTOBJ", OptionKind::kAskObject},          // ACTOBJ
    {"RETACTOBJP", OptionKind::kObjectBrought},  // RET_AOB_P
    {"RETACTOBJN", OptionKind::kObjectMissing},  // RET_AOB_N
};

// One of them is spelt against the rule.
std::string AsScriptsSpellIt(const std::string& name) {
    return name == "DISABLESTDATT" ? "DISABLESTDOPTCATT" : name;
}

}  // namespace

// Of the first event with that id, in whatever area.
Table Events() {
    return {
        // The sub-event of a GIVEM or USEM that was completed last.
        Value("SUBSEL",
              [](Game g, Id group) {
                  const CEvent* event = g.engine.Events().FindEvent(group);
                  return event ? event->GetSubSelection() : kNone;
              }),
        Command("ENABLE", [](Game g, Id event) { SwitchEvent(g, event, true); }),
        Command("DISABLE", [](Game g, Id event) { SwitchEvent(g, event, false); }),  // a talk comes to its end first
        Command("ENABLESUB", [](Game g, Id group, Id sub) { SwitchSubEvent(g, group, sub, true); }),
        Command("DISABLESUB", [](Game g, Id group, Id sub) { SwitchSubEvent(g, group, sub, false); }),
    };
}

Table Dialogues() {
    Table table = {
        // Whether the player has done what an ACTION option asked of him.
        Command("NOTIFYACTION",
                [](Game g, Id dialogue, Id area, Id id, Flag done) {
                    if (CSubDial* option = FindOption(g, dialogue, area, OptionKind::kAction, id)) {
                        option->actDone = done;
                    }
                }),
    };
    for (const auto& form : kOptionForms) {
        for (const auto& [abbreviation, kind] : kOptionKinds) {
            const std::string name = AsScriptsSpellIt(std::string(form.before) + abbreviation + form.behind);
            table.push_back(Command(name, [change = form.change, kind = kind](Game g, Id dialogue, Id area, Id id) {
                if (CSubDial* option = FindOption(g, dialogue, area, kind, id)) {
                    change(*option);
                }
            }));
        }
    }
    return table;
}

Table Fights() {
    return {
        Value("RUNNING", [](Game g, Id combat) { return g.engine.IsCombatRunning(combat); }),
    };
}

}  // namespace externs
