#include "scene/key_tracks.h"

#include <numbers>

#include "scene/frame.h"
#include "scene/scene_database.h"
#include "support/near.h"

namespace {

CQuaternion Turn(float degrees) {
    return {{0, 0, 1}, degrees * std::numbers::pi_v<float> / 180};
}

CKeyTracks Build(const CNodeAnimDef& animation) {
    CKeyTracks tracks;
    BuildKeyTracks(animation, tracks);
    return tracks;
}

// One row a case: what the player sees of the tracks at the times that matter.
TEST(KeyTracks, SampleBetweenAndBeyondTheirKeys) {
    CNodeAnimDef animation;
    animation.rotations = {{1, Turn(0)}, {11, Turn(90).Scale(-1)}};
    animation.positions = {{1, {0, 0, 0}}, {5, {4, 0, 0}}, {5, {8, 0, 0}}, {9, {12, 0, 0}}};
    animation.scales = {{1, {1, 9, 9}}, {3, {-1, 9, 9}}, {4, {0, 9, 9}}};
    const CKeyTracks tracks = Build(animation);
    const struct {
        float time, degrees, x, scale;
    } cases[] = {{-5, 0, 0, 1}, {1, 0, 0, 1},   {2, 9, 1, 1},   {3, 18, 2, -1},
                 {5, 36, 4, 1}, {7, 54, 10, 1}, {99, 90, 12, 1}};
    for (const auto& c : cases) {
        SCOPED_TRACE(testing::Message() << "time " << c.time);
        CFrame frame;
        SampleKeyTracks(tracks, c.time, frame, 0);
        const CQuaternion turned = frame.GetOrientation(g_RootFrame);
        EXPECT_TRUE(IsNear(turned.Rotate({1, 0, 0}), Turn(c.degrees).Rotate({1, 0, 0})));
        EXPECT_TRUE(IsNear(frame.GetPosition(g_RootFrame), {c.x, 0, 0}));
        EXPECT_FLOAT_EQ(frame.GetScale(g_RootFrame), c.scale);
    }
}

TEST(KeyTracks, SetOnlyWhatIsAskedForAndThere) {
    CNodeAnimDef animation;
    animation.rotations = {{1, Turn(90)}};
    animation.positions = {{1, {7, 0, 0}}};
    const CKeyTracks tracks = Build(animation);
    CFrame frame(g_RootFrame, {1, 2, 3}, {}, 5);
    SampleKeyTracks(tracks, 1, frame, kTrackRotation);
    EXPECT_EQ(frame.GetOrientation(g_RootFrame), Turn(90));
    EXPECT_EQ(frame.GetPosition(g_RootFrame), CVector3(1, 2, 3));
    SampleKeyTracks(tracks, 1, frame, kTrackPosition | kTrackScale);
    EXPECT_EQ(frame.GetPosition(g_RootFrame), CVector3(7, 0, 0));
    EXPECT_EQ(frame.GetScale(g_RootFrame), 5) << "no keys, no change";
}

TEST(KeyTracks, NeverMixTheTwoKindsOfKeys) {
    CNodeAnimDef animation;
    animation.name = "torse";
    animation.frameCount = 31;
    animation.tcbRotations = {{1, Turn(90), {}, 0, {}}};
    animation.positions = {{1, {7, 0, 0}}};
    animation.notes = {{4, "pas"}, {4, "saut"}};
    const CKeyTracks tracks = Build(animation);
    EXPECT_EQ(tracks.Name, "torse");
    EXPECT_EQ(tracks.FrameCount, 31u);
    EXPECT_EQ(tracks.Rotations.size(), 1u);
    EXPECT_TRUE(tracks.Positions.empty());
    EXPECT_EQ(tracks.Notes, (std::map<float, std::string>{{4.0f, "pas"}}));
}

}  // namespace
