#include "scene/scene_tree.h"

#include "sample/generator/cast/people/moves.h"
#include "sample/generator/cast/people/people.h"
#include "sample/generator/cast/workshop/model_files.h"
#include "scene/key_tracks.h"
#include "support/near.h"
#include "support/scene_file.h"

namespace {

void Add(CSceneDatabase& scene, const std::string& name, const std::string& parent) {
    CSceneObjectDef& object = scene.objects[name];
    object.parentName = parent;
    object.position = {1, 0, 0};
}

std::string NamesOf(const CSceneTree& tree) {
    std::string names;
    for (const auto& node : tree.Nodes()) {
        names += node->Name + " ";
    }
    return names;
}

TEST(SceneTree, PutsEachObjectUnderItsParent) {
    CSceneDatabase scene;
    Add(scene, "arm", "body");
    Add(scene, "body", "");
    Add(scene, "finger", "hand");
    Add(scene, "hand", "arm");
    Add(scene, "zone", "");
    Add(scene, "leg", "body");
    CFrame top(g_RootFrame, {0, 5, 0}, {}, 1);
    const CSceneTree tree(scene, &top);
    EXPECT_EQ(NamesOf(tree), "body arm hand finger leg zone ");
    EXPECT_TRUE(IsNear(tree.Find("finger")->Frame.GetPosition(g_RootFrame), {4, 5, 0}));
    EXPECT_EQ(tree.Find("toe"), nullptr);
}

TEST(SceneTree, EndsWhereTheObjectsRunInALoop) {
    CSceneDatabase scene;
    Add(scene, "", "");  // its own parent
    Add(scene, "a", "b");
    Add(scene, "b", "a");
    Add(scene, "c", "c");
    Add(scene, "lost", "nowhere");
    Add(scene, "top", "");
    std::string parent = "top";
    for (int i = 0; i < 100000; ++i) {
        Add(scene, "x" + std::to_string(i), parent);
        parent = "x" + std::to_string(i);
    }
    const CSceneTree tree(scene, g_RootFrame);
    EXPECT_TRUE(NamesOf(tree).starts_with(" top x0 x1 "));
    EXPECT_LT(tree.Nodes().size(), 1000u);
}

// What the sample's generator makes is a model as the engine expects it.
TEST(SampleContent, VillagerHasBonesAndMoves) {
    CSceneDatabase model;
    LoadScene(model, WriteModelFile(Dunnic(), "dunnic"));
    const CSceneTree tree(model, g_RootFrame);
    const Skeleton skeleton = tree.Bones();
    ASSERT_EQ(skeleton.size(), BodyRig().size());
    EXPECT_EQ(skeleton[0].Name, "_REPERE");

    CMeshInstance body;
    body.Build(model.meshes["corps"], kMeshDrawing);
    ASSERT_GT(body.FaceCount, 500u);
    EXPECT_EQ(body.Flags, uint32_t{kMeshDrawing | kMeshRenderVertices | kMeshTexCoords});
    BoundingBox rest;
    for (uint32_t i = 0; i < body.PositionCount; ++i) {
        rest.Grow(tree.Find("corps")->Frame.World().ToOuter(body.Positions[i]));
    }
    EXPECT_NEAR(rest.maximum.y, 0, 0.01) << "the feet";
    EXPECT_NEAR(rest.minimum.y, -1.68, 0.03) << "the crown";
    BindMeshToSkeleton(body, tree.Find("corps")->Frame, skeleton);

    const Moves gaits = GaitMoves();
    for (const auto& [name, way] : {std::pair{"turn_left", 0.0f}, {"walk_walk_left", 0.6f}}) {
        CSceneDatabase moves;
        LoadScene(moves, WriteMoveFile(BodyRig(), CModel::Kind::Skinned,
                                       *std::ranges::find(gaits, std::string(name), &Move::name)));
        EXPECT_EQ(moves.objects.size(), skeleton.size());
        ASSERT_EQ(moves.animations.size(), skeleton.size());
        for (const Bone& bone : skeleton) {
            CKeyTracks tracks;
            BuildKeyTracks(moves.animations[bone.Name], tracks);
            SampleKeyTracks(tracks, static_cast<float>(tracks.FrameCount), *bone.Frame, 0);
        }
        EXPECT_TRUE(IsNear(skeleton[0].Frame->GetPosition(g_RootFrame), {0, 0, -way}));
    }
}

}  // namespace
