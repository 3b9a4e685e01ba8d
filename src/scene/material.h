// How a group of a mesh's faces looks.
#pragma once

#include <cstdint>

#include "base/vector.h"

class CImageBase;

enum MaterialFlag : uint32_t {
    kMaterialKey = 0x1,            // keyed texels are not drawn
    kMaterialAdd = 0x2,            // brightens what lies behind it
    kMaterialSubtract = 0x4,       // darkens it; only without kMaterialAdd
    kMaterialNeutral = 0x1000000,  // always set
    // Colour counts: it scales what is added or subtracted, 0.5 being neutral. Without these two it is how much the
    // face covers, and the face is drawn after all that lies behind it.
    kMaterialTranslucent = 0x2000000,
};

// A new material is neutral: it shows its texture as it is.
struct CMaterial {
    uint32_t Flags = kMaterialNeutral;
    CVector4 Colour{1.0f, 1.0f, 1.0f, 0.0f};
    float Extra = 0.0f;
    CVector4 Ambient{1.0f, 1.0f, 1.0f, 1.0f};
    CVector4 Diffuse{1.0f, 1.0f, 1.0f, 1.0f};
    CVector4 Emissive;
    CImageBase* Texture = nullptr;  // not owned
};
