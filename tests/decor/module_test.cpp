// What becomes of a module's scene and its lines in the decor script.
#include "decor/collision/collision_group.h"
#include "decor/decor_camera.h"
#include "decor/lampe.h"
#include "decor/module/shade_mask.h"
#include "decor/waypoints.h"
#include "decor_fixture.h"
#include "platform/crt.h"
#include "sample/writers/smc_writer.h"
#include "support/damage.h"
#include "support/near.h"

namespace {

class Module : public testing::Test {
protected:
    Module() { room.Box(1, {1, 2}, 90); }

    bool Enter(const std::string& lines = "") { return decor.EnterRoom(room, "IN 1 1 0\n" + lines); }

    plat::test::Sandbox sandbox;
    CTestDecor decor{sandbox};
    CModuleScene room;
};

// Shade in the first quarter of the rows, left of the middle.
std::string CornerMask() {
    return WriteSmc(16, 8, [](uint32_t column, uint32_t row) { return column < 8 && row < 2; });
}

}  // namespace

TEST_F(Module, BoxesStandUprightUnderTheirScriptIds) {
    room.Box(12, {5, 6}).Box(13, {}).Solid("P14", {}, {1, 1, 1});
    ASSERT_TRUE(Enter("PBOX 4 12 0\nPBOX 5 1 0"));
    const Placement& entry = decor.FindEntryBox(1)->GetFrame().World();
    EXPECT_TRUE(IsNear(entry.orientation.Rotate({0, 0, -1}), {-1, 0, 0}));
    EXPECT_TRUE(IsNear(entry.orientation.Rotate({0, 1, 0}), {0, 1, 0}));
    EXPECT_TRUE(IsNear(decor.FindPositionBox(4)->GetFrame().World().position, {5, 0, 6}));
    EXPECT_TRUE(IsNear(decor.FindPositionBox(5)->GetFrame().World().position, {1, 0, 2}));
    EXPECT_EQ(decor.GetFirstPositionBox()->id, 4);
    EXPECT_FALSE(decor.FindPositionBox(13));
    EXPECT_FALSE(decor.FindPositionBox(4, 2));
}

TEST_F(Module, CamerasNeedAZoneAndZonesACamera) {
    room.Camera(5, {0, -2, 0}).Camera(7, {}).Camera(100, {}).Zone(6, {}, {1, 1});
    room.Zone(5, {0, 0}, {1, 1}).Zone(5, {2, 0}, {3, 1}).Zone(5, {4, 0}, {5, 1});
    ASSERT_TRUE(Enter("ZFAR 500"));
    EXPECT_EQ(TakeWarning(), "Module ROOM:\ncaméra #6 inexistante, trigger désactivé...\n");

    const CameraRecord record = std::move(decor.NewCameraRecords().at(0));
    ASSERT_EQ(record.cameras.size(), 2u);
    EXPECT_TRUE(record.FindCamera(5)->enabled);
    EXPECT_FALSE(record.FindCamera(7)->enabled);
    EXPECT_FALSE(record.FindZone(6)->enabled);
    EXPECT_FLOAT_EQ(record.FindCamera(5)->view.Projection().farZ, 8.5f);
    EXPECT_TRUE(IsNear(record.FindCamera(5)->view.Frame.World().position, {0, -2, 0}));

    EXPECT_TRUE(decor.EnableCameraTrigger(5, false));
    EXPECT_FALSE(decor.NewCameraRecords()[0].FindZone(5)->enabled);
    ASSERT_TRUE(decor.Load("")) << "the copies outlive their area";
    for (int x = 0; x < 6; ++x) {
        EXPECT_EQ(record.FindZone(5)->Contains(Visitor(1, {x + 0.5f, 0.5f}).GetFrame()), x % 2 == 0) << x;
    }
}

