// The lights of the scene.
#pragma once

#include <cstdint>
#include <string>

#include "base/vector.h"
#include "scene/frame.h"

struct CLightDef;

enum LightFlag : uint32_t {
    kLightAmbient = 0x01,
    kLightDirectional = 0x02,        // along the light's frame
    kLightObjectDirectional = 0x04,  // from each mesh toward the light: one direction a mesh
    kLightPoint = 0x08,
    kLightSpot = 0x10,
    kLightKinds = 0x1F,
    kLightSpecular = 0x100,
    kLightAttenuation = 0x7000,
    kLightOff = 0x10000000,
    kLightRange = 0x20000000,  // full strength up to a distance, none from another on
};

// Colours are red, green, blue and alpha, 0 to 1. A light shines along its frame's z axis.
struct CLight {
    uint32_t Flags = kLightAmbient;
    CFrame Frame;
    CVector4 Ambient;
    CVector4 Diffuse;  // times the light's intensity
    CVector4 Specular;
    // For a light with a range: where the fall-off starts, where it ends and, for a spot, the cosine of the inner cone.
    float L1 = 1.0f, L2 = 0.0f, L3 = 0.0f;
    float ConeAngle = 0.0f;  // radians
    float ConeCosine = 1.0f;
    float FalloffExponent = 1.0f;
    std::string Name;
};

// Fills a light from its stored form. Ranges that make no sense leave what the light had.
void MakeLight(const CLightDef& definition, CLight& light);
