#include "decor/volumes.h"

#include <utility>

#include "base/save_archive.h"

CDecorBox::CDecorBox(const char* name, int32_t id, const CFrame& frame, int32_t module)
    : CEntiteBase(name, id, module) {
    placement = frame;
}

CDecorBox* CDecorBox::Clone() const {
    return new CDecorBox(*this);
}

CTrigger::CTrigger(const CTrigger& other)
    : CDecorBox(other), volume(other.volume), chained(other.chained ? other.chained->Clone() : nullptr) {}

CTrigger* CTrigger::Clone() const {
    return new CTrigger(*this);
}

bool CTrigger::Contains(const CFrame& frame) const {
    if (!enabled) {
        return false;
    }
    const CVector3 point = placement.World().ToInner(frame.World().position);
    return PointInPlaneSet(point, volume.Planes) || (chained && chained->Contains(frame));
}

void CTrigger::Chain(std::unique_ptr<CTrigger> extra) {
    CTrigger* last = this;
    while (last->chained) {
        last = last->chained.get();
    }
    last->chained = std::move(extra);
}

bool CTrigger::Save() const {
    CSaveArchive::BeginBlock();
    CSaveArchive::WriteString("Class", "Trigger");
    CSaveArchive::WriteInt("ID", id);
    CSaveArchive::WriteInt("Mod", module);
    CSaveArchive::WriteBool("Active", enabled);
    return CSaveArchive::EndBlock();
}

CExitTrigger::CExitTrigger(const CTrigger& shape, const ExitDestination& destination, bool on)
    : CTrigger(shape), destination(destination), enabledByDecor(on) {
    enabled = on;
}
