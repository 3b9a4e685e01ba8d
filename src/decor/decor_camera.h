// The cameras of a module. Each stands where one panorama was taken, and can only turn.
#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "decor/volumes.h"
#include "scene/camera.h"

class CGCamera : public CWorldObject {
public:
    // The id is the number in the name: 5 for "C05".
    CGCamera(const char* name, const CVector3& position, const CQuaternion& orientation, int32_t module);

    CGCamera* Clone() const override;

    // Writes the block "GCamera": "ID", "Mod", "Active", "Locked" and "Fixed".
    bool Save() const;

    CCamera view;
    CQuaternion home;     // the orientation that the scene gave it
    bool locked = false;  // stays the current camera whatever the zones say
    bool fixed = false;   // does not turn after its target
};

// The cameras of one module and their zones; a zone belongs to the camera of its id. The tracker works on copies.
struct CameraRecord {
    std::string name;  // the module's, with which the names of its panoramas begin
    int32_t module = 0;
    std::vector<std::unique_ptr<CGCamera>> cameras;
    std::vector<std::unique_ptr<CTrigger>> zones;

    // Null when there is none.
    CGCamera* FindCamera(int32_t id) const;
    CTrigger* FindZone(int32_t id) const;

    CameraRecord Clone() const;
};
