#include "scene/light.h"

#include <cmath>

#include "scene/scene_database.h"

namespace {

// Stored flag bits and what they become; the others are dropped.
constexpr struct {
    uint32_t stored, flags;
} kFlagTable[] = {{0x40, kLightSpecular},
                  {0x100, 0x1000},  // the forms of attenuation
                  {0x200, 0x3000},
                  {0x400, 0x5000},
                  {0x10000000, kLightRange}};

// From 0xAARRGGBB.
CVector4 UnpackColour(uint32_t colour, float scale) {
    const auto channel = [colour, scale](int shift) {
        return static_cast<float>((colour >> shift) & 0xFF) / 255.0f * scale;
    };
    return {channel(16), channel(8), channel(0), channel(24)};
}

}  // namespace

void MakeLight(const CLightDef& definition, CLight& light) {
    light.Name = definition.name;
    light.Flags = definition.flags & kLightKinds;
    for (const auto& row : kFlagTable) {
        if ((definition.flags & row.stored) != 0) {
            light.Flags |= row.flags;
        }
    }
    light.Ambient = UnpackColour(definition.colours[0], 1.0f);
    light.Diffuse = UnpackColour(definition.colours[1], definition.intensity);
    light.Specular = UnpackColour(definition.colours[2], 1.0f);

    if (definition.range > 0.0f) {
        light.L1 = definition.range;
    }
    if (definition.attenuation[0] >= 0.0f) {
        light.L2 = definition.attenuation[0];
    }
    if (definition.attenuation[1] >= 0.0f) {
        light.L3 = definition.attenuation[1];
    }
    light.ConeAngle = definition.coneAngle;
    light.ConeCosine = std::cos(definition.coneAngle);
    light.FalloffExponent = 4.0f;

    light.Frame.SetOrientation(g_RootFrame, definition.orientation);
    light.Frame.SetPosition(g_RootFrame, definition.position);
}
