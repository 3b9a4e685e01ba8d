// The sample adventure's people, things and effects, on a bare stage of the real world.
#include <cmath>
#include <filesystem>

#include "entities/entite.h"
#include "entities/entity_script.h"
#include "framework/callback_node.h"
#include "sample/generator/cast/people/body.h"
#include "support/decor_files.h"
#include "support/sample_folder.h"
#include "support/sound_fixture.h"
#include "support/test_world.h"

namespace {

constexpr int32_t kStage = 1;
constexpr int32_t kWennet = 425, kOsk = 424, kTavi = 433, kNib = 434, kDunnic = 435, kScarecrow = 436;
constexpr int32_t kLantern = 540, kOilCan = 722, kHeron = 200001;
constexpr int32_t kNear = 1, kFar = 2;  // boxes, 8 m apart

constexpr const char* kDecorScript = R"(SCRIPT_DECOR
SECTION IN
ID 0
[def, 1]
AREA 0 1
SECTION END
SECTION LAND
ID 1
[def, 1]
NAME "Stage"
[mod, 1]
FILE "ROOM"
IN 1 1 0
PBOX 1 1 0
PBOX 2 2 0
PBOX 3 3 0
ACT 1 "heron" 3 "heron" 100
SECTION END
)";

float Distance(const CVector3& a, const CVector3& b) {
    return std::sqrt((a - b).LengthSquared());
}

// Every joint, and a point beside it, as seen from the entity's feet.
std::vector<CVector3> ShapeOf(const CEntite& entity) {
    std::vector<CVector3> points;
    const auto add = [&](const CFrame& frame) {
        for (const CVector3& point : {CVector3(), CVector3(0.1f, 0.1f, 0.1f)}) {
            points.push_back(entity.body.Pivot().World().ToInner(frame.World().ToOuter(point)));
        }
    };
    for (const Bone& bone : entity.body.Bones()) {
        add(*bone.Frame);
    }
    for (const ModelNode& node : entity.body.HasSkeleton() ? std::span<const ModelNode>() : entity.body.Nodes()) {
        add(node.frame);
    }
    return points;
}

// Follows the heels and the toes of a person.
class CFootprints {
public:
    explicit CFootprints(CEntite& walker) : walker(walker) {}

    void Look() {
        constexpr float kOnTheGround = 0.002f;
        const std::vector<CVector3> before = std::exchange(soles, {});
        for (const char* ankle : {"ankleG", "ankleD"}) {
            for (const float y : {kHeel, -kToe}) {
                soles.push_back(walker.body.FindFrame(ankle)->World().ToOuter({0, y, -BodyRig()[kAnkle].pivot.z}));
            }
        }
        for (size_t i = 0; i < before.size(); ++i) {
            deepest = std::max(deepest, soles[i].y);
            if (before[i].y > -kOnTheGround && soles[i].y > -kOnTheGround) {
                ++touches;
                slide = std::max(slide, Distance(before[i], soles[i]));
            }
        }
    }

    int touches = 0;
    float slide = 0;    // the longest, from one look to the next
    float deepest = 0;  // below the floor

private:
    CEntite& walker;
    std::vector<CVector3> soles;
};

class SampleCast : public WorldTest {
protected:
    // With sound, so that a missing one warns.
    SampleCast() {
        plat::test::PullSound(0);
        EXPECT_TRUE(InitSound(3, 30, 1) && SelectSoundDevice(AnyWindow(), 0, true));
        WriteFiles();
        std::filesystem::remove_all(sandbox.Folder() + "/Objets");
        std::filesystem::create_directory_symlink(SampleFolder() + "/Objets", sandbox.Folder() + "/Objets");
        sandbox.Write("Decor/Q000.sdc", kDecorScript);
        CModuleScene stage;
        stage.Floor({-40, -40}, {40, 40}).Camera(1, {0, -2, -30}).Zone(1, {-40, -40}, {40, 40});
        sandbox.Write("Decor/Modules/ROOM.db", stage.Box(kNear, {0, 0}).Box(kFar, {0, -8}).Box(3, {20, 0}).File());
        NewWorld();
        EXPECT_TRUE(world->GotoArea(0, true));
    }
    ~SampleCast() override {
        world.reset();
        ShutdownSound();
    }

    CEntite& Place(int32_t id, int32_t box = kNear) {
        if (!Objects().PlaceCharacter(id, box, kStage)) {
            throw std::runtime_error("cannot place " + std::to_string(id) + ": " + TakeWarnings());
        }
        return *Objects().FindEntity(id);
    }

