#include "script/reader/item_reader.h"

#include <algorithm>
#include <bitset>
#include <span>

#include "script/reader/script_lines.h"
#include "script/reader/statement_reader.h"
#include "script/script_errors.h"

namespace {

using enum ScriptKeyword;

// --- How a block is read

// A line that begins with a keyword.
struct ParameterLine {
    CScriptLines& lines;
    ScriptKeyword keyword;
    CLineCursor arguments;
};

template <typename Item>
struct Parameter {
    ScriptKeyword keyword;
    bool (*read)(ParameterLine& line, Item& item);  // false: the arguments are wrong
};

template <typename Item>
using Parameters = std::span<const Parameter<Item>>;

struct BlockRules {
    std::initializer_list<ScriptKeyword> required = {};  // the first that is missing is reported
    OnError onError = OnError::kEndProgram;
    bool allowsFreeText = true;  // lines without a keyword
};

template <typename Item>
void ReadParameter(ParameterLine line, Parameters<Item> parameters, Item& item, OnError onError) {
    const auto parameter = std::ranges::find(parameters, line.keyword, &Parameter<Item>::keyword);
    if (parameter == parameters.end()) {
        line.lines.Fail(script_error::kMisplacedKeyword, onError);
    }
    if (!parameter->read(line, item)) {
        line.lines.Fail(script_error::kSyntax, onError);
    }
}

// The next line that is a brace or begins with a keyword.
ParameterLine NextInBlock(CScriptLines& lines, const BlockRules& rules) {
    while (true) {
        CLineCursor line = lines.Next(rules.onError);
        const ScriptKeyword keyword = line.TakeKeyword();
        if (keyword != kNoKeyword || line.Peek() == '{' || line.Peek() == '}') {
            return {lines, keyword, line};
        }
        if (!rules.allowsFreeText) {
            lines.Fail(script_error::kSyntax, rules.onError);
        }
    }
}

void ExpectBrace(char brace, const ParameterLine& line, OnError onError) {
    if (line.keyword != kNoKeyword) {
        line.lines.Fail(script_error::kMisplacedKeyword, onError);
    }
    if (line.arguments.Peek() != brace) {
        line.lines.Fail(script_error::kBlockParity, onError);
    }
}

// From "{" to "}". A parameter that comes twice keeps its later value. A wrong block does not return; the result,
// always true, lets a block be the parameter of another.
template <typename Item>
bool ReadBlock(CScriptLines& lines, Item& item, std::type_identity_t<Parameters<Item>> parameters,
               const BlockRules& rules) {
    std::bitset<static_cast<size_t>(kNoKeyword)> given;
    ExpectBrace('{', NextInBlock(lines, rules), rules.onError);
    while (true) {
        const ParameterLine line = NextInBlock(lines, rules);
        if (line.keyword == kNoKeyword) {
            ExpectBrace('}', line, rules.onError);
            break;
        }
        ReadParameter(line, parameters, item, rules.onError);
        given.set(static_cast<size_t>(line.keyword));
    }
    for (const ScriptKeyword keyword : rules.required) {
        if (!given[static_cast<size_t>(keyword)]) {
            lines.Fail(FormatText(script_error::kMissingParameter, KeywordText(keyword)).c_str(), rules.onError);
        }
    }
    return true;
}

void ReadSection(CScriptLines& lines, ScriptRecords& records, Parameters<ScriptRecords> items) {
    while (true) {
        CLineCursor line = lines.Next();
        const ScriptKeyword keyword = line.TakeKeyword();
        if (keyword == kSection) {
            return lines.ExpectSectionEnd(line);
        }
        if (keyword != kNoKeyword) {
            ReadParameter({lines, keyword, line}, items, records, OnError::kEndProgram);
        }
    }
}

// --- How arguments are read: by the type of the field that takes them

template <typename Field>
bool Store(std::optional<Field> read, Field& field) {
    if (read) {
        field = std::move(*read);
    }
    return read.has_value();
}

bool Read(ParameterLine& line, CScriptValue& value) {
    return Store(line.arguments.TakeValue(), value);
}

bool Read(ParameterLine& line, std::vector<CScriptTuple>& tuples) {
    return Store(line.arguments.TakeTuples(), tuples);
}

bool Read(ParameterLine& line, TriggerItem& trigger);
bool Read(ParameterLine& line, std::vector<CDialogOptionItem>& options);
bool Read(ParameterLine& line, std::vector<COpponentItem>& opponents);

bool Read(ParameterLine& line, std::vector<ScriptStatements>& programs) {
    programs.push_back(ParseProgram(line.lines));
    return true;
}

// Into<&Item::a, &Item::b> reads one argument into each field.
template <auto... fields>
constexpr auto Into = [](ParameterLine& line, auto& item) { return (Read(line, item.*fields) && ...); };

template <typename Item>
Item& AddOfKind(std::vector<Item>& items, ScriptKeyword kind) {
    Item& item = items.emplace_back();
    item.kind = kind;
    return item;
}

// --- Triggers, and what events and dialogue options share

constexpr Parameter<TriggerItem> kTriggerParameters[] = {
    {kTrigger, Into<&TriggerItem::trigger>},
    {kDist, Into<&TriggerItem::dist>},
    {kEntite, Into<&TriggerItem::entite>},
    {kOrient, Into<&TriggerItem::orient>},
};

bool Read(ParameterLine& line, TriggerItem& trigger) {
    return ReadBlock(line.lines, trigger, kTriggerParameters, {});
}

constexpr auto kIntoAnim = Into<&StagedItem::animEvent, &StagedItem::animState>;
constexpr auto kIntoSync = Into<&StagedItem::syncIn, &StagedItem::syncOut>;
constexpr auto kIntoSound = Into<&StagedItem::sound, &StagedItem::soundVolume, &StagedItem::soundState>;
constexpr auto kIntoFxSync = Into<&StagedItem::fxSyncIn, &StagedItem::fxSyncOut>;

bool ReadFx(ParameterLine& line, auto& item) {
    const bool read = Read(line, item.fx);
    item.fxOnAccessory = line.arguments.TakePrefix("ACCESS");
    return read;
}

// --- Events and their groups

bool ReadComment(ParameterLine& line, CEventItem& item) {
    const bool read = Read(line, item.comment);
    item.commentFirst = line.arguments.TakePrefix("PRE");
    return read;
}

constexpr Parameter<CEventItem> kEventParameters[] = {
    {kId, Into<&CEventItem::id>},
    {kArea, Into<&CEventItem::area>},
    {kCamera, Into<&CEventItem::camera>},
    {kAction, Into<&CEventItem::action>},
    {kStatus, Into<&CEventItem::status>},
    {kBaseJeu, Into<&CEventItem::baseJeu>},
    {kBaseDoc, Into<&CEventItem::baseDoc>},
    {kPersist, Into<&CEventItem::persist>},
    {kRandom, Into<&CEventItem::random>},
    {kDelay, Into<&CEventItem::delay>},
    {kHeight, Into<&CEventItem::height>},
    {kPause, Into<&CEventItem::pause>},
    {kEntite, Into<&CEventItem::entite>},
    {kItem, Into<&CEventItem::items>},
    {kPrimTrig, Into<&CEventItem::primTrig>},
    {kComment, ReadComment},
    {kAnim, kIntoAnim},
    {kSync, kIntoSync},
    {kSound, kIntoSound},
    {kFx, ReadFx},
    {kFxFrame, Into<&CEventItem::fxFrame>},
    {kFxSync, kIntoFxSync},
};

bool ReadEvent(ParameterLine& line, ScriptRecords& records) {
    return ReadBlock(line.lines, AddOfKind(records.events, line.keyword), kEventParameters, {.required = {kId, kArea}});
}

bool ReadSubEvent(ParameterLine& line, CEventItem& group) {
    if (line.keyword != (group.kind == kGiveM ? kGive : kUse)) {
        line.lines.Fail(script_error::kMisplacedKeyword);
    }
    return ReadBlock(line.lines, AddOfKind(group.subItems, line.keyword), kEventParameters, {.required = {kId}});
}

constexpr Parameter<CEventItem> kGroupParameters[] = {
    {kId, Into<&CEventItem::id>},
    {kArea, Into<&CEventItem::area>},
    {kCamera, Into<&CEventItem::camera>},
    {kStatus, Into<&CEventItem::status>},
    {kPersist, Into<&CEventItem::persist>},
    {kHeight, Into<&CEventItem::height>},
    {kPause, Into<&CEventItem::pause>},
    {kPrimTrig, Into<&CEventItem::primTrig>},
    {kGive, ReadSubEvent},
    {kUse, ReadSubEvent},
};

bool ReadGroup(ParameterLine& line, ScriptRecords& records) {
    return ReadBlock(line.lines, AddOfKind(records.events, line.keyword), kGroupParameters, {.required = {kId, kArea}});
}

// --- Dialogues

constexpr Parameter<CDialogOptionItem> kOptionParameters[] = {
    {kId, Into<&CDialogOptionItem::id>},
    {kTalk, Into<&CDialogOptionItem::talk>},
    {kAttack, Into<&CDialogOptionItem::attack>},
    {kFight, Into<&CDialogOptionItem::fight>},
    {kTest, Into<&CDialogOptionItem::test>},
    {kBaseDoc, Into<&CDialogOptionItem::baseDoc>},
    {kBaseJeu, Into<&CDialogOptionItem::baseJeu>},
    {kBreak, Into<&CDialogOptionItem::breaks>},
    {kStatus, Into<&CDialogOptionItem::status>},
    {kAccess, Into<&CDialogOptionItem::access>},
    {kHeight, Into<&CDialogOptionItem::height>},
    {kAnim, kIntoAnim},
    {kSync, kIntoSync},
    {kSound, kIntoSound},
    {kFx, ReadFx},
    {kFxFrame, Into<&CDialogOptionItem::fxFrame>},
    {kFxSync, kIntoFxSync},
};

bool Read(ParameterLine& line, std::vector<CDialogOptionItem>& options) {
    return ReadBlock(line.lines, AddOfKind(options, line.keyword), kOptionParameters,
                     {.required = {kId, kTalk}, .onError = OnError::kStopReading});
}

constexpr auto kIntoOptions = Into<&CDialogItem::options>;

constexpr Parameter<CDialogItem> kDialogParameters[] = {
    {kId, Into<&CDialogItem::id>},
    {kArea, Into<&CDialogItem::area>},
    {kEntite, Into<&CDialogItem::entite>},
    {kCamera, Into<&CDialogItem::camera>},
    {kStatus, Into<&CDialogItem::status>},
    {kAaTarget, Into<&CDialogItem::aaTarget>},
    {kPrimTrig, Into<&CDialogItem::primTrig>},
    {kSecTrig, Into<&CDialogItem::secTrig>},
    {kStand, kIntoOptions},
    {kRetour, kIntoOptions},
    {kFin, kIntoOptions},
    {kSujet, kIntoOptions},
    {kGive, kIntoOptions},
    {kUse, kIntoOptions},
    {kAction, kIntoOptions},
    {kRetActN, kIntoOptions},
    {kRetActP, kIntoOptions},
    {kActObj, kIntoOptions},
    {kRetAobN, kIntoOptions},
    {kRetAobP, kIntoOptions},
    {kRetTcN, kIntoOptions},
    {kRetTcP, kIntoOptions},
};

bool ReadDialog(ParameterLine& line, ScriptRecords& records) {
    return ReadBlock(line.lines, records.dialogs.emplace_back(), kDialogParameters,
                     {.required = {kId, kArea, kEntite}});
}

// --- Fights

constexpr Parameter<CFightListItem> kFightListParameters[] = {
    {kId, Into<&CFightListItem::id>},
    {kArea, Into<&CFightListItem::area>},
    {kList, Into<&CFightListItem::list>},
};

bool ReadFightList(ParameterLine& line, ScriptRecords& records) {
    return ReadBlock(line.lines, records.fightLists.emplace_back(), kFightListParameters,
                     {.required = {kId, kArea, kList}, .onError = OnError::kStopReading});
}

constexpr Parameter<COpponentItem> kOpponentParameters[] = {
    {kEntite, Into<&COpponentItem::entite>},
    {kAnim, Into<&COpponentItem::animEvent, &COpponentItem::animState>},
    {kBox, Into<&COpponentItem::box>},
    {kLWeapon, Into<&COpponentItem::leftWeapon>},
    {kRWeapon, Into<&COpponentItem::rightWeapon>},
    {kDead, Into<&COpponentItem::dead>},
    {kSound, Into<&COpponentItem::sound, &COpponentItem::soundVolume>},
};

bool Read(ParameterLine& line, std::vector<COpponentItem>& opponents) {
    return ReadBlock(line.lines, opponents.emplace_back(), kOpponentParameters, {.required = {kEntite, kAnim, kBox}});
}

constexpr Parameter<CCombatItem> kCombatParameters[] = {
    {kId, Into<&CCombatItem::id>},
    {kArea, Into<&CCombatItem::area>},
    {kCamera, Into<&CCombatItem::camera>},
    {kTarget, Into<&CCombatItem::target>},
    {kOpponent, Into<&CCombatItem::opponents>},
};

bool ReadCombat(ParameterLine& line, ScriptRecords& records) {
    return ReadBlock(line.lines, records.combats.emplace_back(), kCombatParameters,
                     {.required = {kId, kArea, kCamera, kTarget}, .allowsFreeText = false});
}

// --- Controllers

constexpr Parameter<CCtrItem> kControllerParameters[] = {
    {kId, Into<&CCtrItem::id>},
    {kProg, Into<&CCtrItem::programs>},
};

bool ReadController(ParameterLine& line, ScriptRecords& records) {
    return ReadBlock(line.lines, records.controllers.emplace_back(), kControllerParameters,
                     {.required = {kId}, .onError = OnError::kStopReading});
}

// --- The sections

constexpr Parameter<ScriptRecords> kEventItems[] = {
    {kGive, ReadEvent}, {kUse, ReadEvent},     {kAction, ReadEvent},    {kSave, ReadEvent},    {kExplore, ReadEvent},
    {kPick, ReadEvent}, {kComment, ReadEvent}, {kSound, ReadEvent},     {kPickCad, ReadEvent}, {kGiveM, ReadGroup},
    {kUseM, ReadGroup}, {kDialog, ReadDialog}, {kFight, ReadFightList},
};
constexpr Parameter<ScriptRecords> kCombatItems[] = {{kFight, ReadCombat}};
constexpr Parameter<ScriptRecords> kControllerItems[] = {{kCtr, ReadController}};

}  // namespace

void ParseEvents(CScriptLines& lines, ScriptRecords& records) {
    ReadSection(lines, records, kEventItems);
}

void ParseCombats(CScriptLines& lines, ScriptRecords& records) {
    ReadSection(lines, records, kCombatItems);
}

void ParseCtrSection(CScriptLines& lines, ScriptRecords& records) {
    ReadSection(lines, records, kControllerItems);
}
