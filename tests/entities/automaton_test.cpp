#include "entities/animation/anim_family.h"
#include "stage.h"
#include "support/damage.h"

namespace {

// "act" takes 15 frames, "stand" 30. Events: talk 13, refuse 21, found 22.
constexpr const char* kScript = R"(perso somebody
pause stand break standby
{
  default pause
  talk speech
  refuse shrug
  found "leaning on"
  pick0 lost
  pick1 still
  pick2 stubborn
  pick3 crouching
}
speech act
{
  default pause
  Refuse shrug
}
shrug act volatile
{
  default pause
  talk speech
}
"leaning on" stand break
{
  default "getting up"
}
"getting up" act
{
  default pause
}
crouching stand break
{
  default waiting
}
waiting act break
{
  default pause
  talk waiting
}
stubborn stand break direct
{
  default pause
}
lost act
{
  talk nowhere
}
still still
{
  default speech
}
end
)";

class Automaton : public StageTest {
protected:
    Automaton() { files.Write("Anim/still.db", WalkerAnimationFile(0, 0)); }

    std::unique_ptr<CEntite> Load(const std::string& script) {
        files.Write("Auto/test.aut", script);
        return stage.Walker("test");
    }
};

TEST_F(Automaton, EventsLeadFromStateToState) {
    using namespace AutoEvent;
    const struct {
        const char* what;
        std::map<int, int32_t> events;  // by frame
        const char* states;             // in 65 frames, each time one begins
    } cases[] = {
        {"a state that breaks takes an event at once", {{0, talk}}, "0 speech, 15 pause, 45 pause, "},
        {"another keeps it for its end", {{0, talk}, {3, refuse}}, "0 speech, 15 shrug, 30 pause, 60 pause, "},
        {"a volatile one drops it", {{0, refuse}, {3, talk}}, "0 shrug, 15 pause, 45 pause, "},
        {"but takes it in its last frame", {{0, refuse}, {15, talk}}, "0 shrug, 15 speech, 30 pause, 60 pause, "},
        {"what a state cannot take waits for the pause",
         {{0, found}, {3, talk}},
         "0 leaning on, 3 getting up, 18 pause, 19 speech, 34 pause, 64 pause, "},
        {"also when it comes at the end", {{0, talk}, {15, pick + 2}}, "0 speech, 15 pause, 16 stubborn, 46 pause, "},
        {"and when a state on the way answers it by staying",
         {{0, pick + 3}, {3, talk}, {5, talk}},
         "0 crouching, 3 waiting, 18 pause, 19 speech, 34 pause, 64 pause, "},
        {"unless the state is direct", {{0, pick + 2}, {3, talk}}, "0 stubborn, 30 pause, 60 pause, "},
        {"without a default it begins again", {{20, pick}, {23, talk}}, "20 lost, 35 lost, 50 lost, "},
        {"one frame is over in one step", {{0, pick + 1}}, "0 still, 1 speech, 16 pause, 46 pause, "},
    };
    for (const auto& c : cases) {
        const auto entity = Load(kScript);
        ASSERT_TRUE(entity);
        std::string states;
        for (int frame = 0; frame < 65; ++frame) {
            const int32_t event = c.events.contains(frame) ? c.events.at(frame) : none;
            if (const AnimationStep step = entity->animator.Step(1.0 / 30, event); step.changed) {
                states += std::to_string(frame) + " " + std::string(step.current) + ", ";
            }
        }
        EXPECT_EQ(states, c.states) << c.what;
    }
    EXPECT_EQ(TakeWarnings(), u"");
}

TEST_F(Automaton, SeveralDefaultsArePickedByChanceUnlessThatIsOff) {
    const auto entity = Load(
        "pause still\n{\ndefault pause\ndefault yawn\n}\nyawn still\n{\n}\n"
        "yawn act\n{\ndefault pause\n}\nend");
    const auto countYawns = [&] {
        int yawns = 0;
        for (int i = 0; i < 1000; ++i) {
            entity->SetState("pause", true);
            yawns += entity->animator.StateName() == "yawn" ? 1 : 0;
        }
        return yawns;
    };
    EXPECT_NEAR(countYawns(), 500, 60);
    entity->animator.randomTransitions = false;
    EXPECT_EQ(countYawns(), 0);

    // The second "yawn" gave the first its transition, but not its animation.
    entity->SetState("yawn", true);
    EXPECT_EQ(entity->animator.StateName(), "pause");
}