TEST_F(Module, OnlyLampsThatALineNamesShine) {
    room.Lamp(1, {1, 0, 0}).Lamp(2, {2, 0, 0}).Lamp(3, {3, 0, 0}).Lamp(4, {}).Lamp(5, {5, 0, 0});
    ASSERT_TRUE(Enter("LIGHT 10 3 0\nLIGHT 11 1 0\nSLIGHT 12 2"));
    EXPECT_EQ(decor.GetAmbientLamp(1)->light.Flags, kLightAmbient);
    EXPECT_EQ(decor.GetFirstLamp(1)->light.Frame.World().position.x, 3);
    EXPECT_EQ(decor.GetFirstMapLamp(1)->id, 12);
    EXPECT_EQ(decor.GetNextLamp(1)->id, 11);
    EXPECT_FALSE(decor.GetNextLamp(1));
    EXPECT_FALSE(decor.GetNextMapLamp(1));
    decor.GetFirstLamp(1)->SetEnabled(false);
    EXPECT_EQ(decor.GetFirstLamp(kAnyModule)->id, 11);

    ASSERT_TRUE(Enter("ALIGHT 0 5"));
    EXPECT_EQ(decor.GetAmbientLamp(1)->light.Frame.World().position.x, 5);
}

TEST_F(Module, HandsOnItsObjectsDoorsAndSwitches) {
    room.Trigger(3, {0, 0}, {2, 2}).Trigger(4, {0, 0}, {2, 2}).Wall({}, {1, 1}, 12);
    ASSERT_TRUE(
        Enter("PBOX 4 1 0\nOBJF 1 \"cradle\" 4 1\nOBJ 2 \"boat\" 4 0\nACT 3 \"heron\" 4 \"fish\" 100\n"
              "DOOR 5 \"gate\" 4 8 0 1 0\nTRIG 8 3 1\nTRIG 9 4 0\nCOLLI 6 12 1\nDOORANGLE 25\nAENV 2"));
    EXPECT_EQ(TakeWarning(), kNoWarning);
    EXPECT_TRUE(decor.GetAreaFixedDecorObjects()[0].enabled);
    EXPECT_FALSE(decor.GetAreaDecorObjects()[0].enabled);
    EXPECT_EQ(decor.GetAreaLayerObjects()[0].program, "fish");
    const DoorRecord& door = decor.GetAreaDoors()[0];
    EXPECT_EQ(std::tie(door.id, door.name, door.box, door.trigger, door.open, door.locked),
              std::tuple(5, "gate", 4, 8, false, true));
    int32_t angle = 0;
    EXPECT_TRUE(decor.GetDoorAngle(door.module, angle));
    EXPECT_EQ(angle, 25);
    EXPECT_EQ(decor.GetModuleAmbience(kAnyModule), 2);

    EXPECT_TRUE(decor.IsInGameTrigger(Visitor(1, {1, 1}), 8));
    EXPECT_FALSE(decor.IsInGameTrigger(Visitor(1, {3, 1}), 8));
    EXPECT_FALSE(decor.IsInGameTrigger(Visitor(2, {1, 1}), 8));
    EXPECT_FALSE(decor.IsInGameTrigger(Visitor(1, {1, 1}), 9));

    EXPECT_TRUE(decor.IsCollisionObjectEnabled(6));
    decor.DisableAllCollisionObjects();
    EXPECT_FALSE(decor.GetCollisionGroup(1)->FindNode(12)->active);
    EXPECT_TRUE(decor.EnableCollisionObject(6, true));
    EXPECT_TRUE(decor.GetCollisionGroup(1)->FindNode(12)->active);
    EXPECT_FALSE(decor.EnableCollisionObject(12, true));
}

TEST_F(Module, ReopensOnlyTheWaysThatItsLinesLeaveOpen) {
    room.Trigger(1, {0, 0}, {2, 2}).Trigger(2, {4, 4}, {6, 6}).Wall({}, {1, 1}, 11).Wall({}, {1, 1}, 12);
    ASSERT_TRUE(Enter("TELEP 1 1 1 1\nTELEP 2 2 1 0\nCOLLI 1 11 1\nCOLLI 2 12 0"));
    for (const bool on : {false, true}) {
        for (const int32_t id : {1, 2}) {
            EXPECT_TRUE(decor.EnableTriggerD(id, on) && decor.EnableCollisionObject(id, on));
        }
        decor.ReopenWays();
        EXPECT_TRUE(decor.IsTriggerDEnabled(1));
        EXPECT_EQ(decor.IsTriggerDEnabled(2), on);
        EXPECT_EQ(decor.IsCollisionObjectEnabled(1), on);
        EXPECT_FALSE(decor.IsCollisionObjectEnabled(2));
    }
}

