// The states of the 3D device for each kind of material.
#pragma once

#include "framework/vertex_batch.h"
#include "render/mesh/render_context.h"

class CTexture;

class CD3DRenderState {
public:
    // What all materials rely on, beyond what OpenDisplay has set.
    static void SetupD3DStates();

    // Sets the device and the batch's colour override for a group that is drawn at once.
    static GroupFate SetMaterial(CD3DVertexBatch& batch, const FaceLook& look);
    // The same for faces that were queued.
    static void SetSortedMaterial(CD3DVertexBatch& batch, const FaceLook& look);
    // For what covers the finished picture by the alpha of its colour. Without a texture it shows that colour.
    static void SetOverlay(CD3DVertexBatch& batch, const CTexture* texture, uint32_t argb);
};
