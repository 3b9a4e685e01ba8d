#include "platform/d3d.h"

#include "platform/d3d_object.h"
#include "platform/fault.h"

const IID IID_IDirect3D3 = {0xD1C00001, 0x4B52, 0x11D4, {0x90, 0x10, 0x5E, 0x41, 0x0C, 0x77, 0x02, 0x01}};
const IID IID_IDirect3DNullDevice = {0x8767DF22, 0xBACC, 0x11D1, {0x89, 0x69, 0x00, 0xA0, 0xC9, 0x06, 0x29, 0xA8}};
const GUID IID_IDirect3DHALDevice = {0xD1C00002, 0x4B52, 0x11D4, {0x90, 0x10, 0x5E, 0x41, 0x0C, 0x77, 0x02, 0x01}};

namespace plat {

// No device yet: the engine then draws by software.
HRESULT Direct3D::EnumDevices(LPD3DENUMDEVICESCALLBACK, void*) {
    HRESULT failure;
    return Fault("IDirect3D::EnumDevices", failure) ? failure : D3D_OK;
}

HRESULT Direct3D::EnumZBufferFormats(const GUID&, LPD3DENUMPIXELFORMATSCALLBACK, void*) {
    return D3DERR_INVALID_DEVICE;
}

HRESULT Direct3D::CreateDevice(const GUID&, IDirectDrawSurface*, IDirect3DDevice3** created, IUnknown*) {
    *created = nullptr;
    return D3DERR_INVALID_DEVICE;
}

HRESULT Direct3D::CreateViewport(IDirect3DViewport3** viewport, IUnknown*) {
    *viewport = nullptr;
    return D3DERR_INVALID_DEVICE;
}

void FinishDrawing() {}

}  // namespace plat