TEST_F(Module, LayerObjectsComeByChance) {
    std::string lines = "PBOX 1 1 0\n";
    for (int i = 0; i < 500; ++i) {
        lines += "ACT 1 \"heron\" 1 \"\" 40\n";
    }
    plat::Srand(1);
    ASSERT_TRUE(Enter(lines));
    EXPECT_NEAR(static_cast<double>(decor.GetAreaLayerObjects().size()), 205, 35);
}

TEST_F(Module, ALineThatNamesAMissingThingIsAWarning) {
    room.Camera(2, {}).Lamp(1, {}).Trigger(1, {}, {1, 1});
    const std::pair<const char*, const char*> cases[] = {
        {"CAM 1 9 0", ": caméra d'action #9 inexistante...\n"},
        {"CAM 1 2 0", ": trigger caméra d'action #2 inexistant...\n"},
        {"ALIGHT 1 9", ": lampe #9 (ambient) inexistante...\n"},
        {"LIGHT 1 9 0", ": lampe #9 inexistante...\n"},
        {"SLIGHT 2 1\nLIGHT 1 1 0", ": lampe map #1 inexistante...\n"},
        {"TODEC 3 9 1 0 1", ": trigger de sortie #3 (vers module):\n polytope T009 inexistant...\n"},
        {"TOZI 3 1 1 1 1\nTODEC 4 1 1 0 1", ": trigger de sortie #3 (vers ZI):\n polytope T001 inexistant...\n"},
        {"BACK 3 9 1 1", ": trigger de sortie #3 (retour landscape):\n polytope T009 inexistant...\n"},
        {"TELEP 3 9 1 1", ": trigger de téléportation #3:\npolytope T009 inexistant...\n"},
        {"TRIG 3 9 1", ": trigger de jeu #3: polytope T009 inexistant...\n"},
        {"COLLI 3 9 1", ": objet collision #9 inexistant...\n"},
        {"OBJF 3 \"a\" 9 1", ":\nboite pos #9 objet décor fixe #3 inexistante...\n"},
        {"OBJ 3 \"a\" 9 1", ":\nboite pos #9 objet décor #3 inexistante...\n"},
        {"ACT 3 \"a\" 9 \"\" 100", ":\nboite pos #9 objet couche active #3 inexistante...\n"},
        {"DOOR 3 \"a\" 9 1 0 0 0", ":\nboite pos #9 porte #3 inexistante...\n"},
    };
    for (const auto& [line, warning] : cases) {
        EXPECT_TRUE(Enter(line)) << line;
        EXPECT_EQ(TakeWarning(), std::string("Module ROOM") + warning);
        EXPECT_TRUE(decor.GetAmbientLamp(1)) << line;
    }
}

TEST_F(Module, AMissingBoxOrSceneIsFatal) {
    const std::pair<const char*, const char*> cases[] = {
        {"", "Module ROOM:\naucune boite d'entrée définie dans le script...\n"},
        {"IN 3 9 0", "Module ROOM: boite d'entrée #3:\npolytope P009 inexistant...\n"},
        {"IN 3 1 0\nPBOX 4 3 0", "Module ROOM: boite de position #4:\npolytope P003 inexistant...\n"},
        {"IN 3 1 0\n[mod, 2]\nFILE \"ATTIC\"", "first\\ATTIC.db:\nfile not found..."},
    };
    for (const auto& [lines, error] : cases) {
        EXPECT_EQ(ErrorOf([&] { decor.EnterRoom(room, lines); }), error);
    }
    EXPECT_FALSE(Enter("[mod, 2]\nIN 2 1 0")) << "a module without a file";
}

