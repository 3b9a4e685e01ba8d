// Turns the faces of a transformed mesh into polygons, cut at the near and the far plane. There is one emitter for each
// set of attributes, so that no corner asks what it carries.
//
// A sink is where the polygons go:
//   GroupFate SetMaterial(const FaceLook&)    before each material group
//   void Add<kAttributes>(corners)            one convex polygon of a group that is drawn
//   void EndGroup()                           after each group that is drawn
#pragma once

#include <array>
#include <cstdint>
#include <span>

#include "framework/vertex_batch.h"
#include "render/mesh/render_context.h"

template <uint32_t kAttributes>
class CFaceEmitter {
public:
    CFaceEmitter(CRenderContext& context, const CCamera& camera, const CMeshInstance& mesh)
        : context(context), camera(camera), mesh(mesh) {}

    template <class Sink>
    void Emit(Sink& sink) {
        uint32_t first = 0;
        for (size_t group = 0; group < mesh.GroupFaceCounts.size(); ++group) {
            const uint32_t end = first + mesh.GroupFaceCounts[group];
            const FaceLook look{context.Materials[group], kAttributes, context.ZBufferOn};
            const GroupFate fate = sink.SetMaterial(look);
            if (fate == GroupFate::kDraw) {
                DrawFaces(sink, first, end);
            } else if (fate == GroupFate::kQueue) {
                QueueFaces(look, first, end);
            }
            first = end;
        }
    }

private:
    static constexpr uint8_t kDepthPlanes = kClipNear | kClipFar;

    // Each of the two planes adds at most one corner to a face's three.
    struct Polygon {
        std::array<RenderVertex, 5> corners;
        size_t count = 0;

        void Add(const RenderVertex& corner) { corners[count++] = corner; }
        std::span<const RenderVertex> Corners() const { return {corners.data(), count}; }
    };

    template <class Sink>
    void DrawFaces(Sink& sink, uint32_t first, uint32_t end) {
        for (uint32_t face = first; face < end; ++face) {
            const uint8_t code = context.ActiveFaceCodes[face];
            if ((code & (kClipOutside | kDepthPlanes)) == 0) {
                sink.template Add<kAttributes>(Whole(face));
            } else if ((code & kClipOutside) == 0) {
                sink.template Add<kAttributes>(Clip(face, kDepthPlanes).Corners());
            }
        }
        sink.EndGroup();
    }

    void QueueFaces(const FaceLook& look, uint32_t first, uint32_t end) {
        for (uint32_t face = first; face < end; ++face) {
            const uint8_t code = context.ActiveFaceCodes[face];
            if ((code & (kClipOutside | kDepthPlanes)) == 0) {
                const auto corners = Whole(face);
                context.Queue.Add(look, corners, SumOfW(corners) * (1.0f / 3.0f));
            } else if ((code & kClipOutside) == 0) {
                const Polygon cut = Clip(face, (code & kClipNear) != 0 ? kClipNear : kClipFar);
                context.Queue.Add(look, cut.Corners(), SumOfW(cut.Corners()) / static_cast<float>(cut.count));
            }
        }
    }

    static float SumOfW(std::span<const RenderVertex> corners) {
        float sum = 0.0f;
        for (const RenderVertex& corner : corners) {
            sum += corner.screen.w;
        }
        return sum;
    }

    std::array<RenderVertex, 3> Whole(uint32_t face) const {
        return {Corner(3 * face), Corner(3 * face + 1), Corner(3 * face + 2)};
    }

