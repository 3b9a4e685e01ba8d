#include "support/decor_files.h"

#include <numbers>

#include "base/str.h"
#include "sample/writers/db_writer.h"
#include "sample/writers/mesh_shapes.h"
#include "scene/light.h"

namespace {

constexpr CVector3 kUp(0.0f, -1.0f, 0.0f);
constexpr float kHeight = 2.0f;
constexpr float kDepth = 0.2f;  // of the floor, and of what stands in it

CQuaternion Turn(const CVector3& axis, float degrees) {
    return {axis, degrees * std::numbers::pi_v<float> / 180.0f};
}

}  // namespace

// Objects have z up, as a modelling program writes them.
CSceneObjectDef& CModuleScene::AddObject(const std::string& name, const CVector3& position) {
    CSceneObjectDef& object = scene.objects[name];
    object.name = name;
    object.position = position;
    object.orientation = Turn({1, 0, 0}, 90);
    return object;
}

CModuleScene& CModuleScene::Solid(const std::string& name, const CVector3& low, const CVector3& high) {
    const CVector3 size = high - low;
    CMeshDef& mesh = scene.meshes[name];
    mesh.name = name;
    mesh.materials = {"m"};
    AddBox(mesh, {-size.x / 2, -size.z / 2, 0}, {size.x / 2, size.z / 2, size.y});
    FinishMesh(mesh);
    AddObject(name, {low.x + size.x / 2, high.y, low.z + size.z / 2}).meshName = name;
    return *this;
}

CModuleScene& CModuleScene::Upright(const std::string& name, FloorPoint low, FloorPoint high) {
    return Solid(name, {low.x, -kHeight, low.z}, {high.x, kDepth, high.z});
}

CModuleScene& CModuleScene::Floor(FloorPoint low, FloorPoint high) {
    return Solid("COL_0001", {low.x, 0, low.z}, {high.x, kDepth, high.z});
}

CModuleScene& CModuleScene::Wall(FloorPoint low, FloorPoint high, int number) {
    return Upright(FormatText("COL_%04d_%03d", ++solidCount, number), low, high);
}

CModuleScene& CModuleScene::ShadeCaster(FloorPoint low, FloorPoint high) {
    return Upright(FormatText("Lum%d", ++solidCount), low, high);
}

CModuleScene& CModuleScene::Box(int number, FloorPoint at, float degrees) {
    CSceneObjectDef& object = AddObject(FormatText("P%03d", number), {at.x, 0, at.z});
    object.orientation = Turn({0, 1, 0}, degrees).Multiply(object.orientation);
    return *this;
}

CModuleScene& CModuleScene::Trigger(int number, FloorPoint low, FloorPoint high) {
    return Upright(FormatText("T%02d", number), low, high);
}

CModuleScene& CModuleScene::Zone(int number, FloorPoint low, FloorPoint high) {
    std::string name = FormatText("Z%02d", number);
    for (int extra = 1; scene.objects.contains(name); ++extra) {
        name = FormatText("Z%02d_%d", number, extra);
    }
    return Upright(name, low, high);
}

CModuleScene& CModuleScene::Camera(int number, const CVector3& eye, const CVector3& direction) {
    const std::string name = FormatText("C%02d", number);
    CCameraDef& camera = scene.cameras[name];
    camera.name = name;
    camera.position = eye;
    camera.orientation = CQuaternion::LookAt(direction, kUp);
    return *this;
}

CModuleScene& CModuleScene::Waypoint(const std::string& name, FloorPoint at, const std::string& links) {
    Solid(name, {at.x - 0.25f, -0.35f, at.z - 0.25f}, {at.x + 0.25f, 0, at.z + 0.25f});
    scene.objects[name].link = links;
    return *this;
}

CModuleScene& CModuleScene::Lamp(int number, const CVector3& position) {
    const std::string name = FormatText("L%02d", number);
    CLightDef& light = scene.lights[name];
    light.name = name;
    light.position = position;
    light.colours[1] = 0xFFFFFFFF;
    light.intensity = 1.0f;
    light.flags = kLightPoint;
    return *this;
}

CModuleScene& CModuleScene::ShadowLight(const CVector3& position, const CVector3& direction) {
    CLightDef& light = scene.lights["ombre"];
    light.name = "ombre";
    light.position = position;
    light.orientation = CQuaternion::LookAt(direction, kUp);
    light.flags = kLightDirectional;
    return *this;
}

std::string CModuleScene::File() const {
    return WriteSceneFile(scene);
}
