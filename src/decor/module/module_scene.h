// What a module's scene file holds, told apart by the names that its author gave:
//
//     C01                camera              L01       lamp
//     Z01, Z01_1         its zone            ombre     the light that casts the shadows
//     P001               box                 Col...    floors and walls
//     T01                trigger             Lum...    shade casters
//     PP_001             waypoint
//
// Everything else in it is only there to be painted into the panoramas.
#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>

#include "decor/collision/collision_group.h"
#include "decor/decor_camera.h"
#include "decor/lampe.h"
#include "decor/module/module_folders.h"
#include "decor/module/shade_mask.h"
#include "decor/owned_list.h"

class CWaypointGraph;

struct ShadowLight {
    Placement light;
    CQuaternion projection;  // upright, with its z axis the way that shadows fall
    float factor = 0.0f;     // 1 for a low light, down to 0 for one from straight above
};

// Ids are still the numbers in the names; the decor script says which of these things are used, and as what.
struct ModuleScene {
    CameraRecord cameras;
    OwnedList<CLampe> lamps;  // the default ambient lamp first
    OwnedList<CDecorBox> boxes;
    OwnedList<CTrigger> triggers;
    std::optional<ShadowLight> shadowLight;
    std::unique_ptr<CCollisionGroup> collisions;
    std::unique_ptr<CShadeGroup> shadeCasters;
    SmcRecord shadeMask;
};

// Reads `name`.db and the mask beside it, and adds the waypoints to the graph. A missing scene file is fatal.
ModuleScene LoadModuleScene(const std::string& name, int32_t module, const ModuleFolders& folders,
                            CWaypointGraph& graph);