TEST_F(Automaton, TheKindOfTurnIsTheTenthCharacter) {
    const std::pair<const char*, TurnKind> cases[] = {{"rotation=1", TurnKind::kFirst},
                                                      {"static rotation:2", TurnKind::kSecond},
                                                      {"rotation2", TurnKind::kNone},
                                                      {"Rotation=1", TurnKind::kNone}};
    for (const auto& [flags, kind] : cases) {
        EXPECT_EQ(Load(std::string("pause stand.db ") + flags + "\r\n{\r\n}\r\nend")->animator.State()->turn, kind)
            << flags;
    }
}

TEST_F(Automaton, CommentsMayStandAnywhere) {
    const auto entity =
        Load("// At rest.\npause stand standby // never break\n{ // no \"events\n  // yet\n} //\nend// of it\n");
    ASSERT_TRUE(entity);
    EXPECT_TRUE(entity->animator.State()->standby);
    EXPECT_FALSE(entity->animator.State()->breaks);
}

TEST_F(Automaton, FaultsAreToldWithTheirLine) {
    const struct {
        const char* script;
        const char16_t* warning;
        bool loads = false;
    } cases[] = {
        {"pause\n{\n}\nend\n", u"Script Auto\\test.aut:\nErreur de syntaxe ligne #1..."},
        {"\n\"pause stand\n{\n}\nend\n", u"ligne #2..."},
        {"pause stand\n\ndefault pause\n}\nend\n", u"ligne #3..."},
        {"pause stand\n{\ndefault\n}\nend\n", u"ligne #3..."},
        {"pause stand\n{\ndefault pause\n", u"ligne #4..."},
        {"pause stand\n{\n}\n", u"ligne #4..."},
        {"pause stand\n{\n}\n\n// end", u"ligne #6..."},
        {"pause missing\n{\n}\nend\n", u"problème sur chargement anim \"missing\" ( état \"pause\" )"},
        {"pause ..\\Mesh\\walker.db\n{\n}\nend\n", u"fichier DB inexistant ou invalide"},
        {"idle stand\n{\n}\nend\n", u"pas d'état \"pause\""},
        {"pause stand\n{\nsneeze pause\n}\nend\n", u"événement sneeze pas enregistré", true},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(Load(c.script) != nullptr, c.loads) << c.script;
        EXPECT_NE(TakeWarnings().find(c.warning), std::u16string::npos) << c.script;
    }
    EXPECT_FALSE(stage.Walker("missing"));
    EXPECT_EQ(TakeWarnings(), u"Auto\\missing.aut:\nFile not found...");
}

TEST_F(Automaton, ADamagedScriptRunsOrIsRefusedWithAWarning) {
    const std::string good = "pause stand break\n{\ntalk \"a b\"\n}\n\"a b\" step rotation=2\n{\ndefault pause\n}\nend";
    ForEachDamage(good, [this](const std::string& script) {
        const auto entity = Load(script);
        EXPECT_TRUE(!TakeWarnings().empty() || entity);
        if (entity) {
            stage.Play({entity.get()}, 1.0, AutoEvent::talk, 10);
        }
    });
}

TEST_F(Automaton, StateWaitersAreCalledAtTheEndHighestKeyFirst) {
    const auto entity = stage.Walker();
    std::string calls;
    const auto add = [&](const char* state, char mark, int32_t key, bool keep, bool anyName) {
        auto waiter = Waiter(
            state, [&calls, mark] { calls += mark; }, mark);
        waiter->key = key;
        waiter->keep = keep;
        waiter->anyName = anyName;
        return entity->AddStateWaiter(std::move(waiter));
    };
    EXPECT_TRUE(add("fouille cad", 'k', 0, true, false));
    EXPECT_TRUE(add("fouille cad", 'o', 0, false, false));
    EXPECT_TRUE(add("fouille cad - pick", 'x', 9, false, false));
    EXPECT_TRUE(add("fouille cad - pick", 'w', 5, false, true));
    EXPECT_FALSE(add("Fouille cad", '?', 0, false, false));

    entity->SetState("fouille cad", true);
    stage.Play({entity.get()}, 0.4);
    EXPECT_EQ(calls, "");
    stage.Play({entity.get()}, 1.0);
    EXPECT_EQ(calls, "wkox");
    entity->SetState("fouille cad", true);
    stage.Play({entity.get()}, 0.6);
    EXPECT_EQ(calls, "wkoxk");
    EXPECT_FALSE(entity->RemoveStateWaiter('o'));
    EXPECT_TRUE(entity->RemoveStateWaiter('k'));
}

