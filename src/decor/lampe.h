// The lamps of a module. They light what moves; the panoramas were painted with their light in them.
#pragma once

#include <cstddef>
#include <cstdint>

#include "decor/owned_list.h"
#include "decor/world_object.h"
#include "scene/light.h"

class CLampe : public CWorldObject {
public:
    static constexpr int32_t kAmbientId = 8888;

    // The grey light all around of a module that names no other.
    CLampe();
    // The id is the number in the name: 1 for "L01".
    CLampe(const char* name, const CLightDef& definition);

    CLight light;
};

// Some lamps, and how far a walk over the enabled ones has come.
class CLampList {
public:
    // Null at the end.
    CLampe* FirstActiveLamp();
    CLampe* NextActiveLamp();

    OwnedList<CLampe> lamps;

private:
    size_t cursor = 0;
};
