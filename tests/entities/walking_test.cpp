#include "stage.h"

namespace {

using Walking = StageTest;

float Distance(const CVector3& a, const CVector3& b) {
    return std::sqrt((a - b).LengthSquared());
}

CFrame FrameAt(const CVector3& position) {
    return {g_RootFrame, position, {}, 1.0f};
}

TEST_F(Walking, ThePaceIsTheSameAtEveryFrameRate) {
    for (const int rate : {10, 20, 30, 47, 60, 240}) {
        const auto hero = stage.Walker();
        hero->SetState(kLeftStep, true);
        stage.Play({hero.get()}, 10.0, AutoEvent::walk, rate);
        EXPECT_TRUE(IsNear(FeetOf(*hero), {0, 0, -10 * figure::kWalkSpeed}, 2e-3f)) << rate << " frames a second";
    }
}

TEST_F(Walking, AGiantTakesLongerStepsTheWayHeIsTurned) {
    const auto giant = stage.Make(stage.WalkerModel(), stage.Driven("player"), {.scale = 200});
    ASSERT_TRUE(giant->PutOnBox(3, true));
    EXPECT_EQ(giant->module, 2);
    stage.Play({giant.get()}, 0.1, AutoEvent::walk);
    stage.Play({giant.get()}, 1.0);
    EXPECT_TRUE(IsNear(FeetOf(*giant), {45 - 1.2f, 0, 0}, 1e-3f));
    EXPECT_NEAR(giant->GetWorldBounds().halfExtents[1], 1.8f, 1e-3f);
    EXPECT_FALSE(giant->PutOnBox(9, true));
}

TEST_F(Walking, AStrideThatIsBrokenOffKeepsTheWayMade) {
    files.Write("Auto/test.aut", "pause stand break\n{\nforward go\n}\ngo step break\n{\ntalk pause\n}\nend");
    const auto hero = stage.Walker("test");
    hero->SetState("go", true);
    stage.Play({hero.get()}, 0.25);
    stage.Play({hero.get()}, 0.25, AutoEvent::talk);
    EXPECT_TRUE(IsNear(FeetOf(*hero), {0, 0, -0.3f}, 1e-3f));
}

TEST_F(Walking, OneOrderAndOneTurnCountInAFrame) {
    const auto hero = stage.Walker();
    for (const int32_t event : {AutoEvent::walk, AutoEvent::turnLeft, AutoEvent::back, AutoEvent::turnRight}) {
        hero->PostEvent(event);
    }
    hero->Update(0.25);
    EXPECT_EQ(hero->animator.StateName(), "recule");
    EXPECT_TRUE(IsNear(HeadingOf(*hero), {0.5f, 0, -std::sqrt(0.75f)}));  // 30 degrees: the second speed

    hero->SetState("pause", true);
    stage.Play({hero.get()}, 120.0 / figure::kTurnSpeed, AutoEvent::turnRight);
    EXPECT_TRUE(IsNear(HeadingOf(*hero), {-1, 0, 0}, 1e-4f));
}

TEST_F(Walking, ACurveHasNoJumpsAndDoesNotWearTheFramesOut) {
    const auto hero = stage.Walker();
    for (int frame = 0; frame < 20'000; ++frame) {
        const CVector3 before = FeetOf(*hero);
        hero->PostEvent(AutoEvent::walk);
        hero->PostEvent(AutoEvent::turnLeft);
        hero->Update(0.07);
        ASSERT_LT(Distance(FeetOf(*hero), before), 0.07f * figure::kWalkSpeed + 1e-4f) << frame;
    }
    EXPECT_NEAR(hero->GetFrame().World().position.y, -0.9f, 1e-4f);
    EXPECT_LT(Distance(FeetOf(*hero), {}), 1.3f);
}

TEST_F(Walking, WallsBoxesAndPeopleStopAWalker) {
    const auto hero = stage.Walker();
    const auto crate = stage.Object("crate");
    const auto cup = stage.Object("cup");
    const auto other = stage.Walker();
    other->collisions.withDecor = false;
    const auto walkAgainst = [&](CEntite& obstacle) {
        hero->SetState("pause", true);
        hero->SetPlacement(FrameAt({0, 0, -15}), true);
        obstacle.SetPlacement(FrameAt({0, 0, -18}), true);
        stage.Play({hero.get(), &obstacle}, 6.0, AutoEvent::walk, 20);
        return FeetOf(*hero).z;
    };
    EXPECT_NEAR(walkAgainst(*cup), -19.7f, 0.02f);
    EXPECT_NEAR(walkAgainst(*other), -17.4f, 0.02f);
    EXPECT_FALSE(hero->collisions.HasTouched(crate->id));
    EXPECT_NEAR(walkAgainst(*crate), -17.2f, 0.02f);
    EXPECT_TRUE(hero->collisions.HasTouched(crate->id));
    other->dead = true;
    EXPECT_NEAR(walkAgainst(*other), -17.55f, 0.02f);
    crate->collisions.withEntities = false;
    EXPECT_NEAR(walkAgainst(*crate), -19.7f, 0.02f);

    hero->SetModule(2);
    EXPECT_FALSE(hero->collisions.HasTouched(crate->id));
}

TEST_F(Walking, ADoorIsInTheWayUntilItHasSwung) {
    const auto hero = stage.Walker();
    const auto door = stage.Object("door", stage.Driven("door"));
    door->SetPlacement(FrameAt({-0.6f, 0, -3}), true);
    EXPECT_TRUE(IsNear(door->GetFrame().World().position, {0.2f, -1, -3}));
    stage.Play({hero.get(), door.get()}, 3.0, AutoEvent::walk);
    EXPECT_NEAR(FeetOf(*hero).z, -2.67f, 0.02f);

    stage.Play({door.get()}, 1.0, AutoEvent::openDoor);
    EXPECT_EQ(door->animator.StateName(), "opened");
    EXPECT_TRUE(IsNear(door->GetFrame().World().position, {-0.6f, -1, -2.2f}, 1e-4f));
    stage.Play({hero.get(), door.get()}, 2.0, AutoEvent::walk);
    EXPECT_LT(FeetOf(*hero).z, -5.0f);
}

TEST_F(Walking, AStateWithoutCollisionsIsOnlyPutOnTheFloorAsItBegins) {
    files.Write("Auto/test.aut", "pause stand nocolli\n{\n}\nend");
    const auto ghost = stage.Walker("test");
    ghost->SetPlacement(FrameAt({0, -1, 0}), true);
    stage.Play({ghost.get()}, 0.1);
    EXPECT_NEAR(FeetOf(*ghost).y, 0, 1e-3f);
    ghost->body.Top().Move(g_RootFrame, {0, -0.1f, 0});
    stage.Play({ghost.get()}, 0.5);
    EXPECT_NEAR(FeetOf(*ghost).y, -0.1f, 1e-3f);
}

TEST_F(Walking, APathLeadsAroundTheWallAndEndsWithItsWaiter) {
    for (const int rate : {10, 60, 240}) {
        const auto hero = stage.Walker();
        const CFrame& goal = stage.decMan.FindPositionBox(2)->GetFrame();
        int calls = 0;
        hero->SetPlacement(FrameAt({-1, 0, -17}), true);  // with his back to the first waypoint
        hero->AddGotoWaiter(Waiter(nullptr, [&] {
            ++calls;
            EXPECT_TRUE(hero->GetStandbyFlag());
        }));
        hero->WalkPath(goal, 0.0f, true);
        stage.Play({hero.get()}, 25.0, AutoEvent::none, rate);

        EXPECT_EQ(calls, 1) << rate;
        EXPECT_FALSE(hero->walk.IsUnderWay());
        const CVector3 left = goal.World().position - FeetOf(*hero);
        EXPECT_LT(Distance(left, {}), 1.1f) << rate;
        EXPECT_GT(Dot(HeadingOf(*hero), left.Normalized()), 0.86f) << rate;
    }
}

TEST_F(Walking, EveryWalkEnds) {
    const struct {
        const char* what;
        CVector3 start, goal;
        float slack, furthest;
    } cases[] = {
        {"from a waypoint to a waypoint", {0, 0, -15}, {4, 0, -18}, 0, 1.1f},
        {"to where he stands", {0, 0, -15}, {0, -1, -15}, 0, 1.1f},
        {"with slack", {0, 0, -15}, {0, 0, -8}, 2, 3.1f},
    };
    for (const auto& c : cases) {
        const auto hero = stage.Walker();
        hero->SetPlacement(FrameAt(c.start), true);
        hero->WalkPath(FrameAt(c.goal), c.slack, true);
        stage.Play({hero.get()}, 10.0);
        EXPECT_FALSE(hero->walk.IsUnderWay()) << c.what;
        EXPECT_LT(Distance(FeetOf(*hero), c.goal), c.furthest) << c.what;
        EXPECT_GE(Distance(FeetOf(*hero), c.goal), c.slack) << c.what;
    }
}

TEST_F(Walking, WhoGetsNoNearerForFiveSecondsIsPutAtHisGoalIfSomebodyWaitsForHim) {
    const auto hero = stage.Walker();
    const auto crate = stage.Object("crate");
    int arrivals = 0;
    hero->SetPlacement(FrameAt({0, 0, -15}), true);
    crate->SetPlacement(FrameAt({0, 0, -11}), true);
    hero->WalkPath(FrameAt({0, 0, -6}), 0, true);
    stage.Play({hero.get(), crate.get()}, 10.0);
    EXPECT_LT(FeetOf(*hero).z, -11.5f);
    EXPECT_FALSE(hero->walk.IsUnderWay());
    EXPECT_TRUE(hero->GetStandbyFlag());

    hero->SetPlacement(FrameAt({0, 0, -15}), true);
    hero->AddGotoWaiter(Waiter(nullptr, [&] { ++arrivals; }));
    hero->WalkPath(FrameAt({0, 0, -6}), 0, true);
    stage.Play({hero.get(), crate.get()}, 7.0);
    EXPECT_LT(FeetOf(*hero).z, -11.5f);
    EXPECT_EQ(arrivals, 0);

    stage.Play({hero.get(), crate.get()}, 3.0);
    EXPECT_TRUE(IsNear(FeetOf(*hero), {0, 0, -6}, 1.1f));
    EXPECT_TRUE(IsNear(HeadingOf(*hero), {0, 0, 1}, 0.1f));
    EXPECT_FALSE(hero->walk.IsUnderWay());
    EXPECT_EQ(arrivals, 1);
}

TEST_F(Walking, AGestureThatHasToEndFirstIsNoObstacle) {
    files.Write("Anim/doze.db", WalkerAnimationFile(30 * 8, 0));
    files.Write("Auto/test.aut",
                "pause stand break standby rotation=1\n{\nforward go\n}\ngo step\n{\nforward go\ndefault pause\n}\n"
                "doze doze\n{\ndefault pause\n}\nend");
    const auto hero = stage.Walker("test");
    hero->SetState("doze", true);
    hero->WalkPath(FrameAt({0, 0, -15}), 0, false);
    while (hero->walk.IsUnderWay()) {
        const CVector3 before = FeetOf(*hero);
        stage.Play({hero.get()}, 0.1);
        ASSERT_LT(Distance(FeetOf(*hero), before), 0.2f);
    }
    EXPECT_TRUE(IsNear(FeetOf(*hero), {0, 0, -15}, 1.1f));
}

TEST_F(Walking, AWaiterMayStartTheNextWalkAndAStopCallsNone) {
    const auto hero = stage.Walker();
    int arrivals = 0;
    hero->SetPlacement(FrameAt({0, 0, -15}), true);
    hero->AddGotoWaiter(Waiter(nullptr, [&] {
        hero->WalkPath(FrameAt({0, 0, 10}), 0, false);
        hero->AddGotoWaiter(Waiter(nullptr, [&] { ++arrivals; }));
    }));
    hero->WalkPath(FrameAt({0, 0, -15}), 0, false);
    stage.Play({hero.get()}, 5.0);
    EXPECT_GT(FeetOf(*hero).z, -12.0f);

    EXPECT_TRUE(hero->StopMove());
    EXPECT_FALSE(hero->StopMove());
    stage.Play({hero.get()}, 1.0);
    EXPECT_EQ(hero->animator.StateName(), "pause");
    EXPECT_EQ(arrivals, 0);
}

TEST_F(Walking, HeTurnsTowardsAPointAtOnceOrByAndBy) {
    for (const CVector3& point : {CVector3(3, -7, 0), CVector3(-3, 0, 1), CVector3(0, 0, 2), CVector3(0, 1, -2)}) {
        const CVector3 direction = CVector3(point.x, 0, point.z).Normalized();
        const auto quick = stage.Walker();
        EXPECT_TRUE(quick->TurnTowards(point, 0, true));
        EXPECT_TRUE(IsNear(HeadingOf(*quick), direction, 1e-3f));

        const auto slow = stage.Walker();
        EXPECT_TRUE(slow->StartTurn(point, 20));
        EXPECT_EQ(slow->StartTurn(point, 20), point.z < 0);
        stage.Play({slow.get()}, 1.0);
        EXPECT_FALSE(slow->walk.HasPendingTurn());
        EXPECT_GT(Dot(HeadingOf(*slow), direction), 0.93f);
    }
}

}  // namespace
