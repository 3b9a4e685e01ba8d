// What surfaces and the DirectDraw object need of the 3D half.
#pragma once

#include "platform/d3d.h"
#include "platform/system/com_object.h"

namespace plat {

class Direct3D final : public ComPart<IDirect3D3> {
public:
    using ComPart::ComPart;

    HRESULT CreateDevice(const GUID& device, IDirectDrawSurface* target, IDirect3DDevice3** created,
                         IUnknown* outer) override;
    HRESULT CreateViewport(IDirect3DViewport3** viewport, IUnknown* outer) override;
    HRESULT EnumDevices(LPD3DENUMDEVICESCALLBACK callback, void* context) override;
    HRESULT EnumZBufferFormats(const GUID& device, LPD3DENUMPIXELFORMATSCALLBACK callback, void* context) override;
};

// Triangles are drawn late and together. Whoever reads or writes a surface calls this first, with the display lock
// held: then everything looks as if they had been drawn at once.
void FinishDrawing();

}  // namespace plat
