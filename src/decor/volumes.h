// The unseen furniture of a module: boxes that mark a place, triggers that enclose one, and exits that lead away.
#pragma once

#include <cstdint>
#include <memory>

#include "decor/world_object.h"
#include "scene/hull.h"

// A position box or an entry box: where somebody stands, facing along -z of its frame. It has no volume.
class CDecorBox : public CEntiteBase {
public:
    CDecorBox(const char* name, int32_t id, const CFrame& frame, int32_t module);

    CDecorBox* Clone() const override;
};

// A camera zone or a game trigger: a convex volume in the space of its frame, and those chained to it.
class CTrigger : public CDecorBox {
public:
    using CDecorBox::CDecorBox;
    CTrigger(const CTrigger& other);

    CTrigger* Clone() const override;

    // Whether the frame's origin lies in one of the volumes. A disabled trigger contains nothing.
    bool Contains(const CFrame& frame) const;
    // Adds a volume at the chain's end.
    void Chain(std::unique_ptr<CTrigger> extra);

    // Writes the block "Trigger": "ID", "Mod" and "Active".
    bool Save() const;

    CConvexVolume volume;  // without planes it contains every point

private:
    std::unique_ptr<CTrigger> chained;
};

struct ExitDestination {
    int32_t area = 0;  // of a zone exit or a virtual landscape exit; the others know theirs
    int32_t entryBox = 0;
    bool openPassage = false;  // of a module exit: who crosses it keeps his place, and is seen from the other side
};

// A way to another module, zone or landscape, or a teleport. Its clone is a plain trigger.
class CExitTrigger : public CTrigger {
public:
    CExitTrigger(const CTrigger& shape, const ExitDestination& destination, bool on);

    ExitDestination destination;
    const bool enabledByDecor;
};
