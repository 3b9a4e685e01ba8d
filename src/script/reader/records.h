// A narrative script as it is written: what CScriptReader makes of a file. Names are not looked up yet.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "script/reader/keywords.h"

// An operand, a parameter's value or one item of a tuple.
struct CScriptValue {
    enum class Kind : uint8_t {
        kAbsent,    // not written
        kEmpty,     // written, but says nothing: "" or a tuple item with a sigil that has no meaning there
        kNumber,    // 12, *
        kText,      // "fight 1"
        kConstant,  // _HERO
        kVariable,  // $score
        kCall,      // @TIM.VALUE(1), #OBJ.SHOW(2)
    };

    Kind kind = Kind::kAbsent;
    int32_t number = 0;
    std::string text = {};  // without its sigil or quotes

    bool operator==(const CScriptValue&) const = default;
};

using CScriptTuple = std::vector<CScriptValue>;  // (1, _LOAF); never empty

struct CScriptDecl {
    std::string name;
    int32_t value = 0;
};

// --- Statements

enum class Comparison : uint8_t { kEqual, kNotEqual, kGreater, kLess, kGreaterOrEqual, kLessOrEqual };

struct ScriptCondition {
    CScriptValue left;
    Comparison comparison = Comparison::kEqual;
    CScriptValue right;
    bool andNext = false;  // "&" follows it, rather than "|" or nothing
};

// The word between the two values of ONDIALOG. Saves hold these numbers.
enum class OptionWord : uint8_t {
    kNone,
    kStand,
    kRetour,
    kFin,
    kSujet,
    kGive,
    kUse,
    kAction,
    kRetActN,
    kRetActP,
    kActObj,
    kRetActObN,
    kRetActObP,
    kRetTestP,
    kRetTestN,
};

struct CScriptStatement {
    ScriptKeyword keyword = ScriptKeyword::kNoKeyword;  // none: an external command, which `first` holds
    uint32_t line = 0;
    CScriptValue first;
    CScriptValue second;
    bool negated = false;                     // IF NOT
    bool permanent = false;                   // PERM of a handler
    bool wide = false;                        // WIDE of SYNCSTATE
    OptionWord option = OptionWord::kNone;    // ONDIALOG
    std::vector<ScriptCondition> conditions;  // IF
    std::vector<CScriptStatement> body;       // IF and the handlers
};

using ScriptStatements = std::vector<CScriptStatement>;

// --- Items of EVENTS, COMBATS and CTR. Fields are named after their parameters.

struct TriggerItem {
    CScriptValue trigger, dist, entite, orient;
};

// What events and dialogue options have in common.
struct StagedItem {
    ScriptKeyword kind = ScriptKeyword::kNoKeyword;
    CScriptValue id, status, baseDoc, baseJeu, height;
    CScriptValue animEvent, animState;
    CScriptValue syncIn, syncOut;
    CScriptValue sound, soundVolume, soundState;
    CScriptValue fx, fxFrame, fxSyncIn, fxSyncOut;
    bool fxOnAccessory = false;  // FX ... ACCESS
};

struct CEventItem : StagedItem {
    CScriptValue area, camera, action, comment, persist, random, delay, pause, entite;
    bool commentFirst = false;  // COMMENT ... PRE
    std::vector<CScriptTuple> items;
    TriggerItem primTrig;
    std::vector<CEventItem> subItems;  // of GIVEM and USEM
};

struct CDialogOptionItem : StagedItem {
    CScriptValue attack, fight, test, breaks, access;
    std::vector<CScriptTuple> talk;
};

struct CDialogItem {
    CScriptValue id, area, camera, status, entite, aaTarget;
    TriggerItem primTrig, secTrig;
    std::vector<CDialogOptionItem> options;
};

struct CFightListItem {
    CScriptValue id, area;
    std::vector<CScriptTuple> list;
};

struct COpponentItem {
    CScriptValue entite, animEvent, animState, box, leftWeapon, rightWeapon, dead, sound, soundVolume;
};

struct CCombatItem {
    CScriptValue id, area, camera, target;
    std::vector<COpponentItem> opponents;
};

struct CCtrItem {
    CScriptValue id;
    std::vector<ScriptStatements> programs;
};

// Every list keeps the order of the file; a section that comes twice adds to its list.
struct ScriptRecords {
    std::vector<CScriptDecl> variables;
    std::vector<CScriptDecl> constants;
    std::vector<CEventItem> events;
    std::vector<CDialogItem> dialogs;
    std::vector<CFightListItem> fightLists;
    std::vector<CCombatItem> combats;
    ScriptStatements init;
    ScriptStatements loop;
    ScriptStatements exit;
    std::vector<CCtrItem> controllers;
};
