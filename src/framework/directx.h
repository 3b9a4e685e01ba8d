// The DirectX objects of the one screen, and what the machine offers: drivers, display modes, 3D devices, formats.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "imaging/pixel_format.h"
#include "platform/d3d.h"
#include "platform/ddraw.h"

struct DirectDrawDriverInfo {
    std::optional<GUID> guid;  // none: the primary display driver
    std::string description;
    std::string name;
    DDCAPS driverCaps;
    DDCAPS emulationCaps;

    GUID* Guid() const { return guid ? const_cast<GUID*>(&*guid) : nullptr; }
};

struct DisplayModeInfo {
    uint32_t width;
    uint32_t height;
    CPixelFormat format;
};

struct Direct3DDeviceInfo {
    GUID guid;
    std::string description;
    std::string name;
    D3DDEVICEDESC hardware;
    D3DDEVICEDESC software;

    bool IsHardware() const { return hardware.dwFlags != 0; }
    const D3DDEVICEDESC& Caps() const { return IsHardware() ? hardware : software; }
    // Where its surfaces live: DDSCAPS_VIDEOMEMORY or DDSCAPS_SYSTEMMEMORY.
    uint32_t MemoryCaps() const { return IsHardware() ? DDSCAPS_VIDEOMEMORY : DDSCAPS_SYSTEMMEMORY; }
};

extern IDirectDraw4* g_DirectDraw;
extern IDirect3D3* g_Direct3D;
extern IDirect3DDevice3* g_D3DDevice;
extern IDirect3DViewport3* g_Viewport;

extern const DirectDrawDriverInfo* g_CurrentDDrawDriver;
extern const Direct3DDeviceInfo* g_CurrentD3DDevice;  // null: no Direct3D

// Statics of other files use these lists before main and after exit, so they are made with the first file that sees
// them and never freed.
inline std::vector<DirectDrawDriverInfo>& g_DDrawDrivers = *new std::vector<DirectDrawDriverInfo>;
inline std::vector<DisplayModeInfo>& g_DisplayModes = *new std::vector<DisplayModeInfo>;
inline std::vector<Direct3DDeviceInfo>& g_D3DDevices = *new std::vector<Direct3DDeviceInfo>;
inline std::vector<CPixelFormat>& g_TextureFormats = *new std::vector<CPixelFormat>;
inline std::vector<CPixelFormat>& g_ZBufferFormats = *new std::vector<CPixelFormat>;

class CDirectDraw {
public:
    using DriverIterator = std::vector<DirectDrawDriverInfo>::const_iterator;

    // The first call lists the drivers; they stay the same for the whole run.
    static DriverIterator DriverBegin();
    static DriverIterator DriverEnd();

    // Selects a driver: releases the whole screen, then makes the DirectDraw and Direct3D objects and lists the
    // driver's display modes and 3D devices. The screen has to be opened again afterwards.
    static void Driver(const DirectDrawDriverInfo& driver);
    static const DirectDrawDriverInfo* CurrentDriver() { return g_CurrentDDrawDriver; }
    static void Release();
};

class CDirect3D {
public:
    static void Initialize();
    // Selects a device and lists its z-buffer formats.
    static void Driver(const Direct3DDeviceInfo& device);
    static const Direct3DDeviceInfo* CurrentDriver() { return g_CurrentD3DDevice; }
    static void EnumZBufferFormats();
    static void ReleaseDevice();
    static void Release();
};

// Viewport, 3D device, the screen's surfaces, Direct3D, DirectDraw: always in this order.
void ReleaseDirectXObjects();
