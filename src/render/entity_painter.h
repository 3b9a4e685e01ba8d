// Draws one entity at a time: with the lamps that reach it, and with the materials that an effect gives its parts.
#pragma once

#include <deque>

#include "scene/material.h"

class CCamera;
class CDecMan;
class CEntite;
class CMeshInstance;
class CRenderContext;

class CEntityPainter {
public:
    explicit CEntityPainter(const CDecMan& decMan) : decMan(decMan) {}

    // Once a frame: it darkens by steps in the shade, and brightens outside.
    void UpdateEntityShade(CEntite& entity) const;

    // Into the context's open scene. Without depths in that scene nothing is tested against them.
    void Draw(CRenderContext& context, const CCamera& camera, const CEntite& entity, bool hasDepths);
    // The same meshes, without lights and looks.
    static void DrawOutline(CRenderContext& context, const CCamera& camera, const CEntite& entity);
    // After the scene's queued faces are drawn, which point to the materials made for it.
    void EndScene() { sceneMaterials.clear(); }

private:
    void SetLights(CRenderContext& context, const CEntite& entity) const;
    void SetLook(CRenderContext& context, const CEntite& entity, const CMeshInstance& mesh, size_t part);

    const CDecMan& decMan;
    std::deque<CMaterial> sceneMaterials;
};
