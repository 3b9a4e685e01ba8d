// Builds the scene file of a module in a few calls:
//
//     CModuleScene yard;
//     yard.Floor({-10, -10}, {10, 10}).Wall({4, -10}, {4.2f, 10}).Box(1, {0, 0});
//     yard.Camera(1, {0, -2, -8}).Zone(1, {-10, -10}, {10, 10});
//     sandbox.Write("Modules/YARD.db", yard.File());
//
// Places are given in the world: metres, y down, the floor at 0. Numbers are those that the decor script's lines name.
#pragma once

#include <string>

#include "scene/scene_database.h"

struct FloorPoint {
    float x = 0.0f;
    float z = 0.0f;
};

class CModuleScene {
public:
    // The main collision mesh, over which a shade mask is laid. One in a scene.
    CModuleScene& Floor(FloorPoint low, FloorPoint high);
    // Two metres high. With a number, a COLLI line can switch it.
    CModuleScene& Wall(FloorPoint low, FloorPoint high, int number = 0);
    CModuleScene& ShadeCaster(FloorPoint low, FloorPoint high);

    // P###. Who stands on it faces along -z, turned by `degrees` about y: 90 faces -x, 180 +z, -90 +x.
    CModuleScene& Box(int number, FloorPoint at, float degrees = 0.0f);
    // T## and Z##, from under the floor to two metres above it. A further zone of one number is chained to the first.
    CModuleScene& Trigger(int number, FloorPoint low, FloorPoint high);
    CModuleScene& Zone(int number, FloorPoint low, FloorPoint high);
    CModuleScene& Camera(int number, const CVector3& eye, const CVector3& direction = {0.0f, 0.0f, 1.0f});
    // Named like "PP_001", or "PP_001_M002" where one of module M002 stands. It is reached within 0.4 m.
    CModuleScene& Waypoint(const std::string& name, FloorPoint at, const std::string& links);

    CModuleScene& Lamp(int number, const CVector3& position);  // white
    CModuleScene& ShadowLight(const CVector3& position, const CVector3& direction);

    // An object of any name, with a box between two corners for a mesh.
    CModuleScene& Solid(const std::string& name, const CVector3& low, const CVector3& high);

    std::string File() const;

    CSceneDatabase scene;

private:
    CSceneObjectDef& AddObject(const std::string& name, const CVector3& position);
    CModuleScene& Upright(const std::string& name, FloorPoint low, FloorPoint high);

    int solidCount = 1;
};