    // Corners are counted through the whole mesh, three a face.
    RenderVertex Corner(uint32_t corner) const {
        RenderVertex vertex;
        vertex.screen = context.ScreenVerts[mesh.FaceIndices[corner]];
        if constexpr ((kAttributes & kAttributeDiffuse) != 0) {
            vertex.diffuse = context.DiffuseArray[mesh.CornerRenderVertex[corner]];
        }
        if constexpr ((kAttributes & kAttributeSpecular) != 0) {
            vertex.specular = context.SpecularArray[mesh.CornerRenderVertex[corner]];
        }
        if constexpr ((kAttributes & kAttributeTexture0) != 0) {
            vertex.texture0 = context.TexResult[0][corner];
        }
        if constexpr ((kAttributes & kAttributeTexture1) != 0) {
            vertex.texture1 = context.TexResult[1][corner];
        }
        return vertex;
    }

    // Along each edge: where it comes back through one plane, where it leaves through the other, and its end.
    Polygon Clip(uint32_t face, uint8_t planes) const {
        const auto beyond = [&](uint32_t corner) { return context.ClipCodes[mesh.FaceIndices[corner]] & planes; };
        Polygon polygon;
        uint32_t previous = 3 * face + 2;
        for (uint32_t current = 3 * face; current < 3 * face + 3; previous = current++) {
            const int from = beyond(previous);
            const int to = beyond(current);
            if (from != 0 && from != to) {
                polygon.Add(to == 0 ? Crossing(current, previous, from) : Crossing(previous, current, from));
            }
            if (to != 0 && to != from) {
                polygon.Add(Crossing(previous, current, to));
            }
            if (to == 0) {
                polygon.Add(Corner(current));
            }
        }
        return polygon;
    }

    // Counted from the corner that is inside, where there is one: both faces of an edge then find the same point.
    RenderVertex Crossing(uint32_t from, uint32_t to, int plane) const {
        const float z = plane == kClipNear ? camera.Projection().nearZ : camera.Projection().farZ;
        const ViewVertex& p = context.ViewVerts[mesh.FaceIndices[from]];
        const ViewVertex& q = context.ViewVerts[mesh.FaceIndices[to]];
        const float t = (z - p.z) / (q.z - p.z);
        const auto between = [t](const auto& a, const auto& b) { return a.Add(b.Sub(a).Scale(t)); };

        RenderVertex vertex = Corner(from);
        const RenderVertex other = Corner(to);
        vertex.screen = camera.ProjectVertex({p.x + (q.x - p.x) * t, p.y + (q.y - p.y) * t, z});
        vertex.texture0 = between(vertex.texture0, other.texture0);
        vertex.texture1 = between(vertex.texture1, other.texture1);
        if constexpr ((kAttributes & kAttributeDiffuse) != 0) {
            vertex.diffuse = PackColor(between(UnpackColor(vertex.diffuse), UnpackColor(other.diffuse)));
        }
        if constexpr ((kAttributes & kAttributeSpecular) != 0) {
            vertex.specular = PackColor(between(UnpackColor(vertex.specular), UnpackColor(other.specular)));
        }
        return vertex;
    }

    CRenderContext& context;
    const CCamera& camera;
    const CMeshInstance& mesh;
};

// Which attributes a draw with these render flags carries. The second texture pair alone is no set: nothing is carried.
constexpr uint32_t AttributesOf(uint32_t flags) {
    if ((flags & (kRenderTexture0 | kRenderTexture1)) == kRenderTexture1) {
        return 0;
    }
    const auto as = [flags](uint32_t flag, uint32_t attribute) { return (flags & flag) != 0 ? attribute : 0; };
    return as(kRenderColours, kAttributeDiffuse) | as(kRenderSpecular, kAttributeSpecular) |
           as(kRenderTexture0, kAttributeTexture0) | as(kRenderTexture1, kAttributeTexture1);
}

// Runs the emitter for `attributes`, which is one of kSets.
template <uint32_t... kSets, class Sink>
void EmitFaces(uint32_t attributes, Sink& sink, CRenderContext& context, const CCamera& camera,
               const CMeshInstance& mesh) {
    ((attributes == kSets ? CFaceEmitter<kSets>(context, camera, mesh).Emit(sink) : void()), ...);
}
