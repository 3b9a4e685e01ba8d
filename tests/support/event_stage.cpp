#include "support/event_stage.h"

using namespace stage;

EventDesc stage::Anywhere(int32_t id) {
    return {.id = id, .area = place::kVillage};
}

EventDesc stage::NearCup() {
    return {.id = kEvent, .area = place::kVillage, .trigger = {.distance = 150, .entity = kCup}};
}

OptionDesc stage::Says(OptionKind kind, int32_t id, int32_t line) {
    return {.kind = kind, .id = id, .exchanges = {{line, line + 1}}};
}

EventStage::EventStage(Sound sound) {
    if (sound == Sound::kOn) {
        TurnSoundOn();
    }
    SetUpStage();
    Frame();
}

void EventStage::SetUpStage() {
    Begin();
    Engine().LoadPerso({.scope = Scope::kQuest, .id = kPartner, .area = place::kVillage, .box = 3});
    Engine().LoadPerso({.scope = Scope::kQuest, .id = kCup, .area = place::kVillage, .box = 4});
    Engine().LoadAccessory(Scope::kQuest, story::kStaff, false);
    isTalkOpen = isExchangeOn = false;
    script();
}

void EventStage::Load(const std::function<void()>& chapter) {
    script = chapter;
    script();
}

bool EventStage::RestoreFrom(const std::string& save) {
    return Restore(save, [this] { SetUpStage(); });
}

void EventStage::AddDialogue(const std::vector<OptionDesc>& options) const {
    EXPECT_TRUE(Server().AddDialEvent({.id = kEvent,
                                       .area = place::kVillage,
                                       .entity = kPartner,
                                       .trigger = {.distance = 200},
                                       .talkZone = {.distance = 120}}));
    for (const OptionDesc& option : options) {
        EXPECT_TRUE(Server().AddDialOption(Scope::kChapter, kEvent, place::kVillage, option));
    }
}

bool EventStage::RunUntilIdle() {
    Frame();
    return RunUntil([this] { return !Server().Focus(); });
}

bool EventStage::RunUntilAtRest() {
    return RunUntil([this] { return Objects().TestEntityState(kHero); });
}

bool EventStage::ReadOn() {
    for (int presses = 0; presses < 100 && IsLocked(); ++presses) {
        Run(0.1);
        PressReturn();
    }
    return !IsLocked();
}

void EventStage::NoteState(std::vector<std::string>& states) const {
    const std::string state = StateOf(kHero);
    if (state != "pause" && (states.empty() || states.back() != state)) {
        states.push_back(state);
    }
}

void EventStage::StepGame() {
    AdventureTest::StepGame();
    NoteState(statesSeen);
    const int32_t line = Engine().CurrentLine();
    if (std::exchange(shownLine, line) != line && line != kNone) {
        linesSeen.push_back(line);
    }
    const Notifications::Frame& news = Told().frame;
    isTalkOpen = (isTalkOpen || news.dialogueOpened) && !news.dialogueClosed;
    isExchangeOn = (isExchangeOn || news.exchangeBegun) && !news.exchangeEnded;
}
