// The plain kind of shadow: a dark patch on the ground about the caster's feet, turned the way that the light falls.
#pragma once

#include <optional>

#include "render/optional_texture.h"
#include "scene/bounds.h"
#include "scene/frame.h"

class CCamera;
class CDecMan;
class CEntite;
class CRenderContext;

class CGroundShades {
public:
    explicit CGroundShades(const CDecMan& decMan) : decMan(decMan) {}

    // Where the patch lies in the world. Nothing in a module without a shadow light.
    std::optional<OrientedBox> BoundsOf(const CEntite& caster) const;
    // Into the context's open scene, after the meshes.
    void Draw(CRenderContext& context, const CCamera& view, const CEntite& caster, const char* textureFolder);

private:
    struct Patch {
        CFrame frame;
        float factor = 0.0f;  // 0 under a light from straight above, 1 under a low one
    };

    bool Place(const CEntite& caster, Patch& patch) const;

    const CDecMan& decMan;
    // Bright texels darken the ground.
    COptionalTexture underLowLight{"ombre.tga"};
    COptionalTexture underHighLight{"ombreH.tga"};
};
