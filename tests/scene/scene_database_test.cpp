#include "scene/scene_database.h"

#include "sample/writers/byte_writer.h"
#include "sample/writers/db_writer.h"
#include "scene/hull.h"
#include "scene/triangle_tree.h"
#include "scene/vertex_pipeline.h"
#include "support/damage.h"
#include "support/near.h"
#include "support/scene_file.h"
#include "support/shapes.h"

namespace {

CSceneDatabase MakeScene() {
    CSceneDatabase scene;
    scene.texts["key"] = "text";
    scene.meshes["cube"] = MakeCubeDef(1, {4, 5, 6});
    CSceneObjectDef& object = scene.objects["P001"];
    object.name = "P001";
    object.meshName = "cube";
    object.parentName = "P001";  // a loop: whoever walks the tree must not follow it for ever
    object.link = "PP_002";
    object.position = {1, 2, 3};
    object.scale = 2;
    object.flags = kObjectBone;
    scene.materials["wood"].maps[2] = "wood.tga";
    CNodeAnimDef& animation = scene.animations["torse"];
    animation.frameCount = 12;
    animation.notes = {{3, "pas"}};
    animation.rotations = {{1, {0, 0, 0, 1}}, {12, {0, 0, 1, 0}}};
    animation.positions = {{1, {7, 8, 9}}};
    scene.cameras["C01"].position = {0, -2, 0};
    CLightDef& light = scene.lights["L01"];
    light.colours[1] = 0xFF102030;
    light.range = 5;
    light.flags = 0x10000008;
    return scene;
}

TEST(SceneDatabase, ReadsWhatTheWriterWrites) {
    CSceneDatabase scene;
    LoadScene(scene, WriteSceneFile(MakeScene()));
    EXPECT_EQ(scene.version, 11u);
    EXPECT_EQ(scene.texts["key"], "text");
    const CMeshDef cube = MakeCubeDef(1, {4, 5, 6});
    EXPECT_EQ(scene.meshes["cube"].bounds, cube.bounds);
    EXPECT_EQ(scene.meshes["cube"].positions, cube.positions);
    EXPECT_EQ(scene.meshes["cube"].cornerPositions, cube.cornerPositions);
    EXPECT_EQ(scene.meshes["cube"].texCoords[0], cube.texCoords[0]);
    EXPECT_EQ(scene.objects["P001"].link, "PP_002");
    EXPECT_EQ(scene.objects["P001"].position, CVector3(1, 2, 3));
    EXPECT_EQ(scene.objects["P001"].flags, uint32_t{kObjectBone});
    EXPECT_EQ(scene.materials["wood"].maps[2], "wood.tga");
    EXPECT_EQ(scene.animations["torse"].rotations[1].value, CQuaternion(0, 0, 1, 0));
    EXPECT_EQ(scene.animations["torse"].positions[0].value, CVector3(7, 8, 9));
    EXPECT_EQ(scene.animations["torse"].notes[0].text, "pas");
    EXPECT_EQ(scene.cameras["C01"].position, CVector3(0, -2, 0));
    EXPECT_EQ(scene.cameras["C01"].parameters[3], 1u);
    EXPECT_EQ(scene.lights["L01"].colours[1], 0xFF102030);
    EXPECT_EQ(scene.lights["L01"].flags, 0x10000008u);
}

TEST(SceneDatabase, RefusesNewerVersions) {
    CSceneDatabase scene;
    LoadScene(scene, WriteSceneFile(MakeScene()));
    CByteWriter file;
    file.Put(uint32_t{0});
    file.Put(uint32_t{12});
    try {
        LoadScene(scene, file.Bytes());
        FAIL() << "version 12 was read";
    } catch (const std::runtime_error& error) {
        EXPECT_STREQ(error.what(), "Load, invalid .db file");
    }
    EXPECT_EQ(scene.version, 12u);
    EXPECT_TRUE(scene.meshes.empty());
}

// A file of the given version whose tables are empty up to the one that `Put` fills.
class OldFile : public CByteWriter {
public:
    OldFile(uint32_t version, int emptyTables) {
        Words({0, version});
        for (int i = 0; i < emptyTables; ++i) {
            Words({0});
        }
        Words({1});
        Text("key");
    }
    void Words(std::initializer_list<uint32_t> words) {
        for (const uint32_t word : words) {
            Put(word);
        }
    }
    void Floats(std::initializer_list<float> floats) {
        for (const float value : floats) {
            Put(value);
        }
    }
    void Text(std::string_view text) {
        Words({static_cast<uint32_t>(text.size() + 1)});
        PutText(text);
        Put('\0');
    }
};

TEST(SceneDatabase, TextEndsAtItsFirstNul) {
    OldFile file(1, 0);
    file.Words({5});
    file.PutText({"abc\0x", 5});
    CSceneDatabase scene;
    LoadScene(scene, file.Bytes());
    EXPECT_EQ(scene.texts["key"], "abc");
}

TEST(SceneDatabase, ReadsMeshesWithNormalsInPlaceOfPlanes) {
    OldFile file(1, 1);
    file.Words({5});
    file.Text("face");
    file.Text("");
    file.Floats({0, 0, 0, 1, 0, 0, 2, 0, 1, 0, 3, 0, 0, 1, 6});
    file.Words({3, 1, 3, 0});
    file.Words({3});
    file.Floats({0, 0, 4, 1, 0, 4, 0, 1, 4});
    file.Words({0});
    file.Words({1});
    file.Put(uint16_t{7});  // dropped
    file.Words({0});
    file.Words({1});
    file.Floats({0, 0, 1});  // the normal of the face
    file.Words({0, 3});
    for (const uint16_t corner : {0, 1, 2}) {
        file.Put(corner);
    }
    file.Words({0, 0, 0, 0, 0, 0});
    file.Words({1});
    file.Floats({9, 9, 9});    // dropped
    file.Words({0, 0, 1, 5});  // the last two: a list that is dropped
    file.Words({1});
    file.Text("bone");
    file.Words({0, 0, 0, 0, 0, 0});
    file.Words({1});
    file.Put(uint16_t{7});  // dropped
    // What follows is still read in its place.
    file.Words({1});
    file.Text("object");
    file.Words({6});
    for (const char* text : {"object", "", "face", ""}) {
        file.Text(text);
    }
    file.Floats({0, 0, 0, 1, 1, 2, 3, 4});

    CSceneDatabase scene;
    LoadScene(scene, file.Bytes());
    const CMeshDef& mesh = scene.meshes["key"];
    EXPECT_EQ(mesh.bounds.radius, 7);
    EXPECT_EQ(mesh.facePlanes, (std::vector<Plane>{{{0, 0, 1}, 4}}));
    EXPECT_TRUE(mesh.edgePlanes.empty());
    EXPECT_EQ(mesh.boneNames, std::vector<std::string>{"bone"});
    EXPECT_EQ(scene.objects["object"].meshName, "face");
    EXPECT_EQ(scene.objects["object"].scale, 4);
    EXPECT_EQ(scene.objects["object"].flags, 0u);
}

TEST(SceneDatabase, ReadsKeysOfEachVersion) {
    for (const uint32_t version : {3u, 8u, 9u, 10u, 11u}) {
        SCOPED_TRACE(version);
        OldFile file(2, 4);
        file.Words({version});
        file.Text("node");
        file.Text("");
        file.Words({20, 0, 1});
        file.Words({5});
        file.Floats({2, 2, 2});
        if (version < 9) {
            file.Floats({8, 8, 8});
        }
        file.Words({1, 2, 3, 4, 5, 0, 0});
        if (version >= 4) {
            file.Words({1, 6});
            file.Text("note");
        }
        if (version >= 11) {
            file.Words({0, 1, 7});
            file.Floats({3, 3, 3});
            file.Words({0});
        }
        file.Words({1});  // a camera comes next
        file.Text("C01");
        CSceneDatabase scene;
        LoadScene(scene, file.Bytes());
        const CNodeAnimDef& animation = scene.animations["key"];
        ASSERT_EQ(animation.tcbScales.size(), 1u);
        EXPECT_EQ(animation.tcbScales[0].value, CVector3(2, 2, 2));
        EXPECT_EQ(animation.tcbScales[0].parameters, (TcbParameters{1, 2, 3, 4, 5}));
        EXPECT_EQ(animation.notes.size(), version >= 4 ? 1u : 0u);
        EXPECT_EQ(animation.scales.size(), version >= 11 ? 1u : 0u);
        EXPECT_TRUE(scene.cameras.contains("C01"));
        EXPECT_EQ(scene.cameras["C01"].orientation, CQuaternion()) << "the file has ended: the default";
    }
}

TEST(SceneDatabase, DamagedFilesEndInAnErrorOrAnEmptyMesh) {
    CCamera camera;
    camera.SetWindow(0, 479, 639, 0);
    const CFrame ahead(g_RootFrame, {0, 0, 5}, {}, 1);
    CVertexPipeline pipeline(0, 0, 0);
    CTriangleTree tree;
    CTriangleTreeQuery query;
    CConvexVolume volume;
    ForEachDamage(WriteSceneFile(MakeScene()), [&](const std::string& bytes) {
        CSceneDatabase scene;
        try {
            LoadScene(scene, bytes);
        } catch (const std::runtime_error&) {
            return;
        }
        for (const auto& [name, definition] : scene.meshes) {
            CMeshInstance mesh;
            mesh.Build(definition, kMeshCollision | kMeshDrawing);
            EXPECT_TRUE(mesh.FaceCount == 12 || mesh.FaceCount == 0);
            // Whatever is left can be drawn and run into.
            pipeline.Transform(camera, ahead, mesh);
            tree.Build(mesh);
            tree.QueryBox(query, {{-9, -9, -9}, {9, 9, 9}});
            EXPECT_LE(query.Faces.size(), mesh.FaceCount);
            volume.Build(definition.positions);
        }
    });
}

}  // namespace
