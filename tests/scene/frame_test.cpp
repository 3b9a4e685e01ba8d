#include "scene/frame.h"

#include <memory>
#include <numbers>
#include <vector>

#include "support/near.h"

namespace {

const CQuaternion kQuarterAboutZ({0, 0, 1}, std::numbers::pi_v<float> / 2);
const CQuaternion kQuarterAboutX({1, 0, 0}, std::numbers::pi_v<float> / 2);

std::vector<CFrame*> Children(const CFrame& frame) {
    std::vector<CFrame*> children;
    for (CFrame* child = frame.FirstChild(); child != nullptr; child = child->NextSibling()) {
        children.push_back(child);
    }
    return children;
}

// A frame under a turned and scaled parent, and another one elsewhere to measure from.
class FrameTest : public testing::Test {
protected:
    CFrame parent{g_RootFrame, {10, 0, 0}, kQuarterAboutZ, 2};
    CFrame frame{&parent, {1, 2, 3}, kQuarterAboutX, 3};
    CFrame other{g_RootFrame, {0, 5, 0}, kQuarterAboutX, 0.5f};
};

TEST_F(FrameTest, ReadsItsPlaceInEachSpace) {
    EXPECT_EQ(frame.GetPosition(&parent), CVector3(1, 2, 3));
    EXPECT_TRUE(IsNear(frame.GetPosition(g_RootFrame), {10 - 4, 2, 6}));
    EXPECT_EQ(frame.GetPosition(&frame), CVector3());
    EXPECT_TRUE(IsNear(frame.GetPosition(&other), {12, 12, 6}));  // (6, -3, 6) turned back and doubled

    EXPECT_EQ(frame.GetOrientation(&parent), kQuarterAboutX);
    EXPECT_TRUE(IsNear(frame.GetOrientation(g_RootFrame), kQuarterAboutZ.Multiply(kQuarterAboutX)));
    EXPECT_EQ(frame.GetOrientation(&frame), CQuaternion());

    EXPECT_EQ(frame.GetScale(&parent), 3);
    EXPECT_EQ(frame.GetScale(g_RootFrame), 6);
    EXPECT_EQ(frame.GetScale(&frame), 1);
    EXPECT_EQ(frame.GetScale(&other), 12);
}

TEST_F(FrameTest, KeepsWhatIsSetInEachSpace) {
    const CQuaternion turn({1, 2, 3}, 0.8f);
    const CVector3 place(-4, 5, 6);
    for (const CFrame* reference : {static_cast<const CFrame*>(&parent), static_cast<const CFrame*>(g_RootFrame),
                                    static_cast<const CFrame*>(&other)}) {
        frame.SetPosition(reference, place);
        frame.SetOrientation(reference, turn);
        frame.SetScale(reference, 4);
        EXPECT_TRUE(IsNear(frame.GetPosition(reference), place, 1e-4f));
        EXPECT_TRUE(IsNear(frame.GetOrientation(reference), turn));
        EXPECT_FLOAT_EQ(frame.GetScale(reference), 4);
        frame.Move(reference, {1, 0, 0});
        EXPECT_TRUE(IsNear(frame.GetPosition(reference), place + CVector3(1, 0, 0), 1e-4f));
        frame.Rotate(reference, kQuarterAboutZ);
        EXPECT_TRUE(IsNear(frame.GetOrientation(reference), kQuarterAboutZ.Multiply(turn)));
    }
}

TEST_F(FrameTest, MovesAndTurnsInItsOwnSpace) {
    const Placement before = frame.World();
    frame.Move(&frame, {0, 1, 0});
    EXPECT_TRUE(IsNear(frame.GetPosition(g_RootFrame), before.ToOuter({0, 1, 0}), 1e-4f));
    frame.Rotate(&frame, kQuarterAboutZ);
    EXPECT_TRUE(IsNear(frame.GetOrientation(&parent), kQuarterAboutX.Multiply(kQuarterAboutZ)));
}

TEST_F(FrameTest, ScaleOfZeroCountsAsOneBelowTheTopLevel) {
    frame.SetScale(&parent, 0);
    EXPECT_EQ(frame.GetScale(&parent), 0);
    EXPECT_EQ(frame.GetScale(g_RootFrame), 1);
    other.SetScale(g_RootFrame, 0);
    EXPECT_EQ(other.GetScale(g_RootFrame), 0);
}

TEST_F(FrameTest, ChangesReachTheWholeSubtree) {
    CFrame grandchild(&frame, {1, 0, 0}, {}, 1);
    const CVector3 before = grandchild.GetPosition(g_RootFrame);
    parent.SetPosition(g_RootFrame, {10, 0, 7});
    EXPECT_FALSE(parent.IsWorldValid() || frame.IsWorldValid() || grandchild.IsWorldValid());
    EXPECT_TRUE(IsNear(grandchild.GetPosition(g_RootFrame), before + CVector3(0, 0, 7)));
    EXPECT_TRUE(parent.IsWorldValid() && frame.IsWorldValid() && grandchild.IsWorldValid());
}

TEST_F(FrameTest, ChangesParentWithOrWithoutItsPlace) {
    const Placement world = frame.World();
    frame.SetParent(&other, true);
    EXPECT_TRUE(IsNear(frame.GetPosition(g_RootFrame), world.position));
    EXPECT_TRUE(IsNear(frame.GetOrientation(g_RootFrame), world.orientation));
    EXPECT_FLOAT_EQ(frame.GetScale(g_RootFrame), world.scale);

    const CVector3 local = frame.GetPosition(&other);
    frame.SetParent(&other, true);
    EXPECT_TRUE(frame.IsWorldValid()) << "the parent it has already changes nothing";
    frame.SetParent(&parent, false);
    EXPECT_EQ(frame.GetPosition(&parent), local);
}

TEST_F(FrameTest, LeavesItsChildrenToItsParent) {
    const CFrame earlier(&parent, {}, {}, 1);
    auto middle = std::make_unique<CFrame>(&parent, CVector3(0, 1, 0), kQuarterAboutX, 2.0f);
    CFrame c(middle.get(), {3, 0, 0}, {}, 1);
    CFrame b(middle.get(), {2, 0, 0}, {}, 1);
    CFrame a(middle.get(), {1, 0, 0}, {}, 1);
    const CVector3 place = b.GetPosition(g_RootFrame);
    middle.reset();
    EXPECT_EQ(Children(parent), (std::vector<CFrame*>{&c, &b, &a, const_cast<CFrame*>(&earlier), &frame}));
    EXPECT_TRUE(IsNear(b.GetPosition(g_RootFrame), place));
}

TEST_F(FrameTest, CopyStandsBesideTheOriginal) {
    const CFrame copy(frame);
    EXPECT_EQ(copy.Parent(), &parent);
    EXPECT_EQ(copy.World().position, frame.World().position);

    CFrame child(&frame, {}, {}, 1);
    frame = *g_RootFrame;
    EXPECT_EQ(frame.Parent(), g_RootFrame);
    EXPECT_EQ(frame.GetPosition(g_RootFrame), CVector3());
    EXPECT_EQ(child.Parent(), &frame) << "children stay";
}

TEST_F(FrameTest, RootStaysWhereItIs) {
    g_RootFrame->SetPosition(&other, {1, 2, 3});
    g_RootFrame->Move(g_RootFrame, {1, 2, 3});
    g_RootFrame->SetScale(&other, 3);
    g_RootFrame->SetParent(&other, true);
    *g_RootFrame = frame;
    EXPECT_EQ(g_RootFrame->GetPosition(g_RootFrame), CVector3());
    EXPECT_EQ(g_RootFrame->Parent(), nullptr);
    EXPECT_TRUE(IsNear(g_RootFrame->GetPosition(&other), {0, 0, 10}));
    EXPECT_EQ(g_RootFrame->GetScale(&other), 2);
}

}  // namespace
