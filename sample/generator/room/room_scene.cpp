// The scene file of the room: see room.h.
#include <string>

#include "sample/generator/room/room.h"
#include "sample/generator/upright.h"
#include "sample/writers/db_writer.h"
#include "sample/writers/mesh_shapes.h"
#include "scene/light.h"

namespace {

constexpr CVector3 ToModel(const CVector3& world) {
    return {world.x, world.z, -world.y};
}

void AddWorldBox(CMeshDef& mesh, const CVector3& low, const CVector3& high) {
    AddBox(mesh, ToModel({low.x, high.y, low.z}), ToModel({high.x, low.y, high.z}));
}

class RoomScene {
public:
    CSceneDatabase scene;

    CSceneObjectDef& AddObject(const std::string& name, const CVector3& position) {
        CSceneObjectDef& object = scene.objects[name];
        object.name = name;
        object.orientation = kUpright;
        object.position = position;
        return object;
    }

    // An object with a mesh of its own name.
    CSceneObjectDef& AddMesh(CMeshDef mesh, const std::string& name, const CVector3& position = {}) {
        mesh.name = name;
        mesh.materials = {"m"};
        FinishMesh(mesh);
        scene.meshes[name] = std::move(mesh);
        CSceneObjectDef& object = AddObject(name, position);
        object.meshName = name;
        return object;
    }

    void AddVolume(const std::string& name, const CVector3& low, const CVector3& high) {
        CMeshDef mesh;
        AddWorldBox(mesh, low, high);
        AddMesh(std::move(mesh), name);
    }

    void AddWaypoint(const std::string& name, float x, float z, const std::string& links) {
        CMeshDef mesh;
        AddBox(mesh, {-0.25f, -0.25f, 0}, {0.25f, 0.25f, 0.25f});
        AddMesh(std::move(mesh), name, {x, 0, z}).link = links;
    }

    CLightDef& AddLight(const std::string& name, const CVector3& position, uint32_t flags) {
        CLightDef& light = scene.lights[name];
        light.name = name;
        light.position = position;
        light.intensity = 1;
        light.flags = flags;
        return light;
    }
};

uint32_t PackColour(const CVector3& colour) {
    const auto channel = [](float value) { return static_cast<uint32_t>(value * 255 + 0.5f); };
    return 0xFF000000 | channel(colour.x) << 16 | channel(colour.y) << 8 | channel(colour.z);
}

}  // namespace

std::string WriteRoomScene() {
    constexpr uint32_t kStoredRange = 0x10000000;
    RoomScene room;

    CMeshDef walls;
    for (const RoomBox& box : RoomBoxes()) {
        if (box.solid) {
            AddWorldBox(walls, box.low, box.high);
        }
    }
    room.AddMesh(std::move(walls), "COL_0001");

    room.AddVolume("Z01", {-5, -3, -4}, {5, 0.2f, 4});
    room.AddVolume("T01", {4, -2.5f, -0.8f}, {5, 0.2f, 0.8f});
    room.AddObject("P001", {3.6f, 0, 0});
    room.AddObject("P002", {0, 0, -0.7f});
    room.AddObject("P003", {-3.2f, 0, 0});

    // Round the table, between the pillars.
    room.AddWaypoint("PP_001", 3.6f, 0, "PP_002 PP_004");
    room.AddWaypoint("PP_002", 0, -0.7f, "PP_001 PP_003");
    room.AddWaypoint("PP_003", -3.4f, 0, "PP_002 PP_005");
    room.AddWaypoint("PP_004", 3.4f, 2.8f, "PP_001 PP_005");
    room.AddWaypoint("PP_005", -3.4f, 2.8f, "PP_003 PP_004");

    int number = 0;
    for (const RoomLamp& lamp : RoomLamps()) {
        CLightDef& light = room.AddLight("L0" + std::to_string(++number), lamp.position, kStoredRange | kLightPoint);
        light.colours[1] = PackColour(lamp.colour);
        light.range = lamp.start;
        light.attenuation[0] = lamp.end;
    }
    room.AddLight("L10", {}, kLightAmbient).colours[0] = PackColour(kRoomAmbient);
    CLightDef& shadow = room.AddLight("ombre", {-1, -3.4f, -1}, kLightDirectional);
    shadow.colours[1] = 0xFFFFFFFF;
    shadow.orientation = CQuaternion::LookAt({0.3f, 1, 0.4f}, {0, -1, 0});

    CCameraDef& camera = room.scene.cameras["C01"];
    camera.name = "C01";
    camera.position = kRoomEye;
    return WriteSceneFile(room.scene);
}
