#include "render/entity_painter.h"

#include <algorithm>

#include "decor/collision/mesh_group.h"
#include "decor/dec_man.h"
#include "decor/lampe.h"
#include "entities/entite.h"
#include "render/mesh/render_context.h"

namespace {

constexpr int kShadeStep = 25;  // of 255, in each frame

uint32_t StepChannels(uint32_t argb, int step) {
    const auto channel = [=](int shift) {
        return static_cast<uint32_t>(std::clamp(static_cast<int>(argb >> shift & 0xFF) + step, 0, 255)) << shift;
    };
    return (argb & 0xFF000000) | channel(16) | channel(8) | channel(0);
}

// Draws the entity's meshes, each after prepare(mesh, its number among the parts).
template <class Prepare>
void DrawParts(CRenderContext& context, const CCamera& camera, const CEntite& entity, Prepare prepare) {
    const bool hasLevels = entity.Model().Def().levels.has_value();
    const auto level = static_cast<size_t>(entity.SelectLod(camera));
    size_t nextPart = 0;
    for (const ModelNode& node : entity.body.Nodes()) {
        if (!node.mesh) {
            continue;
        }
        const size_t part = nextPart++;
        if (hasLevels && part != level) {
            continue;
        }
        prepare(*node.mesh, part);
        if (node.mesh->BoneVertexCounts.empty()) {
            context.DrawMesh(camera, node.frame, *node.mesh);
        } else {
            context.DrawSkinnedMesh(camera, entity.body.Bones(), entity.GetFrame(), *node.mesh);
        }
    }
}

}  // namespace

void CEntityPainter::UpdateEntityShade(CEntite& entity) const {
    const bool inside = decMan.HasModuleLighting(entity.module) &&
                        decMan.IsInShade(entity.body.Pivot().World().position, entity.module);
    CEntityShade& shade = entity.shade;
    shade.lightColour = StepChannels(shade.lightColour, inside ? -kShadeStep : kShadeStep);
    shade.lit = shade.lightColour != CEntityShade::kWhite;
    if (shade.tracking) {
        shade.dark = inside;
    }
}

void CEntityPainter::Draw(CRenderContext& context, const CCamera& camera, const CEntite& entity, bool hasDepths) {
    SetLights(context, entity);
    context.Tint = entity.shade.lit ? entity.shade.lightColour : CRenderContext::kUntinted;
    context.ZBufferOn = hasDepths && entity.depthTest;
    DrawParts(context, camera, entity,
              [&](const CMeshInstance& mesh, size_t part) { SetLook(context, entity, mesh, part); });
}

void CEntityPainter::DrawOutline(CRenderContext& context, const CCamera& camera, const CEntite& entity) {
    DrawParts(context, camera, entity, [](const CMeshInstance&, size_t) {});
}

void CEntityPainter::SetLights(CRenderContext& context, const CEntite& entity) const {
    context.ClearLights();
    const int32_t module = entity.module;
    if (const CLampe* ambient = decMan.GetAmbientLamp(module)) {
        context.AddLight(&ambient->light);
    }
    for (const CLampe* lamp = decMan.GetFirstLamp(module); lamp; lamp = decMan.GetNextLamp(module)) {
        context.AddLight(&lamp->light);
    }
    const CShadeGroup* casters = decMan.GetCameraPanorama(module);
    for (const CLampe* lamp = decMan.GetFirstMapLamp(module); lamp; lamp = decMan.GetNextMapLamp(module)) {
        if (!casters || casters->IsSegmentClear(lamp->light.Frame, entity.GetFrame())) {
            context.AddLight(&lamp->light);
        }
    }
}

void CEntityPainter::SetLook(CRenderContext& context, const CEntite& entity, const CMeshInstance& mesh, size_t part) {
    context.Materials.assign(mesh.MeshMaterials.begin(), mesh.MeshMaterials.end());
    const EffectTables& effect = entity.effect;
    context.TexMode[0] = effect.driven ? kTexCoordsScaled : kTexCoordsOfMesh;
    context.TexMode[1] = kTexCoordsNone;
    if (!effect.driven) {
        return;
    }
    for (const CMaterial*& material : context.Materials) {
        if (material) {
            CMaterial& changed = sceneMaterials.emplace_back(*material);
            changed.Flags = effect.materials[part].flags | (material->Flags & kMaterialKey);
            changed.Colour = effect.materials[part].colour;
            material = &changed;
        }
    }
    context.TexOffset[0] = effect.textureOffsets[part];
    context.TexScale[0] = effect.textureScale;
}
