// Translucent faces wait here until all else of the scene is drawn, and are then drawn from the farthest on.
#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "scene/camera.h"
#include "scene/mesh_instance.h"

// What the corners of a mesh's faces carry beside their place.
enum VertexAttribute : uint32_t {
    kAttributeDiffuse = 1,
    kAttributeSpecular = 2,
    kAttributeTexture0 = 4,
    kAttributeTexture1 = 8,
};

// A corner on its way to the screen.
struct RenderVertex {
    ScreenVertex screen;
    TexCoord texture0, texture1;
    uint32_t diffuse = 0xFFFFFFFF;
    uint32_t specular = 0;
};

// What faces must have in common to be drawn in one go.
struct FaceLook {
    const CMaterial* material = nullptr;  // stays where it is until the scene ends
    uint32_t attributes = 0;
    bool zBufferOn = true;

    bool operator==(const FaceLook&) const = default;
};

struct QueuedFace {
    FaceLook look;
    float sortKey;  // the mean 1/w of its corners
    uint32_t firstVertex;
    uint32_t vertexCount;
};

class CFaceQueue {
public:
    // A polygon without corners is left out.
    void Add(const FaceLook& look, std::span<const RenderVertex> corners, float sortKey);
    void Clear();
    // Farthest first; faces at one distance keep their order.
    void Sort();

    std::span<const QueuedFace> Faces() const { return faces; }
    std::span<const RenderVertex> Corners(const QueuedFace& face) const {
        return std::span(vertices).subspan(face.firstVertex, face.vertexCount);
    }

private:
    std::vector<QueuedFace> faces;
    std::vector<RenderVertex> vertices;
};
