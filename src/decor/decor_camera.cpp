#include "decor/decor_camera.h"

#include "base/save_archive.h"
#include "decor/owned_list.h"

namespace {

constexpr float kNear = 1.5f;
constexpr float kFar = 100000.0f;

}  // namespace

CGCamera::CGCamera(const char* name, const CVector3& position, const CQuaternion& orientation, int32_t module)
    : CWorldObject(name, NumberInName(name), module), home(orientation) {
    view.Name = name;
    view.SetNear(kNear);
    view.SetFar(kFar);
    view.Frame.SetPosition(g_RootFrame, position);
    view.Frame.SetOrientation(g_RootFrame, orientation);
}

CGCamera* CGCamera::Clone() const {
    return new CGCamera(*this);
}

bool CGCamera::Save() const {
    CSaveArchive::BeginBlock();
    CSaveArchive::WriteString("Class", "GCamera");
    CSaveArchive::WriteInt("ID", id);
    CSaveArchive::WriteInt("Mod", module);
    CSaveArchive::WriteBool("Active", enabled);
    CSaveArchive::WriteBool("Locked", locked);
    CSaveArchive::WriteBool("Fixed", fixed);
    return CSaveArchive::EndBlock();
}

CGCamera* CameraRecord::FindCamera(int32_t id) const {
    return FindById(cameras, id);
}

CTrigger* CameraRecord::FindZone(int32_t id) const {
    return FindById(zones, id);
}

CameraRecord CameraRecord::Clone() const {
    CameraRecord copy{name, module, {}, {}};
    for (const auto& camera : cameras) {
        copy.cameras.emplace_back(camera->Clone());
    }
    for (const auto& zone : zones) {
        copy.zones.emplace_back(zone->Clone());
    }
    return copy;
}
