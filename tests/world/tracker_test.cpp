#include "world/tracker.h"

#include "support/near.h"
#include "support/test_world.h"

namespace {

using namespace figure;
using namespace place;

constexpr int32_t kCurrent = -1;
// Boxes of the yard.
constexpr int32_t kInFirstZone = 1, kInBothZones = 9, kInSecondZone = 8;

class Tracker : public WorldTest {
protected:
    const CGCamera& Camera() const { return *world->Tracker()->CurrentCamera(); }

    int32_t CameraWithHeroOn(int32_t box) {
        Objects().PutEntityOnBox(kHero, box, true);
        Frame();
        return Camera().id;
    }

    CVector3 CameraAxis(const CVector3& axis) const { return Camera().view.Frame.World().orientation.Rotate(axis); }

    // Between the middle of the picture and his pelvis, in radians.
    float AngleTo(int32_t id) const {
        const CVector3 way = PlaceOf(id) - CVector3(0, 0.9f, 0) - Camera().view.Frame.World().position;
        return std::acos(std::min(Dot(way.Normalized(), CameraAxis({0, 0, 1})), 1.0f));
    }
};

TEST_F(Tracker, CutsOnlyWhenHeLeavesTheZoneAndTurnsAfterHim) {
    StartInVillage();
    EXPECT_TRUE(world->IsCameraActive(1) && world->IsCameraTriggerActive(1));
    EXPECT_TRUE(IsNear(Camera().view.Frame.World().position, {-8, -3, 8}));
    EXPECT_LT(AngleTo(kHero), 0.01f);
    EXPECT_GT(CameraAxis({0, 1, 0}).y, 0.9f) << "The picture stands on its head.";

    Hold(Key::up);
    float worst = 0;
    ASSERT_TRUE(RunUntil([&] {
        worst = std::max(worst, AngleTo(kHero));
        return world->IsCameraActive(2);
    }));
    EXPECT_NEAR(PlaceOf(kHero).z, -1.0f, 0.05f);
    EXPECT_TRUE(world->IsCameraTriggerActive(2));
    EXPECT_LT(worst, 0.05f);
    Hold(Key::up, false);
    EXPECT_EQ(CameraWithHeroOn(kInBothZones), 2);
}

TEST_F(Tracker, LockedItStaysAndFixedItDoesNotTurn) {
    StartInVillage();
    EXPECT_TRUE(world->LockCamera());
    EXPECT_EQ(CameraWithHeroOn(kInSecondZone), 1);
    EXPECT_GT(AngleTo(kHero), 0.3f);
    Run(2.0);
    EXPECT_LT(AngleTo(kHero), 0.01f);

    EXPECT_TRUE(world->FixCamera());
    Objects().PutEntityOnBox(kHero, 18, true);
    Run(1.0);
    EXPECT_GT(AngleTo(kHero), 0.2f);
    EXPECT_TRUE(world->RetargetCamera(true));
    EXPECT_FALSE(world->RetargetCamera(false));
    Frame();
    EXPECT_LT(AngleTo(kHero), 0.01f);

    EXPECT_TRUE(world->UnlockCamera());
    EXPECT_EQ(CameraWithHeroOn(kInSecondZone), 2);
    EXPECT_FALSE(world->IsCameraFixed());
}

TEST_F(Tracker, DisabledCamerasAndZonesGiveWay) {
    StartInVillage();
    EXPECT_TRUE(world->DisableCameraTrigger(2, kCurrent));
    EXPECT_EQ(CameraWithHeroOn(kInSecondZone), 1);
    EXPECT_TRUE(world->EnableCameraTrigger(2, kYard));
    EXPECT_EQ(CameraWithHeroOn(kInSecondZone), 2);

    // Outside every zone that serves, the nearest.
    EXPECT_TRUE(world->DisableCamera(2, kCurrent) && world->EnableCamera(3, kCurrent));
    EXPECT_EQ(CameraWithHeroOn(kInSecondZone), 3);
    EXPECT_EQ(CameraWithHeroOn(kInFirstZone), 1);
    EXPECT_FALSE(world->EnableCamera(2, kLane) || world->EnableCameraTrigger(3, kCurrent));
}

TEST_F(Tracker, AForcedCameraShowsItsOwnViewUnlessItAims) {
    StartInVillage();
    EXPECT_FALSE(world->ForceCamera(3, kCurrent, false));
    world->EnableCamera(3, kCurrent);
    EXPECT_TRUE(world->ForceCamera(3, kCurrent, false) && world->FixCamera());
    Run(0.5);
    EXPECT_TRUE(world->IsCameraActive(3) && world->IsCameraLocked());
    EXPECT_TRUE(IsNear(CameraAxis({0, 0, 1}), {1, 0, 0}, 0.001f));

    EXPECT_TRUE(world->ForceCamera(2, kYard, true) && world->FixCamera());
    Frame();
    EXPECT_LT(AngleTo(kHero), 0.01f);
    world->UnlockCamera();
    EXPECT_EQ(CameraWithHeroOn(kInFirstZone), 1);
}

TEST_F(Tracker, ALockEndsWithItsModule) {
    StartInVillage();
    world->ForceCamera(2, kCurrent, true);
    CameraWithHeroOn(21);
    EXPECT_EQ(Camera().module, kLane);
    EXPECT_EQ(CameraWithHeroOn(kInFirstZone), 1);
    EXPECT_EQ(Camera().module, kYard);
}

TEST_F(Tracker, FollowsThePlayerWhileItsTargetIsGone) {
    StartInVillage();
    EXPECT_FALSE(world->SetTrackerTarget(kPartner));
    Objects().PlaceCharacter(kPartner, kInSecondZone, kVillage);
    Objects().SetEntityActive(kPartner, false);
    EXPECT_TRUE(world->SetTrackerTarget(kPartner));
    EXPECT_EQ(CameraWithHeroOn(kInFirstZone), 2);
    Objects().RemoveEntity(EntityList::kCharacters, kPartner);
    EXPECT_EQ(CameraWithHeroOn(kInFirstZone), 1);
    Objects().PlaceCharacter(kPartner, kInSecondZone, kVillage);
    EXPECT_EQ(CameraWithHeroOn(kInFirstZone), 2);
}

TEST_F(Tracker, TheKeysTurnAFreeCameraAndNotTheHero) {
    StartInVillage();
    world->Tracker()->follows = false;
    Hold(Key::up);
    Run(0.5);
    EXPECT_NEAR(AngleTo(kHero), 15 * 2 * 3.1416f / 180, 0.01f);
    EXPECT_TRUE(IsNear(PlaceOf(kHero), {0, 0, 5}, 0.01f));
}

TEST_F(Tracker, APanoramaThatFailsIsTriedOnce) {
    std::vector<CameraRecord> records(1);
    records[0].name = "YARD";
    for (const char* name : {"C04", "C12"}) {
        records[0].cameras.push_back(std::make_unique<CGCamera>(name, CVector3(), CQuaternion(), kYard));
    }
    std::string asked;
    const auto show = [&](const char* name, CCamera&) { return (asked += name).ends_with("12"); };
    CTracker tracker(std::move(records), show, 640, 480, [](int32_t) { return nullptr; });
    for (int frame = 0; frame < 4; ++frame) {
        tracker.Step();
    }
    EXPECT_EQ(asked, "YARD04YARD12");
    EXPECT_EQ(tracker.CurrentCamera()->id, 12);
}

}  // namespace
