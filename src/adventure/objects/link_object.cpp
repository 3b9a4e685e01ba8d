#include "adventure/objects/link_object.h"

#include "adventure/current_area.h"
#include "base/save_archive.h"

namespace {

template <bool (CDecMan::*kEnable)(int32_t, bool)>
bool EnableInDecor(CEng& world, int32_t id, bool on) {
    return (world.DecMan().*kEnable)(id, on);
}

bool EnableDecorObject(CEng& world, int32_t id, bool on) {
    return world.ObjMan().TestEntityType(id, on);
}

}  // namespace

const LinkKindInfo kLinkKinds[kLinkKindCount] = {
    {LinkKind::kColliObj, "CoLinker", "LinkColliObj", true, EnableInDecor<&CDecMan::EnableCollisionObject>},
    {LinkKind::kExitZI, "EZILinker", "LinkExitZI", true, EnableInDecor<&CDecMan::EnableTriggerA>},
    {LinkKind::kExitMod, "EMoLinker", "LinkExitMod", true, EnableInDecor<&CDecMan::EnableTriggerB>},
    {LinkKind::kExitLand, "ELaLinker", "LinkExitLand", true, EnableInDecor<&CDecMan::EnableTriggerC>},
    {LinkKind::kExitTel, "ETeLinker", "LinkExitTel", true, EnableInDecor<&CDecMan::EnableTriggerD>},
    {LinkKind::kObjDec, "ODLinker", "LinkObjDec", false, EnableDecorObject},
    {LinkKind::kDecSnd, "SDLinker", "LinkDecSnd", false, EnableInDecor<&CDecMan::EnableDecorSound>},
};

CLinkObject::CLinkObject(LinkKind kind, Scope scope, int32_t id, int32_t area, CEng& world)
    : CAdvObject(scope, id, area, !IsCurrentArea(world, area)),
      kind(kLinkKinds[static_cast<int>(kind)]),
      world(world) {}

void CLinkObject::SetActive(bool on) {
    if (!IsCurrentArea(world, area) || kind.enable(world, id, on)) {
        CAdvObject::SetActive(on);
    }
}

bool CLinkObject::Reapply() {
    SetActive(IsActive());
    return true;
}

void CLinkObject::Save() const {
    CSaveArchive::BeginBlock();
    CSaveArchive::WriteString("Class ", kind.recordClass);
    CSaveArchive::WriteUInt("ID    ", id);
    CSaveArchive::WriteUInt("Scope ", static_cast<uint32_t>(scope));
    CSaveArchive::WriteUInt("Area  ", area);
    CSaveArchive::WriteBool("Active", IsActive());
    CSaveArchive::EndBlock();
}
