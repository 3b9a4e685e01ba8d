#include "game/quest/scenes/opening_set.h"

#include "adventure/aengine.h"
#include "adventure/events/event_server.h"
#include "entities/auto_events.h"
#include "game/quest/scenes/fixed_scene.h"
#include "world/eng.h"

namespace opening {
namespace {

constexpr StoryPosition kPosition = {20, 1};
constexpr Scope kScope = Scope::kChapter;
constexpr EventContext kInventories;

constexpr int32_t kDummy = 429;
constexpr int32_t kDummyBox = 5;
constexpr int32_t kFightMarker = 574;   // what the combat's camera looks at
constexpr int32_t kMasterMarker = 599;  // what the master faces when he is left alone
constexpr int32_t kMastersCup = 1194;

// Hundredths of a unit.
constexpr int32_t kReach = 130;
constexpr int32_t kNear = 200;

void LoadThing(CAEngine& engine, int32_t id, int32_t box) {
    engine.LoadPerso({.scope = kScope, .id = id, .area = kSceneArea, .box = box, .collidesWithDecor = false});
}

void LoadMarker(CAEngine& engine, int32_t id, int32_t box) {
    engine.LoadPerso({.scope = kScope,
                      .id = id,
                      .area = kSceneArea,
                      .box = box,
                      .active = false,
                      .visible = false,
                      .collidesWithDecor = false});
    engine.DisablePersoColliObj(id);
}

void LoadCast(CAEngine& engine) {
    engine.LoadPerso({.scope = kScope, .id = kPupil, .area = kSceneArea, .box = 11});
    engine.LoadPerso({.scope = kScope, .id = kMaster, .area = kSceneArea, .box = 16, .rightObject = kMastersCup});
    for (const Way& way : kWays) {
        LoadThing(engine, way.token.entity, way.token.box);
        LoadMarker(engine, way.window.marker, way.window.box);
    }
    LoadThing(engine, kDummy, kDummyBox);
    LoadMarker(engine, kFightMarker, 6);
    LoadMarker(engine, kMasterMarker, 17);
    engine.SetPersoTarget(kMaster, kMasterMarker);
}

CEvtTrigger Facing(int32_t entity, int32_t distance) {
    return {.distance = distance, .entity = entity, .orient = Orient::kTo};
}

enum class Begins { kOn, kOff };

// One that waits for the action key.
EventDesc KeyEvent(int32_t id, const CEvtTrigger& trigger, Begins begins, int32_t comment = kNone) {
    return {.id = id,
            .area = kSceneArea,
            .trigger = trigger,
            .active = begins == Begins::kOn,
            .needsActionKey = true,
            .comment = comment};
}

void AddTokenEvents(CSrvEvt& events, const Way& way) {
    const auto& token = way.token;
    const InventoryItem item = {token.item, kInventories.objects};

    EventDesc pick = KeyEvent(token.pickEvent, Facing(token.entity, kReach), Begins::kOff);
    pick.entity = token.entity;
    pick.items = {item};
    events.AddPickEvent(pick);

    EventDesc look = KeyEvent(token.lookEvent, Facing(token.entity, kReach), Begins::kOn, token.lookLine);
    look.persist = true;
    look.delay = 10;
    events.AddExploreEvent(look);

    EventDesc give = {.id = token.giveEvent, .area = kSceneArea, .trigger = Facing(kMaster, kReach)};
    give.items = {item};
    events.AddGiveEvent(give);
}

void AddWindowEvents(CSrvEvt& events, const Way& way) {
    const auto& window = way.window;
    const CEvtTrigger lookingOut = {.box = window.trigger, .entity = window.marker, .orient = Orient::kTo};
    for (EventDesc look :
         {KeyEvent(window.firstLook, lookingOut, Begins::kOn, 33),
          KeyEvent(window.secondLook, lookingOut, Begins::kOff, 34),
          KeyEvent(window.lookAfterTalk, lookingOut, Begins::kOff, window.lineAfterTalk),
          KeyEvent(window.lookAfterAsking, {.box = window.trigger}, Begins::kOff, window.lineAfterAsking)}) {
        look.items = {{window.clue, kInventories.subjects}};
        events.AddExploreEvent(look);
    }
}

void AddDummy(CAEngine& engine) {
    engine.Events().AddExploreEvent(KeyEvent(kLookAtDummy, Facing(kDummy, kNear), Begins::kOn, 39));
    EventDesc strike = KeyEvent(kStrikeDummy, Facing(kDummy, kNear), Begins::kOff);
    strike.persist = true;
    strike.pause = true;
    engine.Events().AddActionEvent(strike);

    constexpr const char* kState = "combat 29";
    engine.AddCombat({.scope = kScope,
                      .id = kFight,
                      .area = kSceneArea,
                      .fighters = {{.id = kPupil, .box = 7, .state = kState, .sound = "cb29"},
                                   {.id = kDummy, .box = kDummyBox, .state = kState}},
                      .camera = 8,
                      .target = kFightMarker});
    engine.AddFightList(kScope, kFight, kSceneArea, {{.object = 0, .combat = kFight}});
}

void AddDialogue(CSrvEvt& events) {
    events.AddDialEvent({.id = kDialogue,
                         .area = kSceneArea,
                         .entity = kMaster,
                         .trigger = {.distance = kNear, .entity = kMaster},
                         .talkZone = {.distance = kReach, .entity = kMaster, .orient = Orient::kFace},
                         .active = false});
    const auto add = [&events](OptionKind kind, int32_t id, std::vector<CDialExchange> exchanges) {
        events.AddDialOption(kScope, kDialogue, kSceneArea,
                             {.kind = kind, .id = id, .exchanges = std::move(exchanges)});
    };
    add(OptionKind::kStand, kFirstTalk, {{1, 2}, {3, 4}, {5, 6}, {7, 8}, {9, 10}, {11, 12}});
    add(OptionKind::kFin, 1, {{13, 14}});
    add(OptionKind::kReturn, 1, {{15, 16}});
    for (const Way& way : kWays) {
        add(OptionKind::kSubject, way.window.clue, {{19, way.window.answerLine}});
        add(OptionKind::kGive, way.token.item, {{17, 18}});
    }
}

}  // namespace

bool BuildSet(CAEngine& engine) {
    if (!OpenFixedScene(engine, kPosition, false)) {
        return false;
    }
    LoadCast(engine);
    for (const Way& way : kWays) {
        AddTokenEvents(engine.Events(), way);
        AddWindowEvents(engine.Events(), way);
    }
    AddDummy(engine);
    AddDialogue(engine.Events());
    engine.AddToInventory(kPupil, kInventories.objects);
    engine.AddToInventory(kPupil, kInventories.subjects);
    engine.World().SetPlayer(kPupil);
    engine.World().SetTrackerTarget(kPupil);
    engine.SendPlayerEvent(AutoEvent::attention);
    return true;
}

}  // namespace opening