TEST_F(Module, WaypointsLinkByTheNamesInTheirText) {
    room.Waypoint("pp_002", {3, 4}, "PP_001").Waypoint("PP_003", {0, 1}, "PP_001");
    room.Waypoint("PP_004_m2", {0, 2}, "PP_001").Waypoint("PP_005_M002", {0, 3}, "PP_001");
    room.Waypoint("PP_001", {0, 0}, "pp_002 PP_004_m2 PP_005_M002,PP_003PP_009");
    ASSERT_TRUE(Enter());
    EXPECT_EQ(TakeWarning(), "Module ROOM:\nDans pt de passage pp_001,\n le pt de passage PP_009 n'existe pas...\n");
    const Waypoint* first = decor.GetWaypointGraph()->Find("pp_001_room");
    ASSERT_TRUE(first);
    const std::map<std::string, float> links{
        {"pp_002_room", 5}, {"pp_003_room", 1}, {"pp_004_m2", 2}, {"pp_005_m002", 3}};
    EXPECT_EQ(first->links, links);
    EXPECT_NEAR(first->radius, 0.4f, 0.01f);

    room.Waypoint("PP_001", {0, 0}, "");
    ASSERT_TRUE(Enter());
    EXPECT_EQ(TakeWarning(), "Module ROOM:\nPt de passage pp_001 n'a aucun lien...\n");
}

TEST_F(Module, ShadowsFallTheWayThatTheLightShines) {
    CFrame frame;
    float factor = -1;
    ASSERT_TRUE(Enter());
    EXPECT_FALSE(decor.GetModuleTransform(1, frame, factor));
    const struct {
        CVector3 direction, fall;
        float factor;
    } cases[] = {{{1, 1, 0}, {1, 0, 0}, 1}, {{0, 0.96824584f, -0.25f}, {0, 0, -1}, 0.5f}, {{0, 1, 0}, {0, 0, 1}, 0}};
    for (const auto& c : cases) {
        room.ShadowLight({1, -9, 1}, c.direction);
        ASSERT_TRUE(Enter() && decor.GetModuleTransform(1, frame, factor));
        EXPECT_NEAR(factor, c.factor, 1e-4f);
        EXPECT_TRUE(IsNear(frame.World().ToOuter({0, 1, 1}), c.fall + CVector3(0, 1, 0), 1e-4f));
        ASSERT_TRUE(decor.GetModuleTransform2(1, frame));
        EXPECT_TRUE(IsNear(frame.World().position, {1, -9, 1}));
    }
    room.scene.lights["OMBRE"].name = "OMBRE";
    ASSERT_TRUE(Enter());
    EXPECT_EQ(TakeWarning(), "first\\ROOM.db:\nplusieurs lights d'ombre portée...");
}

TEST_F(Module, TheShadeMaskLiesOverTheFloor) {
    sandbox.Write("first/ROOM.smc", CornerMask());
    ASSERT_TRUE(Enter());
    EXPECT_FALSE(decor.HasModuleLighting(1)) << "no floor";
    EXPECT_FALSE(decor.IsInShade({}, 1));

    room.Floor({10, 0}, {18, 8});
    ASSERT_TRUE(Enter());
    EXPECT_TRUE(decor.HasModuleLighting(1));
    const std::pair<CVector3, bool> cases[] = {
        {{10.1f, 0, 7.9f}, true}, {{13.9f, -2, 6.1f}, true}, {{14.1f, 0, 7}, false}, {{11, 0, 5.9f}, false},
        {{9.9f, 0, 7}, false},    {{11, 0, 8.1f}, false},    {{18, 0, 8}, false},    {{NAN, 0, 7}, false},
    };
    for (const auto& [point, inShade] : cases) {
        EXPECT_EQ(decor.IsInShade(point, 1), inShade) << point.x << ' ' << point.z;
    }
}

TEST_F(Module, ADamagedShadeMaskIsWholeOrNone) {
    ForEachDamage(CornerMask(), [&](const std::string& bytes) {
        sandbox.Write("bad.smc", bytes);
        const SmcRecord record = LoadSmc("bad.smc");
        const size_t size = DecodeSmc(record).size();
        EXPECT_TRUE(size == 0 || size * 8 == uint64_t{record.width} * record.height);
    });
}
