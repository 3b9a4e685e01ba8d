#include "framework/vertex_batch.h"

#include <algorithm>

#include "framework/directx.h"

uint32_t PackColor(float red, float green, float blue, float alpha) {
    const auto channel = [](float value) { return static_cast<uint32_t>(std::clamp(value * 255.0f, 0.0f, 255.0f)); };
    return channel(alpha) << 24 | channel(red) << 16 | channel(green) << 8 | channel(blue);
}

CVector4 UnpackColor(uint32_t argb) {
    const auto channel = [argb](int shift) { return static_cast<float>(argb >> shift & 0xFF) * (1.0f / 255.0f); };
    return {channel(16), channel(8), channel(0), channel(24)};
}

CD3DVertexBatch::CD3DVertexBatch() : slots(std::make_unique<D3DBatchVertex[]>(kCapacity)) {
    Clear();
}

void CD3DVertexBatch::BeginPolygon() {
    constexpr uint32_t kMostSlots = 3 * (kMostCorners - 2);
    if (Count() + kMostSlots > kCapacity) {
        Flush();
    }
    first = next;
}

void CD3DVertexBatch::SetTexCoord0(float u, float v) {
    next->u0 = u;
    next->v0 = v;
}

void CD3DVertexBatch::SetTexCoord1(float u, float v) {
    next->u1 = u;
    next->v1 = v;
}

void CD3DVertexBatch::AddVertex(float x, float y, float z, float rhw) {
    next->x = x;
    next->y = y;
    next->z = z;
    next->rhw = rhw;
    if (OverridesColor) {
        next->diffuse = overrideColor;
    } else if (OverridesAlpha) {
        next->diffuse = (next->diffuse & 0xFFFFFF) | overrideAlpha;
    }
    if (next - first >= 3) {
        // A further triangle of the fan: the previous corner, the first one and the new one.
        next[2] = next[0];
        next[1] = *first;
        next[0] = next[-1];
        next += 2;
    }
    ++next;
}

void CD3DVertexBatch::SetColorOverride(uint32_t argb) {
    overrideColor = argb;
    overrideAlpha = argb & 0xFF000000;
}

void CD3DVertexBatch::Flush() {
    if (Count() > 0) {
        g_D3DDevice->DrawPrimitive(D3DPT_TRIANGLELIST, D3DFVF_SCREENVERTEX, slots.get(), Count(),
                                   D3DDP_DONOTUPDATEEXTENTS | D3DDP_DONOTLIGHT);
    }
    Clear();
}
