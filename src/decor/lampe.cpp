#include "decor/lampe.h"

CLampe::CLampe() : CWorldObject("Ambient", kAmbientId, kAnyModule) {
    light.Flags = kLightAmbient;
    light.Ambient = {0.5f, 0.5f, 0.5f, 1.0f};
}

CLampe::CLampe(const char* name, const CLightDef& definition) : CWorldObject(name, NumberInName(name), kAnyModule) {
    MakeLight(definition, light);
}

CLampe* CLampList::FirstActiveLamp() {
    cursor = 0;
    return NextActiveLamp();
}

CLampe* CLampList::NextActiveLamp() {
    while (cursor < lamps.size()) {
        if (CLampe& lamp = *lamps[cursor++]; lamp.enabled) {
            return &lamp;
        }
    }
    return nullptr;
}
