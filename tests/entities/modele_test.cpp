#include "imaging/image.h"
#include "sample/generator/upright.h"
#include "sample/writers/db_writer.h"
#include "scene/camera.h"
#include "stage.h"
#include "support/shapes.h"

namespace {

class Model : public StageTest {
protected:
    CSceneObjectDef& AddObject(const char* name, const char* parent, const CVector3& position, uint32_t flags = 0) {
        CSceneObjectDef& object = scene.objects[name];
        object.name = name;
        object.parentName = parent;
        object.position = position;
        object.flags = flags;
        return object;
    }

    bool Load(CModeleBase& model) {
        files.Write("test.db", WriteSceneFile(scene));
        return model.Load("", "Texture\\", "test");
    }

    CSceneDatabase scene;
};

TEST_F(Model, BonesAndNodesFormTwoTreesThatKeepTheirPlaces) {
    AddObject("skeleton", "", {1, 0, 0}).orientation = kUpright;
    AddObject("helper", "skeleton", {0, 0, 1}).scale = 2;
    AddObject("arm", "helper", {0, 0, 1}, kObjectBone);
    AddObject("ring", "arm", {1, 0, 0});
    CModele model({});
    ASSERT_TRUE(Load(model));
    const auto entity = stage.Make(model);
    entity->SetPlacement({.orientation = {}, .position = {0, 0, 5}}, false);

    CEntityBody& body = entity->body;
    ASSERT_EQ(body.Bones().size(), 2u);
    EXPECT_EQ(body.FindFrame("arm")->Parent(), body.FindFrame("skeleton"));
    EXPECT_EQ(body.FindFrame("ring")->Parent(), body.FindFrame("helper"));
    EXPECT_TRUE(IsNear(body.FindFrame("arm")->World().position, {1, -3, 5}));
    EXPECT_TRUE(IsNear(body.FindFrame("ring")->World().position, {3, -3, 5}));
    EXPECT_TRUE(IsNear(model.Bones().Nodes()[1].frame.World().position, {1, -3, 0}));
    EXPECT_EQ(entity->GetWorldBounds(), OrientedBox());
}

TEST_F(Model, AMaterialIsNamedByItsTextureOrByItself) {
    CMeshDef& mesh = scene.meshes["cube"];
    mesh.materials = {"cloth", "coat", "bare", "unknown"};
    for (uint8_t material = 0; material < 4; ++material) {
        AddBox(mesh, {0, 0, 0}, {1, 1, 1}, material);
    }
    FinishMesh(mesh);
    scene.materials["coat"].maps[2] = "cloth";
    scene.materials["bare"];
    AddObject("thing", "", {}).meshName = "cube";
    AddObject("without", "", {}).meshName = "missing";
    CModeleObjet model({});
    ASSERT_TRUE(Load(model));

    const std::vector<CMaterial*>& materials = model.Nodes().Nodes()[0].mesh->MeshMaterials;
    ASSERT_EQ(materials.size(), 4u);
    ASSERT_NE(materials[0], nullptr);
    EXPECT_EQ(materials[0]->Texture->width, 8);
    EXPECT_EQ(materials, (std::vector<CMaterial*>{materials[0], materials[0], nullptr, nullptr}));
    EXPECT_EQ(stage.Make(model)->effect.textureOffsets.size(), 1u);
}

TEST_F(Model, AMissingFileIsAWarningButAMissingAnimationIsNot) {
    EXPECT_FALSE(CModeleObjet({.name = "nothing"}).LoadAnimated("Mesh\\", "Texture\\"));
    EXPECT_NE(TakeWarnings().find(u"Mesh\\nothing.db"), std::u16string::npos);
    EXPECT_FALSE(stage.Object("cup")->animator.HasAnimation());
    EXPECT_FALSE(stage.Object("cup", {.animationFile = "nothing"})->animator.HasAnimation());
    EXPECT_EQ(TakeWarnings(), u"");

    files.Write("Anim/door.db", files.Read("Anim/door_open.db"));
    EXPECT_EQ(stage.Object("door")->animator.LastFrame(), 15);
}

TEST_F(Model, FilesThatAreCutOffStillGiveSomebodyWhoCanBeStepped) {
    for (const char* name : {"Mesh/walker.db", "Anim/step.db"}) {
        const std::string good = files.Read(name);
        for (size_t length = 0; length < good.size(); length += 7) {
            files.Write(name, good.substr(0, length));
            CModele model({.animFolder = "Anim\\"});
            ASSERT_TRUE(model.Load("Mesh\\", "Texture\\", "walker"));
            const auto entity = stage.Make(model, stage.Driven("player"));
            EXPECT_EQ(TakeWarnings().empty(), entity != nullptr) << name << " " << length;
            if (entity) {
                stage.Play({entity.get()}, 1.0, AutoEvent::walk, 10);
                EXPECT_TRUE(std::isfinite(entity->GetWorldBounds().radius)) << name << " " << length;
            }
        }
        files.Write(name, good);
    }
}

TEST_F(Model, SpritesTurnWithTheCameraAndDetailFallsWithDistance) {
    scene.meshes["cube"] = MakeCubeDef(0.5f);
    AddObject("x_spr1", "", {}).meshName = "cube";
    AddObject("post", "", {});
    CModeleObjet model({.hasSprites = true, .levels = LevelsOfDetail{.count = 3, .scale = 60}});
    ASSERT_TRUE(Load(model));
    const auto entity = stage.Make(model);

    CCamera camera;
    camera.SetCenter(320, 240);
    camera.SetWindow(0, 479, 639, 0);
    for (const auto& [distance, level] : {std::pair{3.0f, 0}, {10.0f, 1}, {100.0f, 2}, {-5.0f, 0}}) {
        camera.Frame.SetPosition(g_RootFrame, {0, 0, -distance});
        EXPECT_EQ(entity->SelectLod(camera), level) << distance;
    }

    camera.Frame.SetOrientation(g_RootFrame, {{0, 1, 0}, 0.7f});
    entity->FaceSpritesToCamera(camera.Frame);
    EXPECT_TRUE(IsNear(entity->body.FindFrame("x_spr1")->GetOrientation(&camera.Frame).Rotate({1, 0, 0}), {0, 0, 1}));
    EXPECT_TRUE(IsNear(entity->body.FindFrame("post")->World().orientation, CQuaternion()));
    EXPECT_GT(entity->GetWorldBounds().halfExtents[0], 0.7f);
}

TEST_F(Model, ACharactersShadowFadesInAndOutAndIsAsWideAsHe) {
    const auto hero = stage.Walker();
    EXPECT_TRUE(hero->shade.castsShadow && hero->shade.tracking);
    EXPECT_TRUE(IsNear(hero->shade.Footprint()[0], {-0.35f, 0, 0.35f}));
    hero->PutOnBox(2, true);
    EXPECT_TRUE(IsNear(hero->shade.GetShadeBox(hero->body.Top()).centre, {-3, 0, -24}, 1e-3f));
    stage.Play({hero.get()}, 3.0);
    hero->shade.dark = true;
    stage.Play({hero.get()}, 0.5);
    EXPECT_NEAR(hero->shade.LightLevel(), 0.75f, 1e-4f);

    const auto crate = stage.Object("crate");
    EXPECT_FALSE(crate->shade.castsShadow || crate->shade.tracking);
}

}  // namespace
