// What all things of the 3D world have in common: a name and an id, a switch, a module and a place.
#pragma once

#include <cstdint>

#include "base/node_list.h"
#include "scene/frame.h"

// In place of a module's number: the current module or, in a search, any module.
constexpr int32_t kAnyModule = -1;

// A node that can be copied. The copy is in no list.
class CWorldNode : public CNode {
public:
    CWorldNode(const char* name, int32_t id, int32_t key) : CNode(name, id, key) {}
    CWorldNode(const CWorldNode& other);

    CWorldNode* Clone() const override;
};

class CWorldObject : public CWorldNode {
public:
    CWorldObject(const char* name, int32_t id, int32_t module) : CWorldNode(name, id, 0), module(module) {}

    CWorldObject* Clone() const override;
    virtual void SetEnabled(bool on) { enabled = on; }

    bool enabled = true;  // there to be read: SetEnabled writes it
    int32_t module;       // numbers repeat from area to area
};

class CEntiteBase : public CWorldObject {
public:
    using CWorldObject::CWorldObject;

    CEntiteBase* Clone() const override;
    // Where the thing is for triggers, distances and sounds.
    virtual const CFrame& GetFrame() const { return placement; }

    CFrame placement;       // under the root frame
    bool depthTest = true;  // clear: drawn over whatever stands before it
};

// The number behind the first letter of a name in a scene: 5 for "C05" and for "Z05_1".
int32_t NumberInName(const char* name);
