// Draws meshes: the vertex pipeline, and behind it a way to the pixels that the derived class supplies.
#pragma once

#include <cstdint>
#include <span>

#include "render/mesh/face_queue.h"
#include "scene/vertex_pipeline.h"

class CTexture;

// What becomes of the faces of a material group.
enum class GroupFate { kSkip, kDraw, kQueue };

// The same on every way of drawing.
GroupFate FateOf(const CMaterial* material);

// A scene goes: the derived class opens it; for each mesh the caller sets Materials, the lights, the texture stages and
// the fields below, and calls DrawMesh or DrawSkinnedMesh; DrawSortedFaces; the derived class closes it.
class CRenderContext : public CVertexPipeline {
public:
    static constexpr uint32_t kUntinted = 0xFFFFFF;

    explicit CRenderContext(uint32_t lights);
    virtual ~CRenderContext() = default;

    // Meshes are lit when there are lights. `frame` places a rigid one, and tells where a skinned one is.
    void DrawMesh(const CCamera& camera, const CFrame& frame, const CMeshInstance& mesh);
    void DrawSkinnedMesh(const CCamera& camera, const Skeleton& skeleton, const CFrame& frame,
                         const CMeshInstance& mesh);
    // Hands the faces that stand in the pipeline to the emitter that the render flags choose.
    virtual void EmitMesh(const CCamera& camera, const CMeshInstance& mesh, uint32_t flags) = 0;
    // Darkens what lies under a polygon: a white texel at the strength 0.5 takes all of it away. The corners lie
    // between the near and the far plane, and carry the first texture pair.
    virtual void DrawShade(CTexture& texture, float strength, std::span<const RenderVertex> corners) = 0;
    // Empties the queue.
    void DrawSortedFaces();

    bool ZBufferOn = true;
    uint32_t Tint = kUntinted;                // 0xRRGGBB: a channel of 0 halves that channel of the lit colours
    const uint32_t* SpecularArray = nullptr;  // like DiffuseArray
    CFaceQueue Queue;

protected:
    static CMaterial ShadeMaterial(CTexture& texture, float strength);

    // Draws faces of one look.
    virtual void DrawQueued(const FaceLook& look, std::span<const QueuedFace> faces) = 0;

private:
    void DrawTransformed(const CCamera& camera, const CFrame& frame, const CMeshInstance& mesh, uint32_t flags);
    void TintColours(const CMeshInstance& mesh);
};