    // One after the other, alone on the stage.
    void ForEachEntry(const std::function<void(CEntite&)>& look) {
        CEntityScript database("Objets\\Entite.cfg");
        ASSERT_TRUE(database.Parse());
        for (const EntitySection section : {EntitySection::kPerso, EntitySection::kObjet}) {
            ASSERT_FALSE(database.Entries(section).empty());
            for (const EntityScript& entry : database.Entries(section)) {
                SCOPED_TRACE(entry.name);
                look(Place(entry.id));
                EXPECT_EQ(TakeWarnings(), "");
                Objects().RemoveEntity(EntityList::kCharacters, entry.id);
            }
        }
    }

    // Whether the animation of that state comes to its end.
    bool Finishes(int32_t id, const std::string& state) {
        const auto ended = std::make_shared<bool>();
        return Objects().AddStateWaiter(std::make_unique<CNotifyNode>(state.c_str(), 0, [ended] { *ended = true; }),
                                        id) &&
               RunUntil([&] { return *ended; }, 12);
    }

    void Send(const char* event, int32_t id) {
        const CNode* known = Objects().eventNames.FindByName(event);
        ASSERT_TRUE(known) << event;
        Objects().SendEntityEvent(known->id, id);
    }
};

TEST_F(SampleCast, EveryEntryLoadsAndPlaysEachOfItsStates) {
    frameSeconds = 0.1;
    ForEachEntry([&](CEntite& entity) {
        Frame();
        if (const CAutomate* automaton = entity.animator.Automaton()) {
            for (const auto& [name, state] : automaton->AllStates()) {
                entity.PutOnBox(kNear, true);
                EXPECT_TRUE(entity.SetState(name, true) && Finishes(entity.id, name)) << name;
            }
        }
    });
}

// Only an event that cuts a state short may make a jump.
TEST_F(SampleCast, EachStateBeginsInThePoseInWhichTheLastHasEnded) {
    ForEachEntry([&](CEntite& entity) {
        const CAutomate* automaton = entity.animator.Automaton();
        for (const auto& [name, state] : automaton ? automaton->AllStates() : CAutomate::States()) {
            entity.SetState(name, true);
            entity.SetAnimTime(entity.animator.LastFrame() - 0.001, true);
            const std::vector<CVector3> last = ShapeOf(entity);
            for (const AutoState::Transition& transition : state.transitions) {
                ASSERT_TRUE(entity.SetState(transition.target, true)) << name << " leads to " << transition.target;
                const std::vector<CVector3> first = ShapeOf(entity);
                float jump = 0;
                for (size_t i = 0; i < first.size(); ++i) {
                    jump = std::max(jump, Distance(first[i], last[i]));
                }
                EXPECT_LT(jump, 0.005f) << name << " to " << transition.target;
            }
        }
    });
}

TEST_F(SampleCast, WennetAnswersTheEnginesEventsWithTheStatesThatItWaitsFor) {
    struct Case {
        int32_t event;
        std::vector<std::string> states;
    };
    std::vector<Case> cases = {{AutoEvent::found, {"trouve"}},
                               {AutoEvent::searchCorpse, {"fouille cad", "fouille cad - pick", "pick cad - releve"}}};
    for (int32_t height = 0; height < 4; ++height) {
        const std::string n = std::to_string(height);
        cases.push_back({AutoEvent::pick + height, {"pause - pick " + n, "pick " + n + " - pause"}});
        cases.push_back({AutoEvent::give + height, {"pause - give " + n, "give " + n + " - pause"}});
        cases.push_back(
            {AutoEvent::explore + height, {"pause - obs pick " + n, "obs pick " + n, "obs pick " + n + " - pause"}});
    }
    frameSeconds = 0.1;
    CEntite& wennet = Place(kWennet);
    // The engine sends them whenever she is at rest, whatever she does there.
    for (const auto& [rest, state] : wennet.animator.Automaton()->AllStates()) {
        for (const Case& c : state.standby ? cases : std::vector<Case>()) {
            wennet.SetState(rest, true);
            wennet.PostEvent(c.event);
            for (const std::string& awaited : c.states) {
                ASSERT_TRUE(Finishes(kWennet, awaited)) << awaited << ", out of " << rest;
            }
            EXPECT_EQ(StateOf(kWennet), "pause");
        }
    }
}

TEST_F(SampleCast, PartnersGoBackToTheirBusinessAndAttendAgain) {
    for (const int32_t partner : {kOsk, kScarecrow}) {
        CEntite& entity = Place(partner, partner == kOsk ? kNear : kFar);
        Send("resume", partner);
        EXPECT_TRUE(RunUntil([&] { return StateOf(partner).starts_with("aauto"); }, 1));
        Send("attend", partner);
        Run(0.5);
        EXPECT_TRUE(entity.GetStandbyFlag());
    }
    Send("resume", kOsk);
    Run(1);
    Send("hum", kOsk);
    EXPECT_TRUE(Finishes(kOsk, "hum")) << "a script's event reaches her at her business too";
}

