#include "script/compiler/builders.h"

#include <algorithm>

#include "adventure/aengine.h"
#include "adventure/events/event_server.h"
#include "script/compiler/declarations.h"

namespace {

using enum ScriptKeyword;

constexpr int32_t kFullVolume = 100;
constexpr int32_t kAlways = 100;  // percent

// --- What events and dialogue options share

template <typename Meaning>
struct Word {
    std::string_view capitals;
    std::string_view small;
    Meaning meaning;
};

constexpr Word<Orient> kFacingWords[] = {
    {"AS", "as", Orient::kAs}, {"TO", "to", Orient::kTo}, {"FACE", "face", Orient::kFace}};
constexpr Word<Height> kHeightWords[] = {
    {"HS", "hs", Height::kGround}, {"H0", "h0", Height::kLow}, {"H2", "h2", Height::kHigh}};

template <typename Meaning, size_t count>
Meaning MatchWord(const CScriptValue& value, const Word<Meaning> (&words)[count], Meaning otherwise) {
    const std::string text = CDeclarations::Text(value);
    for (const Word<Meaning>& word : words) {
        if (text == word.capitals || text == word.small) {
            return word.meaning;
        }
    }
    return otherwise;
}

Height HeightOf(const StagedItem& item) {
    return MatchWord(item.height, kHeightWords, Height::kMiddle);
}

SoundDesc SoundOf(const StagedItem& item, const CDeclarations& names) {
    return {CDeclarations::Text(item.sound), names.Number(item.soundVolume, kFullVolume)};
}

// The automaton's event goes by its name or by its code.
AnimationDesc AnimationOf(const StagedItem& item, const BuildContext& context) {
    const bool isNamed = item.animEvent.kind == CScriptValue::Kind::kText;
    return {
        isNamed ? context.engine.GetAutoEventCode(item.animEvent.text.c_str()) : context.names.Number(item.animEvent),
        CDeclarations::Text(item.animState)};
}

UseTiming TimingOf(const StagedItem& item) {
    return {.takeState = CDeclarations::Text(item.syncIn),
            .releaseState = CDeclarations::Text(item.syncOut),
            .effectStartState = CDeclarations::Text(item.fxSyncIn),
            .effectStopState = CDeclarations::Text(item.fxSyncOut),
            .soundState = CDeclarations::Text(item.soundState),
            .effectFrame = CDeclarations::Text(item.fxFrame),
            .effectOnAccessory = item.fxOnAccessory};
}

CEvtTrigger ByDistance(const TriggerItem& item, const CDeclarations& names) {
    return {.distance = names.Number(item.dist),
            .entity = names.Number(item.entite),
            .orient = MatchWord(item.orient, kFacingWords, Orient::kAny)};
}

// The tuple's items `first` and `first` + 1.
InventoryItem InventoryItemOf(const CScriptTuple& tuple, size_t first, const CDeclarations& names) {
    const InventoryItem unset;
    return {names.Number(tuple, first, unset.object), names.Number(tuple, first + 1, unset.inventory)};
}

// --- Events

struct EventKindRow {
    ScriptKeyword keyword;
    bool (CSrvEvt::*add)(const EventDesc&);
};

constexpr EventKindRow kEventKinds[] = {
    {kPick, &CSrvEvt::AddPickEvent},       {kPickCad, &CSrvEvt::AddPickCadEvent}, {kExplore, &CSrvEvt::AddExploreEvent},
    {kComment, &CSrvEvt::AddCommentEvent}, {kSound, &CSrvEvt::AddSoundEvent},     {kSave, &CSrvEvt::AddSaveEvent},
    {kAction, &CSrvEvt::AddActionEvent},   {kGive, &CSrvEvt::AddGiveEvent},       {kUse, &CSrvEvt::AddUseEvent},
    {kGiveM, &CSrvEvt::AddGiveMultiEvent}, {kUseM, &CSrvEvt::AddUseMultiEvent},
};

EventDesc DescribeEvent(const CEventItem& item, const BuildContext& context) {
    const CDeclarations& names = context.names;
    EventDesc desc{.scope = context.scope,
                   .id = names.Number(item.id),
                   .area = names.Number(item.area),
                   .camera = names.Number(item.camera),
                   .trigger = ByDistance(item.primTrig, names),
                   .active = names.Flag(item.status, true),
                   .needsActionKey = names.Flag(item.action),
                   .persist = names.Flag(item.persist),
                   .chance = names.Number(item.random, kAlways),
                   .delay = names.Number(item.delay, 0),
                   .comment = names.Number(item.comment),
                   .commentFirst = item.commentFirst,
                   .sound = SoundOf(item, names),
                   .effect = names.Number(item.fx),
                   .gameEntry = names.Number(item.baseJeu),
                   .docEntry = names.Number(item.baseDoc),
                   .entity = names.Number(item.entite),
                   .height = HeightOf(item),
                   .animation = AnimationOf(item, context),
                   .pause = names.Flag(item.pause),
                   .timing = TimingOf(item)};
    desc.trigger.box = names.Number(item.primTrig.trigger);
    for (const CScriptTuple& tuple : item.items) {
        desc.items.push_back(InventoryItemOf(tuple, 0, names));
    }
    return desc;
}

void BuildEvent(const CEventItem& item, const BuildContext& context) {
    const EventDesc desc = DescribeEvent(item, context);
    const bool isGroup = item.kind == kGiveM || item.kind == kUseM;
    if ((isGroup && item.subItems.empty()) || (item.kind == kSave && !desc.trigger.NamesAPlace())) {
        return;
    }
    CSrvEvt& server = context.engine.Events();
    const EventKindRow& row = *std::ranges::find(kEventKinds, item.kind, &EventKindRow::keyword);
    (server.*row.add)(desc);
    for (const CEventItem& subItem : item.subItems) {
        EventDesc sub = DescribeEvent(subItem, context);
        sub.area = desc.area;
        if (subItem.kind == kGive) {
            server.AddSubGiveEvent(desc.id, sub);
        } else {
            server.AddSubUseEvent(desc.id, sub);
        }
    }
}

// --- Dialogues

struct OptionKindRow {
    ScriptKeyword keyword;
    OptionKind kind;
    bool takesAttack = true;
    bool takesEntriesAndBreak = true;
};

constexpr OptionKindRow kOptionKinds[] = {
    {kStand, OptionKind::kStand},
    {.keyword = kRetour, .kind = OptionKind::kReturn, .takesEntriesAndBreak = false},
    {.keyword = kFin, .kind = OptionKind::kFin, .takesEntriesAndBreak = false},
    {kSujet, OptionKind::kSubject},
    {kGive, OptionKind::kGive},
    {kUse, OptionKind::kUse},
    {kRetTcP, OptionKind::kTestPassed},
    {kRetTcN, OptionKind::kTestFailed},
    {.keyword = kAction, .kind = OptionKind::kAction, .takesAttack = false},
    {kRetActP, OptionKind::kActionDone},
    {kRetActN, OptionKind::kActionNotDone},
    {.keyword = kActObj, .kind = OptionKind::kAskObject, .takesAttack = false},
    {kRetAobP, OptionKind::kObjectBrought},
    {kRetAobN, OptionKind::kObjectMissing},
};
static_assert(std::size(kOptionKinds) == kOptionKindCount);

// (line, reply, object, inventory, object, inventory ...)
CDialExchange ExchangeOf(const CScriptTuple& tuple, const CDeclarations& names) {
    CDialExchange exchange{names.Number(tuple, 0), names.Number(tuple, 1)};
    for (size_t first = 2; first + 1 < tuple.size(); first += 2) {
        const InventoryItem gift = InventoryItemOf(tuple, first, names);
        if (gift == InventoryItem{}) {
            break;
        }
        exchange.gifts.push_back(gift);
    }
    return exchange;
}

OptionDesc DescribeOption(const CDialogOptionItem& item, const BuildContext& context) {
    const CDeclarations& names = context.names;
    const OptionKindRow& row = *std::ranges::find(kOptionKinds, item.kind, &OptionKindRow::keyword);
    OptionDesc desc{.kind = row.kind,
                    .id = names.Number(item.id),
                    .active = names.Flag(item.status, true),
                    .offeredFightList = names.Number(item.fight),
                    .testValue = names.Number(item.test),
                    .sound = SoundOf(item, names),
                    .effect = names.Number(item.fx),
                    .height = HeightOf(item),
                    .animation = AnimationOf(item, context),
                    .accessory = names.Number(item.access),
                    .timing = TimingOf(item)};
    if (row.takesAttack) {
        desc.attackFightList = names.Number(item.attack);
    }
    if (row.takesEntriesAndBreak) {
        desc.docEntry = names.Number(item.baseDoc);
        desc.gameEntry = names.Number(item.baseJeu);
        desc.endsDialogue = names.Flag(item.breaks);
    }
    for (const CScriptTuple& tuple : item.talk) {
        desc.exchanges.push_back(ExchangeOf(tuple, names));
    }
    return desc;
}

// --- Fights

// (object, weapon, combat). What a tuple lacks is as in the one before.
std::vector<CFightChoice> ChoicesOf(const CFightListItem& item, const CDeclarations& names) {
    std::vector<CFightChoice> choices;
    CFightChoice choice{kNone, kNone, kNone};
    for (const CScriptTuple& tuple : item.list) {
        choice.object = names.Number(tuple, 0, choice.object);
        choice.weapon = names.Number(tuple, 1, choice.weapon);
        choice.combat = names.Number(tuple, 2, choice.combat);
        choices.push_back(choice);
    }
    return choices;
}

// The combat sends him straight to ANIM's state, so ANIM's event takes no part.
CFighter FighterOf(const COpponentItem& item, const CDeclarations& names) {
    return {.id = names.Number(item.entite),
            .box = names.Number(item.box),
            .leftWeapon = names.Number(item.leftWeapon),
            .rightWeapon = names.Number(item.rightWeapon),
            .state = CDeclarations::Text(item.animState),
            .dies = names.Number(item.dead) == 1,
            .sound = CDeclarations::Text(item.sound),
            .volume = names.Number(item.soundVolume, kFullVolume)};
}

}  // namespace

