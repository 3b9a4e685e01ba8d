#include "render/ground_shades.h"

#include <array>

#include "decor/dec_man.h"
#include "entities/entite.h"
#include "render/mesh/render_context.h"

namespace {

constexpr TexCoord kCorners[] = {{0, 0}, {1, 0}, {1, 1}, {0, 1}};
constexpr float kLift = 1.01f;  // of 1/w: so much nearer than the ground, the patch does not flicker
constexpr float kStrength = 0.75f;

}  // namespace

bool CGroundShades::Place(const CEntite& caster, Patch& patch) const {
    if (!decMan.GetModuleTransform(caster.module, patch.frame, patch.factor)) {
        return false;
    }
    patch.frame.SetPosition(g_RootFrame, caster.body.Pivot().World().position);
    return true;
}

std::optional<OrientedBox> CGroundShades::BoundsOf(const CEntite& caster) const {
    Patch patch;
    return Place(caster, patch) ? std::optional(caster.shade.GetShadeBox(patch.frame)) : std::nullopt;
}

void CGroundShades::Draw(CRenderContext& context, const CCamera& view, const CEntite& caster,
                         const char* textureFolder) {
    Patch patch;
    if (!Place(caster, patch)) {
        return;
    }
    const CameraProjection& projection = view.Projection();
    std::array<RenderVertex, std::size(kCorners)> corners;
    for (size_t i = 0; i < corners.size(); ++i) {
        const CVector3 seen = view.Frame.World().ToInner(patch.frame.World().ToOuter(caster.shade.Footprint()[i]));
        if (!(seen.z >= projection.nearZ * kLift)) {
            return;
        }
        corners[i].screen = view.ProjectVertex(seen / kLift);
        corners[i].texture0 = kCorners[i];
    }
    if (CTexture* texture = (patch.factor >= 0.5f ? underLowLight : underHighLight).Get(textureFolder)) {
        context.DrawShade(*texture, kStrength * caster.shade.LightLevel(), corners);
    }
}