TEST_F(Automaton, AWaiterMayChangeTheListAndTheState) {
    const auto entity = Load(kScript);
    std::string calls;
    CallbackSlot<> comeAgain = [&] {
        calls += 'a';
        entity->RemoveStateWaiter(2);
        entity->AddStateWaiter(Waiter("speech", comeAgain));
    };
    entity->AddStateWaiter(Waiter("speech", comeAgain));
    entity->AddStateWaiter(Waiter(
        "speech", [&] { calls += 'b'; }, 2));
    entity->SetState("speech", true);
    stage.Play({entity.get()}, 0.6);
    EXPECT_EQ(calls, "a");

    // Its own state ends again within its call.
    auto kept = Waiter("still", [&] { calls += entity->SetState("still", true) ? 's' : '?'; });
    kept->keep = true;
    entity->AddStateWaiter(std::move(kept));
    entity->SetState("still", true);
    EXPECT_EQ(calls, "as");
}

TEST_F(Automaton, PulseWaitersWaitForThePulse) {
    const auto entity = stage.Walker();
    int once = 0;
    int always = 0;
    auto kept = Waiter(nullptr, [&] { ++always; });
    kept->keep = true;
    entity->AddPulseWaiter(std::move(kept));
    entity->AddPulseWaiter(Waiter(nullptr, [&] { ++once; }));
    stage.Play({entity.get()}, 0.5);
    entity->pulse = true;
    stage.Play({entity.get()}, 0.5);
    EXPECT_EQ(once, 1);
    EXPECT_EQ(always, 30);
}

TEST_F(Automaton, TheDeadAndThoseOfOtherAreasLoseTheirEvents) {
    const auto entity = stage.Walker();
    entity->area = 2;
    stage.Play({entity.get()}, 0.1, AutoEvent::talk);
    entity->area = 1;
    entity->dead = true;
    stage.Play({entity.get()}, 0.1, AutoEvent::talk);
    entity->dead = false;
    stage.Play({entity.get()}, 0.1);
    EXPECT_EQ(entity->animator.StateName(), "pause");
}

TEST_F(Automaton, WhatMovesAnEntityIsItsOwnElseItsModelsElseItsFamilys) {
    CAnimFamily family("Anim\\");
    CModele model({});
    ASSERT_TRUE(model.Load("Mesh\\", "Texture\\", "walker"));
    model.ShareFamily(family);
    EXPECT_FALSE(stage.Make(model)->animator.HasAnimation());

    ASSERT_TRUE(family.SetAutomaton(stage.Driven("partner").automaton, model.AnimatedKind()));
    EXPECT_TRUE(stage.Make(model)->SetState("aauto 1", false));
    ASSERT_TRUE(model.SetAutomaton(stage.Driven("player").automaton));
    EXPECT_FALSE(stage.Make(model)->SetState("aauto 1", false));
    EXPECT_TRUE(stage.Make(model, stage.Driven("partner"))->SetState("aauto 1", false));

    const auto plain = stage.Make(model, {.animationFile = "step"});
    EXPECT_FALSE(plain->SetState("pause", false));
    EXPECT_FALSE(plain->AddGotoWaiter(Waiter(nullptr, {})));
    EXPECT_TRUE(plain->GetStandbyFlag());
}

TEST_F(Automaton, APlainAnimationGoesRoundOnTheSpot) {
    const auto entity = stage.Make(stage.WalkerModel(), {.animationFile = "step"});
    entity->collisions.withDecor = false;
    stage.Play({entity.get()}, 1.25);
    EXPECT_TRUE(IsNear(FeetOf(*entity), {0, 0, -0.3f}, 1e-3f));
    entity->animator.plainRuns = false;
    stage.Play({entity.get()}, 0.1);
    EXPECT_TRUE(IsNear(FeetOf(*entity), {0, 0, -0.3f}, 1e-3f));
    EXPECT_FALSE(entity->SetAnimTime(15, true));
    EXPECT_TRUE(entity->SetAnimTime(3, true));
    EXPECT_TRUE(IsNear(FeetOf(*entity), {0, 0, -0.12f}, 1e-3f));
}

}  // namespace