void BuildEvents(const BuildContext& context, const ScriptRecords& records) {
    for (const CEventItem& item : records.events) {
        BuildEvent(item, context);
    }
}

// A dialogue is placed by its two distances alone: TRIGGER and AATARGET take no part.
void BuildDialogs(const BuildContext& context, const ScriptRecords& records) {
    const CDeclarations& names = context.names;
    CSrvEvt& server = context.engine.Events();
    for (const CDialogItem& item : records.dialogs) {
        const DialogueDesc desc{.scope = context.scope,
                                .id = names.Number(item.id),
                                .area = names.Number(item.area),
                                .camera = names.Number(item.camera),
                                .entity = names.Number(item.entite),
                                .trigger = ByDistance(item.primTrig, names),
                                .talkZone = ByDistance(item.secTrig, names),
                                .active = names.Flag(item.status, true)};
        server.AddDialEvent(desc);
        for (const CDialogOptionItem& option : item.options) {
            server.AddDialOption(desc.scope, desc.id, desc.area, DescribeOption(option, context));
        }
    }
}

void BuildFights(const BuildContext& context, const ScriptRecords& records) {
    const CDeclarations& names = context.names;
    for (const CFightListItem& item : records.fightLists) {
        context.engine.AddFightList(context.scope, names.Number(item.id), names.Number(item.area),
                                    ChoicesOf(item, names));
    }
    for (const CCombatItem& item : records.combats) {
        CombatDesc desc{.scope = context.scope,
                        .id = names.Number(item.id),
                        .area = names.Number(item.area),
                        .fighters = {},
                        .camera = names.Number(item.camera),
                        .target = names.Number(item.target)};
        for (const COpponentItem& opponent : item.opponents) {
            desc.fighters.push_back(FighterOf(opponent, names));
        }
        context.engine.AddCombat(std::move(desc));
    }
}
