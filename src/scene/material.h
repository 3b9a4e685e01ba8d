// How a group of a mesh's faces looks.
#pragma once

#include <cstdint>

#include "base/vector.h"

class CImageBase;

// A new material is neutral: it shows its texture as it is.
struct CMaterial {
    uint32_t Flags = 0x1000000;  // 1 colour key, 2 additive, 4 subtractive, 0x3000000 translucency
    CVector4 Colour{1.0f, 1.0f, 1.0f, 0.0f};
    float Extra = 0.0f;
    CVector4 Ambient{1.0f, 1.0f, 1.0f, 1.0f};
    CVector4 Diffuse{1.0f, 1.0f, 1.0f, 1.0f};
    CVector4 Emissive;
    CImageBase* Texture = nullptr;  // not owned
};