TEST_F(SampleCast, WennetsFeetDoNotSlideInAnyGait) {
    const struct {
        uint32_t key;
        bool run;
        double seconds;
    } orders[] = {{Key::up, false, 2},   {Key::up, true, 2},       {Key::up, false, 1.3}, {Key::up, true, 1.2},
                  {Key::up, false, 1},   {Key::space, false, 1.5}, {Key::up, true, 1.5},  {Key::space, false, 0.7},
                  {Key::down, false, 3}, {Key::space, false, 1.5}};
    frameSeconds = 1.0 / 47;
    CFootprints feet(Place(kWennet));
    for (const auto& order : orders) {
        world->run = order.run;
        Hold(order.key);
        RunUntil([&] { return feet.Look(), false; }, order.seconds);
        Hold(order.key, false);
    }
    EXPECT_LT(PlaceOf(kWennet).z, -15);
    EXPECT_EQ(StateOf(kWennet), "pause");
    EXPECT_GT(feet.touches, 700);
    EXPECT_LT(feet.slide, 0.008f) << "her body goes 0.03 to 0.07 m in a frame";
    EXPECT_LT(feet.deepest, 0.012f);
}

// Space and the right click count only while she is at rest.
TEST_F(SampleCast, WennetIsAtRestSoonAfterAnArrowIsLetGo) {
    constexpr int kTries = 13;  // one for each frame of a step
    frameSeconds = 1.0 / 60;
    CEntite& wennet = Place(kWennet);
    for (const auto& [key, run] : {std::pair{Key::up, false}, {Key::up, true}, {Key::down, false}}) {
        double waited = 0;
        world->run = run;
        for (int i = 0; i < kTries; ++i) {
            wennet.PutOnBox(kNear, true);
            Hold(key);
            Run(1 + i / 30.0);
            Hold(key, false);
            ASSERT_TRUE(RunUntil([&] { return waited += frameSeconds, wennet.GetStandbyFlag(); }, 0.6));
        }
        EXPECT_LT(waited / kTries, 0.35) << "key " << key << (run ? ", running" : "");
    }
}

TEST_F(SampleCast, SmallAndTallPeopleWalkToABoxWithoutSliding) {
    for (const int32_t walker : {kTavi, kDunnic}) {
        CEntite& entity = Place(walker);
        CFootprints feet(entity);
        Objects().GotoBox(walker, kFar, 0, false);
        EXPECT_TRUE(RunUntil([&] { return feet.Look(), !entity.walk.IsUnderWay(); }));
        EXPECT_NEAR(PlaceOf(walker).z, -8, 0.9);
        EXPECT_GT(feet.touches, 100);
        EXPECT_LT(feet.slide, 0.008f) << entity.name;
        Objects().RemoveEntity(EntityList::kCharacters, walker);
    }
}

TEST_F(SampleCast, NibTrotsOffWhenTheHorseSceneTellsHim) {
    Place(kNib).SetState("tenir cheval", true);
    Run(5);
    EXPECT_EQ(StateOf(kNib), "tenir cheval");
    Send("attend", kNib);
    EXPECT_TRUE(Finishes(kNib, "tenir cheval - pause") && Finishes(kNib, "pause"));
    EXPECT_NEAR(PlaceOf(kNib).z, -4, 0.3);
}

TEST_F(SampleCast, HeronStalksOffWhenStartledAndThenPulses) {
    Run(5);
    EXPECT_FALSE(Objects().GetEntityPulse(kHeron));
    Send("startle", kHeron);
    EXPECT_TRUE(RunUntil([&] { return Objects().GetEntityPulse(kHeron); }, 8));
    EXPECT_NEAR(PlaceOf(kHeron).z, -3.2, 0.1);
}

TEST_F(SampleCast, EffectsBurnOnOrEndAsTheDatabaseSays) {
    Place(kTavi);
    Place(kLantern, kFar);
    Place(kOilCan, kFar);
    const struct {
        int32_t effect;
        bool loads;
        double seconds;  // 0: for ever
    } cases[] = {{1, Objects().LoadFXOnBox(1, kFar, kStage), 0},
                 {2, Objects().LoadFXOnBox(2, kFar, kStage), 4},
                 {3, Objects().LoadFXOnEntity(3, kTavi), 0},
                 {4, Objects().LoadFXOnEntityFrame(4, kLantern, "flame", true), 0},
                 {5, Objects().LoadFXOnEntityFrame(5, kOilCan, "spout", true), 1.5}};
    for (const auto& c : cases) {
        ASSERT_TRUE(c.loads && Objects().StartFX(c.effect)) << c.effect;
        Run(c.seconds > 0 ? c.seconds - 0.2 : 10);
        EXPECT_FALSE(Objects().IsFXFinished(c.effect)) << c.effect;
        Run(0.5);
        EXPECT_EQ(Objects().IsFXFinished(c.effect), c.seconds > 0) << c.effect;
    }
}

}  // namespace
