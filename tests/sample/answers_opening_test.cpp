// In the opening, whoever walks or runs up to a thing or to Osk has Space answered by just that.
#include "adventure/events/event_server.h"
#include "game/quest/scenes/opening.h"
#include "sample/approach.h"

namespace {

using namespace sample;

struct Thing {
    const char* name;
    int32_t event;  // that answers
    Goal place;
};

void PrintTo(const Thing& thing, std::ostream* out) {
    *out << thing.name;
}

constexpr Thing kThings[] = {
    {"Pebble", opening::kWays[1].token.pickEvent, {-0.6f, -1.95f, 0.84f, kAllRound}},
    {"Bead", opening::kWays[0].token.pickEvent, {1.8f, -1.95f, 0.84f, kAllRound}},
    {"LeftWindow", opening::kWays[1].window.firstLook, {-2.2f, 4, 1, kNorth}},
    {"RightWindow", opening::kWays[0].window.firstLook, {2.2f, 4, 1, kNorth}},
    {"Rug", opening::kLookAtDummy, {0, 2.9f, 1, kNorth}},
    {"Osk", opening::kDialogue, {-3.3f, 0, 0, kAllRound}},
};

class OpeningAnswers : public ApproachTest, public testing::WithParamInterface<Thing> {
protected:
    OpeningAnswers() : ApproachTest(GetParam().place) {}

    // After the first talk, when pebble and bead can be taken.
    void SetUp() override {
        ApproachTest::SetUp();
        engine->SetEventContext({});
        scene = std::make_unique<COpening>(*engine);
        ASSERT_TRUE(scene->SetUpOpeningScene());
        Run(0.3);
        scene->StepOpeningScene(/*clicked=*/true);
        Run(1);
        for (const opening::Way& way : opening::kWays) {
            engine->Events().FindEvent(way.token.lookEvent)->SetActive(false);
            engine->Events().FindEvent(way.token.pickEvent)->SetActive(true);
        }
        FindFloor(CurrentModule(), PlaceOf(kWennet));
    }

    void StepGame() override {
        engine->Update();
        engine->notifications = {};
        scene->StepOpeningScene(false);
    }

    // What answers is broken off, so that it can answer again.
    void BeginAgain() override {
        engine->Events().SetArea(0);
        engine->StopLine();
        Run(0.1);
        EXPECT_TRUE(RunUntil([this] { return !Objects().TestEntityFlagB(kWennet); })) << "She does not cease to turn.";
    }

    virtual void Come() { WalkUp(); }

    bool Succeeds() override {
        Come();
        const CEvent& event = *engine->Events().FindEvent(GetParam().event);
        const uint32_t count = event.Count();
        engine->input.actionKey = true;
        const bool answers = RunUntil(
            [&] {
                return event.Count() != count ||
                       (engine->Events().Focus() == &event && Objects().IsEntityLocked(kWennet));
            },
            1);
        BeginAgain();
        return answers;
    }

    std::unique_ptr<COpening> scene;
};

TEST_P(OpeningAnswers, WhoeverWalksUpToAThing) {
    Approach(60);
}

INSTANTIATE_TEST_SUITE_P(All, OpeningAnswers, testing::ValuesIn(kThings), testing::PrintToStringParamName());

// She presses Space as she lets go of the arrow.
class HastyOpening : public OpeningAnswers {
    void Come() override { WalkTo(); }
};

TEST_P(HastyOpening, AnswersWhoeverPressesSpaceBeforeSheStands) {
    Approach(60);
}

INSTANTIATE_TEST_SUITE_P(All, HastyOpening, testing::ValuesIn(kThings), testing::PrintToStringParamName());

}  // namespace
